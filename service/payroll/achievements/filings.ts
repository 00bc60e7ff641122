/*
 * Keeps the register of tech achievement filings, from creation to the yearly workbook. A filing
 * starts as a draft and can be removed or submitted only as long as it is one; both statements
 * carry that condition themselves, and the reason for a failure is looked up only when no row came
 * back. List and export send rows through `amountsFor` before shaping them, so members without the
 * right get blanks. Creation, removal, submission and export each leave an entry through `record`.
 */
import { and, desc, eq, sql } from 'drizzle-orm'
import { accountingDay } from '#domain/dates.ts'
import { maskIdCardNo } from '#domain/id-number.ts'
import { toCents } from '#domain/money.ts'
import { labelIn } from '#domain/options.ts'
import { type TechAchievementFiling, techAchievementsApi } from '#domain/payroll/achievements/api.ts'
import { type AchievementType, AchievementTypes, TaxTreatments } from '#domain/payroll/achievements/inputs.ts'
import { can, type Member } from '../../core/access/access.ts'
import { statusChange } from '../../core/audit/audit.ts'
import type { Db } from '../../core/database/database.ts'
import { fields } from '../../core/fields.ts'
import type { CallOf } from '../../core/http/serve.ts'
import { tableWorkbook, workbookAnswer } from '../../core/http/workbooks.ts'
import { newId } from '../../core/ids.ts'
import { changedMeanwhile, existingId, notFound } from '../../core/refusal.ts'
import { mainlandCompany } from '../../tax/index.ts'
import { seesPayroll } from '../access.ts'
import { staffOf } from '../tax-year/index.ts'
import { techAchievements } from './tables.ts'

type Row = typeof techAchievements.$inferSelect

const typedFields = fields(
  'employee_id achievement_type achievement_name filing_date valuation_amount cash_reward_amount deferral_period',
  'tax_treatment remark',
)

/**
 * Status stands outside `typedFields`, so creation doesn't take it from the body; a new row gets
 * the column's default, 'draft'.
 */
const toFiling = (row: Row): TechAchievementFiling => ({
  id: row.id,
  ...typedFields.toPayload(row),
  status: row.status,
})

/** What somebody was given is pay, which those who only look at filings needn't know. */
const amountsFor =
  (member: Member) =>
  (row: Row): Row =>
    seesPayroll(member) || can(member, 'deduction:manage')
      ? row
      : { ...row, valuationAmount: null, cashRewardAmount: null }

/**
 * Ids settle the order among filings of the same day, which keeps it the same from one read to the
 * next.
 */
const newestFirst = [desc(techAchievements.filingDate), desc(techAchievements.id)]

/** Without a type, those of all types. */
export async function listFilings(
  { db, member }: { db: Db; member: Member },
  type?: AchievementType,
): Promise<TechAchievementFiling[]> {
  // An undefined condition filters nothing. One row beyond `mostRows` is asked for, so a result
  // longer than that shows that there are more.
  const rows = await db
    .select()
    .from(techAchievements)
    .where(type && eq(techAchievements.achievementType, type))
    .orderBy(...newestFirst)
    .limit(techAchievementsApi.list.mostRows + 1)
  // Amounts are blanked on the row, before `toFiling` shapes it, so the answer can't contain them
  // in any form.
  return rows.map(amountsFor(member)).map(toFiling)
}

export async function createFiling({ db, member, body, now, record }: CallOf<typeof techAchievementsApi.create>) {
  // The employee is looked up before the insert, so an unknown one is answered as not found and
  // not as a broken reference.
  if (!(await staffOf(db, [body.employee_id])).has(body.employee_id)) throw notFound('员工档案')
  // Amounts replace whatever `toRow` gives for them, so they have to follow its spread. They are
  // stored in cents, 1234.50 as 123450, and null stays null, since no amount is not the same as
  // zero.
  const [row] = await db
    .insert(techAchievements)
    .values({
      workspaceId: member.workspaceId,
      id: newId(now.getTime()),
      ...typedFields.toRow(body),
      valuationAmount: body.valuation_amount === null ? null : toCents(body.valuation_amount),
      cashRewardAmount: body.cash_reward_amount === null ? null : toCents(body.cash_reward_amount),
      createdAt: now,
      updatedAt: now,
    })
    .returning()
  if (!row) throw new Error('the new filing is not visible')
  record({ action: 'create', ...subjectOf(row) })
  return toFiling(row)
}

/**
 * Names the filing in the audit entry. This works for a removed one too, because the delete
 * returns the row it took.
 */
const subjectOf = ({ id, achievementName }: Row) =>
  ({ entityType: 'tech_achievement', entityId: id, entityDescription: achievementName }) as const

/**
 * Removal and submission share this condition. As it is part of the statement that changes the
 * row, only one of two simultaneous requests can match; the other finds the row filed or gone and
 * gets nothing back. Checking the status in a query beforehand would leave a gap between the two.
 */
const draft = (id: string) =>
  and(eq(techAchievements.id, existingId(id, '技术成果备案')), eq(techAchievements.status, 'draft'))

/** Nothing was found to change: either it has gone, or it has been submitted meanwhile. */
async function refusal(db: Db, id: string) {
  const [row] = await db.select({ id: techAchievements.id }).from(techAchievements).where(eq(techAchievements.id, id))
  return row ? changedMeanwhile('该备案已提交，不能再修改或删除') : notFound('技术成果备案')
}

export async function removeFiling({
  db,
  params,
  record,
}: CallOf<typeof techAchievementsApi.remove>): Promise<{ success: true }> {
  const [gone] = await db.delete(techAchievements).where(draft(params.id)).returning()
  if (!gone) throw await refusal(db, params.id)
  record({ action: 'delete', ...subjectOf(gone) })
  return { success: true }
}

export async function submitFiling({ db, params, now, record }: CallOf<typeof techAchievementsApi.submit>) {
  const [row] = await db
    .update(techAchievements)
    .set({ status: 'filed', updatedAt: now })
    .where(draft(params.id))
    .returning()
  if (!row) throw await refusal(db, params.id)
  // The former status needs no reading: the update matched, so it was 'draft'.
  record({ action: 'confirm', ...subjectOf(row), ...statusChange('draft', 'filed') })
  return toFiling(row)
}

/**
 * A workbook column together with the way its cell is read from a row. Amounts are handed over as
 * bigint cents, the rest as text.
 */
interface FilingColumn {
  title: string
  width: number
  value: (row: Row) => string | bigint | null
}

/**
 * A sheet holds a single type, so it gets a column just for the amount that this type has. The
 * record type makes the compiler demand an entry for a type added later.
 */
const amountColumns: Readonly<Record<Row['achievementType'], FilingColumn[]>> = {
  investment_deferral: [{ title: '评估金额（元）', width: 17, value: ({ valuationAmount }) => valuationAmount }],
  cash_reward: [{ title: '奖励金额（元）', width: 17, value: ({ cashRewardAmount }) => cashRewardAmount }],
  exemption: [],
}

const filingColumns = (type: Row['achievementType']): FilingColumn[] => [
  { title: '成果名称', width: 32, value: ({ achievementName }) => achievementName },
  { title: '备案日期', width: 13, value: ({ filingDate }) => filingDate },
  ...amountColumns[type],
  { title: '税务处理', width: 11, value: ({ taxTreatment }) => labelIn(TaxTreatments, '')(taxTreatment) },
  { title: '递延期限（月）', width: 15, value: ({ deferralPeriod }) => String(deferralPeriod ?? '') },
  { title: '状态', width: 9, value: ({ status }) => (status === 'draft' ? '草稿' : '已备案') },
  { title: '备注', width: 26, value: ({ remark }) => remark },
]

export async function exportFilings({ db, member, query, now, record }: CallOf<typeof techAchievementsApi.export>) {
  const { achievement_type: type, year } = query
  const company = await mainlandCompany(db)
  // Both ends of the year count: 2026 runs from 2026-01-01 to 2026-12-31. Unlike the list, the
  // export has no row limit.
  const rows = await db
    .select()
    .from(techAchievements)
    .where(
      and(
        eq(techAchievements.achievementType, type),
        sql`${techAchievements.filingDate} between ${`${year}-01-01`} and ${`${year}-12-31`}`,
      ),
    )
    .orderBy(...newestFirst)
  // The set asks for an employee with several filings just once.
  const staff = await staffOf(db, [...new Set(rows.map(({ employeeId }) => employeeId))])
  const label = labelIn(AchievementTypes, '')(type)
  const columns = filingColumns(type)
  // This is stricter than `amountsFor`: somebody with `deduction:manage` but no view of the
  // payroll gets the amounts, yet a masked number. An empty number is passed on as it is.
  const numberOf = (number: string) => (number && !seesPayroll(member) ? maskIdCardNo(number) : number)
  const file = await tableWorkbook([
    {
      sheet: label,
      above: [
        `${label}备案表`,
        `单位名称：${company.legalName ?? company.name}　　年度：${year}　　导出日期：${accountingDay(now)}`,
      ],
      columns: [
        { title: '姓名', width: 12 },
        { title: '证件类型', width: 14 },
        { title: '证件号码', width: 22 },
        ...columns,
      ],
      rows: rows.map(amountsFor(member)).map((row) => {
        // A filing whose employee isn't in `staff` keeps its row, with blank cells. The three
        // staff cells must stay in the order of the headings above; the others follow `columns`,
        // which also supplies their headings.
        const { name = '', idCardType = '', idCardNo } = staff.get(row.employeeId) ?? {}
        return [name, idCardType, numberOf(idCardNo ?? ''), ...columns.map(({ value }) => value(row))]
      }),
    },
  ])
  record({ action: 'export', entityType: 'tech_achievement', entityDescription: `${label} ${year}年` })
  return workbookAnswer(`${label}_${year}.xlsx`, file)
}
