/*
 * Drives the income registers through their HTTP API, from draft to posted entry and back, and
 * checks the vouchers, tax filings and lists that result. The tests share one house, but each
 * opens a company of its own, so that vouchers and taxes of one test do not reach the next.
 * Entries are added first, then posted, and mostly undone by reversing the voucher found for them.
 * Several tests send requests at the same time, to prove that the outcome does not hang on which
 * comes first.
 */
import { expect, it } from 'vitest'
import type { JournalEntryLine } from '#domain/bookkeeping/api.ts'
import { chanceFrom } from '#domain/chance.ts'
import { sumOf, toCents } from '#domain/money.ts'
import { incomeRegisters } from '#domain/payroll/registers/registers.ts'
import { SystemRoles } from '#domain/permissions.ts'
import { bookkeeperOf, type Company } from '../../testing/books.ts'
import { openHouse } from '../../testing/house.ts'

const house = await openHouse()
const { openBelow, reverse } = bookkeeperOf(house)

/**
 * Status and message are compared together, so that a refused entry shows its reason in the
 * failure.
 */
const add = async (company: Company, path: string, entry: object) => {
  const { status, body } = await house.request(`POST /api/${path}`, company, entry)
  expect([status, body.message]).toEqual([200, undefined])
  return body
}
const hire = async (company: Company, name = '王芳') =>
  (await add(company, 'employees', { name, hire_date: '2026-01-01', department: '研发部' })).id
/**
 * The answer is handed back unchecked, because many tests expect the posting to be refused.
 */
const post = (company: Company, path: string, id: string, body = {}) =>
  house.request(`POST /api/${path}/${id}/post`, company, body)

/**
 * Finds a voucher by its exact description, which is made of the register's name, the payee where
 * it may be shown, and the month. Without a match the destructuring throws, and the test fails
 * there.
 */
async function voucherOf(company: Company, description: string) {
  const { body: vouchers } = await house.request('GET /api/journal-entries', company)
  const { id } = vouchers.entries.find((one: { description: string }) => one.description === description)
  const { body } = await house.request(`GET /api/journal-entries/${id}`, company)
  // A line whose debit is 0.00 is a credit and gets a minus: 66.67 on the credit side of 2221
  // reads '2221 -66.67'.
  const lines = body.lines.map(({ account, debit_amount, credit_amount }: JournalEntryLine) =>
    [account.code, debit_amount === '0.00' ? `-${credit_amount}` : debit_amount].join(' '),
  )
  return { id: body.id, date: body.entry_date, lines }
}

const dividend = {
  shareholder_name: '李雷',
  id_card_no: '11010519491231002X',
  payment_date: '2026-11-10',
  dividend_amount: '333.33',
}

it('books a payment once, whoever tries at once, declares it, and takes it back with its voucher', async () => {
  const company = await house.owner()
  const path = 'dividend-payments'
  const { id, ...draft } = await add(company, path, dividend)
  // 20% of 333.33 is 66.666, rounded to 66.67; the net payment is what remains, 266.66, so that
  // both add up to the dividend again.
  expect(draft).toMatchObject({ withholding_tax: '66.67', net_payment: '266.66', status: 'draft' })

  // Ten postings of one draft race each other. One finds it still a draft and books it; the other
  // nine must get 409 and leave no second voucher behind.
  const tries = await Promise.all(Array.from({ length: 10 }, () => post(company, path, id)))
  expect(tries.map(({ status }) => status).sort()).toEqual([200, ...Array(9).fill(409)])
  const voucher = await voucherOf(company, '分红 李雷 2026-11')
  expect(voucher).toMatchObject({ date: '2026-11-10', lines: ['3104 333.33', '2221 -66.67', '1002 -266.66'] })
  const filed = async () => (await house.request('GET /api/iit-filings', company)).body[0]
  expect(await filed()).toMatchObject({ period: '2026-11', unpaid_tax: '66.67', employee_count: 1 })
  // A posted entry cannot be deleted, since its voucher would stay behind; the voucher has to be
  // reversed first.
  expect((await house.request(`DELETE /api/${path}/${id}`, company)).status).toBe(409)
  expect((await house.request(`GET /api/${path}/export?period=2026-11`, company)).status).toBe(200)

  expect(await reverse(company, voucher.id)).toBe(200)
  expect(await filed()).toMatchObject({ unpaid_tax: '0.00' })
  // With its voucher reversed the payment counts no longer: the export of the month, open a moment
  // ago, is refused, and the entry can be deleted.
  expect((await house.request(`GET /api/${path}/export?period=2026-11`, company)).status).toBe(409)
  expect((await house.request(`DELETE /api/${path}/${id}`, company)).status).toBe(200)
})

it('keeps what two people change in an entry at the same time, and refuses what is wrong with the whole', async () => {
  const company = await house.owner()
  const { id } = await add(company, 'dividend-payments', dividend)
  const change = (body: object) => house.request(`PATCH /api/dividend-payments/${id}`, company, body)
  // Each change touches another field, so a request that wrote back the whole entry as it had read
  // it would undo one of the others.
  const changes = [{ dividend_amount: '1000' }, { remark: '年度分红' }, { payment_date: '2026-11-20' }]
  expect((await Promise.all(changes.map(change))).map(({ status }) => status)).toEqual([200, 200, 200])
  // An empty change alters nothing and returns the entry as it stands. The tax has followed the
  // new amount: 20% of 1000 is 200.00.
  expect((await change({})).body).toMatchObject({
    shareholder_name: '李雷',
    dividend_amount: '1000.00',
    withholding_tax: '200.00',
    remark: '年度分红',
    payment_date: '2026-11-20',
  })
  expect(await change({ shareholder_name: '' })).toMatchObject({ status: 422, body: { message: '请填写股东姓名' } })
})

it('takes a file once, also when its answer was lost, and everything that is new in the next one', async () => {
  const company = await house.owner()
  const send = (...remarks: string[]) =>
    house.request('POST /api/dividend-payments/import/csv', company, {
      rows: remarks.map((remark, place) => ({ line: place + 2, entry: { ...dividend, remark } })),
    })
  // Two equal rows within one file are no reason to refuse it. Of the two files sent at once, the
  // later finds both its rows entered by the earlier.
  const answers = await Promise.all([send('甲', '甲'), send('甲', '甲')])
  expect(answers.map(({ status }) => status).sort()).toEqual([200, 409])
  // One row of this kind is covered by the two already entered. Three are not: the third is new,
  // and then the whole file is taken, which creates 3 entries and not 1.
  expect((await send('甲')).body.message).toContain('都已录入')
  expect((await send('甲', '甲', '甲')).body).toEqual({ created: 3 })
})

it('shows the pay of the staff to nobody but those who may see the payroll, and viewers no whole numbers', async () => {
  const company = await house.owner()
  await add(company, 'dividend-payments', dividend)
  // Roles are gathered by the rights of a register, not by its path, because several registers may
  // share the same rights.
  const seeing: Record<string, string[]> = { staff: [], classified: [], deduction: [] }
  for (const role of SystemRoles) {
    const member = await house.memberOf(company.workspaceId, role)
    for (const { path, rights } of incomeRegisters) {
      const answers = await Promise.all(
        [`/api/${path}`, `/api/${path}/export`].map((at) => house.request(`GET ${at}`, member)),
      )
      const [list, file] = answers.map(({ status }) => status)
      if (list === 200) seeing[rights]?.push(role)
      else expect([list, file], `${role} ${path}`).toEqual([403, 403])
    }
  }
  // A role is pushed once for each register it can read, so the set takes out the repeats before
  // comparing.
  const rolesOf = (rights: string) => [...new Set(seeing[rights])].sort().join(' ')
  expect(rolesOf('staff')).toBe('admin finance_specialist')
  expect(rolesOf('classified')).toBe('admin finance_specialist member tax_specialist viewer')
  expect(rolesOf('deduction')).toBe(rolesOf('classified'))

  const viewer = await house.memberOf(company.workspaceId, 'viewer')
  const { body } = await house.request('GET /api/dividend-payments?period=2026-11', viewer)
  // A viewer may read the register but not add to it, and so gets only the last four characters of
  // the identity number.
  expect(body).toMatchObject({ dividends: [{ id_card_no: '****002X' }], has_more: false })
})

it('withholds on a bonus by itself once a year, or with the wages of the month in which it is paid', async () => {
  const company = await house.owner()
  const employee_id = await hire(company)
  // Each month leaves 10000 - 1500 - 5000 = 3500 to be taxed at 3%, which is 105. After both
  // months, 7000 has been taxed and 210 withheld.
  const wage = { employee_id, gross_salary: '10000', social_insurance: '1500' }
  for (const period of ['2026-01', '2026-02']) {
    const { id } = await add(company, 'payroll-records', { ...wage, period })
    const paid = await house.request('POST /api/payroll-records/post', company, { period, payroll_ids: [id] })
    expect(paid.status).toBe(200)
  }
  const bonus = (tax_method: string, bonus_amount = '36000') =>
    add(company, 'annual-bonus', { year: '2026', employee_id, bonus_amount, tax_method })
  const combined = await bonus('combined')
  // The tax shown on the draft was worked out before the payment date was known. With the wages up
  // to February it is (7000 + 36000) * 10% - 2520 = 1780, less the 210 already withheld: 1570. The
  // shown sum differs, so the posting is refused and the answer brings the new figures.
  const confirmed = { payment_date: '2026-02-20', income_tax: combined.income_tax }
  expect(await post(company, 'annual-bonus', combined.id, confirmed)).toMatchObject({
    status: 409,
    body: { code: 'INCOME_TAX_CHANGED', figures: { income_tax: '1570.00', net_bonus: '34430.00' } },
  })
  // Without a confirmed tax there is nothing to compare, and the same draft is posted with the new
  // figures. That it still can be shows that the refusal booked nothing.
  const paid = await post(company, 'annual-bonus', combined.id, { payment_date: '2026-02-20' })
  expect(paid.body).toMatchObject({ status: 'posted', income_tax: '1570.00', net_bonus: '34430.00' })
  // The voucher bears the date of payment. The bonus passes through 2211, credited and debited
  // with the same 36000.00, before tax and net payment are taken from it.
  expect(await voucherOf(company, '年终奖 2026-02')).toMatchObject({
    date: '2026-02-20',
    lines: ['5602 36000.00', '2211 -36000.00', '2211 36000.00', '2221 -1570.00', '1002 -34430.00'],
  })

  // Twelve fen more cost 2310.01 in tax. 36000 / 12 is 3000 and stays at 3%, which is 1080.00;
  // 36000.12 / 12 is 3000.01 and falls under 10% less 210, which is 3390.01.
  const [first, second] = [await bonus('separate', '36000.12'), await bonus('separate')]
  expect([first.income_tax, second.income_tax]).toEqual(['3390.01', '1080.00'])
  // Both drafts may exist, but only one separately taxed bonus of an employee can be posted in a
  // tax year, even when both are tried at once.
  const payAll = [first, second].map(({ id }) => post(company, 'annual-bonus', id, { payment_date: '2026-12-01' }))
  expect((await Promise.all(payAll)).map(({ status }) => status).sort()).toEqual([200, 409])

  // The bonus is for 2026 but paid in January 2027. The tax year is that of the payment, so the
  // one posted in December does not stand in its way.
  const later = await bonus('separate')
  expect((await post(company, 'annual-bonus', later.id, { payment_date: '2027-01-20' })).status).toBe(200)
  expect(await voucherOf(company, '年终奖 2027-01')).toMatchObject({ date: '2027-01-20' })
})

const person = { payee_name: '韩梅' }
/**
 * The exempt part is three times the yearly local average, 3 * 12 * 10000 = 360000. The remaining
 * 140000 is taxed as (140000 * 10%) - 2520 = 11480.
 */
const leaving = { years_of_service: '3.5', local_avg_salary: '10000', severance_amount: '500000' }
const option = {
  grant_date: '2026-01-01',
  exercise_date: '2026-11-05',
  grant_quantity: '1000',
  amortization_months: '12',
}

// Some of the sums behind the 2221 lines: the labor fee is (3000 - 800) * 20% = 440; the
// manuscript (4000 - 800) * 70% * 20% = 448; the transfer (1000000 - 600000 - 500) * 20% = 79900.
// The stock option gains 1000 * (205 - 5) = 200000, taxed at 20% less 16920, which is 23080; the
// appreciation rights gain 10000, taxed at 3%, which is 300; the annuity is 4000 * 10% - 210 =
// 190.
it.each<[path: string, entry: object, lines: string[]]>([
  [
    'labor-fee-payments',
    { ...person, period: '2026-11', gross_amount: '3000' },
    ['5602 3000.00', '2221 -440.00', '1002 -2560.00'],
  ],
  [
    'royalty-income',
    { ...person, period: '2026-11', payment_date: '2026-11-05', income_type: 'manuscript', gross_amount: '4000' },
    ['5602 4000.00', '2221 -448.00', '1002 -3552.00'],
  ],
  [
    'incidental-income',
    { ...person, income_date: '2026-11-05', gross_amount: '1000' },
    ['5601 1000.00', '2221 -200.00', '1002 -800.00'],
  ],
  [
    'property-transfer',
    {
      transferor_name: '韩梅',
      transfer_date: '2026-11-05',
      property_type: 'equity',
      transfer_income: '1000000',
      original_value: '600000',
      reasonable_expenses: '500',
    },
    ['1511 1000000.00', '2221 -79900.00', '1002 -920100.00'],
  ],
  [
    'severance-payments',
    {
      severance_type: 'termination',
      termination_date: '2026-11-05',
      ...leaving,
    },
    ['5602 500000.00', '2211 -500000.00', '2211 500000.00', '2221 -11480.00', '1002 -488520.00'],
  ],
  [
    'equity-incentive',
    { ...option, incentive_type: 'stock_option', exercise_price: '5', market_price: '205' },
    ['1221 23080.00', '2221 -23080.00'],
  ],
  [
    'equity-incentive',
    { ...option, incentive_type: 'stock_appreciation_rights', exercise_price: '5', market_price: '15' },
    ['5602 10000.00', '2211 -10000.00', '2211 10000.00', '2221 -300.00', '1002 -9700.00'],
  ],
  [
    'discount-housing-sale',
    { sale_date: '2026-11-05', property_address: '杭州市西湖区', market_price: '500000', purchase_price: '320000' },
    ['1221 36000.00', '2221 -36000.00'],
  ],
  [
    'pension-payments',
    { ...person, period: '2026-11', pension_type: 'annuity', monthly_amount: '4000' },
    ['5602 4000.00', '2211 -4000.00', '2211 4000.00', '2221 -190.00', '1002 -3810.00'],
  ],
])('books and declares what stands in %s', async (path, entry, lines) => {
  const company = await house.owner()
  // Every case gets an employee, also those that name a payee of their own, so that one body of
  // the test serves the whole table.
  const { id } = await add(company, path, { ...entry, employee_id: await hire(company) })
  expect((await post(company, path, id)).status).toBe(200)
  const { body } = await house.request('GET /api/journal-entries', company)
  // The company has posted a single entry, so the first voucher in the list is the one to look at,
  // whatever its description.
  expect(await voucherOf(company, body.entries[0].description)).toMatchObject({ lines })
  const { body: filings } = await house.request('GET /api/iit-filings', company)
  // The expected tax is read from the voucher line: '2221 -440.00' split at the minus leaves
  // '440.00'. The filing has to declare the same sum that was booked.
  const tax = lines.find((line) => line.startsWith('2221'))?.split('-')[1]
  expect(filings).toMatchObject([{ period: '2026-11', total_tax: tax }])
})

it('posts no shares without a gain, which have no voucher to reverse', async () => {
  const company = await house.owner()
  // The exercise price of 25 lies above the market price of 5. The gain counts as nothing and not
  // as a loss, so each line of the voucher would be zero and the posting is refused. The entry
  // stays a draft and can be deleted.
  const shares = { ...option, incentive_type: 'stock_option', exercise_price: '25', market_price: '5' }
  const { id } = await add(company, 'equity-incentive', { ...shares, employee_id: await hire(company) })
  expect((await post(company, 'equity-incentive', id)).status).toBe(422)
  expect((await house.request(`DELETE /api/equity-incentive/${id}`, company)).status).toBe(200)
})

it('books single pieces of work where the expenses have a part for them, and refuses where none fits', async () => {
  const company = await house.owner()
  // Once 5602 has an account below it, the fee can no longer be booked to 5602 itself, and social
  // insurance is no fit for it.
  await openBelow(company, '5602.01', '社会保险费')
  const { id } = await add(company, 'labor-fee-payments', { ...person, period: '2026-11', gross_amount: '3000' })
  const { status, body } = await post(company, 'labor-fee-payments', id)
  expect([status, body.message]).toEqual([409, '“劳务费”记入“5602 管理费用”下的哪个明细科目？请选择，或先新增相应科目'])
  await openBelow(company, '5602.02', '劳务费')
  // The refusal left the entry a draft, so the same posting goes through as soon as an account for
  // it exists.
  expect((await post(company, 'labor-fee-payments', id)).status).toBe(200)
  expect((await voucherOf(company, '劳务报酬 韩梅 2026-11')).lines[0]).toBe('5602.02 3000.00')
})

it('takes the payments of a month as one, whichever is posted, set aside or reversed', async () => {
  const company = await house.owner()
  const path = 'labor-fee-payments'
  const pay = () => {
    house.later(1000)
    return add(company, path, { ...person, period: '2026-11', gross_amount: '3000' })
  }
  const [first, second] = [await pay(), await pay()]
  const taxes = async () => {
    const { body } = await house.request(`GET /api/${path}`, company)
    const taxOf = (id: string) => body.records.find((one: { id: string }) => one.id === id).withholding_tax
    return [taxOf(first.id), taxOf(second.id)]
  }
  // Drafts do not count towards each other: each is taxed as if it were alone, (3000 - 800) * 20%
  // = 440.
  expect(await taxes()).toEqual(['440.00', '440.00'])
  expect((await post(company, path, second.id)).body).toMatchObject({ withholding_tax: '440.00' })
  // The posted 3000 now counts for the draft as well. Together 6000 * 80% * 20% = 960 is due, and
  // 440 of it is withheld, which leaves 520 for the first payment.
  expect(await taxes()).toEqual(['520.00', '440.00'])
  await reverse(company, (await voucherOf(company, '劳务报酬 韩梅 2026-11')).id)
  expect((await house.request(`POST /api/${path}/${first.id}/void`, company)).status).toBe(200)
  // With the second payment a draft again and the first set aside, nothing is posted in the month,
  // and both are back at the tax of a single payment.
  expect(await taxes()).toEqual(['440.00', '440.00'])
  // An entry that has been set aside is no draft any more and cannot be posted.
  expect((await post(company, path, first.id)).status).toBe(409)
})

// The twin stays a draft and must not raise the tax of the one that is posted. For the fee that is
// 30000 * 80% * 30% - 2000 = 5200; counting both would put the sum at 60000 and withhold more.
it.each([
  ['severance-payments', { severance_type: 'termination', termination_date: '2026-11-05', ...leaving }, '11480.00'],
  ['labor-fee-payments', { ...person, period: '2026-11', gross_amount: '30000' }, '5200.00'],
])('withholds nothing more in %s because a draft was entered twice', async (path, entry, withheld) => {
  const company = await house.owner()
  const told = { ...entry, employee_id: await hire(company) }
  await add(company, path, told)
  const { id } = await add(company, path, told)
  expect((await post(company, path, id)).status).toBe(200)
  const { body } = await house.request('GET /api/iit-filings', company)
  expect(body).toMatchObject([{ total_tax: withheld }])
})

it('works a draft out anew when what it rests on is taken back', async () => {
  const company = await house.owner()
  const path = 'equity-incentive'
  const granted = { ...option, employee_id: await hire(company), exercise_price: '5', market_price: '205' }
  const exercise = (exercise_date: string) =>
    add(company, path, { ...granted, incentive_type: 'stock_option', exercise_date })
  const { id } = await exercise('2026-12-05')
  expect((await post(company, path, id)).status).toBe(200)
  // The draft is exercised a month before the posted one and still rests on it, because the gains
  // of a year are taxed in one sum.
  const draft = await exercise('2026-11-05')
  const taxNow = async () => {
    const { body } = await house.request(`GET /api/${path}`, company)
    return body.records.find((one: { id: string }) => one.id === draft.id).income_tax
  }
  // Both gains make 400000, taxed at 25% less 31920, which is 68080. The posted entry has withheld
  // 23080 of it, so 45000 is left.
  expect(await taxNow()).toBe('45000.00')
  const { body } = await house.request('GET /api/journal-entries', company)
  expect(await reverse(company, body.entries[0].id)).toBe(200)
  // The draft itself was not touched; reversing the other voucher alone brought it back to the tax
  // on its own 200000.
  expect(await taxNow()).toBe('23080.00')
})

it('lowers the tax on wages by contributions to a pension once they are posted, each month told once', async () => {
  const company = await house.owner()
  const employee_id = await hire(company)
  const wage = await add(company, 'payroll-records', { employee_id, period: '2026-01', gross_salary: '20000' })
  const paid = {
    employee_id,
    deduction_year: '2026',
    period: '2026-01',
    contribution_amount: '1000',
    cumulative_amount: '1000',
  }
  const { id } = await add(company, 'pension-deductions', paid)
  const taxNow = async () => {
    const { body } = await house.request('GET /api/payroll-records?period=2026-01', company)
    return body.records[0].income_tax
  }
  // A draft deduction lowers nothing yet: the wage is taxed on 20000 - 5000 = 15000 at 3%, which
  // is 450, before and after it is added.
  expect([wage.income_tax, await taxNow()]).toEqual(['450.00', '450.00'])
  expect((await post(company, 'pension-deductions', id)).status).toBe(200)
  // Posted, the contribution takes 1000 from what is taxed: 14000 * 3% = 420.
  expect(await taxNow()).toBe('420.00')
  expect((await house.request('POST /api/pension-deductions', company, paid)).status).toBe(409)

  const rows = ['2026-02', '2026-01'].map((period, place) => ({ line: place + 2, entry: { ...paid, period } }))
  const imported = await house.request('POST /api/pension-deductions/import/csv', company, { rows })
  expect([imported.status, imported.body.message]).toEqual([409, expect.stringContaining('第 3 行“所属期”')])
  const { body } = await house.request('GET /api/pension-deductions?deduction_year=2026', company)
  expect(body.records).toHaveLength(1)

  // Posting a deduction writes no voucher that could be reversed, so it is taken back by deleting
  // it, and the wage returns to its former tax. A second deletion is refused, but the month is
  // free to be told again.
  expect((await house.request(`DELETE /api/pension-deductions/${id}`, company)).status).toBe(200)
  expect(await taxNow()).toBe('450.00')
  expect((await house.request(`DELETE /api/pension-deductions/${id}`, company)).status).toBe(409)
  await add(company, 'pension-deductions', paid)
})

it('withholds the tax of a whole year in the end, whatever is posted and reversed at once', async () => {
  const company = await house.owner()
  const employee_id = await hire(company)
  const fee = { ...person, period: '2026-11', gross_amount: '9000' }
  const shares = { ...option, employee_id, incentive_type: 'stock_appreciation_rights', exercise_price: '5' }
  // Kept with their paths, so that entries from different registers can be drawn from one pool.
  const entries: { path: string; id: string }[] = []
  for (const [path, entry] of [
    ...Array.from({ length: 4 }, () => ['labor-fee-payments', fee] as const),
    ...['65', '105', '205'].map((market_price) => ['equity-incentive', { ...shares, market_price }] as const),
    ['dividend-payments', dividend] as const,
  ])
    entries.push({ path, id: (await add(company, path, entry)).id })

  // The fixed seed makes the picks repeatable, though not the order in which requests sent at once
  // are carried out.
  const chance = chanceFrom(11)
  const postAny = async () => {
    const { path, id } = chance.pick(entries)
    return (await post(company, path, id)).status
  }
  const reverseAny = async () => {
    const { body } = await house.request('GET /api/journal-entries?page_size=100', company)
    // With no voucher to reverse, the act counts as done.
    return body.entries.length > 0 ? reverse(company, chance.pick<{ id: string }>(body.entries).id) : 200
  }
  for (let round = 0; round < 3; round++) {
    // The acts of a round start together without waiting for each other, so an entry may be posted
    // twice or a voucher reversed twice at the same moment. Being refused is fine; any other
    // failure is not.
    const acts = Array.from({ length: 20 }, () => chance.pick([postAny, reverseAny])())
    for (const status of await Promise.all(acts)) expect([200, 409, 422]).toContain(status)
  }
  // Posted one after the other, to bring the register to a known end: 200 books what was still a
  // draft, and 409 is the answer for one that is posted already.
  for (const { path, id } of entries) expect([200, 409]).toContain((await post(company, path, id)).status)
  // Sums the tax of the listed entries in fen, as bigint, so no rounding can hide a difference.
  const taxIn = async (path: string, name: string) => {
    const { body } = await house.request(`GET /api/${path}`, company)
    return sumOf(body.records.map((entry: Record<string, string>) => toCents(entry[name] ?? '')))
  }
  // 36,000 and 360,000 in one sum.
  expect(await taxIn('labor-fee-payments', 'withholding_tax')).toBe(664_000n)
  expect(await taxIn('equity-incentive', 'income_tax')).toBe(5_808_000n)
  const { body: filings } = await house.request('GET /api/iit-filings', company)
  // One filing for the month holds all three registers: 6640 + 58080 + 66.67 = 64786.67.
  expect(filings).toMatchObject([{ period: '2026-11', unpaid_tax: '64786.67' }])
})

// The last day of January 2027 can still be posted in December 2026, the first of February cannot,
// though it may be entered as a draft. A date in 2018 is refused at entry, so there is nothing to
// post.
it.each([
  ['2018-12-31', 422, undefined],
  ['2027-01-31', 200, 200],
  ['2027-02-01', 200, 422],
])('answers a dividend of %s with %d, and its posting in December 2026 with %s', async (day, created, posted) => {
  const company = await house.owner()
  const draft = await house.request('POST /api/dividend-payments', company, { ...dividend, payment_date: day })
  expect(draft.status).toBe(created)
  if (posted) expect((await post(company, 'dividend-payments', draft.body.id)).status).toBe(posted)
})
