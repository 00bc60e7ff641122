import { and, eq, inArray, ne } from 'drizzle-orm'
import { entityOf, type IncomeContract } from '#domain/payroll/registers/api.ts'
import type { IncomeRegister, IncomeValues } from '#domain/payroll/registers/register.ts'
import type { Db } from '../../core/database/database.ts'
import type { CallOf } from '../../core/http/serve.ts'
import { refuse } from '../../core/refusal.ts'
import { withheldIncome } from '../tables.ts'
import { addEntries } from './changes.ts'

interface Row {
  line: number
  entry: IncomeValues
}

/** Somebody's contribution of a month is told once; the file's user learns which row says it again. */
async function refuseTwins(db: Db, rows: readonly Row[]): Promise<void> {
  const isOf = ({ employee_id, period }: IncomeValues) => `${employee_id} ${period}`
  const known = await db
    .select({ employee_id: withheldIncome.employeeId, period: withheldIncome.period })
    .from(withheldIncome)
    .where(
      and(
        eq(withheldIncome.kind, 'pension_deduction'),
        ne(withheldIncome.status, 'cancelled'),
        inArray(
          withheldIncome.employeeId,
          rows.map(({ entry }) => String(entry.employee_id)),
        ),
      ),
    )
  const told = new Set(known.map(({ employee_id, period }) => isOf({ employee_id: employee_id ?? '', period })))
  for (const { line, entry } of rows) {
    if (told.has(isOf(entry)))
      throw refuse(409, 'INCOME_EXISTS', `第 ${line} 行“所属期”：该员工本期已有扣除记录，没有导入任何数据`)
    told.add(isOf(entry))
  }
}

export const importEntries =
  (register: IncomeRegister) =>
  async ({ db, member, body, now, record }: CallOf<IncomeContract['import']>) => {
    if (register.kind === 'pension_deduction') await refuseTwins(db, body.rows)
    const entries = body.rows.map(({ entry }) => entry)
    await addEntries(db, register, member.workspaceId, entries, now)
    record({
      action: 'import',
      entityType: entityOf(register),
      entityDescription: `${register.texts.entry}记录 ${entries.length} 条`,
      affectedRows: entries.length,
    })
    return { created: entries.length }
  }
