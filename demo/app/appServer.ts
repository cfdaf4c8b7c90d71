/**
 * The web server of the built app. The build contains placeholders instead of the servers' URLs. This server replaces
 * them in all texts that it sends, so that the same build works on any port.
 */

import { readFile } from 'node:fs/promises'
import { basename, extname, join, resolve, sep } from 'node:path'
import fastify, { type FastifyReply } from 'fastify'
import { compressTexts } from '../http/compress.ts'
import { settings } from '../settings.ts'

const textMediaTypes: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.json': 'application/json; charset=utf-8',
  '.svg': 'image/svg+xml',
  '.txt': 'text/plain; charset=utf-8',
  '.map': 'application/json; charset=utf-8',
}
const binaryMediaTypes: Record<string, string> = {
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.gif': 'image/gif',
  '.ico': 'image/x-icon',
  '.woff2': 'font/woff2',
  '.woff': 'font/woff',
  '.wasm': 'application/wasm',
}

/** The URLs of the demo's servers. They are empty until the servers have started. */
export interface DemoUrls {
  appUrl: string
  vorholdUrl: string
  dataUrl: string
  centralUrl: string
}

export function createAppServer(appFolder: string, urls: DemoUrls) {
  const rootFolder = resolve(appFolder)
  const server = fastify({ forceCloseConnections: true })
  compressTexts(server)
  server.get('/*', async (request, reply) => {
    const { '*': path } = request.params as { '*': string }
    const file = findFile(rootFolder, path)
    const content = file && (await readFile(file).catch(() => undefined))
    if (!content) return reply.code(404).type('text/plain').send('There is no such page.')
    addHeaders(reply, file, urls)
    return sendFile(reply, extname(file), content, urls)
  })
  return server
}

/** Returns the file for a URL path, or undefined if the path leads out of the app's folder. */
function findFile(rootFolder: string, path: string) {
  const isFolder = path === '' || path.endsWith('/')
  const file = join(rootFolder, path, isFolder ? 'index.html' : '')
  const isAllowed = file.startsWith(rootFolder + sep) && !file.includes('\0')
  return isAllowed ? file : undefined
}

function addHeaders(reply: FastifyReply, file: string, urls: DemoUrls) {
  // The workbench has no policy, because it chooses its framework version in an inline script.
  const needsPolicy = extname(file) === '.html' && basename(file) !== 'workbench.html'
  if (needsPolicy) reply.header('content-security-policy', contentSecurityPolicy(urls))
  const hasHashInName = /-[\w-]{8}\.\w+$/.test(file)
  reply.header('cache-control', hasHashInName ? 'public, max-age=31536000, immutable' : 'no-cache')
}

/** Returns the policy that the project's README recommends: only the app's package and the organisation's servers. */
function contentSecurityPolicy({ vorholdUrl, dataUrl, centralUrl }: DemoUrls): string {
  const serverUrls = `${centralUrl} ${vorholdUrl} ${dataUrl}`
  const mapTilesUrl = dataUrl
  return [
    "default-src 'self'",
    `connect-src 'self' ${serverUrls} data: blob:`,
    `img-src 'self' ${serverUrls} ${mapTilesUrl} data: blob:`,
    "frame-ancestors 'self'",
    "base-uri 'self'",
    "form-action 'self'",
    "require-trusted-types-for 'script'",
    'trusted-types roomvio default',
  ].join('; ')
}

function sendFile(reply: FastifyReply, extension: string, content: Buffer, urls: DemoUrls) {
  const textMediaType = textMediaTypes[extension]
  if (textMediaType) return reply.type(textMediaType).send(replacePlaceholders(content.toString(), urls))
  return reply.type(binaryMediaTypes[extension] ?? 'application/octet-stream').send(content)
}

/** Replaces the placeholders from `settings.json` by the URLs of the running servers. */
function replacePlaceholders(text: string, { appUrl, dataUrl, centralUrl }: DemoUrls) {
  return text
    .replaceAll(new URL(settings.externalHost).origin, appUrl)
    .replaceAll(new URL(settings.vorholdHost).origin, centralUrl)
    .replaceAll(new URL(settings.mapTiles).origin, dataUrl)
}
