/*
 * Keeps a company's books through the same HTTP routes that a client would use. Vouchers are first
 * saved as drafts and then taken through review, approval and posting by `postDraft`, on which the
 * other posting methods rely. Accounts are named by code and looked up in the company's list for
 * their ids. Nothing is remembered between calls except what the house's database holds.
 */
import { expect } from 'vitest'
import { type Caller, type House, voucherOf } from './house.ts'

/**
 * `workspaceId` is required here because the house sends the workspace header only when it is set.
 */
export type Company = Required<Caller>
/**
 * Amounts are decimal strings; the side without an amount is left empty.
 */
export type Lines = [code: string, debit: string, credit: string][]

/** Works in a company's books as its owner would. */
export const bookkeeperOf = (house: House) => ({
  /** Posts a voucher, step by step. `tags` say of every line whose it is. */
  async post(
    company: Company,
    lines: Lines,
    date = '2026-12-23',
    tags: { department_id?: string; project_id?: string; partner_id?: string } = {},
  ): Promise<string> {
    const voucher = await voucherOf(house, company, lines, date)
    // The tags are spread last, so they win over a field of the same name, and every line gets the
    // same ones.
    const tagged = { ...voucher, lines: voucher.lines.map((line) => ({ ...line, ...tags })) }
    const { body } = await house.request('POST /api/journal-entries', company, tagged)
    await bookkeeperOf(house).postDraft(company, body.id)
    return body.id
  },

  async postDraft(company: Company, id: string): Promise<void> {
    // The order counts: a step is asked for only after the one before it answered 200. The body
    // serves as the message, so a failing test shows why a step was refused.
    for (const step of ['submit-review', 'approve', 'post']) {
      const { status, body } = await house.request(`POST /api/journal-entries/${id}/${step}`, company)
      expect(status, JSON.stringify(body)).toBe(200)
    }
  },

  /** Takes a posted voucher back, as far as that is allowed: answers with the status of the last step. */
  async reverse(company: Company, id: string): Promise<number> {
    // Once a status differs from 200 the remaining steps are skipped, so that status is the
    // answer. If the reversal itself is refused, none of the three steps is asked for; if
    // `approve` is refused, `post` is not.
    let { status, body } = await house.request(`POST /api/journal-entries/${id}/reverse`, company)
    const reversal = body.id
    for (const step of ['submit-review', 'approve', 'post'])
      if (status === 200) ({ status } = await house.request(`POST /api/journal-entries/${reversal}/${step}`, company))
    return status
  },

  /** A sale whose 100 US dollars come to the account 1002. */
  async sellForDollars(company: Company, date = '2026-12-23'): Promise<string> {
    // The rate counts dollars per unit of the books' currency: 100 / 0.1373 = 728.33, the amount
    // of the sale. Changing one number means changing the others.
    const rate = { rate_date: date, quote_currency: 'USD', rate: '0.1373', source: 'central_bank' }
    const { body: kept } = await house.request('POST /api/exchange-rates', company, rate)
    const sale: Lines = [
      ['1002', '728.33', ''],
      ['5001', '', '728.33'],
    ]
    const voucher = await voucherOf(house, company, sale, date)
    const dollars = { transaction_currency: 'USD', transaction_debit: '100', transaction_credit: '0' }
    // Only the first line, the debit of 1002, carries dollars and the id of the rate just saved;
    // the revenue line stays as it is.
    const lines = voucher.lines.map((line, place) =>
      place === 0 ? { ...line, ...dollars, exchange_rate_id: kept.id } : line,
    )
    const { body } = await house.request('POST /api/journal-entries', company, { ...voucher, lines })
    await bookkeeperOf(house).postDraft(company, body.id)
    return body.id
  },

  /** The same for one amount between two accounts. */
  book(company: Company, debit: string, credit: string, amount: string, date?: string): Promise<string> {
    const lines: Lines = [
      [debit, amount, ''],
      [credit, '', amount],
    ]
    return bookkeeperOf(house).post(company, lines, date)
  },

  async idOf(company: Company, code: string): Promise<string> {
    const { body } = await house.request('GET /api/accounts', company)
    return body.find((account: { code: string }) => account.code === code).id
  },

  /** An account below another one; its code says which. */
  async openBelow(company: Company, code: string, name: string): Promise<string> {
    const { body: accounts } = await house.request('GET /api/accounts', company)
    // The code must be the parent's plus three characters: `1002001` looks for `1002`. The new
    // account takes over the parent's type and balance direction.
    const parent = accounts.find((account: { code: string }) => account.code === code.slice(0, -3))
    const { account_type, balance_direction, id: parent_id } = parent
    const account = { code, name, account_type, balance_direction, parent_id }
    const { status, body } = await house.request('POST /api/accounts', company, account)
    expect(status, JSON.stringify(body)).toBe(200)
    return body.id
  },

  async saveOpening(company: Company, rows: Lines): Promise<void> {
    const { body: periods } = await house.request('GET /api/accounting-periods', company)
    const { body: accounts } = await house.request('GET /api/accounts', company)
    const balances = rows.map(([code, opening_debit, opening_credit]) => ({
      account_id: accounts.find((account: { code: string }) => account.code === code).id,
      opening_debit,
      opening_credit,
    }))
    // All rows go in one batch to the first period that the service lists.
    const { status } = await house.request('POST /api/opening-balances/batch', company, {
      period_id: periods[0].id,
      balances,
    })
    expect(status).toBe(200)
  },
})
