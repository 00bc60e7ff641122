/*
 * Checks the tax that recalculateYear writes into draft wages. Each case inserts one employee with
 * wages into a company, recalculates 2026 and compares the taxes of the drafts in order of month;
 * posted wages serve as history and are not compared. Pay is given as decimal text, while the
 * columns hold cents, so 1_500_000n is 15,000.00.
 */
import { asc, eq } from 'drizzle-orm'
import { expect, it } from 'vitest'
import { toCents, toDecimal } from '#domain/money.ts'
import type { Db } from '../../core/database/database.ts'
import { insertRows } from '../../core/database/insert-rows.ts'
import { newId } from '../../core/ids.ts'
import { openHouse } from '../../testing/house.ts'
import { employees, payrollRecords, withheldIncome } from '../tables.ts'
import { recalculateYear } from './index.ts'

const house = await openHouse()

/**
 * The month is both the one worked and the one paid, unless the third part sets another taxMonth.
 */
type Wage = [month: string, pay: string, more?: Partial<typeof payrollRecords.$inferInsert>]
/**
 * Months are compared and sorted as text, so the zero padding is needed to keep 2026-09 before
 * 2026-10.
 */
const months = (year: number, count: number) =>
  Array.from({ length: count }, (_, index) => `${year}-${String(index + 1).padStart(2, '0')}`)

/** A company with one employee and these wages, and the taxes of their drafts. */
async function taxesOf(
  wages: Wage[],
  employee: Partial<typeof employees.$inferInsert>,
  prepare?: (db: Db, at: { workspaceId: string; employeeId: string }) => Promise<unknown>,
) {
  const { workspaceId } = await house.owner()
  return house.database.transact({ workspaceId }, async (db) => {
    const employeeId = newId()
    await db
      .insert(employees)
      .values({ workspaceId, id: employeeId, name: '李明', hireDate: '2020-01-01', ...employee })
    // Taxes go in as zero, so any other figure in a draft comes from the recalculation. The spread
    // comes last to let a case override status, month or tax.
    await insertRows(
      db,
      payrollRecords,
      wages.map(([period, pay, more]) => ({
        workspaceId,
        id: newId(),
        employeeId,
        period,
        taxMonth: period,
        grossSalary: toCents(pay),
        socialInsurance: 0n,
        taxableIncome: 0n,
        incomeTax: 0n,
        status: 'draft',
        ...more,
      })),
    )
    // Has to run before the recalculation, which reads bonuses and pension contributions along
    // with the wages.
    await prepare?.(db, { workspaceId, employeeId })
    await recalculateYear(db, [employeeId], 2026, new Date())
    const rows = await db
      .select()
      .from(payrollRecords)
      .where(eq(payrollRecords.status, 'draft'))
      .orderBy(asc(payrollRecords.period))
    return rows.map(({ incomeTax }) => toDecimal(incomeTax))
  })
}

const lastYear = (pay: string): Wage[] => months(2025, 12).map((month) => [month, pay, { status: 'posted' }])
/**
 * Both ends are included: 7 and 8 give July and August.
 */
const drafts = (pay: string, first: number, last: number): Wage[] =>
  months(2026, last)
    .slice(first - 1)
    .map((month) => [month, pay])

it.each<[string, Wage[], Partial<typeof employees.$inferInsert>, string[]]>([
  [
    'counts since January where wages stood in the books before',
    [...lastYear('20000'), ...drafts('17000', 2, 2)],
    {},
    ['210.00'],
  ],
  [
    'counts since the month of hire',
    [...lastYear('20000'), ...drafts('10500', 7, 8)],
    { hireDate: '2026-07-06' },
    ['165.00', '165.00'],
  ],
  ['counts since the first wages of the company', drafts('10500', 7, 8), {}, ['165.00', '165.00']],
  [
    'brings along what was earned before the first wage here',
    drafts('10500', 7, 12),
    { openingCumulativeTaxable: -3_000_000n },
    ['0.00', '0.00', '0.00', '0.00', '0.00', '90.00'],
  ],
  [
    'has nothing to bring along into January',
    drafts('10500', 1, 1),
    { openingCumulativeTaxable: -3_000_000n },
    ['165.00'],
  ],
  [
    'gives 60,000 at once after a year with no more',
    [...lastYear('5000'), ...drafts('7000', 1, 10)],
    {},
    [...Array(8).fill('0.00'), '90.00', '210.00'],
  ],
  [
    'also where December’s wages are paid in January',
    [...lastYear('5000').slice(0, 11), ['2025-12', '7000', { taxMonth: '2026-01' }]],
    {},
    ['0.00'],
  ],
  [
    'leaves out the months between leaving and coming back',
    [
      ...months(2026, 3).map(
        (month): Wage => [month, '20000', { status: 'posted', taxableIncome: 1_500_000n, incomeTax: 66_000n }],
      ),
      ...drafts('20000', 9, 9),
    ],
    { hireDate: '2026-09-01' },
    ['1500.00'],
  ],
  ['takes each month of non-residents by itself', drafts('17000', 1, 2), { isResident: false }, ['990.00', '990.00']],
  ['but not after one with a month missing', [...lastYear('5000').slice(1), ...drafts('7000', 1, 1)], {}, ['60.00']],
])('%s', async (_, wages, employee, expected) => expect(await taxesOf(wages, employee)).toEqual(expected))

// By March there are 10,500 from wages and 36,000 from the combined bonus, less 1,000 of pension:
// 45,500 owes 2,030.00, of which 1,780.00 was withheld by February. The separate bonus leaves the
// wages untouched.
it('counts bonuses that join the wages, and posted pension contributions', async () => {
  const taxes = await taxesOf(drafts('8500', 1, 3), {}, (db, { workspaceId, employeeId }) =>
    insertRows(db, withheldIncome, [
      {
        workspaceId,
        id: newId(),
        employeeId,
        kind: 'annual_bonus',
        period: '2026-02',
        grossAmount: 3_600_000n,
        status: 'draft',
        details: { tax_method: 'combined' },
      },
      {
        workspaceId,
        id: newId(),
        employeeId,
        kind: 'annual_bonus',
        period: '2026-01',
        grossAmount: 9_900_000n,
        status: 'draft',
        details: { tax_method: 'separate' },
      },
      {
        workspaceId,
        id: newId(),
        employeeId,
        kind: 'pension_deduction',
        period: '2026-03',
        grossAmount: 100_000n,
        status: 'posted',
        details: { deductible_amount: '1000.00' },
      },
    ]),
  )
  // February's wage stays at 105.00 because it is counted before the bonus of its month.
  expect(taxes).toEqual(['105.00', '105.00', '250.00'])
})
