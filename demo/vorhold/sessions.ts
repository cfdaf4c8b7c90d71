/** The signed-in users and their tokens. The Vorhold service and the data manager share them. */

import { randomUUID } from 'node:crypto'
import type { Account } from './accounts.ts'

type Headers = Record<string, unknown>

export class Sessions {
  #accountsByToken = new Map<string, Account>()

  /** Signs in an account, and returns its new token. */
  open(account: Account): string {
    const token = randomUUID()
    this.#accountsByToken.set(token, account)
    return token
  }

  /** Returns the account that the token in the request's headers belongs to, or undefined if the token isn't valid. */
  findAccount(headers: Headers): Account | undefined {
    return this.#accountsByToken.get(tokenOf(headers))
  }

  close(headers: Headers): void {
    this.#accountsByToken.delete(tokenOf(headers))
  }

  closeAll(): void {
    this.#accountsByToken.clear()
  }
}

const tokenOf = (headers: Headers) => String(headers['tdtokenid'])
