import type { Day } from '#domain/dates.ts'
import { type Cents, sumOf } from '#domain/money.ts'

/** An account's code and what moves on it: debit above zero, credit below. */
export type Line = readonly [code: string, amount: Cents]

/** Written by a person, moved on at the end of a period, or the transfer of a year's profit. */
export type VoucherKind = 'manual' | 'transfer' | 'closing'

export interface SampleVoucher {
  day: Day
  text: string
  kind: VoucherKind
  lines: Line[]
}

/** Vouchers in the order of their days, with the balances that they lead to. */
export class Books {
  readonly vouchers: SampleVoucher[] = []
  private readonly balances = new Map<string, Cents>()

  balanceOf(code: string): Cents {
    return this.balances.get(code) ?? 0n
  }

  /** What the accounts of revenue and expense have earned since they were last closed. */
  profit(): Cents {
    return -sumOf(this.resultAccounts().map(([, balance]) => balance))
  }

  resultAccounts(): Line[] {
    return [...this.balances].filter(([code, balance]) => code.startsWith('5') && balance !== 0n).sort()
  }

  /** The last account takes what balances the lines. What moves nothing isn't written. */
  write(day: Day, text: string, lines: readonly Line[], against: string, kind: VoucherKind = 'manual'): void {
    const rest: Line = [against, -sumOf(lines.map(([, amount]) => amount))]
    const moved = [...lines, rest].filter(([, amount]) => amount !== 0n)
    if (moved.length === 0) return
    for (const [code, amount] of moved) this.balances.set(code, this.balanceOf(code) + amount)
    this.vouchers.push({ day, text, kind, lines: moved })
  }
}
