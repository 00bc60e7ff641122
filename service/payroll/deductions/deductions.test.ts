/*
 * Tests the deductions mostly through requests, as the screens make them, and looks into the
 * database where the effect on wages and months has to be seen. Each test takes an owner and hires
 * staff whose register figure is 700, then enters deductions on one screen or both. The expected
 * sums show how the sources combine: entered deductions take the place of the register's 700 and
 * are not added to it.
 */
import readWorkbook from 'read-excel-file/node'
import { expect, it } from 'vitest'
import type { DeductionType } from '#domain/payroll/deductions/types.ts'
import { newId } from '../../core/ids.ts'
import { type Caller, openHouse } from '../../testing/house.ts'
import { payrollRecords } from '../tables.ts'
import { deductionsInForce } from '../tax-year/index.ts'

/**
 * One house serves all the tests. Each begins with an owner of its own, so a list holds only what
 * that test put there.
 */
const house = await openHouse()
type Company = Required<Caller>

async function hire(owner: Company, name = '王小明'): Promise<string> {
  const { body } = await house.request('POST /api/employees', owner, {
    name,
    hire_date: '2026-01-01',
    monthly_special_deduction: '700',
  })
  return body.id
}

const employeeTax = '/api/employee-tax-deductions'
const special = '/api/special-deductions'

interface Told {
  type: DeductionType
  amount: string
  details?: object
  start?: string
  end?: string | null
}
/**
 * Without a start the deduction runs from 2026-01-01, and without an end it stays open, so a test
 * names only the dates it is about.
 */
const add = (owner: Company, employee_id: string, { type, amount, details = {}, start, end = null }: Told) =>
  house.request(`POST ${employeeTax}`, owner, {
    employee_id,
    deduction_type: type,
    monthly_amount: amount,
    details,
    start_date: start ?? '2026-01-01',
    end_date: end,
  })

/**
 * Gives the sum in force for each month asked, in yuan: specialIn answers in cents, hence the
 * division by 100. An employee who isn't found becomes NaN, which fails the comparison instead of
 * passing as 0.
 */
const inMonths = async ({ id: userId, workspaceId }: Company, employee: string, ...months: number[]) => {
  const found = await house.database.transact({ userId, workspaceId }, (db) => deductionsInForce(db, [employee], 2026))
  return months.map((month) => Number(found.get(employee)?.specialIn(`2026-${String(month).padStart(2, '0')}`)) / 100)
}

it('lets each be claimed once at a time, however many try, and no loan beside a rent', async () => {
  const owner = await house.owner()
  const employee = await hire(owner)
  const parents = { type: 'elderly_support', amount: '3000', details: { is_only_child: true } } as const
  // The ten requests run at once on purpose. Each has to wait for the employee's lock before it
  // checks, so one is stored and the other nine find it there.
  const answers = await Promise.all(Array.from({ length: 10 }, () => add(owner, employee, parents)))
  expect(answers.map(({ status }) => status).sort()).toEqual([200, ...Array(9).fill(422)])

  const child = (child_name: string) =>
    add(owner, employee, { type: 'children_education', amount: '2000', details: { child_name } })
  // Education is claimed per child: a second name is accepted, but the first name again is
  // refused.
  expect([(await child('甲')).status, (await child('乙')).status, (await child('甲')).status]).toEqual([200, 200, 422])

  const loan = (start: string) => add(owner, employee, { type: 'housing_loan', amount: '1000', start })
  const rent = await add(owner, employee, {
    type: 'housing_rent',
    amount: '800',
    details: { city_tier: 3 },
    end: '2026-05-02',
  })
  expect(rent.status).toBe(200)
  // The rent ends on 2 May and the loan would start on 31 May. The days don't overlap, yet both
  // fall in May, so the loan is refused until 1 June.
  const { status, body } = await loan('2026-05-31')
  expect([status, body.message]).toEqual([422, expect.stringContaining('住房租金')])
  expect((await loan('2026-06-01')).status).toBe(200)
  // May has 3000 for the parents, 2 × 2000 for the children and 800 of rent, which makes 7800. In
  // June the loan's 1000 replaces the rent, which makes 8000.
  expect(await inMonths(owner, employee, 5, 6)).toEqual([7800, 8000])
})

it('works unposted wages out anew with every change, and counts a cancelled deduction until last month', async () => {
  const owner = await house.owner()
  const employee = await hire(owner)
  const { workspaceId } = owner
  const id = newId()
  // The wage goes straight into the table without any special deduction, so whatever figure
  // appears there later comes from the recalculation. The gross of 2,000,000 cents is 20,000 yuan.
  await house.database.transact({ userId: owner.id, workspaceId }, (db) =>
    db.insert(payrollRecords).values({
      workspaceId,
      id,
      employeeId: employee,
      period: '2026-12',
      taxMonth: '2026-12',
      grossSalary: 2_000_000n,
    }),
  )
  const wage = async () => {
    // Both columns hold cents, so the query divides them to compare in yuan.
    const query =
      'select special_deduction::int / 100 as special, income_tax::int / 100 as tax from payroll_records where id = $1'
    return (await house.superuser.query(query, [id])).rows[0]
  }
  const { body: loan } = await add(owner, employee, { type: 'housing_loan', amount: '1000', start: '2026-10-31' })
  expect(await wage()).toMatchObject({ special: 1000 })
  // Only the amount is sent, but it is judged together with the kept type, and a housing loan has
  // to be 1000.
  const later = await house.request(`PATCH ${employeeTax}/${loan.id}`, owner, { monthly_amount: '700' })
  expect([later.status, later.body.message]).toEqual([422, expect.stringContaining('1000元')])
  const cancelled = await house.request(`DELETE ${employeeTax}/${loan.id}`, owner)
  // The cancellation ends the loan with the last day of the month before the house's today, which
  // lies in December 2026 here.
  expect(cancelled.body).toMatchObject({ status: 'cancelled', end_date: '2026-11-30' })
  // A second cancellation meets a row already cancelled and is answered as a conflict.
  expect((await house.request(`DELETE ${employeeTax}/${loan.id}`, owner)).status).toBe(409)
  // A start on 31 October counts for the whole of October. The loan then holds for November and
  // ends before December, and September shows 0 because the register's 700 doesn't step in.
  expect(await inMonths(owner, employee, 9, 10, 11, 12)).toEqual([0, 1000, 1000, 0])
  expect(await wage()).toMatchObject({ special: 0 })
})

it('keeps bare amounts for payroll, checks them, and declares them in a workbook', async () => {
  const owner = await house.owner()
  const employee_id = await hire(owner)
  const child = { employee_id, deduction_type: 'child_education', monthly_amount: '0.50', start_date: '2026-03-01' }
  // Later fields override those of child, so each case below spoils a single field of an otherwise
  // valid request.
  const send = (more: object) => house.request(`POST ${special}`, owner, { ...child, ...more })
  for (const [wrong, message] of [
    [{ monthly_amount: '0' }, '月度金额必须大于0，最多保留两位小数'],
    [{ monthly_amount: '12.345' }, '月度金额必须大于0，最多保留两位小数'],
    [{ monthly_amount: '1.' }, '月度金额必须大于0，最多保留两位小数'],
    [{ annual_limit: '-1' }, '年度限额必须为非负金额，最多保留两位小数'],
    [{ start_date: '2023-02-29' }, '请选择有效的开始日期'],
    [{ end_date: '2026-02-28' }, '结束日期不能早于开始日期'],
    [{ remark: '字'.repeat(501) }, '备注不能超过500字'],
  ] as const)
    expect(await send(wrong)).toMatchObject({ status: 422, body: { message } })

  // Start and end may be the same day. The yearly limit of 5 is dropped to null, because the type
  // is not medical.
  const { body } = await send({ end_date: '2026-03-01', annual_limit: '5' })
  expect(body).toMatchObject({ monthly_amount: '0.50', annual_limit: null, details: '{}', status: 'expired' })
  const change = (more: object) => house.request(`PATCH ${special}/${body.id}`, owner, more)
  // Only the end is sent; it fails against the kept start of 1 March.
  expect((await change({ end_date: '2026-02-28' })).status).toBe(422)
  const changed = await change({ end_date: null, monthly_amount: '1200.00', remark: '二孩' })
  expect(changed.body).toMatchObject({ status: 'active', remark: '二孩' })
  // February gives 0 and not 700: a deduction entered for March already keeps the register's
  // figure out of the earlier month.
  expect(await inMonths(owner, employee_id, 2, 3)).toEqual([0, 1200])

  const active = await house.request(`GET ${special}?employee_id=${employee_id}&status=active`, owner)
  expect(active.body.deductions).toHaveLength(1)
  const file = await house.request(`GET ${special}/export?employee_id=${employee_id}`, owner)
  expect([file.status, file.headers.get('content-type')]).toEqual([200, expect.stringContaining('spreadsheet')])
  expect((await house.request(`DELETE ${special}/${body.id}`, owner)).body.deduction.id).toBe(body.id)
  // With the last entered deduction gone, the register's 700 counts again.
  expect(await inMonths(owner, employee_id, 3)).toEqual([700])
})

it('tells of each part in force where it is kept, and of the register’s figure only those who see the payroll', async () => {
  const owner = await house.owner()
  // The first employee gets a deduction on each screen, the second has nothing but the register's
  // figure.
  const [told, plain] = [await hire(owner), await hire(owner, '李雷')]
  await add(owner, told, { type: 'housing_loan', amount: '1000' })
  const bare = { deduction_type: 'child_education', monthly_amount: '2000', start_date: '2026-01-01' }
  await house.request(`POST ${special}`, owner, { employee_id: told, ...bare })
  // Turns each part into one line of text, so that the order of the answer doesn't matter once
  // sorted. The answer names employees by id, which is why the name is worked out here.
  const partsFor = async (caller: Caller) =>
    (await house.request(`GET ${employeeTax}/in-force`, caller)).body.deductions.map((part: Record<string, string>) =>
      [part.employee_id === plain ? '李雷' : '王小明', part.deduction_type, part.monthly_amount, part.kept_in].join(
        ' ',
      ),
    )
  const parts = ['王小明 children_education 2000.00 payroll', '王小明 housing_loan 1000.00 settings']
  // The two spaces after 李雷 are right: a register part has no type, and join writes null as an
  // empty text.
  expect((await partsFor(owner)).sort()).toEqual(['李雷  700.00 register', ...parts].sort())
  const clerk = await house.memberOf(owner.workspaceId, 'tax_specialist')
  // The clerk may see the entered deductions but not the payroll, so the part from the register is
  // missing.
  expect((await partsFor(clerk)).sort()).toEqual(parts)
})

it('declares what counts, whichever screen it was entered on', async () => {
  const owner = await house.owner()
  const employee_id = await hire(owner)
  await add(owner, employee_id, { type: 'elderly_support', amount: '3000', details: { is_only_child: true } })
  // A bare amount may be stored beside a detailed one of the same type; it just doesn't count, as
  // the sums below show.
  for (const [deduction_type, monthly_amount] of [
    ['elderly_support', '1500'],
    ['child_education', '1000'],
  ])
    await house.request(`POST ${special}`, owner, {
      employee_id,
      deduction_type,
      monthly_amount,
      start_date: '2026-01-01',
    })
  const { body } = await house.request('GET /api/employees', owner)
  // The 4000 is 3000 for the parents plus 1000 for the child. Neither the bare 1500 nor the
  // register's 700 is in it.
  expect(body.employees).toMatchObject([{ monthly_special_deduction: '700.00', special_deduction_in_force: '4000.00' }])
  const [sheet] = await readWorkbook(await house.download(`${special}/export?employee_id=${employee_id}`, owner))
  // Three heading lines and the column titles fill rows 0 to 3, so the deductions begin at row 4.
  expect(sheet?.data.slice(4, 6).map(([type, amount]) => [type, amount])).toEqual([
    ['赡养老人', 3000],
    ['子女教育', 1000],
  ])
})

it('tells nobody who may only look of relatives and illnesses, nor does the log', async () => {
  const owner = await house.owner()
  const employee = await hire(owner)
  await add(owner, employee, {
    type: 'elderly_support',
    amount: '3000',
    details: { is_only_child: true, parent_name: '王大山' },
  })
  await add(owner, employee, { type: 'serious_illness', amount: '0', details: { patient_name: '王大山' } })
  // The name and the illness stand in the remark here, a free text, so hiding the details alone
  // would not be enough.
  const illness = { employee_id: employee, monthly_amount: '100', start_date: '2026-01-01', remark: '王大山住院' }
  await house.request(`POST ${special}`, owner, { ...illness, deduction_type: 'medical' })
  await house.request(`POST ${special}`, owner, { ...illness, deduction_type: 'elderly_support' })

  const viewer = await house.memberOf(owner.workspaceId, 'viewer')
  const seen = await house.request(`GET ${employeeTax}`, viewer)
  // The viewer gets one of the two detailed rows, as the illness is left out altogether. This
  // match would let a parent's name pass; the search through the whole text below is what rules it
  // out.
  expect(seen.body.deductions).toMatchObject([{ monthly_amount: '3000.00', details: { is_only_child: true } }])
  const bare = await house.request(`GET ${special}`, viewer)
  // Of the two bare rows the medical one is missing, and the other has lost its remark.
  expect(bare.body.deductions).toMatchObject([{ deduction_type: 'elderly_support', remark: null }])
  const log = await house.request('GET /api/audit-logs', viewer)
  expect(JSON.stringify([seen.body, bare.body, log.body])).not.toMatch(/王大山|illness|medical/)
  expect((await add(viewer, employee, { type: 'housing_loan', amount: '1000' })).status).toBe(403)
  // A viewer may read but not add, while a plain employee may not even read.
  expect((await house.request(`GET ${employeeTax}`, await house.memberOf(owner.workspaceId, 'employee'))).status).toBe(
    403,
  )
})
