import { and, eq, inArray, isNull, ne } from 'drizzle-orm'
import { alias } from 'drizzle-orm/pg-core'
import { groupBy } from '#domain/groups.ts'
import { toCents } from '#domain/money.ts'
import { plansWaiting, type Working } from '../agent/index.ts'
import { PlannedVoucher, totalOf } from './drafts.ts'
import { voucherLines, vouchers } from './tables.ts'

const likenessOf = (day: string, lines: readonly { account: string; debit: bigint; credit: bigint }[]): string =>
  [day, ...lines.map(({ account, debit, credit }) => `${account} ${debit} ${credit}`).sort()].join()

/** What two vouchers of one payment have in common, whatever it is called: the day, the accounts and the amounts. */
const likeness = ({ entry_date: day, lines }: PlannedVoucher): string =>
  likenessOf(
    day,
    lines.map(({ account_id: account, debit, credit }) => ({
      account,
      debit: toCents(debit || '0'),
      credit: toCents(credit || '0'),
    })),
  )

const reversals = alias(vouchers, 'reversals')

/** By what they have in common, the vouchers that look like one of these. */
async function bookedAlike({ db }: Working, planned: readonly PlannedVoucher[]): Promise<Map<string, string>> {
  const days = planned.map(({ entry_date: day }) => day)
  const rows = await db
    .select({
      number: vouchers.entryNumber,
      day: vouchers.entryDate,
      account: voucherLines.accountId,
      debit: voucherLines.debit,
      credit: voucherLines.credit,
    })
    .from(vouchers)
    .innerJoin(voucherLines, eq(voucherLines.entryId, vouchers.id))
    .leftJoin(reversals, eq(reversals.reversesEntryId, vouchers.id))
    .where(
      and(
        inArray(vouchers.entryDate, days),
        inArray(vouchers.totalDebit, planned.map(totalOf)),
        ne(vouchers.status, 'voided'),
        isNull(reversals.id),
      ),
    )
  const found = groupBy(rows, ({ number }) => number)
  return new Map([...found].map(([number, lines]) => [likenessOf(lines[0]?.day ?? '', lines), number]))
}

/** The same in plans of other drafts that wait for this person. */
async function plannedAlike({ db, userId, now }: Working, draft: string): Promise<Set<string>> {
  const waiting = await plansWaiting(db, userId, ['apply_journal_entry', 'apply_journal_entry_batch'], now)
  const others = waiting.filter((input) => input.draft_session_id !== draft)
  const planned = others.flatMap((input) => (Array.isArray(input.items) ? input.items : [input]))
  return new Set(planned.flatMap((voucher) => PlannedVoucher.safeParse(voucher).data ?? []).map(likeness))
}

/** Who tells of a payment twice learns of it before both are booked; of vouchers that are `told` already nobody reads again. */
export async function repeatedPayments(
  working: Working,
  draft: string,
  planned: readonly PlannedVoucher[],
  told: readonly string[],
): Promise<string[]> {
  const booked = await bookedAlike(working, planned)
  const waiting = await plannedAlike(working, draft)
  return planned.flatMap((voucher) => {
    const number = booked.get(likeness(voucher))
    const where = number ? `凭证 ${number}` : waiting.has(likeness(voucher)) && '另一个待确认的方案'
    const name = `“${voucher.entry_date} ${voucher.description}”`
    return where && !told.includes(number ?? '')
      ? [`${name}与${where}的日期、科目和金额都相同，请确认不是同一笔业务`]
      : []
  })
}
