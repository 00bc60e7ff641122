import type { VoucherSource, VoucherType } from '#domain/bookkeeping/vouchers.ts'
import type { Day } from '#domain/dates.ts'
import { type Cents, sidesOf, sumOf } from '#domain/money.ts'
import type { Db } from '../core/database/database.ts'
import { type Author, storeVoucher } from './vouchers.ts'

export interface OwnLine {
  accountId: string
  /** Debit above zero. */
  amount: Cents
  departmentId?: string | undefined
}

interface OwnVoucher {
  date: Day
  description: string
  lines: readonly OwnLine[]
  voucherType: VoucherType
  source?: VoucherSource
  origin?: { type: string; id: string }
}

/**
 * A voucher that the books make of themselves and that nobody has to review. Deactivated accounts and those above others
 * can be emptied too. The caller has seen to it that the day is open.
 */
export function postAtOnce(
  db: Db,
  author: Author,
  { date, description, lines, voucherType, source = 'auto_generated', origin }: OwnVoucher,
  now: Date,
) {
  const moved = lines.filter(({ amount }) => amount !== 0n)
  return storeVoucher(
    db,
    author,
    { date, description },
    {
      source,
      voucherType,
      isPosted: true,
      ...(origin && { origin }),
      total: sumOf(moved.map(({ amount }) => sidesOf(amount).debit)),
      lines: moved.map(({ accountId, amount, departmentId = null }, position) => ({
        lineOrder: position + 1,
        accountId,
        ...sidesOf(amount),
        description,
        transactionCurrency: null,
        transactionDebit: null,
        transactionCredit: null,
        exchangeRateId: null,
        departmentId,
        projectId: null,
        partnerId: null,
      })),
    },
    now,
  )
}
