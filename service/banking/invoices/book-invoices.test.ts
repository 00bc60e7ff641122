/*
 * Drives the booking of invoices through the HTTP routes of one running house, from the invoice
 * that is entered to the lines of its draft voucher. The tests share the house and the counter of
 * invoice numbers, but each opens a company of its own, where voucher numbers begin at 0001. Some
 * states, such as a closed period or a void invoice, are written straight into the database as
 * superuser. Lines are checked by their place: a sale has its debt first, then income and tax; a
 * purchase has its cost first and its debt last.
 */
import { expect, it } from 'vitest'
import type { JournalEntryLine } from '#domain/bookkeeping/api.ts'
import { runCloseChecks } from '../../period/index.ts'
import { bookkeeperOf, type Company } from '../../testing/books.ts'
import { openHouse, voucherOf } from '../../testing/house.ts'
import { addInvoice } from '../../testing/invoices.ts'

const house = await openHouse()
const { openBelow } = bookkeeperOf(house)
const path = '/api/business-vat-invoices'

/**
 * A sale of 100.00 with 13 % tax, 113.00 in all. Whoever changes the rate must change tax and
 * total too, as nothing here works them out again; the case without tax sets all three.
 */
const columns = {
  direction: 'output',
  invoice_type: 'vat_special',
  invoice_format: 'fully_digital',
  issue_date: '2026-12-18',
  buyer_name: '买方',
  seller_name: '卖方',
  amount_excl_tax: '100.00',
  tax_rate: '13',
  tax_amount: '13.00',
  amount_incl_tax: '113.00',
  remarks: '',
}
/**
 * Counts on through all tests, so that no two invoices share a number: the prefix and 16 padded
 * digits make 20, beginning with 26110000000000000001.
 */
let numbers = 0
async function invoice(company: Company, changes: Partial<typeof columns> = {}): Promise<string> {
  const body = { ...columns, invoice_number: `2611${String(++numbers).padStart(16, '0')}`, ...changes }
  const answer = await house.request(`POST ${path}`, company, body)
  expect(answer.status, JSON.stringify(answer.body)).toBe(200)
  return answer.body.id
}

const bookAlone = (company: Company, id: string) => house.request(`POST ${path}/${id}/create-entry`, company)
const bookAll = async (company: Company, ids: string[]) =>
  (await house.request(`POST ${path}/batch-create-entries`, company, { invoice_ids: ids })).body

/**
 * Each line becomes text such as “1122 113.00 0.00” (account, debit, credit), in the order in
 * which the voucher gives them, on which the tests rely.
 */
async function linesOf(company: Company, id: string) {
  const { body } = await house.request(`GET /api/journal-entries/${id}`, company)
  return body.lines.map((line: { account: { code: string }; debit_amount: string; credit_amount: string }) =>
    [line.account.code, line.debit_amount, line.credit_amount].join(' '),
  )
}
const taxpayer = (company: Company, type: string) =>
  house.superuser.query('update workspaces set taxpayer_type = $2 where id = $1', [company.workspaceId, type])

// Whether tax stands apart depends on direction, taxpayer and kind of invoice. A sale credits 2221
// with 13.00 even for a small firm. A purchase debits 2221 only for a general taxpayer with a
// special invoice; otherwise the tax goes into the cost, which makes 100.00 + 13.00 = 113.00 on
// 5602.
it.each<[string, string, Partial<typeof columns>, string[]]>([
  ['a sale', 'small_scale', {}, ['1122 113.00 0.00', '5001 0.00 100.00', '2221 0.00 13.00']],
  [
    'a sale without tax',
    'general',
    { tax_rate: '0', tax_amount: '0', amount_incl_tax: '100' },
    ['1122 100.00 0.00', '5001 0.00 100.00'],
  ],
  [
    'a purchase whose tax can be deducted',
    'general',
    { direction: 'input' },
    ['5602 100.00 0.00', '2221 13.00 0.00', '2202 0.00 113.00'],
  ],
  [
    'an ordinary invoice',
    'general',
    { direction: 'input', invoice_type: 'vat_common' },
    ['5602 113.00 0.00', '2202 0.00 113.00'],
  ],
  ['a small firm’s purchase', 'small_scale', { direction: 'input' }, ['5602 113.00 0.00', '2202 0.00 113.00']],
])('books %s of a %s taxpayer', async (_, type, changes, lines) => {
  const company = await house.owner()
  await taxpayer(company, type)
  const { body } = await bookAlone(company, await invoice(company, changes))
  expect(await linesOf(company, body.journal_entry_id)).toEqual(lines)
  const { body: entry } = await house.request(`GET /api/journal-entries/${body.journal_entry_id}`, company)
  expect(entry).toMatchObject({ source_type: 'ocr_invoice', status: 'draft', entry_date: '2026-12-18' })
})

it('books one invoice once, however many try, and again after its voucher was deleted', async () => {
  const company = await house.owner()
  const id = await invoice(company)
  // Nine requests race for one row, eight single ones and a batch. Whoever comes first gets the
  // voucher, and at least seven of the single ones are refused, so a 409 is found whichever wins.
  // The batch tells of a refusal inside its lists instead.
  const answers = await Promise.all([
    ...Array.from({ length: 8 }, () => bookAlone(company, id)),
    house.request(`POST ${path}/batch-create-entries`, company, { invoice_ids: [id] }),
  ])
  const { rows } = await house.superuser.query('select entry_id from invoice_entry_links where invoice_id = $1', [id])
  expect(rows).toHaveLength(1)
  expect(answers.find(({ status }) => status === 409)?.body.message).toMatch(/已关联凭证 记-202612-0001/)
  await house.request(`DELETE /api/journal-entries/${rows[0].entry_id}`, company)
  expect((await bookAlone(company, id)).status).toBe(200)
})

it('uses the cost account that this seller’s last invoice was given', async () => {
  const company = await house.owner()
  await taxpayer(company, 'general')
  const purchase = { direction: 'input' }
  const { body: first } = await bookAlone(company, await invoice(company, purchase))
  const { body: accounts } = await house.request('GET /api/accounts', company)
  const idOf = (code: string) => accounts.find((account: { code: string }) => account.code === code).id
  const at = `/api/journal-entries/${first.journal_entry_id}`
  const { body: entry } = await house.request(`GET ${at}`, company)
  // The draft is edited as a person would do it: the cost moves from 5602 to 5601, while tax and
  // debt keep their accounts. That choice is what the seller's next invoice has to follow, and
  // another seller's must not.
  const lines = [
    { account_id: idOf('5601'), debit: '100', credit: '' },
    { account_id: idOf('2221'), debit: '13', credit: '' },
    { account_id: idOf('2202'), debit: '', credit: '113' },
  ]
  await house.request(`PUT ${at}`, company, { date: entry.entry_date, description: entry.description, lines })
  const same = await bookAlone(company, await invoice(company, purchase))
  const other = await bookAlone(company, await invoice(company, { ...purchase, seller_name: '另一卖方' }))
  expect((await linesOf(company, same.body.journal_entry_id))[0]).toBe('5601 100.00 0.00')
  expect((await linesOf(company, other.body.journal_entry_id))[0]).toBe('5602 100.00 0.00')
})

it('asks once what a new supplier delivers, for many invoices in one list', async () => {
  const company = await house.owner()
  const stationery = await openBelow(company, '5602.01', '办公费')
  const goods = await openBelow(company, '1405.01', '电子元件')
  const buy = (seller_name: string) => invoice(company, { direction: 'input', seller_name })
  // Three purchases of 113.00 from two sellers, and one sale. The sale must not show up in the
  // list, and the two invoices of one seller become one question over 226.00.
  const ids = [await buy('宁波元器件'), await buy('宁波元器件'), await buy('晨光办公用品'), await invoice(company)]
  const ask = async () => (await house.request(`POST ${path}/new-suppliers`, company, { invoice_ids: ids })).body
  expect((await ask()).suppliers).toEqual([
    { seller_name: '宁波元器件', invoices: 2, amount: '226.00', account_id: null },
    { seller_name: '晨光办公用品', invoices: 1, amount: '113.00', account_id: stationery },
  ])
  const supplier_accounts = [{ seller_name: '宁波元器件', account_id: goods }]
  const [first = '', ...others] = ids
  const { body } = await house.request(`POST ${path}/${first}/create-entry`, company, { supplier_accounts })
  expect((await linesOf(company, body.journal_entry_id))[0]).toBe('1405.01 113.00 0.00')
  // One booking answers for the seller: its second invoice still has no voucher, yet nobody is
  // asked about it again.
  expect((await ask()).suppliers).toMatchObject([{ seller_name: '晨光办公用品' }])
  expect((await bookAll(company, others)).success).toHaveLength(3)
  expect((await ask()).suppliers).toEqual([])
})

it('gives a purchase the part of the expenses that fits it, else leaves that to somebody', async () => {
  const company = await house.owner()
  await openBelow(company, '5602.01', '社会保险费')
  await openBelow(company, '5602.02', '办公费')
  const bookFrom = async (seller_name: string, remarks = '') => {
    const id = await invoice(company, { direction: 'input', seller_name, remarks })
    const { journal_entry_id: entry } = (await bookAlone(company, id)).body
    return (await house.request(`GET /api/journal-entries/${entry}`, company)).body
  }
  await openBelow(company, '5602.04', '租赁费')
  // The first finds its account by the seller's name, the second by its remarks: 房租 leads to 租赁费,
  // although the same text also holds the 办公 of 办公费.
  expect((await bookFrom('晨光办公用品有限公司')).lines[0].account.name).toBe('办公费')
  expect((await bookFrom('星河物业', '办公室房租')).lines[0].account.name).toBe('租赁费')

  // Nothing about 卖方 fits a part, so its cost stays on 5602 itself, marked with needs_part. A
  // draft may stand like this, but handing it in is refused until somebody picks a detailed
  // account.
  const open = await bookFrom('卖方')
  expect(open.lines[0]).toMatchObject({ account: { code: '5602' }, needs_part: true })
  const submit = () => house.request(`POST /api/journal-entries/${open.id}/submit-review`, company)
  expect(await submit()).toMatchObject({
    status: 422,
    body: {
      message: `凭证 ${open.entry_number} 的科目“5602 管理费用”有下级科目，请先编辑凭证，选择明细科目`,
    },
  })
  const rest = await openBelow(company, '5602.03', '其他费用')
  const lines = open.lines.map((line: JournalEntryLine, place: number) => ({
    account_id: place === 0 ? rest : line.account_id,
    debit: line.debit_amount,
    credit: line.credit_amount,
  }))
  const change = { date: open.entry_date, description: open.description, lines }
  expect((await house.request(`PUT /api/journal-entries/${open.id}`, company, change)).body.lines[0].needs_part).toBe(
    undefined,
  )
  expect((await submit()).status).toBe(200)
  // This seller has no booking of its own to follow, so 5602.03 comes from there now being an
  // account for other expenses.
  expect((await bookFrom('又一卖方')).lines[0].account.code).toBe('5602.03')
})

it('leaves open which income a sale is, and follows what was chosen for the same customer', async () => {
  const company = await house.owner()
  await openBelow(company, '5001.01', '商品销售收入')
  const services = await openBelow(company, '5001.02', '技术服务收入')
  const sell = async (changes: Partial<typeof columns>) => {
    const { journal_entry_id: entry } = (await bookAlone(company, await invoice(company, changes))).body
    return (await house.request(`GET /api/journal-entries/${entry}`, company)).body
  }
  expect((await sell({ remarks: '技术服务费' })).lines[1].account.code).toBe('5001.02')
  const open = await sell({ buyer_name: '新客户' })
  expect(open.lines[1]).toMatchObject({ account: { code: '5001' }, needs_part: true })
  const lines = open.lines.map((line: JournalEntryLine, place: number) => ({
    account_id: place === 1 ? services : line.account_id,
    debit: line.debit_amount,
    credit: line.credit_amount,
  }))
  const change = { date: open.entry_date, description: open.description, lines }
  expect((await house.request(`PUT /api/journal-entries/${open.id}`, company, change)).status).toBe(200)
  // This sale has no remarks, so the account can only come from what was chosen for 新客户 just
  // before.
  expect((await sell({ buyer_name: '新客户' })).lines[1].account.code).toBe('5001.02')
})

it('books what customers and suppliers owe on their own accounts, and never on somebody else’s', async () => {
  const company = await house.owner()
  await openBelow(company, '1122.01', '上海文汇书店')
  await openBelow(company, '1122.02', '杭州育才教具')
  await openBelow(company, '2202.01', '宁波纸品厂')
  const debt = async (changes: Partial<typeof columns>) => {
    const { journal_entry_id: entry } = (await bookAlone(company, await invoice(company, changes))).body
    const { lines } = (await house.request(`GET /api/journal-entries/${entry}`, company)).body
    // The debt is the first line of a sale and the last of a purchase; “ ?” marks an account that
    // somebody still has to narrow down.
    const { account, needs_part } = lines.at(changes.direction === 'input' ? -1 : 0)
    return `${account.code}${needs_part ? ' ?' : ''}`
  }
  // The account's name lacks 有限公司, so names needn't be equal to match. A partner without an
  // account stays on 1122 or 2202, marked, and doesn't slip into that of another.
  expect(await debt({ buyer_name: '杭州育才教具有限公司' })).toBe('1122.02')
  expect(await debt({ buyer_name: '苏州新客户' })).toBe('1122 ?')
  expect(await debt({ direction: 'input', seller_name: '宁波纸品厂' })).toBe('2202.01')
  expect(await debt({ direction: 'input', seller_name: '温州新供应商' })).toBe('2202 ?')
})

it('takes no purchase for wages because these were the first to get an account of their own', async () => {
  const company = await house.owner()
  const purchase = async () => {
    const { body } = await bookAlone(company, await invoice(company, { direction: 'input' }))
    return (await linesOf(company, body.journal_entry_id))[0]
  }
  expect(await purchase()).toBe('5602 113.00 0.00')
  // 工资 has to be opened before 办公费, for the case is that of the first account below one that
  // already has bookings. Following the seller's earlier purchase into it would turn a purchase
  // into wages.
  await openBelow(company, '5602.01', '工资')
  await openBelow(company, '5602.02', '办公费')
  expect(await purchase()).toBe('5602 113.00 0.00')
})

it('follows where a customer’s last invoice was booked, unless that has become somebody else’s account', async () => {
  const company = await house.owner()
  const book = async (buyer_name: string) => {
    const { journal_entry_id: entry } = (await bookAlone(company, await invoice(company, { buyer_name }))).body
    const { lines } = (await house.request(`GET /api/journal-entries/${entry}`, company)).body
    return `${lines[0].account.name}${lines[0].needs_part ? ' ?' : ''}`
  }
  expect(await book('客户甲')).toBe('应收账款')
  expect(await book('客户乙')).toBe('应收账款')
  // Nobody chose 货款 for 客户乙: its earlier booking on 1122 leads to the account that was opened
  // first, so the order of these two lines matters.
  await openBelow(company, '1122.01', '货款')
  await openBelow(company, '1122.02', '质保金')
  expect(await book('客户乙')).toBe('货款')
  // With this name the account belongs to 客户甲, who gets it. 客户乙 was booked there last, but falls
  // back to 1122, to be decided by somebody.
  await house.superuser.query(`update accounts set name = '客户甲' where workspace_id = $1 and code = '1122.01'`, [
    company.workspaceId,
  ])
  expect(await book('客户甲')).toBe('客户甲')
  expect(await book('客户乙')).toBe('应收账款 ?')
})

it('keeps the tax on sales apart from that on purchases where both have accounts', async () => {
  const company = await house.owner()
  await taxpayer(company, 'general')
  for (const [code, name] of [
    ['2221.01', '应交增值税'],
    ['2221.01.01', '进项税额'],
    ['2221.01.02', '销项税额'],
  ] as const)
    await openBelow(company, code, name)
  const taxed = async (direction: string) =>
    linesOf(company, (await bookAlone(company, await invoice(company, { direction }))).body.journal_entry_id)
  expect(await taxed('output')).toContain('2221.01.02 0.00 13.00')
  expect(await taxed('input')).toContain('2221.01.01 13.00 0.00')
})

it('books many at once, each for itself, and says why one was left out', async () => {
  const company = await house.owner()
  const [booked, fine, gone] = [await invoice(company), await invoice(company), await invoice(company)]
  await bookAlone(company, booked)
  await house.superuser.query(`update business_vat_invoices set status = 'void' where id = $1`, [gone])
  const stranger = await invoice(await house.owner())
  // Shows the three fates in a batch: fine gets 0002, as 0001 went to booked; what has a voucher
  // already or is void counts as skipped; the invoice of another company is reported as not
  // existing and counts as failed.
  const answer = await bookAll(company, [booked, fine, gone, stranger])
  expect(answer).toEqual({
    success: [{ invoice_id: fine, entry_number: '记-202612-0002' }],
    skipped: [
      { invoice_id: booked, reason: expect.stringMatching(/记-202612-0001/) },
      { invoice_id: gone, reason: expect.stringMatching(/作废/) },
    ],
    failed: [{ invoice_id: stranger, error: expect.stringMatching(/不存在/) }],
  })
})

it('books an invoice of a closed period today', async () => {
  const company = await house.owner()
  const id = await invoice(company, { issue_date: '2026-09-30' })
  const close = `update accounting_periods set status = 'closed' where workspace_id = $1 and end_date = '2026-09-30'`
  await house.superuser.query(close, [company.workspaceId])
  const { body } = await bookAlone(company, id)
  // September is closed, so the voucher takes the house's present day, and its number belongs to
  // December.
  expect(body.entry_number).toBe('记-202612-0001')
})

it('tells who closes a period how many of its invoices nobody has booked', async () => {
  const company = await house.owner()
  const period = { startDate: '2026-12-01', endDate: '2026-12-31' }
  const told = async () => {
    const checks = await house.database.transact(company, (db) => runCloseChecks(db, period, house.clock.now))
    return checks.find(({ checkKey }) => checkKey === 'unbooked_invoices')?.message
  }
  // Only the first lies within the period; the one of 30 November must not raise the count to 2.
  const [id] = [await invoice(company), await invoice(company, { issue_date: '2026-11-30' })]
  expect(await told()).toContain('有 1 张本期发票尚未生成凭证')
  await bookAlone(company, id)
  expect(await told()).toBe('本期发票均已生成凭证')
})

it('leaves an invoice to people whose voucher somebody seems to have written by hand', async () => {
  const company = await house.owner()
  const lines: [string, string, string][] = [
    ['1122', '113.00', ''],
    ['5001', '', '113.00'],
  ]
  // Both invoices are over the same sum to the same customer and differ in the month. The voucher
  // of 20 December holds up the December one, though its day is another, and leaves that of
  // November alone.
  const id = await invoice(company, { buyer_name: '宁波海蓝科技有限公司' })
  const other = await invoice(company, { buyer_name: '宁波海蓝科技有限公司', issue_date: '2026-11-18' })
  const voucher = await voucherOf(house, company, lines, '2026-12-20')
  const sale = { ...voucher, description: '向宁波海蓝科技有限公司销售' }
  const { body: entry } = await house.request('POST /api/journal-entries', company, sale)
  const { success, skipped } = await bookAll(company, [id, other])
  expect(success).toMatchObject([{ invoice_id: other }])
  expect(skipped).toMatchObject([{ invoice_id: id, reason: expect.stringContaining(entry.entry_number) }])
  // The suspicion holds up batches only: booked singly, the same invoice gets its voucher.
  expect((await bookAlone(company, id)).status).toBe(200)
})

it('books a reversed invoice again as long as its red one is booked', async () => {
  const company = await house.owner()
  const blue = await invoice(company)
  const { postDraft, reverse } = bookkeeperOf(house)
  const { rows } = await house.superuser.query(
    `select invoice_number as number from business_vat_invoices where id = $1`,
    [blue],
  )
  const book = async (id: string) => {
    const { body } = await bookAlone(company, id)
    await postDraft(company, body.journal_entry_id)
    return body.journal_entry_id
  }
  const first = await book(blue)
  const red = await addInvoice(house, company, {
    direction: 'output',
    name: '买方',
    day: '2026-12-19',
    amount: '-100',
    tax: '-13',
    reverses: blue,
  })
  // Puts the pair into the state in question: the red invoice names the number of the blue one,
  // and the blue one is marked as reversed, which by itself must not keep it from being booked
  // again.
  await house.superuser.query(
    `update business_vat_invoices set reverses_number = case id when $2 then $3 end,
       status = case id when $1 then 'reversed' else status end where id in ($1, $2)`,
    [blue, red.id, rows[0].number],
  )
  await book(red.id)
  expect(await reverse(company, first)).toBe(200)
  await book(blue)
  const { rows: revenue } = await house.superuser.query(
    `select sum(line.credit - line.debit)::text as earned from journal_entry_lines line
     join accounts on accounts.id = line.account_id join journal_entries entry on entry.id = line.entry_id
     where line.workspace_id = $1 and accounts.code = '5001' and entry.status = 'posted'`,
    [company.workspaceId],
  )
  // The first voucher and its reversal cancel each other, and so do the red invoice's −100 and the
  // second booking's +100. Without that second booking the income would be short by one invoice.
  expect(revenue[0].earned).toBe('0')
})
