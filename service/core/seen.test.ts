/*
 * Checks for several kinds of records that a save based on an outdated reading is refused. Every
 * case gets a record, saves a first change, and then tries a second one that still carries the
 * first reading as `seen`. All cases share one house and its owner, and go through the service's
 * requests.
 */
import { expect, it } from 'vitest'
import { bookkeeperOf } from '../testing/books.ts'
import { openHouse } from '../testing/house.ts'

const house = await openHouse()
const { idOf } = bookkeeperOf(house)
const owner = await house.owner()
/**
 * The body serves as the message of the check, so that a failed preparation shows why it was
 * refused.
 */
const made = async (route: string, body: object) => {
  const answer = await house.request(`POST ${route}`, owner, body)
  expect(answer.status, JSON.stringify(answer.body)).toBe(200)
  return answer.body
}
const hired = (name: string) =>
  made('/api/employees', { name, hire_date: '2026-01-01', monthly_special_deduction: '700' })
const account = {
  account_name: '运营',
  bank_name: '工行',
  account_number: '6222',
  account_type: 'basic',
  currency: 'CNY',
}
const payee = { name: '韩梅', bank_name: '工行', bank_account: '6225' }
const dividend = {
  shareholder_name: '李雷',
  id_card_no: '11010519491231002X',
  payment_date: '2026-11-10',
  dividend_amount: '300',
}
const loan = { deduction_type: 'housing_loan', monthly_amount: '1000', details: {}, start_date: '2026-01-01' }
const child = { deduction_type: 'child_education', monthly_amount: '1000', start_date: '2026-01-01', remark: '长子' }

it.each([
  {
    path: '/api/bank-accounts',
    make: async () => made('/api/bank-accounts', { ...account, ledger_account_id: await idOf(owner, '1002') }),
    writes: [{ account_number: '6333' }, { account_number: '6222', description: '备用' }],
  },
  {
    path: '/api/labor-persons',
    // The second write sends the old `bank_account` 6225 along with the new bank, and would so
    // undo the 6226 of the first.
    make: () => made('/api/labor-persons', payee),
    writes: [
      { ...payee, bank_account: '6226' },
      { ...payee, bank_name: '建行' },
    ],
  },
  {
    path: '/api/dividend-payments',
    make: () => made('/api/dividend-payments', dividend),
    writes: [{ dividend_amount: '1000' }, { dividend_amount: '2000' }],
  },
  { path: '/api/employees', make: () => hired('王一'), writes: [{ position: '会计' }, { position: '出纳' }] },
  {
    path: '/api/employee-tax-deductions',
    make: async () => made('/api/employee-tax-deductions', { ...loan, employee_id: (await hired('王二')).id }),
    writes: [{ start_date: '2026-03-01' }, { start_date: '2026-01-01', end_date: '2026-12-31' }],
  },
  {
    path: '/api/special-deductions',
    make: async () => made('/api/special-deductions', { ...child, employee_id: (await hired('王三')).id }),
    writes: [{ monthly_amount: '500.00' }, { monthly_amount: '1000.00', remark: '次子' }],
  },
  {
    path: '/api/accounts',
    // Reads an account that the house already has, where the other cases make their own record.
    make: async () => (await house.request(`GET /api/accounts/${await idOf(owner, '1001')}`, owner)).body,
    writes: [{ name: '现金' }, { name: '库存现金', description: '备用金' }],
  },
])('of two who have read the same, the second writes over nothing unseen: $path', async ({ path, make, writes }) => {
  const seen = await make()
  // `change` is spread last, so that it wins over the fields a bank account is always sent with
  // here.
  const save = (change: object) =>
    house.request(`PATCH ${path}/${seen.id}`, owner, {
      ...(path === '/api/bank-accounts' && { ...account, ledger_account_id: seen.ledger_account_id }),
      ...change,
    })
  const [first = {}, second = {}] = writes
  expect((await save({ ...first, seen })).status).toBe(200)
  // `seen` is outdated by now, but a write that changes nothing overwrites nothing.
  expect((await save({ ...first, seen })).status, 'the same again').toBe(200)
  // With the bank account, 6333 stands there, 6222 is to be written and 6222 was read: the write
  // would change a value that its writer never saw. That the new value equals the one read doesn't
  // help.
  const { status, body } = await save({ ...second, seen })
  expect([status, body.code, body.message]).toEqual([
    409,
    'CHANGED_MEANWHILE',
    expect.stringContaining('刚被其他人修改，请核对最新内容后再保存'),
  ])
  // Without `seen` there is nothing to compare with, so the same change passes.
  expect((await save(second)).status, 'from a caller that has read nothing').toBe(200)
})
