import { randomUUID } from 'node:crypto'

export const ticketMinutes = 2

/** What somebody may come back for: once, and not for long. */
export class Tickets<T> {
  readonly #open = new Map<string, { value: T; until: number }>()

  constructor(readonly now: () => number) {}

  issue(value: T, id: string = randomUUID()): string {
    for (const [old, { until }] of this.#open) if (until <= this.now()) this.#open.delete(old)
    this.#open.set(id, { value, until: this.now() + ticketMinutes * 60_000 })
    return id
  }

  /** Without using it up. */
  see(id: string): T | undefined {
    const ticket = this.#open.get(id)
    return ticket && ticket.until > this.now() ? ticket.value : undefined
  }

  take(id: string): T | undefined {
    const value = this.see(id)
    this.#open.delete(id)
    return value
  }
}
