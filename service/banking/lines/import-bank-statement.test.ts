/*
 * Tests the import of bank statements through the HTTP interface: duplicates, imports at the same
 * time, refusals, wages and balances. All tests share one house and the account counter, but each
 * asks for companies of its own, so their lines don't mix. Imports that must be told apart need
 * house.later between them, since the lines of one import are recognised by their common creation
 * time.
 */
import { expect, it } from 'vitest'
import { bookkeeperOf } from '../../testing/books.ts'
import { type Caller, openHouse } from '../../testing/house.ts'

const house = await openHouse()
const books = bookkeeperOf(house)
type Company = Required<Caller>

/**
 * Counts across all tests, so that no two accounts get the same number or ledger code.
 */
let accounts = 0
/** A bank account with a ledger account of its own. */
async function accountOf(company: Company, currency = 'CNY'): Promise<{ id: string; number: string }> {
  // The first is 622200000001. With twelve digits it is long enough for the import to recognise it
  // in a row of another account's statement, for which it wants at least eight.
  const number = `62220000000${++accounts}`
  const code = `1002.${String(accounts).padStart(2, '0')}`
  const ledgerAccount = await books.openBelow(company, code, `账户${accounts}`)
  const { rows } = await house.superuser.query(
    `insert into bank_accounts (workspace_id, id, account_name, bank_name, account_number, account_type, currency, ledger_account_id)
     values ($1, gen_random_uuid(), $2, '工商银行', $3, 'basic', $4, $5) returning id`,
    [company.workspaceId, `账户${accounts}`, number, currency, ledgerAccount],
  )
  return { id: rows[0].id, number }
}

const heading = '交易日期,借方发生额,贷方发生额,对方户名,摘要,交易流水号'
/**
 * Has neither a reference nor a balance, so two such rows are equal in every column and can be
 * told apart by their count alone.
 */
const coffee = '2026-12-01,25.00,,咖啡馆,消费,'

/**
 * Builds a one-file form from the rows; top replaces the heading where a test needs other columns.
 */
function importing(company: Company, accountId: string, rows: string[], top = heading) {
  const form = new FormData()
  form.set('bank_account_id', accountId)
  form.set('file', new File([[top, ...rows].join('\n')], '流水.csv'))
  return house.request('POST /api/bank-transactions/import', company, form)
}
const listed = async (company: Company, query = '') =>
  (await house.request(`GET /api/bank-transactions${query}`, company)).body

it('adds what is new of a statement, in the order of the bank, once it can read all of it', async () => {
  const company = await house.owner()
  const { id } = await accountOf(company, 'USD')
  // Two equal rows in one statement are two payments, and both have to be stored.
  const rows = [coffee, coffee, '2026-12-01,,"1,000.50",客户,货款,A1']
  // The heading is row 1 and the three good rows are 2 to 4, so the bad date is in row 5. It holds
  // back the good rows too, although the status is 200.
  expect(await importing(company, id, [...rows, '昨天,5,,,,'])).toMatchObject({
    status: 200,
    body: { imported: 0, skipped: 0, errors: ['第5行：日期“昨天”无法识别，请写成 2026-01-03'] },
  })
  expect((await listed(company)).items).toEqual([])
  expect((await importing(company, id, rows)).body).toEqual({ imported: 3, skipped: 0, errors: [] })
  house.later(60_000)
  // This one runs from newest to oldest. Two of the three coffees are stored already, and so is
  // the payment A1 of the first day, though its text has changed. The third coffee and the 7.00
  // are new, hence 2 imported and 3 skipped. The same reference on another day doesn't make a
  // duplicate.
  const next = ['2026-12-02,,7.00,客户,货款,A1', coffee, coffee, coffee, '2026-12-01,,1000.50,客户,已入账,A1']
  expect((await importing(company, id, next)).body).toEqual({ imported: 2, skipped: 3, errors: [] })
  expect((await importing(company, id, next)).body).toEqual({ imported: 0, skipped: 5, errors: [] })

  const { items, pagination } = await listed(company)
  expect(pagination.total).toBe(5)
  expect(items[0]).toMatchObject({
    bank_account_id: id,
    transaction_date: '2026-12-02',
    transaction_type: 'credit',
    amount: '7.00',
    currency: 'USD',
    counterparty: '客户',
    reference_number: 'A1',
    status: 'unmatched',
  })
  // The list runs backwards: the coffee of the second import comes first within its day, then the
  // rows of the first import from last to first.
  expect(items.slice(1).map(({ amount }: { amount: string }) => amount)).toEqual(['25.00', '1000.50', '25.00', '25.00'])
  const { rows: synced } = await house.superuser.query('select last_sync_at from bank_accounts where id = $1', [id])
  expect(synced[0].last_sync_at).toEqual(house.clock.now)
  expect((await house.request('GET /api/bank-transactions/payroll-candidates', company)).body).toEqual({ items: [] })
})

it('adds a statement once, however many import it at once', async () => {
  const company = await house.owner()
  const { id } = await accountOf(company)
  // No two rows are equal, since the amounts run from 1 to 2000. Whatever is skipped is therefore
  // skipped because another import has stored it.
  const rows = Array.from({ length: 2000 }, (_, index) => `2026-12-${10 + (index % 20)},${index + 1},,供应商,货款,`)
  const answers = await Promise.all([1, 2, 3, 4].map(() => importing(company, id, rows)))
  // One of the four adds everything and the others find it all there. Which one wins is left open,
  // hence the sorting.
  expect(answers.map(({ body }) => body.imported).sort()).toEqual([0, 0, 0, 2000])
  expect((await listed(company, `?bank_account_id=${id}&status=unmatched`)).pagination.total).toBe(2000)
})

it('refuses what is no statement of this account, and says what is needed', async () => {
  const [company, stranger] = [await house.owner(), await house.owner()]
  const [account, other] = [await accountOf(company), await accountOf(company)]
  // To another company the account doesn't exist, so the answer is 404.
  expect(await importing(stranger, account.id, [coffee])).toMatchObject({ status: 404 })
  expect(await importing(company, '', [coffee])).toMatchObject({ status: 422, body: { message: '请选择银行账户' } })
  // In turn: unknown columns, a heading without rows, a single row that can't be read, and a row
  // that names the company's other account. Since none of them yields a usable line, they end in a
  // 422, unlike the mixed statement of the first test.
  for (const [rows, top, message] of [
    [['甲,5'], '姓名,金额', /没有找到银行流水。需要的列：“交易日期”/],
    [[], heading, /没有找到银行流水/],
    [['昨天,5,,,,'], heading, /第2行：日期“昨天”无法识别.+需要的列/],
    [[`2026-12-01,5,,${other.number}`], '日期,支出,收入,账号', /属于另一个账户/],
  ] as const) {
    const { status, body } = await importing(company, account.id, [...rows], top)
    expect([status, body.message]).toEqual([422, expect.stringMatching(message)])
    expect(body.message.length).toBeLessThanOrEqual(200)
  }
  expect((await listed(company)).items).toEqual([])
  // With at least one row of its own the statement goes through, and the row of the other account
  // counts as skipped.
  const both = [`2026-12-01,5,,${other.number}`, `2026-12-01,6,,${account.number}`]
  const { body } = await importing(company, account.id, both, '日期,支出,收入,账号')
  expect(body).toEqual({ imported: 1, skipped: 1, errors: [] })
})

it('takes payments for wages by their text or the name of an employee, once somebody knows the employees', async () => {
  const company = await house.owner()
  const { id } = await accountOf(company)
  // The first row is found by the employee's name, the second by the word for wages in its text.
  // The supplier's row fits neither, and the last one is money coming in.
  const rows = [
    '2026-12-01,1,,李晓雯,转账,',
    '2026-12-02,2,,新同事,12月工资,',
    '2026-12-03,3,,供应商,货款,',
    '2026-12-04,,4,李晓雯,工资退回,',
  ]
  await importing(company, id, rows)
  const ask = async () => (await house.request('GET /api/bank-transactions/payroll-candidates', company)).body.items
  // The employee is added after the import, so the match has to be made when the candidates are
  // asked for.
  await house.request('POST /api/employees', company, { name: '李晓雯', hire_date: '2026-01-01' })
  expect(await ask()).toMatchObject([
    { counterparty: '新同事', payroll_match_status: 'needs_employee' },
    { counterparty: '李晓雯', payroll_match_status: 'suggested' },
  ])
})

it('takes the balance from the bank, and back again with a statement that went into the wrong account', async () => {
  const company = await house.owner()
  const { id } = await accountOf(company)
  const top = '交易日期,支出,收入,余额'
  const balance = async () => (await house.request('GET /api/bank-accounts', company)).body[0].current_balance
  // An account that had 1,000 before its first line; the bank lists the newest first.
  await importing(company, id, ['2026-12-02,,50,1040', '2026-12-02,10,,990'], top)
  // From 1000, the 10 paid leaves 990 and the 50 received makes 1040. Taking the rows as listed
  // would end at 990.
  expect(await balance()).toBe('1040.00')
  house.later(60_000)
  await importing(company, id, ['2026-12-03,40,'], '交易日期,支出,收入')
  // This statement has no balance column, so its payment is counted on from the last known
  // balance: 1040 less 40.
  expect(await balance()).toBe('1000.00')

  house.later(60_000)
  await importing(company, id, ['2026-12-04,,7,7', '2026-12-05,2,,5'], top)
  // The bank's own figure replaces the reckoned one, so the 1000 from before no longer counts.
  expect(await balance()).toBe('5.00')
  const [wrong] = (await listed(company)).items
  const change = (status: string, whole = '') =>
    house.request(`PUT /api/bank-transactions/${wrong.id}${whole}`, company, { status })
  // One line stands for its whole import; both lines of it are ignored, and the balance falls back
  // to what the earlier statements say.
  expect((await change('ignored', '/import')).body).toEqual({ changed: 2, matched: 0 })
  expect(await balance()).toBe('1000.00')
  // Two lines of the first statement and one of the second are left.
  expect((await listed(company, '?status=unmatched')).pagination.total).toBe(3)
  expect((await change('unmatched', '/import')).body).toEqual({ changed: 2, matched: 0 })
  expect((await change('ignored')).body.status).toBe('ignored')
  // Now the payment of the 5th alone is ignored, and the balance is that after the line of the
  // 4th.
  expect(await balance()).toBe('7.00')
})
