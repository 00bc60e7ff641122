/*
 * Builds the workbook of a register's booked entries within the range asked for, and records the
 * export. Rows are read with their employee, sifted, and handed to the filings code that lays them
 * out.
 */
import { and, asc, eq, isNotNull } from 'drizzle-orm'
import { entityOf, type IncomeContract } from '#domain/payroll/registers/api.ts'
import type { IncomeRegister } from '#domain/payroll/registers/register.ts'
import type { CallOf } from '../../core/http/serve.ts'
import { workbookAnswer } from '../../core/http/workbooks.ts'
import { refuse } from '../../core/refusal.ts'
import { declaredOf, declaredWorkbook } from '../filings/index.ts'
import { employees, withheldIncome } from '../tables.ts'
import { wanted } from './read.ts'

/** What is booked, for the tax authority's program. A bonus that joins the wages is declared with them. */
export const exportEntries =
  (register: IncomeRegister) =>
  async ({ db, query, record }: CallOf<IncomeContract['export']>) => {
    // A left join, because payees outside the staff have no employee row and would otherwise
    // vanish. Having a posting is what makes an entry booked.
    const rows = await db
      .select({ paid: withheldIncome, person: employees })
      .from(withheldIncome)
      .leftJoin(employees, eq(employees.id, withheldIncome.employeeId))
      .where(and(wanted(register, query), isNotNull(withheldIncome.postingId)))
      .orderBy(asc(withheldIncome.id))
    const declared = rows.filter(({ paid }) => paid.details.tax_method !== 'combined')
    // Also reached when there are booked entries but all of them are bonuses taxed together with
    // the wages.
    if (declared.length === 0)
      throw refuse(409, 'NOTHING_TO_EXPORT', '所选范围内没有需要单独申报的已过账记录，请先过账')
    const name = `${register.texts.exportName}.xlsx`
    record({ action: 'export', entityType: entityOf(register), entityDescription: name, affectedRows: rows.length })
    return workbookAnswer(name, await declaredWorkbook(declared.map(declaredOf)))
  }
