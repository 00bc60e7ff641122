/*
 * Checks what somebody has entered as a voucher and turns it into lines ready to be stored,
 * without writing anything itself. checkVoucher drops blank lines, then checks foreign amounts,
 * the entry as a whole, and last the period, accounts and dimensions. A refusal is thrown at the
 * first problem, so a result means that all checks have passed. Most steps share one list of
 * lines, which carries both the API's field names and those of the domain functions.
 */
import { inArray } from 'drizzle-orm'
import type { z } from 'zod'
import type { NewJournalEntry } from '#domain/bookkeeping/api.ts'
import {
  bookAmountsOf,
  creditOf,
  debitOf,
  isBlankEntryLine,
  type TypedLine,
  totalsOf,
  type VoucherType,
  validateManualEntry,
  voucherTypeOf,
} from '#domain/bookkeeping/vouchers.ts'
import type { Day } from '#domain/dates.ts'
import { type Cents, toCents } from '#domain/money.ts'
import { bookCurrencyOf } from '../core/companies/book-currency.ts'
import type { Db } from '../core/database/database.ts'
import { refuse } from '../core/refusal.ts'
import { exchangeRates } from '../currency/tables.ts'
import { departments, partners, projects } from '../dimensions/tables.ts'
import { assertOpen } from '../period/index.ts'
import { checkAccounts } from './accounts.ts'
import type { voucherLines } from './tables.ts'

/**
 * Derived from the API's schema, so the two can't drift apart.
 */
export type VoucherLine = z.output<typeof NewJournalEntry>['lines'][number]

export interface VoucherContent {
  date: Day
  description: string
  lines: VoucherLine[]
}

/** Every column, so that a new one can't be forgotten where lines are made or copied. */
export type StoredLine = Omit<typeof voucherLines.$inferSelect, 'workspaceId' | 'entryId' | 'partnerFromPair'>

/**
 * The total is that of the debit side, and the lines lack only what the voucher itself adds when
 * stored.
 */
export interface CheckedVoucher {
  voucherType: VoucherType
  total: Cents
  lines: StoredLine[]
}

/** Everything that a voucher must fulfil before it is written; for a preview this is all that happens. */
export async function checkVoucher(
  db: Db,
  { date, description, lines }: VoucherContent,
  now: Date,
  isUnfinished = false,
): Promise<CheckedVoucher> {
  // Blank lines go first, so the order is counted without them: of three lines with the second
  // blank, the others are stored as 1 and 2.
  const filled = lines.map((line) => ({ ...line, ...typed(line) })).filter((line) => !isBlankEntryLine(line))
  await checkConversions(db, date, filled)
  const [problem] = validateManualEntry(description, filled)
  if (problem) {
    const place = problem.line === undefined ? {} : { line: problem.line }
    throw refuse(422, `VOUCHER_${problem.code}`, problem.message, place)
  }
  // These run at once, so which refusal is told isn't fixed if several fail. Only checkAccounts
  // gives something back: the codes that decide the voucher's type.
  const [, codes] = await Promise.all([
    assertOpen(db, date, now),
    checkAccounts(db, filled, isUnfinished),
    checkDimensions(db, filled),
  ])
  return {
    voucherType: voucherTypeOf(codes),
    total: totalsOf(filled).debit,
    lines: filled.map((line, position) => ({
      lineOrder: position + 1,
      accountId: line.account_id,
      debit: debitOf(line),
      credit: creditOf(line),
      description: line.description || description,
      ...foreignPartOf(line),
      departmentId: line.department_id ?? null,
      projectId: line.project_id ?? null,
      partnerId: line.partner_id ?? null,
    })),
  }
}

/**
 * Without a currency all four are null. With one, an empty side becomes zero: a debit of 100 and
 * no credit give 100.00 and 0.00.
 */
const foreignPartOf = ({ transaction_currency: currency, ...line }: TypedLine) => ({
  transactionCurrency: currency || null,
  transactionDebit: currency ? toCents(line.transaction_debit || '0') : null,
  transactionCredit: currency ? toCents(line.transaction_credit || '0') : null,
  exchangeRateId: (currency && line.exchange_rate_id) || null,
})

/**
 * Missing values become empty strings, as the domain functions work on a form's text fields.
 */
const typed = (line: VoucherLine): TypedLine => ({
  account_id: line.account_id,
  debit_amount: line.debit,
  credit_amount: line.credit,
  transaction_currency: line.transaction_currency ?? '',
  transaction_debit: line.transaction_debit ?? '',
  transaction_credit: line.transaction_credit ?? '',
  exchange_rate_id: line.exchange_rate_id ?? '',
})

/**
 * The parameter type of checkDimensions is derived from these fields, so a further entry extends
 * both the check and the type.
 */
const dimensions = [
  { table: departments, field: 'department_id', name: '部门' },
  { table: projects, field: 'project_id', name: '项目' },
  { table: partners, field: 'partner_id', name: '往来单位' },
] as const

async function checkDimensions(
  db: Db,
  lines: Pick<VoucherLine, (typeof dimensions)[number]['field']>[],
): Promise<void> {
  for (const { table, field, name } of dimensions) {
    // Duplicates must go because ids are counted against rows: two lines of one department give
    // one id and one row, and without the Set 2 against 1 would be refused.
    const ids = [...new Set(lines.flatMap((line) => line[field] ?? []))]
    if (ids.length === 0) continue
    const known = await db.select({ id: table.id }).from(table).where(inArray(table.id, ids))
    if (known.length < ids.length) {
      throw refuse(422, 'VOUCHER_DIMENSION_MISSING', `分录所属的${name}不存在或已被删除，请刷新后重试`)
    }
  }
}

/** A foreign amount is worth what a rate of the voucher's own day makes of it, to the cent. */
async function checkConversions(db: Db, date: Day, lines: TypedLine[]): Promise<void> {
  const foreign = lines.filter((line) => line.transaction_currency)
  if (foreign.length === 0) return
  const bookCurrency = await bookCurrencyOf(db)
  // Lines without a rate are left out here, as an empty string is no uuid; the loop refuses them
  // below.
  const rateIds = foreign.map((line) => line.exchange_rate_id ?? '').filter(Boolean)
  const rates =
    rateIds.length > 0 ? await db.select().from(exchangeRates).where(inArray(exchangeRates.id, rateIds)) : []
  for (const line of foreign) {
    // The place counts from 0, the title from 1. indexOf works because foreign holds the very
    // objects of lines.
    const place = { line: lines.indexOf(line) }
    const { transaction_currency: currency } = line
    const title = `第 ${place.line + 1} 行`
    if (currency === bookCurrency) throw refuse(422, 'VOUCHER_CURRENCY', `${title}的币种就是本位币，无需折算`, place)
    const rate = rates.find(({ id }) => id === line.exchange_rate_id)
    if (!rate) throw refuse(422, 'VOUCHER_RATE_REQUIRED', `请为${title}选择 ${currency} 的适用汇率`, place)
    // The rate must lead from this currency to that of the books and be of the voucher's day: one
    // of 1 December doesn't serve a voucher of 2 December.
    if (rate.quoteCurrency !== currency || rate.baseCurrency !== bookCurrency || rate.rateDate !== date) {
      throw refuse(422, 'VOUCHER_RATE_MISMATCH', `${title}的汇率与币种或凭证日期不符，请重新选择汇率`, place)
    }
    // The book amounts were entered too, so they are worked out again and both sides must match
    // exactly.
    const worth = bookAmountsOf(line, rate.rate)
    if (worth.debit !== debitOf(line) || worth.credit !== creditOf(line)) {
      throw refuse(422, 'VOUCHER_CONVERSION_WRONG', `${title}的折算金额与汇率不符，请重新选择汇率`, place)
    }
  }
}
