import type { Day } from '#domain/dates.ts'
import { type Cents, sumOf } from '#domain/money.ts'

/** By what a line is told apart beside its account, each by its name. */
export interface Tags {
  department?: string
  project?: string
  partner?: string
}

/** An account's code and what moves on it: debit above zero, credit below. */
export type Line = readonly [code: string, amount: Cents, tags?: Tags]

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
  /** By the codes of the first level. */
  private readonly families = new Map<string, Cents>()

  /** Of an account, with those below it. */
  balanceOf(code: string): Cents {
    return (code.length === 4 ? this.families : this.balances).get(code) ?? 0n
  }

  /** What the accounts of revenue and expense have earned since they were last closed. */
  profit(): Cents {
    return -sumOf(this.resultAccounts().map(([, balance]) => balance))
  }

  resultAccounts(): (readonly [code: string, balance: Cents])[] {
    return [...this.balances].filter(([code, balance]) => code.startsWith('5') && balance !== 0n).sort()
  }

  /** The last account takes what balances the lines. What moves nothing isn't written. */
  write(
    day: Day,
    text: string,
    lines: readonly Line[],
    against: string | readonly [code: string, tags: Tags],
    kind: VoucherKind = 'manual',
  ): void {
    const [account, tags] = typeof against === 'string' ? [against] : against
    const rest: Line = [account, -sumOf(lines.map(([, amount]) => amount)), tags]
    const moved = [...lines, rest].filter(([, amount]) => amount !== 0n)
    if (moved.length === 0) return
    for (const [code, amount] of moved) {
      const family = code.slice(0, 4)
      this.balances.set(code, (this.balances.get(code) ?? 0n) + amount)
      this.families.set(family, (this.families.get(family) ?? 0n) + amount)
    }
    this.vouchers.push({ day, text, kind, lines: moved })
  }
}
