/*
 * Checks documentFacts against a real database, for vouchers, invoices and bank lines in turn. The
 * vouchers build on each other: one is booked, reversed by a draft, and then the draft is posted,
 * with the state read before and after. Amounts are expected in cents, so 113.00 is 11300n.
 */
import { expect, it } from 'vitest'
import { bankOf } from '../testing/bank.ts'
import { bookkeeperOf } from '../testing/books.ts'
import { openHouse } from '../testing/house.ts'
import { addInvoice } from '../testing/invoices.ts'
import { type DocumentKind, documentFacts } from './document-facts.ts'

const house = await openHouse()

it('tells amount, currency, counterparty and state of many documents at once', async () => {
  const company = await house.owner()
  const { openAccount, addLine } = bankOf(house)
  const { book, post, postDraft, sellForDollars } = bookkeeperOf(house)
  // Puts the answers in the order of the ids, with undefined where the map has none, so that the
  // expectations can go by position.
  const facts = (kind: DocumentKind, ids: string[], isHeld = false) =>
    house.database.transact(company, async (db) => {
      const found = await documentFacts(db, kind, ids, { isHeld })
      return ids.map((id) => found.get(id))
    })
  const { rows: partners } = await house.superuser.query(
    `insert into partners (workspace_id, id, code, name, partner_type) values ($1, gen_random_uuid(), 'K1', '甲公司', 'customer') returning id`,
    [company.workspaceId],
  )
  // No money account is touched here. The debit on 1122 alone makes it income, and the partner on
  // the voucher gives the counterparty.
  const sale = await post(
    company,
    [
      ['1122', '113.00', ''],
      ['5001', '', '113.00'],
    ],
    undefined,
    { partner_id: partners[0].id },
  )
  // Moves 5.00 from one money account to another. The two sides cancel out, so it is neither
  // income nor cost.
  const plain = await book(company, '1001', '1002', '5.00')
  const { body: reversal } = await house.request(`POST /api/journal-entries/${plain}/reverse`, company)
  const yuan = { currency: 'CNY', counterparty: null }
  // The company's id belongs to no voucher and stands for one that doesn't exist. The reversal is
  // still a draft, so the reversed voucher counts as valid.
  expect(await facts('journal_entry', [sale, plain, reversal.id, company.id], true)).toMatchObject([
    { ...yuan, amount: 11300n, counterparty: '甲公司', state: 'valid', isIncome: true, day: '2026-12-23' },
    { ...yuan, amount: 500n, state: 'valid', isIncome: null },
    { ...yuan, amount: 500n, state: 'pending' },
    undefined,
  ])
  // Posting the reversal is what makes the first voucher void.
  await postDraft(company, reversal.id)
  expect(await facts('journal_entry', [plain])).toMatchObject([{ state: 'void' }])
  const dollars = await sellForDollars(company)
  const paid = await book(company, '5602', '1002', '5.00')
  // The amount stays in the currency of the books, 728.33, beside the 100.00 dollars. A voucher
  // without foreign lines gives an empty object, not null.
  expect(await facts('journal_entry', [dollars, paid])).toMatchObject([
    { amount: 72833n, foreign: { USD: 10000n }, isIncome: true },
    { foreign: {}, isIncome: false },
  ])

  const line = await addLine(company, await openAccount(company, '1002', 'USD'), 'credit', '9.90')
  expect(await facts('bank_transaction', [line], true)).toMatchObject([
    { ...yuan, currency: 'USD', amount: 990n, state: 'valid', isIncome: true },
  ])

  const day = '2026-12-19'
  const sold = await addInvoice(house, company, { direction: 'output', name: '买方', day, amount: '1' })
  // A red invoice keeps its sign: -1 becomes -100n.
  const returned = await addInvoice(house, company, { name: '卖方', day, amount: '-1', status: 'reversed' })
  expect(await facts('vat_invoice', [sold.id, returned.id], true)).toMatchObject([
    { ...yuan, amount: 100n, counterparty: '买方', state: 'valid', isIncome: true, number: sold.number },
    { ...yuan, amount: -100n, counterparty: '卖方', state: 'void', isIncome: false },
  ])
})
