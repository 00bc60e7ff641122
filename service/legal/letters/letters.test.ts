/*
 * Exercises the demand letter routes from request to database, against one house that all tests
 * here share. Two helpers lay changes over one sample debt, one for a preview and one for saving.
 * The expected figures hang on the house's clock, which stands at 2026-12-23: interest, lapse and
 * overdue payments are reckoned from that day. Saved letters are deleted before each test, while
 * contracts and bank lines stay.
 */
import { randomUUID } from 'node:crypto'
import { beforeEach, expect, it } from 'vitest'
import { bankOf } from '../../testing/bank.ts'
import { contractsOf, payments } from '../../testing/contracts.ts'
import { openHouse } from '../../testing/house.ts'

const house = await openHouse()
const owner = await house.owner()

const { agree, apply } = contractsOf(house)
const { openAccount, addLine } = bankOf(house)

/**
 * At 3.65% a year, 10000.00 yields 1.00 a day; from 14 September to 23 December are 100 days,
 * hence the 100.00 interest and the total of 10,100.00 expected below.
 */
const debt = {
  debtor_name: '厦门浪屿优选商贸有限公司',
  principal: '10000.00',
  debt_reason: '货款',
  interest_rate: '0.0365',
  interest_start_date: '2026-09-14',
  payment_due_date: '2027-01-08',
}
const preview = async (changes: object = {}) =>
  (await house.request('POST /api/demand-letters/generate', owner, { ...debt, ...changes })).body
const save = (changes: object) => house.request('POST /api/demand-letters', owner, { ...debt, ...changes })

beforeEach(() => house.superuser.query('delete from demand_letters'))

it('writes three letters of which each is sterner, in the company’s own name', async () => {
  const letters = await Promise.all(
    [1, 2, 3].map((letter_number) => preview({ letter_number, creditor_name: '别的公司' })),
  )
  const bodies: string[] = letters.map(({ content }) => content)
  for (const body of bodies) {
    // The s flag lets the dots cross line breaks, so this checks the order of debtor, sums and
    // signature over the whole letter.
    expect(body).toMatch(
      /厦门浪屿优选商贸有限公司：.*10,000\.00元.*100\.00元.*10,100\.00元.*壹万零壹佰元整.*测试公司（盖章）/s,
    )
    expect(body).toContain('2027年1月8日')
    expect(body).not.toContain('别的公司')
  }
  const tones = [/顺颂商祺/, /构成违约/, /申请财产保全/]
  // Rows are phrases and columns are letters: the diagonal means that each phrase stands in its
  // own letter and in no other.
  expect(tones.map((tone) => bodies.map((body) => tone.test(body)))).toEqual([
    [true, false, false],
    [false, true, false],
    [false, false, true],
  ])
})

it('keeps a letter once, with the interest that it demands', async () => {
  // A typed interest takes the place of the 100.00 that would be calculated; the preview returns
  // it as a decimal to be saved with the text.
  const { content, interest } = await preview({ interest: 80 })
  const letter = { interest, generated_content: content, draft_id: randomUUID() }
  // Sent at the same time under one draft_id, so two of them have to end up on the row that the
  // other has made.
  const answers = await Promise.all([save(letter), save(letter), save(letter)])
  expect(new Set(answers.map(({ body }) => body.id)).size).toBe(1)
  expect(answers[0].body).toMatchObject({
    debt_amount: '10080.00',
    limitation_deadline: '2029-12-23',
    has_lapsed: false,
  })
  const { rows } = await house.superuser.query('select principal, interest from demand_letters')
  // Sums are stored in cents, and the driver hands them over as strings.
  expect(rows).toEqual([{ principal: '1000000', interest: '8000' }])
  const { body } = await house.request('GET /api/legal-reminders', owner)
  // Three saves still leave one pair of reminders, for payment and for limitation.
  expect(body.items.map(({ due_date }: { due_date: string }) => due_date)).toEqual(['2027-01-08', '2029-12-23'])
})

it('revives no claim that has lapsed', async () => {
  const { body } = await save({ interest_start_date: '2020-07-01', generated_content: '催款函' })
  expect(body).toMatchObject({ limitation_deadline: '2023-06-30', has_lapsed: true })
})

it('claims a price in instalments from the last one’s day, and names the day on which payment was due', async () => {
  const days = { due_date: '2023-01-31', interest_start_date: '2023-02-01' }
  // Without a draft_id each call makes a letter of its own. Three years after 2023-01-31 are over,
  // three years after 2024-01-31 aren't.
  const keep = async (last_due_date: string) =>
    (await save({ ...days, last_due_date, generated_content: '催款函' })).body.has_lapsed
  expect([await keep('2023-01-31'), await keep('2024-01-31')]).toEqual([true, false])
  expect((await preview(days)).content).toContain('应付日期：2023年1月31日')
})

it.each([
  [{ payment_due_date: '2026-12-01' }, /不能早于今天/],
  [{ debtor_name: ' ' }, /债务方名称/],
  [{ principal: '0' }, /欠款本金/],
  [{ principal: '699.995' }, /最多两位小数/],
])('refuses %o', async (changes, message) => {
  const { status, body } = await house.request('POST /api/demand-letters/generate', owner, { ...debt, ...changes })
  expect([status, body.message]).toEqual([422, expect.stringMatching(message)])
})

it('advises whoever may see letters', async () => {
  const ask = async (role: 'viewer' | 'employee') =>
    house.request('GET /api/demand-letters/legal-path?amount=100000', await house.memberOf(owner.workspaceId, role))
  expect((await ask('viewer')).body.recommendation.cost).toContain('¥2,300.00')
  expect((await ask('employee')).status).toBe(403)
})

it('offers what others owe by contract and haven’t paid, as far as it is open', async () => {
  const receivable = { direction: 'receivable' } as const
  const sale = { title: '茶具经销合同', contractType: 'sales', contractNumber: 'HT-9', partyB: '厦门浪屿' } as const
  // Only the first two are offered: the 300 isn't marked as receivable and the 200 isn't due yet.
  const plan = payments(
    ['1000', '2026-12-01', receivable],
    ['500', '2026-12-10', receivable],
    ['300', '2026-12-10'],
    ['200', '2027-02-01', receivable],
  )
  await agree(owner, sale, plan)
  // The same plan in dollars or in a draft must add nothing to the list.
  await agree(owner, { ...sale, currency: 'USD' }, plan)
  await agree(owner, { ...sale, status: 'draft' }, plan)
  const offered = async () => (await house.request('GET /api/demand-letters/debts', owner)).body.debts
  expect(await offered()).toMatchObject([{ amount: '500.00' }, { amount: '1000.00' }])
  const line = await addLine(owner, await openAccount(owner), 'credit', '600', '2026-12-05', '厦门浪屿')
  // The 500.00 comes first, so the second debt is the 1000.00, of which the 600 received leaves
  // 400.00 open.
  const [, { obligation_id: obligationId }] = await offered()
  const link = { obligationId, evidenceType: 'bank_transaction', evidenceId: line, allocatedAmount: '600' }
  await apply(owner, 'apply_contract_evidence_allocation', link)
  expect((await offered())[1]).toEqual({
    obligation_id: obligationId,
    debtor_name: '厦门浪屿',
    contract_title: '茶具经销合同',
    contract_number: 'HT-9',
    amount: '400.00',
    due_date: '2026-12-01',
    last_due_date: '2027-02-01',
  })
})
