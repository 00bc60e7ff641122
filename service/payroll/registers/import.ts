/*
 * Takes the rows of an imported file into one income register. Pension deductions are looked up
 * row by row, by employee and month; in the other registers a file is refused only as a whole,
 * when it holds nothing new. Both checks run before addEntries and refuse by throwing 409, so that
 * none of the rows is entered. The audit record and the count for the caller follow once the
 * entries are in.
 */
import { and, eq, inArray, ne, notInArray } from 'drizzle-orm'
import { accountingDay, monthOf } from '#domain/dates.ts'
import { entityOf, type IncomeContract } from '#domain/payroll/registers/api.ts'
import type { IncomeRegister, IncomeValues } from '#domain/payroll/registers/register.ts'
import type { Db } from '../../core/database/database.ts'
import { hold } from '../../core/hold.ts'
import type { CallOf } from '../../core/http/serve.ts'
import { refuse } from '../../core/refusal.ts'
import { withheldIncome } from '../tables.ts'
import { addEntries } from './changes.ts'
import { columnsOf, valuesOf } from './entries.ts'

interface Row {
  line: number
  entry: IncomeValues
}

/** Somebody's contribution of a month is told once; the file's user learns which row says it again. */
async function refuseTwins(db: Db, rows: readonly Row[]): Promise<void> {
  const isOf = ({ employee_id, period }: IncomeValues) => `${employee_id} ${period}`
  // Whatever is not cancelled holds its month, a draft as much as a posted deduction.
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
    // Added as the rows go by, so that a month told twice within the file is refused at its second
    // row, even when the table knows nothing of it.
    told.add(isOf(entry))
  }
}

/**
 * The same file once more, or sent again after its answer was lost, would declare and pay everything twice. A file that
 * brings anything new is taken as it is: people may well get the same amount twice in a month.
 */
async function refuseKnownFile(db: Db, register: IncomeRegister, rows: readonly Row[], now: Date): Promise<void> {
  // Held before the table is read: of two equal files sent at once, the second has to wait and
  // then find the rows of the first.
  await hold(db, `import ${register.kind}`)
  const month = monthOf(accountingDay(now))
  // File rows and table rows both go through valuesOf, so that equal entries give equal text.
  const wordsOf = (columns: ReturnType<typeof columnsOf>) => JSON.stringify(valuesOf(register, columns))
  const wanted = rows.map(({ entry }) => columnsOf(register, entry, month))
  const known = await db
    .select()
    .from(withheldIncome)
    .where(
      and(
        eq(withheldIncome.kind, register.kind),
        notInArray(withheldIncome.status, ['void', 'cancelled']),
        inArray(withheldIncome.period, [...new Set(wanted.map(({ period }) => period))]),
      ),
    )
  const left = known.map(wordsOf)
  const isKnown = (words: string) => {
    const place = left.indexOf(words)
    // A known entry answers for one row only. With two equal entries in the table, the third equal
    // row of a file finds none left, and the file is taken with all three.
    if (place >= 0) left.splice(place, 1)
    return place >= 0
  }
  if (!wanted.map(wordsOf).every(isKnown)) return
  throw refuse(409, 'INCOME_EXISTS', '文件中的记录都已录入，没有导入任何数据；确实需要再登记一次的，请逐条新增')
}

export const importEntries =
  (register: IncomeRegister) =>
  async ({ db, member, body, now, record }: CallOf<IncomeContract['import']>) => {
    if (register.kind === 'pension_deduction') await refuseTwins(db, body.rows)
    else await refuseKnownFile(db, register, body.rows, now)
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
