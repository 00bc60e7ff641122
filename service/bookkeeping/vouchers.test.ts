import { describe, expect, it } from 'vitest'
import { openHouse, voucherOf } from '../testing/house.ts'

const house = await openHouse()
const owner = await house.owner()
const sale: [string, string, string][] = [
  ['1122', '113.00', ''],
  ['5001', '', '100.00'],
  ['2221', '', '13.00'],
]

describe('a voucher', () => {
  it('goes from draft to the balances, one step at a time', async () => {
    const created = await house.request('POST /api/journal-entries', owner, await voucherOf(house, owner, sale))
    expect(created.body).toMatchObject({ entry_number: '记-202612-0001', status: 'draft', total_debit: '113.00' })
    const at = `/api/journal-entries/${created.body.id}`
    const balances = async () => (await house.request('GET /api/reports/account-balances', owner)).body

    expect(await house.request(`POST ${at}/post`, owner)).toMatchObject({ status: 409, body: { message: /草稿/ } })
    for (const [step, status] of [
      ['submit-review', 'pending_review'],
      ['approve', 'approved'],
    ]) {
      expect((await house.request(`POST ${at}/${step}`, owner)).body.status).toBe(status)
    }
    expect(await balances()).toEqual([])
    expect((await house.request(`POST ${at}/post`, owner)).body.status).toBe('posted')
    expect(await balances()).toMatchObject([
      { account_code: '1122', account_type: 'asset', total_debit: '113.00', total_credit: '0.00', balance: '113.00' },
      { account_code: '2221', account_type: 'liability', balance: '13.00' },
      { account_code: '5001', account_type: 'revenue', balance: '100.00' },
    ])
    const list = await house.request('GET /api/journal-entries?status=posted&page_size=10', owner)
    expect(list.body).toMatchObject({ total: 1, status_counts: { all: 1, draft: 0, approved: 1 } })
    expect(list.body.entries[0].lines).toHaveLength(3)
  })

  it.each<[string, [string, string, string][], string]>([
    [
      'a cent off',
      [
        ['1001', '0.06', ''],
        ['5001', '', '0.05'],
      ],
      'VOUCHER_NOT_BALANCED',
    ],
    ['one line', [['1001', '1', '']], 'VOUCHER_LINES_REQUIRED'],
    [
      'both sides',
      [
        ['1001', '1', '1'],
        ['5001', '', '1'],
      ],
      'VOUCHER_BOTH_SIDES',
    ],
    [
      'thousandths',
      [
        ['1001', '0.001', ''],
        ['5001', '', '0.001'],
      ],
      'VALIDATION_ERROR',
    ],
  ])('is refused with %s, and nothing stays', async (_, lines, code) => {
    const count = async () => (await house.request('GET /api/journal-entries?page_size=0', owner)).body.total
    const before = await count()
    const answer = await house.request('POST /api/journal-entries', owner, await voucherOf(house, owner, lines))
    expect(answer).toMatchObject({ status: 422, body: { code } })
    expect(await count()).toBe(before)
  })

  it("can't name another company's account, and stays unseen by it", async () => {
    const neighbour = await house.owner()
    const foreign = await voucherOf(house, neighbour, sale)
    expect(await house.request('POST /api/journal-entries', owner, foreign)).toMatchObject({
      status: 422,
      body: { code: 'JOURNAL_ENTRY_ACCOUNT_FORBIDDEN' },
    })
    const theirs = await house.request('POST /api/journal-entries', neighbour, foreign)
    expect((await house.request(`GET /api/journal-entries/${theirs.body.id}`, owner)).status).toBe(404)
    expect((await house.request(`POST /api/journal-entries/${theirs.body.id}/submit-review`, owner)).status).toBe(404)
  })
})

it('numbers vouchers without gaps when twenty people save at once', async () => {
  const company = await house.owner()
  const good = await voucherOf(house, company, sale)
  const wrong = { ...good, lines: good.lines.slice(0, 2) }
  const answers = await Promise.all(
    Array.from({ length: 30 }, (_, i) =>
      house.request('POST /api/journal-entries', company, i % 3 === 2 ? wrong : good),
    ),
  )
  const numbers = answers.filter(({ status }) => status === 200).map(({ body }) => body.entry_number)
  expect(numbers.sort()).toEqual(Array.from({ length: 20 }, (_, i) => `记-202612-${String(i + 1).padStart(4, '0')}`))
})

it('saves a voucher once, however often the same request comes', async () => {
  const company = await house.owner()
  const voucher = await voucherOf(house, company, sale)
  const key = { 'idempotency-key': 'form-1' }
  const answers = await Promise.all(
    Array.from({ length: 10 }, () => house.request('POST /api/journal-entries', company, voucher, key)),
  )
  expect(new Set(answers.map(({ body }) => body.id)).size).toBe(1)
  expect((await house.request('GET /api/journal-entries', company)).body.total).toBe(1)
  const other = { ...voucher, description: '另一张' }
  expect((await house.request('POST /api/journal-entries', company, other, key)).status).toBe(409)
})

it('lets one of twenty approvals win', async () => {
  const company = await house.owner()
  const { body } = await house.request('POST /api/journal-entries', company, await voucherOf(house, company, sale))
  const at = `/api/journal-entries/${body.id}`
  await house.request(`POST ${at}/submit-review`, company)
  const answers = await Promise.all(Array.from({ length: 20 }, () => house.request(`POST ${at}/approve`, company)))
  expect(answers.map(({ status }) => status).sort()).toEqual([200, ...Array(19).fill(409)])
})
