/**
 * Serves the built app. The build knows only stand-in addresses; the real ones of this start are put into every text
 * as it is served, so that one build runs on any port.
 */
import { readFile } from 'node:fs/promises'
import { basename, extname, join, resolve, sep } from 'node:path'
import fastify, { type FastifyReply, type FastifyRequest } from 'fastify'
import { compressTexts } from '../http/compress.ts'
import { settings } from '../settings.ts'

const texts: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.json': 'application/json; charset=utf-8',
  '.svg': 'image/svg+xml',
  '.txt': 'text/plain; charset=utf-8',
  '.map': 'application/json; charset=utf-8',
}
const binaries: Record<string, string> = {
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.gif': 'image/gif',
  '.ico': 'image/x-icon',
  '.woff2': 'font/woff2',
  '.woff': 'font/woff',
  '.wasm': 'application/wasm',
}

export interface Origins {
  appUrl: string
  vorholdUrl: string
  dataUrl: string
  centralUrl: string
}

export function newAppServer(folder: string, origins: Origins) {
  const root = resolve(folder)
  const server = fastify({ forceCloseConnections: true })
  compressTexts(server)
  server.get('/*', async (request, reply) => {
    const file = fileOf(root, request)
    const content = file && (await readFile(file).catch(() => undefined))
    if (!content) return reply.code(404).type('text/plain').send('There is no such page.')
    const isHashed = /-[\w-]{8}\.\w+$/.test(file)
    // The workbench is the developers' own, and chooses its framework in a script of its page.
    if (extname(file) === '.html' && basename(file) !== 'workbench.html') {
      reply.header('content-security-policy', policyFor(origins))
    }
    reply.header('cache-control', isHashed ? 'public, max-age=31536000, immutable' : 'no-cache')
    return send(reply, extname(file), content, origins)
  })
  return server
}

/** What the README tells web hosts to send: the app needs nothing beyond its package and the organisation's servers. */
function policyFor({ vorholdUrl, dataUrl, centralUrl }: Origins): string {
  const servers = `${centralUrl} ${vorholdUrl} ${dataUrl}`
  const tiles = dataUrl
  return [
    "default-src 'self'",
    `connect-src 'self' ${servers} data: blob:`,
    `img-src 'self' ${servers} ${tiles} data: blob:`,
    "frame-ancestors 'self'",
    "base-uri 'self'",
    "form-action 'self'",
    "require-trusted-types-for 'script'",
    'trusted-types roomvio default',
  ].join('; ')
}

/** The file of an address, the start page of a folder's; nothing for a path that leaves the served folder. */
function fileOf(root: string, request: FastifyRequest) {
  const { '*': path } = request.params as { '*': string }
  const file = join(root, path, path === '' || path.endsWith('/') ? 'index.html' : '')
  return file.startsWith(root + sep) && !file.includes('\0') ? file : undefined
}

function send(reply: FastifyReply, extension: string, content: Buffer, origins: Origins) {
  const textType = texts[extension]
  if (!textType) return reply.type(binaries[extension] ?? 'application/octet-stream').send(content)
  return reply.type(textType).send(withRealAddresses(content.toString(), origins))
}

function withRealAddresses(text: string, { appUrl, dataUrl, centralUrl }: Origins) {
  return text
    .replaceAll(new URL(settings.externalHost).origin, appUrl)
    .replaceAll(new URL(settings.vorholdHost).origin, centralUrl)
    .replaceAll(new URL(settings.mapTiles).origin, dataUrl)
}
