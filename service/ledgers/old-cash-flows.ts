/*
 * Keeps the cash flows of the part of a year that lies before the books, entered by hand line by
 * line. Reading joins the stored amounts with the lines of the company's cash flow form; saving
 * replaces them as a whole and then reads them again. Statements get them through toldCashFlows,
 * which hands them out only where they fit the range and the growth of cash in the opening
 * balances. Rows are kept under the code of their form, so each form has its own set.
 */
import { eq } from 'drizzle-orm'
import type { z } from 'zod'
import { firstOfYear } from '#domain/dates.ts'
import type { OpeningCashFlows, openingBalancesApi } from '#domain/ledgers/api.ts'
import type { Books, Range } from '#domain/ledgers/books.ts'
import { cashGrowthBefore, isBeforeBooks, isTheirLastYear } from '#domain/ledgers/old-books.ts'
import { beginsInMidYear } from '#domain/ledgers/opening.ts'
import { growthBy, linesToTell, type ToldCashFlows } from '#domain/ledgers/statements/cash-flow.ts'
import type { CashFlowForm } from '#domain/ledgers/statements/forms.ts'
import { type Forms, formsFor } from '#domain/ledgers/statements/sheets.ts'
import { toDecimal } from '#domain/money.ts'
import type { Db } from '../core/database/database.ts'
import { hold } from '../core/hold.ts'
import { refuse } from '../core/refusal.ts'
import { checkSeen } from '../core/seen.ts'
import { workspaces } from '../core/tables.ts'
import { firstDay, readBooks } from './balances.ts'
import { openingCashFlows } from './tables.ts'

async function stored(db: Db, forms: Forms): Promise<ToldCashFlows> {
  const rows = await db
    .select()
    .from(openingCashFlows)
    .where(eq(openingCashFlows.form, forms.codeOf(3)))
  // Only stored lines are in the map; readers take a missing one as zero.
  return new Map(rows.map(({ lineNo, amount }) => [lineNo, amount]))
}

/** Answers for a range what was told of the time before the books, unless it contradicts the cash that there was. */
export async function toldCashFlows(
  db: Db,
  forms: Forms,
): Promise<(books: Books, range: Range) => ToldCashFlows | undefined> {
  // Read once, so the answering function needs no database and can be asked about several ranges.
  const told = await stored(db, forms)
  return (books, range) => {
    if (told.size === 0 || !isBeforeBooks(books, range) || !isTheirLastYear(books, range)) return undefined
    const growth = cashGrowthBefore(books.accounts)
    // An unknown growth can't contradict anything, so the told amounts pass; a known one must
    // match to the cent.
    return growth === undefined || growth === growthBy(forms.cashFlowStatement, told) ? told : undefined
  }
}

/**
 * The order of these keys is the order of the sections in the answer.
 */
const sections = {
  operating_activities: '经营活动',
  investing_activities: '投资活动',
  financing_activities: '筹资活动',
  exchange_effect: '汇率变动影响',
} as const satisfies Partial<Record<keyof CashFlowForm, string>>

/**
 * Without a company row the forms are those of CN with no standard chosen.
 */
async function ownForms(db: Db): Promise<Forms> {
  const [company] = await db.select().from(workspaces)
  return formsFor(company?.jurisdictionProfile.jurisdiction ?? 'CN', company?.accountingStandard ?? null)
}

export async function readCashFlows(db: Db): Promise<OpeningCashFlows> {
  const forms = await ownForms(db)
  const told = await stored(db, forms)
  const { openingDay, accounts } = await readBooks(db, [{ start: firstDay, end: firstDay }])
  const growth = cashGrowthBefore(accounts)
  // The days are null when there is no opening day or the books don't begin in mid-year, and
  // saving refuses on that. Lines nobody told show as zero.
  return {
    days: openingDay && beginsInMidYear(openingDay) ? { start: firstOfYear(openingDay), end: openingDay } : null,
    lines: Object.entries(sections).flatMap(([place, section]) =>
      linesToTell({ [place]: forms.cashFlowStatement[place as keyof typeof sections] }).map(({ no, name, from }) => ({
        ...{ line_no: no, item_name: name, section, amount: toDecimal(told.get(no) ?? 0n) },
        is_paid: 'flow' in from && from.flow === 'paid',
      })),
    ),
    growth: growth === undefined ? null : toDecimal(growth),
  }
}

type Sent = z.output<NonNullable<typeof openingBalancesApi.saveCashFlows.body>>

export async function saveCashFlows(db: Db, workspaceId: string, { lines, seen }: Sent): Promise<OpeningCashFlows> {
  // Held before the present amounts are read, so that two saves can't both compare with the same
  // old state.
  await hold(db, 'old cash flows')
  const present = await readCashFlows(db)
  if (!present.days) throw refuse(409, 'BOOKS_BEGIN_WITH_YEAR', '账簿从年初开始，无需补录此前的现金流量')
  // A line number sent twice counts with its last amount.
  const told = new Map(lines.map(({ line_no: no, amount }) => [no, amount]))
  const amountsOf = (amountOf: (line: OpeningCashFlows['lines'][number]) => string) => ({
    lines: present.lines.map((line) => ({ line_no: line.line_no, amount: amountOf(line) })),
  })
  // Lines that weren't sent become zero: a save replaces the whole set.
  const after = amountsOf(({ line_no: no }) => toDecimal(told.get(no) ?? 0n))
  // Stands before the delete, so the stored rows are still untouched if this throws.
  checkSeen(
    '年初至今的现金流量',
    seen,
    amountsOf(({ amount }) => amount),
    after,
  )
  const form = (await ownForms(db)).codeOf(3)
  await db.delete(openingCashFlows).where(eq(openingCashFlows.form, form))
  // Goes by the lines of the form, so numbers it doesn't have are dropped. Zero amounts aren't
  // stored either, as reading gives zero for them anyway.
  const rows = present.lines.flatMap(({ line_no: lineNo }) => {
    const amount = told.get(lineNo)
    return amount ? [{ workspaceId, form, lineNo, amount }] : []
  })
  // Drizzle throws on an insert without values, which would happen when every amount is zero.
  if (rows.length > 0) await db.insert(openingCashFlows).values(rows)
  return readCashFlows(db)
}
