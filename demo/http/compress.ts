/** Compresses the responses of all demo servers. */

import { promisify } from 'node:util'
import { gzip } from 'node:zlib'
import type { FastifyInstance } from 'fastify'

const compress = promisify(gzip)

/** Makes the server compress text responses, as organisations' servers do. Binary responses stay as they are. */
export function compressTexts(server: FastifyInstance): void {
  server.addHook('onSend', async (request, reply, payload) => {
    if (typeof payload !== 'string') return payload
    reply.header('vary', [reply.getHeader('vary'), 'Accept-Encoding'].filter(Boolean).join(', '))
    if (!request.headers['accept-encoding']?.includes('gzip')) return payload
    reply.header('content-encoding', 'gzip')
    return compress(payload)
  })
}
