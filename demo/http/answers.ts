/** How a route answers: any JSON value, or one of these. */

/** A file's or a text's content with its media type. */
export class Content {
  readonly type: string
  readonly body: string | Uint8Array

  constructor(type: string, body: string | Uint8Array) {
    this.type = type
    this.body = body
  }
}

/** A refusal, thrown from wherever it shows. */
export class Refusal extends Error {
  readonly status: number

  constructor(status: number, reason: string) {
    super(reason)
    this.status = status
  }
}
