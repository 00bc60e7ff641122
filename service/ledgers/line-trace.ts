/*
 * Explains balance sheet lines: their amounts, the formula behind them, the accounts they draw on
 * and where to look further. The books of the period are read once and the whole form is
 * evaluated, because lines may be sums of others; only then is it narrowed to the wanted line.
 * Vouchers are counted when one line is asked for, which spares a query per line otherwise.
 */
import { sql } from 'drizzle-orm'
import { fromItsStart, type Range, sumsIn } from '#domain/ledgers/books.ts'
import type { LineTraceResult, ReportLineTrace } from '#domain/ledgers/statements/api.ts'
import { type AccountLine, evaluateForm, formulaText, isSum, noAmounts } from '#domain/ledgers/statements/form.ts'
import { linesOf } from '#domain/ledgers/statements/forms.ts'
import { absolute, toDecimal } from '#domain/money.ts'
import type { Db } from '../core/database/database.ts'
import { plannedAnew } from '../core/database/query-plans.ts'
import { readBooks } from './balances.ts'
import { beforeBooks, subjectOf } from './statements.ts'

/** Of every line of the balance sheet, or of one with the vouchers behind it. */
export async function traceLines(db: Db, periodId: string, wanted?: number): Promise<LineTraceResult> {
  const { period, forms } = await subjectOf(db, periodId)
  const books = await readBooks(db, [period])
  // A period before the books has no figures to trace, so the answer is empty rather than full of
  // zeros.
  if (beforeBooks(books, period)) return { lines: [] }
  const form = linesOf<AccountLine>(forms.balanceSheet)
  const amounts = evaluateForm(form, fromItsStart(sumsIn(books, period)))
  // The whole form stays in for undefined; a number that the form doesn't have gives an empty
  // list.
  const traces = form
    .filter(({ no }) => wanted === undefined || no === wanted)
    .map(async ({ no, from }): Promise<ReportLineTrace> => {
      const { opening, closing, accounts } = amounts.get(no) ?? noAmounts()
      // An account may enter a line more than once. Keyed by id it is kept once, so its posted
      // lines are not added up twice.
      const behind = [...new Map(accounts.map((account) => [account.id, account])).values()]
      // What follows from other lines names them; their accounts stand there.
      const shown = isSum(from) ? [] : accounts
      return {
        lineNo: no,
        amounts: {
          opening: { balance: toDecimal(opening) },
          activity: { net: toDecimal(closing - opening) },
          closing: { balance: toDecimal(closing) },
        },
        evidence: {
          formula: formulaText(from),
          postedVoucherCount: wanted === undefined ? null : await countVouchers(db, behind, period),
          postedLineCount: behind.reduce((sum, { lines }) => sum + lines, 0),
        },
        accounts: shown.map(({ id, code, name, isDeducted }) => ({
          id,
          code,
          name,
          role: isDeducted ? 'deduct' : 'add',
        })),
        navigation: {
          ledgerUrl: `/ledger?tab=detail&start_date=${period.start}&end_date=${period.end}`,
          accountIds: [...shown]
            .sort((one, other) => (absolute(other.closing) > absolute(one.closing) ? 1 : -1))
            .map(({ id }) => id),
        },
      }
    })
  return { lines: await Promise.all(traces) }
}

/**
 * A voucher with several lines on these accounts counts once. Both ends of the range are included,
 * and an empty list of accounts matches nothing, which gives 0.
 */
async function countVouchers(db: Db, accounts: readonly { id: string }[], { start, end }: Range): Promise<number> {
  const { rows } = await db.execute<{ count: number }>(sql`
    select ${plannedAnew} count(distinct entry_id)::int as count from posted_lines
    where day between ${start} and ${end} and account_id = any(${sql.param(accounts.map(({ id }) => id))})`)
  return rows[0]?.count ?? 0
}
