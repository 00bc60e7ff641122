/*
 * Checks over HTTP that people can correct or take back what they entered until something else
 * rests on it. Each entry of `records` tells how to enter a record, how to correct it and what
 * settles it, and one test runs through them all. They share one house and its owner, so the setup
 * at the top has to finish before the tests are declared.
 */
import { expect, it } from 'vitest'
import { bankOf } from './testing/bank.ts'
import { bookkeeperOf, type Lines } from './testing/books.ts'
import { openHouse, voucherOf } from './testing/house.ts'

const house = await openHouse()
const { book, postDraft } = bookkeeperOf(house)
const { openAccount, addLine } = bankOf(house)
const owner = await house.owner()

/**
 * The body is the assertion's message, so a refused request shows its reason and not just a wrong
 * status.
 */
const sent = async (route: string, body?: object) => {
  const answer = await house.request(route, owner, body)
  expect(answer.status, JSON.stringify(answer.body)).toBe(200)
  return answer.body
}

/**
 * 30 on either side, so the voucher balances and can be posted later.
 */
const rent: Lines = [
  ['5602', '30', ''],
  ['1002', '', '30'],
]
const voucher = await voucherOf(house, owner, rent)
const bankAccount = await openAccount(owner)
/**
 * A claim's item needs the id of a category, so these have to exist before `claim` is built.
 */
const { categories } = await sent('POST /api/expense-categories/initialize')
const claim = {
  title: '打车',
  items: [{ category_id: categories[0].id, expense_date: '2026-12-20', amount: '35' }],
}
const dividend = {
  shareholder_name: '李雷',
  id_card_no: '11010519491231002X',
  payment_date: '2026-11-10',
  dividend_amount: '333.33',
}

interface Entered {
  /** Answers with the id of a new record. */
  enter: () => Promise<string>
  /** All ways in which its people put it right. The last one takes it back. */
  corrections: (id: string) => [route: string, body?: object][]
  /** What others rest on from then on. */
  settle: (id: string) => Promise<unknown>
}

const records: Record<string, Entered> = {
  'a voucher, until it is posted': {
    enter: async () => (await sent('POST /api/journal-entries', voucher)).id,
    corrections: (id) => [
      [`PUT /api/journal-entries/${id}`, { ...voucher, description: '付房租' }],
      [`DELETE /api/journal-entries/${id}`],
    ],
    settle: (id) => postDraft(owner, id),
  },
  'a line of the bank, until it is matched': {
    enter: () => addLine(owner, bankAccount, 'debit', '30'),
    // A line of the bank is set aside with a status here, not deleted.
    corrections: (id) => [[`PUT /api/bank-transactions/${id}`, { status: 'ignored' }]],
    // The match needs a voucher to point at, so one over the same 30 is booked first.
    settle: async (id) =>
      sent('POST /api/reconciliation-matches', {
        bank_transaction_id: id,
        journal_entry_id: await book(owner, '5602', '1002', '30'),
      }),
  },
  'a claim, until it is handed in': {
    enter: async () => (await sent('POST /api/expense-claims', claim)).id,
    corrections: (id) => [
      [`PUT /api/expense-claims/${id}`, { ...claim, title: '出租车' }],
      [`DELETE /api/expense-claims/${id}`],
    ],
    settle: (id) => sent(`POST /api/expense-claims/${id}/submit`),
  },
  'a dividend, until it is booked': {
    enter: async () => (await sent('POST /api/dividend-payments', dividend)).id,
    corrections: (id) => [
      [`PATCH /api/dividend-payments/${id}`, { dividend_amount: '400' }],
      [`DELETE /api/dividend-payments/${id}`],
    ],
    settle: (id) => sent(`POST /api/dividend-payments/${id}/post`, {}),
  },
}

it.each(Object.entries(records))('lets people put right %s', async (_, { enter, corrections, settle }) => {
  for (const [route, body] of corrections(await enter())) await sent(route, body)
  // The last correction took the first record back, so settling needs a fresh one.
  const settled = await enter()
  await settle(settled)
  // The same requests that went through before must now fail with 409, a code and a message with
  // at least four Chinese characters in a row.
  for (const [route, body] of corrections(settled))
    expect(await house.request(route, owner, body), route).toMatchObject({
      status: 409,
      body: { code: expect.any(String), message: expect.stringMatching(/[一-鿿]{4}/) },
    })
})
