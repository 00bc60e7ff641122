/*
 * Drives the wage endpoints over HTTP, from creating drafts to paying them, reversing the voucher
 * and reading payslips. The tests share one house and its clock, but each sets up a company of its
 * own, so their wages don't mix. Expected taxes follow from cumulative withholding: the income of
 * the year so far, less insurance, housing fund, 5000 a month and special deductions, is taxed as
 * a whole, and what was withheld before is taken off.
 */
import { expect, it } from 'vitest'
import type { PayrollRecord } from '#domain/payroll/wages/api.ts'
import { bookkeeperOf } from '../../testing/books.ts'
import { type Caller, openHouse } from '../../testing/house.ts'

const house = await openHouse()

/** A company with these people on its staff since January. */
async function companyWith(...names: string[]) {
  const owner = await house.owner()
  const staff: string[] = []
  for (const name of names) {
    const { body } = await house.request('POST /api/employees', owner, { name, hire_date: '2026-01-01' })
    staff.push(body.id)
  }
  const create = (period: string, items: object[], caller: Caller = owner) =>
    house.request('POST /api/payroll-records/batch', caller, { period, items })
  /** In the order of the names above: people who came in the same moment stand in any order. */
  const read = async (period: string): Promise<PayrollRecord[]> => {
    const { body } = await house.request(`GET /api/payroll-records?period=${period}`, owner)
    const staffPlace = ({ employee_id }: PayrollRecord) => staff.indexOf(employee_id)
    return body.records.sort((one: PayrollRecord, other: PayrollRecord) => staffPlace(one) - staffPlace(other))
  }
  // Sends neither a payment day nor a tax, so the service picks the day and has no shown tax to
  // compare.
  const post = async (period: string) =>
    house.request('POST /api/payroll-records/post', owner, {
      period,
      payroll_ids: (await read(period)).map(({ id }) => id),
    })
  return { owner, staff, create, read, post }
}

/**
 * With 20000 gross the first month is taxed on 20000 - 3000 - 5000 = 12000, which at 3% gives the
 * 360 that many tests expect. An empty other deduction counts as zero, and later fields override
 * these.
 */
const wage = (employee_id: string | undefined, gross_salary: string, more: object = {}) => ({
  employee_id,
  gross_salary,
  social_insurance: '2000',
  housing_fund: '1000',
  other_deduction: '',
  ...more,
})

it('creates each wage of a batch by itself, and names those that it refuses', async () => {
  const { owner, staff, create, read } = await companyWith('王芳', '李雷', '韩梅')
  const [wang, li, han] = staff
  await create('2026-01', [wage(wang, '20000')])
  // Only the first wage of 韩梅 can be created. 王芳 has one from the request before, 2999.99 less
  // 3000 falls a cent below zero, the second wage of 韩梅 meets the first of the same batch, and the
  // last amount is no number.
  const { body } = await create('2026-01', [
    wage(wang, '20000'),
    wage(li, '2999.99'),
    wage(han, '20000', { remark: '含加班费' }),
    wage(han, '20000'),
    wage(li, '一万'),
  ])
  expect(body).toMatchObject({ total_created: 1, total_failed: 4 })
  // A batch in which nothing succeeds still answers with its failures, by name.
  const onlyWrong = await create('2026-02', [wage(li, '一万')])
  expect(onlyWrong.body.failures).toMatchObject([{ employee_name: '李雷' }])
  expect(body.failures.map(({ employee_name, reason }: Record<string, string>) => `${employee_name}${reason}`)).toEqual(
    [
      '王芳本月已有工资单；需要更正时，请先删除草稿，或冲销其凭证',
      '李雷实发工资小于 0，请核对应发工资和各项扣除',
      '韩梅本月已有工资单；需要更正时，请先删除草稿，或冲销其凭证',
      '李雷金额格式不正确，最多两位小数',
    ],
  )
  expect((await read('2026-01'))[1]).toMatchObject({ income_tax: '360.00', net_salary: '16640.00', remark: '含加班费' })
  const single = (body: object) => house.request('POST /api/payroll-records', owner, { period: '2026-01', ...body })
  expect((await single(wage(wang, '20000'))).status).toBe(409)
  expect((await single(wage(li, '2999.99'))).status).toBe(422)
  // 5000 of special deduction lowers the base from 12000 to 7000, and 3% of that is 210.
  expect((await single(wage(li, '20000', { special_deduction: '5000' }))).body.income_tax).toBe('210.00')
})

it('makes up for a deduction told late, and lets a typed one stand', async () => {
  const { owner, staff, create, read, post } = await companyWith('王芳')
  const [wang] = staff
  for (const month of ['2026-01', '2026-02']) {
    await create(month, [wage(wang, '20000')])
    await post(month)
  }
  // Set only after January and February are posted, so their tax was withheld without it and March
  // has to catch up.
  await house.request(`PATCH /api/employees/${wang}`, owner, { monthly_special_deduction: '2000' })
  await create('2026-03', [wage(wang, '20000')])
  await create('2026-04', [wage(wang, '20000', { special_deduction: '0' })])
  const [march, april] = [...(await read('2026-03')), ...(await read('2026-04'))]
  // March deducts three months at once, 3 × 2000. The base of the year is 60000 - 9000 - 15000 -
  // 6000 = 30000, its tax 900, and 720 of it was withheld before.
  expect(march).toMatchObject({ special_deduction: '6000.00', income_tax: '180.00' })
  // The typed zero adds nothing for April, but the 6000 of March stay. The base reaches 42000,
  // past the 36000 of the 3% bracket, so the tax is 1680, less the 900 so far. March counts here
  // although it is still a draft.
  expect(april).toMatchObject({ special_deduction: '0.00', income_tax: '780.00' })
})

it('counts since the first wages of the company for everybody, also when they are entered later', async () => {
  const { owner, staff, create, read } = await companyWith('王芳', '李雷')
  await create('2026-02', [wage(staff[0], '20000')])
  expect((await read('2026-02'))[0]?.income_tax).toBe('360.00')
  await create('2026-01', [wage(staff[1], '20000')])
  // A January wage of somebody else makes January the company's first month, so 王芳 has two months
  // of 5000 in February: 17000 - 10000 = 7000, taxed with 210.
  expect((await read('2026-02'))[0]?.income_tax).toBe('210.00')
  const [first] = await read('2026-01')
  // Voiding the only January wage moves the start back to February. The voided record doesn't
  // stand in the way of a new one for the same person and month, as the last line shows.
  await house.request(`POST /api/payroll-records/${first?.id}/void`, owner)
  expect((await read('2026-02'))[0]?.income_tax).toBe('360.00')
  expect((await create('2026-01', [wage(staff[1], '20000')])).body.total_created).toBe(1)
})

// Each person has one wage, in a month of their own from January to June. Counted from January,
// every later month takes off another 5000: 50000 - 5000 leaves 45000 for the first, 50000 - 30000
// leaves 20000 for the sixth, whichever request is done first.
it('counts since the first wages for everybody, also when the first months are entered at once', async () => {
  const names = ['王芳', '李雷', '韩梅', '赵云', '马超', '黄忠']
  const { staff, create, read } = await companyWith(...names)
  const month = (place: number) => `2026-${String(place + 1).padStart(2, '0')}`
  await Promise.all(staff.map((id, place) => create(month(place), [wage(id, '53000')])).toReversed())
  const bases = await Promise.all(staff.map(async (_, place) => (await read(month(place)))[0]?.taxable_income))
  expect(bases).toEqual(['45000.00', '40000.00', '35000.00', '30000.00', '25000.00', '20000.00'])
})

// Seen from December 2026, next month is accepted and the month after it is refused.
it.each([
  ['2018-12', 422],
  ['2027-01', 200],
  ['2027-02', 422],
])('answers wages of %s, entered in December 2026, with %d', async (month, status) => {
  const { staff, create } = await companyWith('王芳')
  expect((await create(month, [wage(staff[0], '20000')])).status).toBe(status)
})

it('creates one record a month for each person, whoever tries at once', async () => {
  const { staff, create, read } = await companyWith('王芳', '李雷')
  // Every other request names the people in reverse, so the result can't hang on one order.
  // Requests that created nothing are filtered out; a single 2 remains, which also rules out two
  // requests creating one wage each.
  const tries = await Promise.all(
    Array.from({ length: 20 }, (_, place) =>
      create(
        '2026-01',
        (place % 2 ? staff : staff.toReversed()).map((id) => wage(id, '20000')),
      ),
    ),
  )
  expect(tries.map(({ body }) => body.total_created).filter(Boolean)).toEqual([2])
  expect(await read('2026-01')).toHaveLength(2)
})

it('posts all or none, once, whoever tries at once, and takes them back with their voucher', async () => {
  const { owner, create, staff, read, post } = await companyWith('王芳', '李雷')
  await create(
    '2026-01',
    staff.map((id) => wage(id, '20000')),
  )
  await create('2026-02', [wage(staff[0], '20000')])
  const [draft] = await read('2026-02')
  const [first, second] = await read('2026-01')
  // The second id is a draft, but of February, and it must stop the January wage beside it from
  // being posted.
  const mixed = { period: '2026-01', payroll_ids: [first?.id, draft?.id] }
  expect((await house.request('POST /api/payroll-records/post', owner, mixed)).status).toBe(409)

  const tries = await Promise.all(Array.from({ length: 20 }, () => post('2026-01')))
  expect(tries.filter(({ status }) => status === 200).map(({ body }) => body.posted_count)).toEqual([2])
  // Posted wages can be neither voided nor deleted; only reversing their voucher, below, makes
  // them drafts again.
  for (const act of [`POST /api/payroll-records/${first?.id}/void`, `DELETE /api/payroll-records/${second?.id}`])
    expect((await house.request(act, owner)).status).toBe(409)

  const [voucher] = (await house.request('GET /api/journal-entries', owner)).body.entries
  expect(await bookkeeperOf(house).reverse(owner, voucher.id)).toBe(200)
  expect((await read('2026-01')).map(({ status }) => status)).toEqual(['draft', 'draft'])
  expect((await house.request(`DELETE /api/payroll-records/${first?.id}`, owner)).status).toBe(200)
  // The January draft of 李雷 still marks the company's first month. 王芳 has lost her January income
  // but keeps two months of 5000, so 7000 is taxed in February.
  expect((await read('2026-02'))[0]?.income_tax).toBe('210.00')
})

it('shows employees their own posted payslips, and notes who has looked once a day', async () => {
  // This is 23:55 in China, so the ten minutes added further down lead into the next day.
  house.clock.now = new Date('2026-12-23T15:55:00Z')
  const { owner, staff, create, post } = await companyWith('王芳', '李雷')
  const employee = await house.memberOf(owner.workspaceId, 'employee')
  await house.superuser.query('update employees set linked_user_id = $1 where id = $2', [employee.id, staff[0]])
  const own = async () => (await house.request('GET /api/payroll-records?period=2026-11', employee)).body
  await create(
    '2026-11',
    staff.map((id) => wage(id, '20000')),
  )
  // The wage is still a draft and stays hidden, yet this look is already the one noted for the
  // day.
  expect(await own()).toEqual({ records: [], special_deductions: {} })
  await post('2026-11')
  expect((await own()).records).toMatchObject([{ employee_name: '王芳' }])

  // Looks at the same moment must not add notes of their own either.
  await Promise.all([own(), own(), own()])
  const looks = async () =>
    (
      await house.superuser.query(
        `select count(*)::int from audit_logs where workspace_id = $1 and user_id = $2 and action = 'payroll_record_view'`,
        [owner.workspaceId, employee.id],
      )
    ).rows[0].count
  expect(await looks()).toBe(1)
  house.later(10 * 60_000)
  await own()
  expect(await looks()).toBe(2)

  // The owner is linked to no employee, so the list is empty. Without a period there are no
  // special deductions either.
  const ownOf = async (caller: Caller) => (await house.request('GET /api/payroll-records?own=true', caller)).body
  expect(await ownOf(owner), 'whoever may see all wages asks for their own').toEqual({
    records: [],
    special_deductions: {},
  })
  expect((await ownOf(employee)).records).toHaveLength(1)
  const [{ entity_description: noted }] = (await house.request('GET /api/audit-logs?limit=1', owner)).body
  expect(noted).toBe('本人 各月 工资单')
})

it('pays wages on the day that somebody names, by a voucher that only a reversal corrects', async () => {
  const { owner, staff, create, read } = await companyWith('王芳')
  await create('2026-11', [wage(staff[0], '20000')])
  const payroll_ids = (await read('2026-11')).map(({ id }) => id)
  const post = (payment_date: string) =>
    house.request('POST /api/payroll-records/post', owner, { period: '2026-11', payroll_ids, payment_date })
  // February 2027 is more than a month ahead of the clock, so the payment is refused and the
  // drafts remain for the next try.
  expect((await post('2027-02-05')).body.message).toMatch(/最多提前一个月/)
  expect((await post('2026-12-10')).status).toBe(200)
  const entries = async () => (await house.request('GET /api/journal-entries', owner)).body.entries
  const [paid] = await entries()
  expect(paid).toMatchObject({ entry_date: '2026-12-10', is_fixed: true, is_reversed: false })
  const { body: reversal } = await house.request(`POST /api/journal-entries/${paid.id}/reverse`, owner)
  // The reversal is itself only a draft, but the paid voucher already counts as reversed.
  expect(reversal).toMatchObject({ status: 'draft', is_fixed: true })
  expect((await entries()).find(({ id }: { id: string }) => id === paid.id)).toMatchObject({ is_reversed: true })
})
