/*
 * Reads labour contracts from the register. The list skips the texts and shapes each row by the
 * given day and by whether the reader may know the terms; a single contract is read whole, and
 * `textOf` gives its signed text or one put together from its fields. `listContracts` relies on
 * its caller for `hasTerms`, the question that `seesTerms` answers.
 */
import { desc, eq, getTableColumns } from 'drizzle-orm'
import type { Day } from '#domain/dates.ts'
import { endOfNumber } from '#domain/id-number.ts'
import { formatAmount, toDecimal } from '#domain/money.ts'
import { labelOf } from '#domain/options.ts'
import { type LaborContract, type LaborContractStatus, laborContractsApi } from '#domain/payroll/contracts/api.ts'
import { LaborContractTypeLabels } from '#domain/payroll/contracts/types.ts'
import { can, type Member } from '../../core/access/access.ts'
import type { Db } from '../../core/database/database.ts'
import { fields } from '../../core/fields.ts'
import { existingId, notFound } from '../../core/refusal.ts'
import { seesPayroll } from '../access.ts'
import { laborContracts } from '../tables.ts'

type ContractRow = typeof laborContracts.$inferSelect

/** Whoever draws contracts up knows the pay in them. */
export const seesTerms = (member: Member): boolean => seesPayroll(member) || can(member, 'labor_contract:manage')

/** A list doesn't read the texts, which are many pages long. */
const { content: _, ...terms } = getTableColumns(laborContracts)
type Terms = Omit<ContractRow, 'content'>

/**
 * Termination outranks the end date and counts from its own day; one that lies ahead changes
 * nothing yet. The last day still belongs to the contract: ending on 2026-12-31, it is active that
 * day and expired the next. Without an end date it doesn't expire.
 */
function statusOf({ terminatedOn, endDate }: Terms, today: Day): LaborContractStatus {
  if (terminatedOn && terminatedOn <= today) return 'terminated'
  return endDate && endDate < today ? 'expired' : 'active'
}

const contractFields = fields('id employee_name contract_type position start_date end_date')

/**
 * Spreading false adds nothing, so without the terms `monthly_salary` is absent, not null. The ID
 * number is then cut down to its end.
 */
const toContract = (row: Terms, today: Day, hasTerms: boolean): LaborContract => ({
  ...contractFields.toPayload(row),
  id_card_no: row.idCardNo && !hasTerms ? endOfNumber(row.idCardNo) : row.idCardNo,
  status: statusOf(row, today),
  ...(hasTerms && { monthly_salary: toDecimal(row.monthlySalary) }),
})

/** The newest first. */
export async function listContracts(db: Db, today: Day, hasTerms: boolean): Promise<LaborContract[]> {
  // The extra row beyond `mostRows` tells a cut-off list from a complete one.
  const rows = await db
    .select(terms)
    .from(laborContracts)
    .orderBy(desc(laborContracts.startDate), desc(laborContracts.id))
    .limit(laborContractsApi.list.mostRows + 1)
  return rows.map((row) => toContract(row, today, hasTerms))
}

export async function findContract(db: Db, id: string): Promise<ContractRow> {
  const [row] = await db
    .select()
    .from(laborContracts)
    .where(eq(laborContracts.id, existingId(id, '劳动合同')))
  if (!row) throw notFound('劳动合同')
  return row
}

/** The text as it was signed; of a contract that came without one, what is known of it. */
export const textOf = (row: ContractRow): string =>
  row.content ||
  [
    '# 劳动合同',
    '',
    `员工姓名：${row.employeeName}`,
    `身份证号：${row.idCardNo ?? ''}`,
    `合同类型：${labelOf(LaborContractTypeLabels, row.contractType)}`,
    `职位：${row.position}`,
    `月薪：${formatAmount(row.monthlySalary)}`,
    `起始日期：${row.startDate}`,
    `终止日期：${row.endDate ?? '无固定期限'}`,
  ].join('\n')
