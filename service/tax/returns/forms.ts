/*
 * Takes a tax return from draft to confirmed: figures are read from the books, people's
 * corrections are laid over them, and the lines that follow are stored with both in one row.
 * Generating and saving share the same calculation, and confirming repeats it to see whether the
 * draft still holds. Saving and confirming lock the draft before reading it, and generating takes
 * a hold on the period. Row locks end with the transaction, so each of these has to run within
 * one.
 */
import { and, desc, eq, getTableColumns, type SQL } from 'drizzle-orm'
import { Amount } from '#domain/bookkeeping/inputs.ts'
import { addDays } from '#domain/dates.ts'
import { toCents, toDecimal } from '#domain/money.ts'
import { type KeptPeriod, type TaxFilingForm, taxFilingFormsApi } from '#domain/tax/returns/api.ts'
import { type TaxFilingFormData, TaxFilingFormStatusLabels } from '#domain/tax/returns/forms.ts'
import { returnKinds } from '#domain/tax/returns/kinds.ts'
import { isOpenIn, labelOf, rateFieldOf } from '#domain/tax/returns/lines.ts'
import { periodsAfter, type ReturnPeriod } from '#domain/tax/returns/periods.ts'
import type { Db } from '../../core/database/database.ts'
import { fields } from '../../core/fields.ts'
import { hold } from '../../core/hold.ts'
import type { CallOf } from '../../core/http/serve.ts'
import { newId } from '../../core/ids.ts'
import { existingId, notFound, refuse } from '../../core/refusal.ts'
import { checkSeen } from '../../core/seen.ts'
import { type MainlandCompany, mainlandCompany } from '../company.ts'
import { confirmedReturns, isOfPeriod } from '../confirmed-returns.ts'
import { appliedRule } from '../rules.ts'
import { taxFilingForms, taxRuleVersions } from '../tables.ts'
import { openQuestions } from './deals.ts'
import { lateStart, midYearTakeover, restsOnOldBooks } from './late-start.ts'
import type { Figures } from './preparation.ts'
import { preparations, returnDays } from './preparations.ts'
import { checkTaxpayer } from './types.ts'
import { unconfirmedBehind } from './unconfirmed.ts'

type Row = typeof taxFilingForms.$inferSelect
type Texts = Readonly<Record<string, string>>

/**
 * Rows keep amounts as decimal text, while calculations use whole cents: '12.30' becomes 1230n
 * here, and inText turns it back.
 */
const inCents = (texts: Texts): Figures =>
  Object.fromEntries(Object.entries(texts).map(([field, text]) => [field, toCents(text)]))
const inText = (figures: Figures): Record<string, string> =>
  Object.fromEntries(Object.entries(figures).map(([field, amount]) => [field, toDecimal(amount)]))

export const periodOf = ({ formType, fiscalYear, periodNumber }: Row): ReturnPeriod => ({
  form_type: formType,
  fiscal_year: fiscalYear,
  period_number: periodNumber,
})

const keptPeriodOf = (row: Row): KeptPeriod => ({ ...periodOf(row), period_type: row.periodType })

/** What the books say of a period today. */
async function readFigures(db: Db, company: MainlandCompany, period: ReturnPeriod): Promise<Texts> {
  const { read } = preparations[period.form_type]
  return inText(await read(db, company, await returnDays(db, company, period)))
}

/** A figure of nothing is as good as none. */
const inOrder = (figures: Readonly<Record<string, unknown>>): string =>
  JSON.stringify(
    Object.entries(figures)
      .filter(([, amount]) => amount !== '0.00')
      .sort(),
  )

/** Whether books and earlier returns still say what a return was made of. */
export const isUpToDate = async (db: Db, company: MainlandCompany, period: ReturnPeriod, figures: Texts) =>
  inOrder(figures) === inOrder(await readFigures(db, company, period))

/** Whether the rules still make the same lines of what a draft holds. */
async function isStillWorkedOut(db: Db, company: MainlandCompany, draft: Row): Promise<boolean> {
  // Starts from the figures stored in the draft, not from the books, so a difference found here
  // comes from the rules or the company's details. Changed books are found by isUpToDate.
  const { formData } = await workOut(db, company, periodOf(draft), draft)
  // The name is taken from the draft on both sides, so renaming the company does not by itself
  // make a draft outdated.
  const { taxpayer_name } = draft.formData
  return inOrder({ ...formData, taxpayer_name }) === inOrder(draft.formData)
}

/** Only what differs from the books counts as changed. */
const changesTo = (figures: Texts, changes: Texts): Texts =>
  Object.fromEntries(Object.entries(changes).filter(([field, amount]) => (figures[field] ?? '0.00') !== amount))

/** Of the lines that were corrected, those that still can be. */
function stillOpen(type: Row['formType'], changes: Texts, takenOver: Texts): Texts {
  // A type without a form leaves this undefined, and then the filter below drops every change.
  const open = returnKinds[type].form?.lines.filter((line) => isOpenIn(line, takenOver)).map(({ field }) => field)
  return Object.fromEntries(Object.entries(changes).filter(([field]) => open?.includes(field)))
}

const ratesOfLines = (type: Row['formType'], rates: Texts): Texts =>
  Object.fromEntries(
    (returnKinds[type].form?.lines ?? []).flatMap(({ field, rule }) => {
      // A line gets a rate only if it has a rule and the assessment gave a rate for its field;
      // others add no key at all.
      const rate = rule && rates[field]
      return rate ? [[rateFieldOf(field), rate]] : []
    }),
  )

/** The whole return as it follows from the books and from what people have changed. */
async function workOut(
  db: Db,
  company: MainlandCompany,
  period: ReturnPeriod,
  { figures, changes: wanted }: { figures: Texts; changes: Texts },
) {
  const days = await returnDays(db, company, period)
  const oldBooksEnd = await midYearTakeover(db)
  // The first day after the old books: if they ended on 2024-06-30, this is 2024-07-01. It has to
  // be known before the changes are filtered, since it decides which lines are open to correction.
  const takenOver: Texts =
    oldBooksEnd && restsOnOldBooks(period, oldBooksEnd) ? { taken_over: addDays(oldBooksEnd, 1) } : {}
  // Closed lines go first, then corrections that equal the books. With a figure of '100.00', a
  // change to '100.00' is forgotten and one to '120.00' stays; a field missing from the figures
  // compares as '0.00'.
  const changes = changesTo(figures, stillOpen(period.form_type, wanted, takenOver))
  const { assess } = preparations[period.form_type]
  // Changes are spread last, so a corrected amount replaces that of the books before anything is
  // assessed.
  const assessed = await assess(db, company, days, inCents({ ...figures, ...changes }))
  const booksBegin = await lateStart(db, period, days)
  const formData: TaxFilingFormData = {
    ...inText(assessed.lines),
    ...ratesOfLines(period.form_type, assessed.rates),
    ...(booksBegin && { books_begin: booksBegin }),
    ...takenOver,
    taxpayer_name: company.legalName ?? company.name,
    filing_period: `${days.start} 至 ${days.end}`,
    tax_rate: assessed.taxRate ?? null,
    is_small_micro: assessed.isSmallMicro ?? false,
  }
  // The keys are those of the table's columns, so callers spread the result straight into an
  // insert or update. The changes are the reduced ones, not those that were asked for.
  return { figures, changes, rates: assessed.rates, formData, ruleVersionId: assessed.rule?.id ?? null }
}

interface Filters {
  form_type?: TaxFilingForm['form_type'] | undefined
  fiscal_year?: number | undefined
  status?: TaxFilingForm['status'] | undefined
}

/** The latest first. */
export async function listForms(db: Db, { form_type: type, fiscal_year: year, status }: Filters) {
  // Filters left out become undefined, which `and()` skips; with none given, returns of all
  // periods are listed.
  return readForms(
    db,
    await mainlandCompany(db),
    and(
      type && eq(taxFilingForms.formType, type),
      year ? eq(taxFilingForms.fiscalYear, year) : undefined,
      status && eq(taxFilingForms.status, status),
    ),
  )
}

const formFields = fields('id status form_data created_at updated_at')

async function readForms(db: Db, company: MainlandCompany, which: SQL | undefined): Promise<TaxFilingForm[]> {
  // Reads one row beyond the limit of the list, by which a caller can tell that there are more.
  // The left join keeps returns that have no rule version.
  const rows = await db
    .select({ form: getTableColumns(taxFilingForms), rule: getTableColumns(taxRuleVersions) })
    .from(taxFilingForms)
    .leftJoin(taxRuleVersions, eq(taxRuleVersions.id, taxFilingForms.ruleVersionId))
    .where(which)
    .orderBy(desc(taxFilingForms.createdAt), desc(taxFilingForms.id))
    .limit(taxFilingFormsApi.list.mostRows + 1)
  // Awaited once for the company; the function it gives back is then asked for each row without
  // waiting again.
  const unconfirmed = await unconfirmedBehind(db, company)
  // Only corrected fields get a book figure beside them, with '0.00' where the books had none. A
  // filed return lists nothing as unconfirmed.
  return rows.map(({ form, rule }) => ({
    ...formFields.toPayload(form),
    ...keptPeriodOf(form),
    book_figures: Object.fromEntries(Object.keys(form.changes).map((field) => [field, form.figures[field] ?? '0.00'])),
    rule: rule && appliedRule(rule),
    unconfirmed: form.status === 'filed' ? [] : unconfirmed(periodOf(form)),
  }))
}

async function formWithId(db: Db, company: MainlandCompany, id: string): Promise<TaxFilingForm> {
  // Goes through the same reading as the list, so a single return has the same shape as a listed
  // one.
  const [form] = await readForms(db, company, eq(taxFilingForms.id, id))
  if (!form) throw notFound('申报表')
  return form
}

interface Author {
  userId: string
  now: Date
}

/**
 * Fills in a draft from the books. One that is open already is read anew and keeps what people have changed; one that
 * corrects a confirmed return begins with what was changed there.
 */
export async function generateForm(db: Db, period: ReturnPeriod, { userId, now }: Author): Promise<TaxFilingForm> {
  const company = await mainlandCompany(db)
  await checkTaxpayer(db, company, period)
  const { form_type: formType, fiscal_year: fiscalYear, period_number: periodNumber } = period
  // Has to come before the search for a draft. A row lock cannot hold a draft that does not exist
  // yet, so two calls at once could each find none and insert their own.
  await hold(db, `tax return ${formType} ${fiscalYear} ${periodNumber}`)
  const [draft] = await db
    .select()
    .from(taxFilingForms)
    .where(and(isOfPeriod(period), eq(taxFilingForms.status, 'draft')))
    .for('update')
  // An open draft wins over a confirmed return as the source of changes. With neither, the return
  // begins without any.
  const [kept] = draft ? [draft] : await confirmedReturns(db, [period])
  const figures = await readFigures(db, company, period)
  const worked = await workOut(db, company, period, { figures, changes: kept?.changes ?? {} })
  if (draft) {
    // The creation time is renewed too, so a draft that is generated again moves up in the list,
    // which is sorted by it. Its id and creator stay.
    await db
      .update(taxFilingForms)
      .set({ ...worked, createdAt: now, updatedAt: now })
      .where(eq(taxFilingForms.id, draft.id))
    return formWithId(db, company, draft.id)
  }
  const id = newId(now.getTime())
  await db.insert(taxFilingForms).values({
    workspaceId: company.id,
    id,
    formType,
    fiscalYear,
    periodType: returnKinds[formType].period,
    periodNumber,
    ...worked,
    createdBy: userId,
    createdAt: now,
    updatedAt: now,
  })
  return formWithId(db, company, id)
}

export async function returnWithId(db: Db, id: string): Promise<Row> {
  const [form] = await db
    .select()
    .from(taxFilingForms)
    .where(eq(taxFilingForms.id, existingId(id, '申报表')))
  if (!form) throw notFound('申报表')
  return form
}

/** Locked, so that nobody's change to another line gets lost. */
export async function openDraft(db: Db, id: string): Promise<Row> {
  // Only takes the lock. The row is read afterwards, so that status and changes are those left by
  // whoever held the lock before. An unknown id locks nothing and is refused by returnWithId.
  await db
    .select({ id: taxFilingForms.id })
    .from(taxFilingForms)
    .where(eq(taxFilingForms.id, existingId(id, '申报表')))
    .for('update')
  const form = await returnWithId(db, id)
  if (form.status === 'draft') return form
  throw refuse(
    409,
    'TAX_FILING_FORM_NOT_DRAFT',
    `该申报表${TaxFilingFormStatusLabels[form.status]}，不能再修改。如需更正，请重新生成该期间的申报表`,
  )
}

function correctedLines({ formType, formData }: Row, sent: Readonly<Record<string, unknown>>): Texts {
  // Without a form, people correct it in its workbook.
  const lines = returnKinds[formType].form?.lines ?? []
  // Fields that are no input lines of the form are passed over without an error.
  const inputs = lines.filter(({ isInput, field }) => isInput && field in sent)
  return Object.fromEntries(
    inputs.map((line) => {
      // Null is read as empty text, and an empty amount counts as zero, so clearing a line stores
      // '0.00' as its correction unless the books say zero as well.
      const { success, data } = Amount.safeParse(String(sent[line.field] ?? ''))
      if (success) return [line.field, toDecimal(data === '' ? 0n : toCents(data))]
      throw refuse(422, 'VALIDATION_ERROR', `“${labelOf(line, formData)}”的金额不正确，请填写最多两位小数的金额`)
    }),
  )
}

type Corrections = CallOf<typeof taxFilingFormsApi.save>['body']

export async function saveForm(db: Db, id: string, { form_data: sent, seen }: Corrections, now: Date) {
  const company = await mainlandCompany(db)
  const draft = await openDraft(db, id)
  // The figures stay those read when the draft was generated. Saving does not look at the books
  // again; confirming does.
  const { figures, formData } = draft
  const corrected = correctedLines(draft, sent)
  checkSeen('申报表', seen, formData, { ...formData, ...corrected })
  // Lines that were not sent keep their earlier corrections. Sending the amount of the books
  // undoes a correction, since workOut drops changes that make no difference.
  const changes = { ...draft.changes, ...corrected }
  const worked = await workOut(db, company, periodOf(draft), { figures, changes })
  await db
    .update(taxFilingForms)
    .set({ ...worked, updatedAt: now })
    .where(eq(taxFilingForms.id, draft.id))
  return formWithId(db, company, draft.id)
}

export async function confirmForm(
  db: Db,
  id: string,
  { userId, now, seen }: Author & { seen?: string | undefined },
): Promise<TaxFilingForm> {
  const company = await mainlandCompany(db)
  const draft = await openDraft(db, id)
  await checkTaxpayer(db, company, periodOf(draft))
  // A caller that sends no time skips this check; otherwise the text must match the draft's last
  // update to the millisecond.
  const isAsSeen = seen === undefined || seen === draft.updatedAt.toISOString()
  // Each check runs only if the one before it passed, so a draft changed since it was opened is
  // refused without reading the books.
  const isCurrent =
    isAsSeen &&
    (await isUpToDate(db, company, periodOf(draft), draft.figures)) &&
    (await isStillWorkedOut(db, company, draft))
  if (!isCurrent)
    throw refuse(
      409,
      'TAX_FILING_FORM_OUTDATED',
      '申报表打开后，账簿、以前期间的申报表、税务规则或手工修改的行有变化。请重新生成，核对后再确认；手工修改的行会保留',
    )
  const questions = await openQuestions(db, company, periodOf(draft))
  if (questions > 0)
    throw refuse(
      409,
      'TAX_FILING_DEALS_OPEN',
      `有 ${questions} 张发票可能已经入账，请先在申报表中逐张确认，再确认申报表，以免重复或漏计`,
    )
  await db
    .update(taxFilingForms)
    .set({ status: 'confirmed', confirmedBy: userId, confirmedAt: now, updatedAt: now })
    .where(eq(taxFilingForms.id, draft.id))
  const { workspaceId, fiscalYear: year, formData: data } = draft
  // Only some types have something to settle. It runs after the checks, with the draft's stored
  // lines.
  await preparations[draft.formType].settle?.(db, { workspaceId, id: draft.id, year, data })
  // Looked at after this return is confirmed, so that the later period's figures are read with it
  // in place. If they no longer fit, that period is only reported in `outdates`; the later return
  // itself stays as it is.
  const [next] = await confirmedReturns(db, periodsAfter(periodOf(draft)))
  const isFitting = !next || (await isUpToDate(db, company, periodOf(next), next.figures))
  return { ...(await formWithId(db, company, draft.id)), outdates: isFitting ? undefined : keptPeriodOf(next) }
}
