/** What route handlers return or throw when the response isn't simply a JSON value. */

/** A response that isn't JSON: a file or a text with its own media type. */
export class ContentResponse {
  readonly mediaType: string
  readonly body: string | Uint8Array
  /** The value of the header "Cache-Control". */
  readonly cacheControl: string

  constructor(mediaType: string, body: string | Uint8Array, cacheControl = 'no-cache') {
    this.mediaType = mediaType
    this.body = body
    this.cacheControl = cacheControl
  }
}

/** Route handlers throw this error to respond with an HTTP status of 400 or higher. */
export class HttpError extends Error {
  readonly status: number
  /** Fields of the response that say why the server rejects the entity in the request. */
  readonly entityError: object | undefined

  constructor(status: number, reason: string, entityError?: object) {
    super(reason)
    this.status = status
    this.entityError = entityError
  }
}
