/*
 * Tests tax losses and research expenses through the HTTP routes, and through the functions that
 * returns call inside a transaction. Each test makes its own owner, so the records of one don't
 * show up in the sums of another. Several requests are sent at once to prove that only one of them
 * wins; which one that is stays open, so later expectations follow from the answers.
 */
import { expect, it } from 'vitest'
import { toCents } from '#domain/money.ts'
import { newId } from '../../core/ids.ts'
import { type Caller, openHouse } from '../../testing/house.ts'
import { taxFilingForms } from '../tables.ts'
import { openLossesFor, superDeductionUntil, takeLosses } from './index.ts'

const house = await openHouse()
type Company = Required<Caller>

const addLoss = (owner: Company, loss_year: number, original_amount: string, years = 5) =>
  house.request('POST /api/tax-loss-carryforward', owner, {
    loss_year,
    original_amount,
    expiry_year: loss_year + years,
  })
const losses = async (owner: Company) => (await house.request('GET /api/tax-loss-carryforward', owner)).body

/**
 * For functions that take a database handle and have no route: runs the work in a transaction as
 * this owner, in the owner's workspace.
 */
const inBooks = <T>({ id: userId, workspaceId }: Company, work: Parameters<typeof house.database.transact<T>>[1]) =>
  house.database.transact({ userId, workspaceId }, work)

/**
 * Stands in for confirming a return by its route. The form has to be inserted before the losses
 * are taken, because each use of a loss points at the return's id. `income` is passed on directly
 * as the amount of losses to take, so the figures can stay empty.
 */
async function confirmAnnual(owner: Company, year: number, income: string): Promise<string> {
  const id = newId()
  const { workspaceId } = owner
  await inBooks(owner, async (db) => {
    await db.insert(taxFilingForms).values({
      workspaceId,
      id,
      formType: 'cit_annual',
      fiscalYear: year,
      periodType: 'annual',
      periodNumber: 12,
      status: 'confirmed',
      figures: {},
      formData: { taxpayer_name: '测试公司', filing_period: '', tax_rate: null, is_small_micro: false },
    })
    await takeLosses(db, { workspaceId, id, year, losses: toCents(income) })
  })
  return id
}

it('keeps one loss for each year, with its term and what is left of it', async () => {
  const owner = await house.owner()
  // Five equal requests race for one year: one is stored, the other four meet the unique year and
  // get 409.
  const answers = await Promise.all(Array.from({ length: 5 }, () => addLoss(owner, 2025, '1000.50')))
  expect(answers.map(({ status }) => status).sort()).toEqual([200, 409, 409, 409, 409])
  expect((await addLoss(owner, 2018, '300')).body).toMatchObject({ status: 'expired', expiry_year: 2023 })
  // Refused in turn: an amount of zero, a negative one, a term of four years, and a year that is
  // still to come.
  for (const [year, amount, years] of [
    [2024, '0', 5],
    [2024, '-5', 5],
    [2024, '5', 4],
    [2027, '5', 5],
  ] as const)
    expect((await addLoss(owner, year, amount, years)).status).toBe(422)
  expect(await losses(owner)).toMatchObject([
    { loss_year: 2025, original_amount: '1000.50', remaining_amount: '1000.50', status: 'active' },
    { loss_year: 2018 },
  ])
})

it('uses up the oldest losses first, by confirmed annual returns alone, of which the last one of a year counts', async () => {
  const owner = await house.owner()
  for (const [year, amount] of [
    [2020, '50'],
    [2021, '100'],
    [2024, '200'],
  ] as const)
    await addLoss(owner, year, amount)
  // What a return of the given year could still deduct, in cents.
  const open = (year: number) => inBooks(owner, (db) => openLossesFor(db, year))
  // The loss of 2020 lasts until 2025 and that of 2021 until 2026. So 2025 can use 50 + 100 + 200,
  // 2026 only 100 + 200, and 2027 only the 200 of 2024.
  expect([await open(2025), await open(2026), await open(2027)]).toEqual([35_000n, 30_000n, 20_000n])

  // The 250 takes all 100 of 2021 and then 150 of 2024; the loss of 2020 is out of its term and
  // keeps its 50. The list starts with the latest year.
  await confirmAnnual(owner, 2026, '250')
  const left = async () => (await losses(owner)).map((loss: { remaining_amount: string }) => loss.remaining_amount)
  expect(await left()).toEqual(['50.00', '0.00', '50.00'])
  // For 2026 the full 300 is open again, since a new return of that year would replace the
  // confirmed one. The other years see what it took: 50 + 50 remain for 2025, and 50 for 2027.
  expect([await open(2025), await open(2026), await open(2027)]).toEqual([10_000n, 30_000n, 5000n])
  // Only 50 is open for 2027, so 51 can't be covered in full and nothing is taken.
  await expect(confirmAnnual(owner, 2027, '51')).rejects.toThrow('重新生成')

  // A second return of 2026 replaces the uses of the first: 2024 gets its 150 back, and 2021 gives
  // 30 instead of 100.
  await confirmAnnual(owner, 2026, '30')
  expect(await left()).toEqual(['200.00', '70.00', '50.00'])
  // The latest year comes first, so `unused` is the loss of 2024, which no return uses any more,
  // and `used` that of 2021.
  const [unused, used] = await losses(owner)
  const remove = (id: string) => house.request(`DELETE /api/tax-loss-carryforward/${id}`, owner)
  expect([(await remove(used.id)).status, (await remove(unused.id)).status]).toEqual([409, 200])
})

const addResearch = (owner: Company, more: object) =>
  house.request('POST /api/rd-expense-deductions', owner, { fiscal_year: 2026, super_deduction_rate: 1, ...more })
const confirm = (owner: Company, id: string) => house.request(`PUT /api/rd-expense-deductions/${id}/confirm`, owner)

it('works out the super deduction and holds other costs to a tenth of the rest', async () => {
  const owner = await house.owner()
  const costs = { personnel_cost: '60000', direct_cost: '40000' }
  // The other five costs come to 100000, so 10000 is the most that other costs may be, and one
  // cent more is refused. Without any of the five the limit is zero.
  expect((await addResearch(owner, { ...costs, other_cost: '10000.01' })).status).toBe(422)
  expect((await addResearch(owner, { other_cost: '0.01' })).status).toBe(422)
  const { body } = await addResearch(owner, { ...costs, other_cost: '10000' })
  expect(body).toMatchObject({ total_rd_expense: '110000.00', super_deduction_amount: '110000.00', status: 'draft' })
  // 100000 at a rate of 0.75 gives 75000. No quarter is sent, so this is a record of the whole
  // year.
  const { body: less } = await addResearch(owner, { ...costs, fiscal_year: 2022, super_deduction_rate: 0.75 })
  expect(less).toMatchObject({ quarter: null, super_deduction_rate: 0.75, super_deduction_amount: '75000.00' })
  const list = await house.request('GET /api/rd-expense-deductions?year=2022&status=draft', owner)
  expect(list.body).toEqual([less])
})

it('confirms records of a year either by quarter or as a whole, so that nothing is deducted twice', async () => {
  const owner = await house.owner()
  const ids: string[] = []
  for (const quarter of [1, 3, null]) ids.push((await addResearch(owner, { quarter, design_cost: '100' })).body.id)
  const [first = '', third = '', whole = ''] = ids
  const deducted = (quarter: number) => inBooks(owner, (db) => superDeductionUntil(db, 2026, quarter))
  expect(await deducted(4)).toBe(0n)
  // Whichever is confirmed first wins. Its repetition fails because it is no longer a draft, and
  // both requests for the other kind fail because the year is already counted in the first way.
  const answers = await Promise.all([first, whole, first, whole].map((id) => confirm(owner, id)))
  expect(answers.map(({ status }) => status).sort()).toEqual([200, 409, 409, 409])

  const byQuarter = answers[0]?.status === 200 || answers[2]?.status === 200
  expect((await confirm(owner, third)).status).toBe(byQuarter ? 200 : 409)
  expect((await house.request('GET /api/rd-expense-deductions/summary/x', owner)).status).toBe(422)
  const { body } = await house.request('GET /api/rd-expense-deductions/summary/2026', owner)
  // By quarter, the first and third count and the draft of the whole year doesn't; otherwise the
  // whole year stands alone.
  expect(body).toMatchObject(
    byQuarter
      ? { record_count: 2, total_super_deduction: '200.00' }
      : { record_count: 1, total_super_deduction: '100.00' },
  )
  // Nothing may be deducted in the first quarter. The third quarter's 100 is added only by the
  // fourth, while a record of the whole year counts in full from the second.
  const expected = byQuarter ? [0n, 10_000n, 20_000n] : [0n, 10_000n, 10_000n]
  expect([await deducted(1), await deducted(2), await deducted(4)]).toEqual(expected)

  const remove = (caller: Company, id: string) => house.request(`DELETE /api/rd-expense-deductions/${id}`, caller)
  const confirmed = byQuarter ? first : whole
  expect((await remove(await house.memberOf(owner.workspaceId, 'member'), confirmed)).status).toBe(403)
  expect((await remove(owner, confirmed)).status).toBe(200)
  // With the first quarter gone, the third still gives 100; without the whole year nothing is
  // left.
  expect(await deducted(4)).toBe(byQuarter ? 10_000n : 0n)
})
