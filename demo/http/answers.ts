/** How a route answers: any JSON value, or one of these. */

/** A file's or a text's content with its media type. */
export class Content {
  readonly type: string
  readonly body: string | Uint8Array
  /** How long browsers may keep it, as the header "Cache-Control" says it. */
  readonly caching: string

  constructor(type: string, body: string | Uint8Array, caching = 'no-cache') {
    this.type = type
    this.body = body
    this.caching = caching
  }
}

/** A refusal, thrown from wherever it shows. */
export class Refusal extends Error {
  readonly status: number
  /** What is wrong with the entity that was sent. */
  readonly badEntity: object | undefined

  constructor(status: number, reason: string, badEntity?: object) {
    super(reason)
    this.status = status
    this.badEntity = badEntity
  }
}
