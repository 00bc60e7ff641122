/*
 * Exercises the search route over HTTP in one test house and checks which hits come back, in what
 * order and for whom. While the module loads, the first company gets eleven journal entries and a
 * second one, `shop`, gets three accounts and four vouchers, so the tests below share data that is
 * already there. Most of them go through `hits`, which flattens the answer's groups into one list;
 * those that look at the status or the bare groups use `search`. The last two tests work with
 * companies or members of their own.
 */
import { expect, it } from 'vitest'
import type { JournalEntry } from '#domain/bookkeeping/api.ts'
import type { SearchHit } from '#domain/search/api.ts'
import { bankOf } from '../testing/bank.ts'
import { type Caller, openHouse, voucherOf } from '../testing/house.ts'

const house = await openHouse()
const owner = await house.owner()
const post = async (description: string) => {
  const voucher = await voucherOf(house, owner, [
    ['1002', '100', '0'],
    ['5001', '0', '100'],
  ])
  // The description is spread in last, so it replaces one that `voucherOf` may have set.
  return (await house.request('POST /api/journal-entries', owner, { ...voucher, description })).body
}
const entries: JournalEntry[] = []
// The first two texts differ just after “50”: were the percent sign read as a wildcard, “50%”
// would find “500 元” too. Eight fillers bring the count to 3 + 8 = 11 entries.
for (const text of ['收到货款 50% 订金', '收到货款 500 元', '支付 Office 租金', ...Array(8).fill('其他收入')]) {
  // Posted one after another, not in parallel, because the tests rely on this order: `entries[0]`
  // is the first text, and “the newest first” expects the second text before it.
  entries.push(await post(text))
}

const search = (caller: Caller, query: string) => house.request(`GET /api/search?${query}`, caller)
/**
 * The groups keep their order and so do the hits within each, so a position in this list says
 * something about both.
 */
const hits = async (query: string, caller: Caller = owner): Promise<SearchHit[]> =>
  (await search(caller, query)).body.groups.flatMap((group: { results: SearchHit[] }) => group.results)

it.each([
  ['a wildcard is a plain character', '50%', ['收到货款 50% 订金']],
  ['letters of either case', 'oFFice', ['支付 Office 租金']],
  ['the newest first', '货款', ['收到货款 500 元', '收到货款 50% 订金']],
  ['nothing', '没有这样的凭证', []],
])('finds vouchers: %s', async (_, text, found) => {
  // Without the encoding, the percent sign in “50%” would be read as the start of an escape in the
  // URL.
  const results = await hits(`types=journal_entry&q=${encodeURIComponent(text)}`)
  // The description comes back as the subtitle. `toEqual` also compares the order, which the case
  // with two finds needs.
  expect(results.map(({ subtitle }) => subtitle)).toEqual(found)
})

it('puts the exact number first, then numbers that begin so', async () => {
  const number = entries[0]?.entry_number
  const found = await hits(`q=${encodeURIComponent(number ?? '')}&types=journal_entry`)
  expect(found[0]).toMatchObject({ title: number, href: `/journal-entries/detail?id=${entries[0]?.id}` })
  // The limit goes to each area, not to the whole answer. One hit in all therefore means that no
  // area but the accounts found anything for 1001.
  expect(await hits('q=1001&limit=1')).toMatchObject([{ type: 'account', title: '1001 库存现金' }])
  // Counting distinct links keeps a record that was found twice from passing as two.
  expect(new Set((await hits('q=1&limit=50')).map(({ href }) => href)).size).toBeGreaterThan(20)
})

const shop = await house.owner()
/**
 * Read once, before the accounts below are added; that is enough, since their parents are in the
 * chart from the start.
 */
const { body: chart } = await house.request('GET /api/accounts', shop)
const account = async (code: string, name: string) => {
  // The parent is the part before the dot: 5602.01 goes below 5602. A code without a parent in the
  // chart would stop the module at the next line.
  const above = chart.find((one: { code: string }) => one.code === code.split('.')[0])
  // Type and direction are taken from the parent, so a new account cannot disagree with the one
  // above it.
  const { id: parent_id, account_type, balance_direction } = above
  await house.request('POST /api/accounts', shop, { code, name, account_type, balance_direction, parent_id })
}
await account('1002.01', '工行基本户')
await account('5602.01', '租赁费')
await account('5602.02', '办公费')
const write = async (description: string, amount: string, date: string) => {
  const voucher = await voucherOf(
    house,
    shop,
    [
      ['5603', amount, '0'],
      ['1001', '0', amount],
    ],
    date,
  )
  await house.request('POST /api/journal-entries', shop, { ...voucher, description })
}
// Two vouchers have the same amount and differ by month, and 1200 stands once in a description and
// once as an amount. That lets the cases below tell a find by text from a find by amount, and a
// later date from an earlier one.
await write('支付仓库三月房租', '9510.00', '2026-03-05')
await write('支付仓库四月房租', '9510.00', '2026-04-05')
await write('付顺丰 1200 件', '33.00', '2026-12-01')
await write('买打印机', '1200.00', '2026-02-03')

// The first cell is what is typed, the others are what must be found. Several words, such as 押金
// for 其他应收款, do not occur in the account's name, and 100201 leaves out the dot of 1002.01.
it.each([
  ['房租', '5602.01 租赁费', '支付仓库四月房租'],
  ['办公用品', '5602.02 办公费'],
  ['手续费', '5603 财务费用'],
  ['工资', '2211 应付职工薪酬'],
  ['押金', '1221 其他应收款'],
  ['社保', '2211 应付职工薪酬'],
  ['贷款', '2001 短期借款'],
  ['现金', '1001 库存现金'],
  ['100201', '1002.01 工行基本户'],
  ['1002.01', '1002.01 工行基本户'],
  ['1200', '买打印机', '付顺丰 1200 件'],
  ['1,200.00', '买打印机'],
  ['¥9,510.00', '支付仓库四月房租', '支付仓库三月房租'],
  ['9510元', '支付仓库四月房租', '支付仓库三月房租'],
  ['房租 三月', '支付仓库三月房租'],
  ['房租 9510', '支付仓库四月房租', '支付仓库三月房租'],
])('whoever types “%s” finds it among the first five: %s', async (typed, ...wanted) => {
  const found = await hits(`limit=10&q=${encodeURIComponent(typed)}`, shop)
  // Five hits are counted over all groups together, so a long first group could push a later one
  // out of sight. Accounts are known by their title, vouchers by their description in the
  // subtitle.
  const shown = found.slice(0, 5).map(({ type, title, subtitle }) => (type === 'account' ? title : subtitle))
  // Neither the order nor further hits among the five matter here.
  expect(shown).toEqual(expect.arrayContaining(wanted))
})

it('tells the amount beside the day, and lists what the search finds', async () => {
  const text = encodeURIComponent('¥9,510')
  // Both rents match the amount, and the later one, of April, has to come first.
  expect((await hits(`q=${text}`, shop))[0]?.metadata).toBe('¥9,510.00 · 2026-04-05')
  // The list takes the same text as the search. The end date shuts out the April rent, which
  // leaves March alone.
  const list = await house.request(`GET /api/journal-entries?search=${text}&end_date=2026-03-31`, shop)
  expect(list.body.entries).toMatchObject([{ description: '支付仓库三月房租' }])
})

it('finds invoices and lines of bank statements by whom they are about, each where it opens', async () => {
  const company = await house.owner()
  const { body: invoice } = await house.request('POST /api/business-vat-invoices', company, {
    direction: 'input',
    invoice_type: 'vat_special',
    invoice_format: 'fully_digital',
    invoice_number: '26110000000000000029',
    issue_date: '2026-12-18',
    buyer_name: '测试公司',
    seller_name: '宁波顺丰速运有限公司',
    amount_excl_tax: '100',
    tax_rate: '6',
    tax_amount: '6',
    amount_incl_tax: '106',
  })
  const { openAccount, addLine } = bankOf(house)
  const line = await addLine(company, await openAccount(company), 'debit', '106', '2026-12-20', '宁波顺丰速运有限公司')
  // The total with tax is searched, 100 + 6 = 106, and the bank line has the same amount. The
  // invoice group must come before the bank's.
  expect(await hits('q=106.00', company)).toMatchObject([{ type: 'invoice' }, { type: 'bank_transaction' }])
  expect(await hits(`types=invoice,bank_transaction&q=${encodeURIComponent('顺丰')}`, company)).toMatchObject([
    {
      type: 'invoice',
      title: '26110000000000000029',
      subtitle: '进项 · 宁波顺丰速运有限公司 · ¥106.00',
      href: `/invoices/${invoice.id}`,
    },
    {
      type: 'bank_transaction',
      title: '宁波顺丰速运有限公司',
      subtitle: '-¥106.00 · 转账 · 待匹配',
      href: `/reconciliation?transaction_id=${line}`,
    },
  ])
})

it('keeps to the rights of each list and to the company', async () => {
  const lawyer = await house.memberOf(owner.workspaceId, 'legal_specialist')
  // The same query gives the owner more than twenty hits, so the empty answer comes from the role
  // and not from a lack of records.
  expect((await search(lawyer, 'q=1')).body).toEqual({ groups: [] })
  expect(await hits('types=journal_entry&q=%E8%B4%A7%E6%AC%BE', await house.owner())).toEqual([])
  // A blank alone is refused; it does not match everything.
  expect((await search(owner, 'q=%20')).status).toBe(422)
})
