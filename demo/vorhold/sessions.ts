/** The tokens that the Vorhold service has given out; the data manager asks here whether one is valid. */
import { randomUUID } from 'node:crypto'
import type { Account } from './accounts.ts'

export class Sessions {
  #accounts = new Map<string, Account>()

  open(account: Account) {
    const token = randomUUID()
    this.#accounts.set(token, account)
    return token
  }

  accountOf(headers: Record<string, unknown>) {
    return this.#accounts.get(String(headers['tdtokenid']))
  }

  close(headers: Record<string, unknown>) {
    this.#accounts.delete(String(headers['tdtokenid']))
  }

  expire() {
    this.#accounts.clear()
  }
}
