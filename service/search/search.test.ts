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
  return (await house.request('POST /api/journal-entries', owner, { ...voucher, description })).body
}
const entries: JournalEntry[] = []
for (const text of ['收到货款 50% 订金', '收到货款 500 元', '支付 Office 租金', ...Array(8).fill('其他收入')]) {
  entries.push(await post(text))
}

const search = (caller: Caller, query: string) => house.request(`GET /api/search?${query}`, caller)
const hits = async (query: string, caller: Caller = owner): Promise<SearchHit[]> =>
  (await search(caller, query)).body.groups.flatMap((group: { results: SearchHit[] }) => group.results)

it.each([
  ['a wildcard is a plain character', '50%', ['收到货款 50% 订金']],
  ['letters of either case', 'oFFice', ['支付 Office 租金']],
  ['the newest first', '货款', ['收到货款 500 元', '收到货款 50% 订金']],
  ['nothing', '没有这样的凭证', []],
])('finds vouchers: %s', async (_, text, found) => {
  const results = await hits(`types=journal_entry&q=${encodeURIComponent(text)}`)
  expect(results.map(({ subtitle }) => subtitle)).toEqual(found)
})

it('puts the exact number first, then numbers that begin so', async () => {
  const number = entries[0]?.entry_number
  const found = await hits(`q=${encodeURIComponent(number ?? '')}&types=journal_entry`)
  expect(found[0]).toMatchObject({ title: number, href: `/journal-entries/detail?id=${entries[0]?.id}` })
  expect(await hits('q=1001&limit=1')).toMatchObject([{ type: 'account', title: '1001 库存现金' }])
  expect(new Set((await hits('q=1&limit=50')).map(({ href }) => href)).size).toBeGreaterThan(20)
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
  expect(await hits(`q=${encodeURIComponent('顺丰')}`, company)).toMatchObject([
    {
      type: 'invoice',
      title: '26110000000000000029',
      subtitle: '进项 · 宁波顺丰速运有限公司 · ¥106.00',
      href: `/invoices/${invoice.id}`,
    },
    {
      type: 'bank_transaction',
      title: '宁波顺丰速运有限公司',
      subtitle: '-¥106.00 · 转账 · 未匹配',
      href: `/reconciliation?transaction_id=${line}`,
    },
  ])
})

it('keeps to the rights of each list and to the company', async () => {
  const lawyer = await house.memberOf(owner.workspaceId, 'legal_specialist')
  expect((await search(lawyer, 'q=1')).body).toEqual({ groups: [] })
  expect(await hits('q=%E8%B4%A7%E6%AC%BE', await house.owner())).toEqual([])
  expect((await search(owner, 'q=%20')).status).toBe(422)
})
