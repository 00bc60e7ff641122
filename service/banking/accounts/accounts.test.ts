/*
 * Checks bank accounts through the API of a test house, with a real database and a scripted model
 * behind it: their balances, the ledger accounts they may stand on, their opening and deletion,
 * and how they are read out of a text. Most tests make a company of their own, save accounts with
 * one helper that also insists on success, and then read the list again. Balances on a given day
 * are asked of the service directly. The model's answer is shared between tests and has to be set
 * before a text is parsed.
 */
import { beforeEach, describe, expect, it } from 'vitest'
import type { Db } from '../../core/database/database.ts'
import { bankOf } from '../../testing/bank.ts'
import { bookkeeperOf, type Company } from '../../testing/books.ts'
import { openHouse, voucherOf } from '../../testing/house.ts'
import { says, scriptedModel } from '../../testing/scripted-model.ts'
import { bookBalanceOn } from './book-balance.ts'
import { lockBankAccount } from './save-account.ts'

/** What the model answers. */
let modelSays = '{}'
/**
 * The answer is looked up at each call, so a test can change modelSays long after the model was
 * set up.
 */
const { settings } = await scriptedModel(() => says(modelSays))

const house = await openHouse(settings)
const { book, idOf, openBelow, postDraft, saveOpening, sellForDollars } = bookkeeperOf(house)
const { addLine } = bankOf(house)

const form = { account_name: '运营账户', bank_name: '工商银行', account_number: '6222 0011', account_type: 'basic' }

/**
 * A change sends the full form again, with 1002 as the ledger account unless a code is given. A
 * test that changes an account standing elsewhere must therefore repeat its code, or it would ask
 * for a move to 1002.
 */
const save = async (company: Company, wanted: { code?: string; id?: string } & Record<string, unknown> = {}) => {
  const { code = '1002', id, ...fields } = wanted
  const body = { ...form, currency: 'CNY', ledger_account_id: await idOf(company, code), ...fields }
  return house.request(id ? `PATCH /api/bank-accounts/${id}` : 'POST /api/bank-accounts', company, body)
}
const opened = async (...given: Parameters<typeof save>): Promise<string> => {
  const { status, body } = await save(...given)
  expect(status, JSON.stringify(body)).toBe(200)
  return body.id
}
const listed = async (company: Company) => (await house.request('GET /api/bank-accounts?is_active=true', company)).body

/**
 * The account is locked and its balance read in one transaction of the company's workspace. The
 * result is in cents, as a bigint: 257.00 is 25_700n.
 */
const bookedOn = async (company: Company, id: string, day: string) => {
  const work = async (db: Db) => bookBalanceOn(db, await lockBankAccount(db, id), day)
  return house.database.transact({ workspaceId: company.workspaceId }, work)
}

describe('its balance', () => {
  it('is what somebody typed, moved on by the lines of later days', async () => {
    const company = await house.owner()
    const id = await opened(company, { current_balance: '1000.00' })
    const line = (type: 'debit' | 'credit', amount: string, day: string) => addLine(company, id, type, amount, day)
    // The day of the typed balance is set by hand, so that the lines below fall on it and after
    // it.
    await house.superuser.query(`update bank_accounts set balance_day = '2026-12-20' where id = $1`, [id])
    await line('credit', '500.00', '2026-12-20')
    await line('debit', '30.00', '2026-12-21')
    await line('credit', '100.00', '2026-12-22')
    const ignored = await line('credit', '100.00', '2026-12-22')
    await house.request(`PUT /api/bank-transactions/${ignored}`, company, { status: 'ignored' })
    // The 500 is of the balance's own day and already part of it, and the ignored line does not
    // count: 1000 - 30 + 100 = 1070. Three lines remain unmatched, the 500 among them.
    expect(await listed(company)).toMatchObject([{ current_balance: '1070.00', unmatched_count: 3 }])

    // Saving the balance that is already shown does not count as typing a new one. The old day
    // stays, so a further line of 2026-12-21 still moves it: 1070 - 70 = 1000.
    await opened(company, { id, account_name: '结算账户', current_balance: '1070.00' })
    await line('debit', '70.00', '2026-12-21')
    expect(await listed(company)).toMatchObject([{ account_name: '结算账户', current_balance: '1000.00' }])
    // 900 differs from the 1000 shown, so it is a new balance with a later day, and the next line
    // of 2026-12-21 no longer touches it.
    await opened(company, { id, current_balance: '900.00' })
    await line('debit', '70.00', '2026-12-21')
    expect(await listed(company)).toMatchObject([{ current_balance: '900.00' }])
  })

  it('counts every line while nobody has typed one', async () => {
    const company = await house.owner()
    // Zero is what the form begins with and counts as nothing typed, so both lines are added up:
    // 500 - 30 = 470.
    const id = await opened(company, { current_balance: '0.00' })
    await addLine(company, id, 'credit', '500.00', '2026-12-20')
    await addLine(company, id, 'debit', '30.00', '2026-12-23')
    expect(await listed(company)).toMatchObject([{ current_balance: '470.00' }])
  })

  it('comes from the books too, and stays when the account is bound anew below 1002', async () => {
    const company = await house.owner()
    await saveOpening(company, [
      ['1002', '200', ''],
      ['3001', '', '200'],
    ])
    const id = await opened(company)
    await book(company, '1002', '5001', '50.00', '2026-12-10')
    await openBelow(company, '1002.01', '工行')
    await openBelow(company, '1002.02', '建行')
    // The account moves to 1002.01 but keeps its claim to what was booked on 1002 before.
    await opened(company, { id, code: '1002.01' })
    await book(company, '1002.01', '5001', '7.00', '2026-12-12')
    await book(company, '1002.02', '5001', '1000.00', '2026-12-12')
    const days = ['2026-12-09', '2026-12-10', '2026-12-12']
    // The opening balance alone gives 200, the booking on 1002 makes it 250, and the 7 on 1002.01
    // makes it 257. The 1000 on 1002.02 belongs to another bank and stays out.
    expect(await Promise.all(days.map((day) => bookedOn(company, id, day)))).toEqual([20_000n, 25_000n, 25_700n])
    expect(await listed(company)).toMatchObject([{ book_balance: '257.00' }])

    // A wrong choice that is put right leaves the other account to its own bank.
    await opened(company, { id, code: '1002.02' })
    await opened(company, { id, code: '1002.01' })
    expect(await bookedOn(company, id, '2026-12-31')).toBe(25_700n)
    // Since the first account went back, 1002.02 is free for a second one. The helper itself fails
    // unless the answer is 200.
    await opened(company, { code: '1002.02', account_number: '2' })
  })

  it('leaves out the money of another bank once that one has its account, whatever was matched there', async () => {
    const company = await house.owner()
    await openBelow(company, '1002.01', '工行')
    await openBelow(company, '1002.02', '建行')
    const icbc = await opened(company, { code: '1002.02' })
    const entry = await book(company, '1002.02', '5001', '50.00')
    const line = await addLine(company, icbc, 'credit', '50.00', '2026-12-23')
    const match = { bank_transaction_id: line, journal_entry_id: entry }
    expect((await house.request('POST /api/reconciliation-matches', company, match)).status).toBe(200)
    // The matched entry stays on 1002.02 while its bank line stays with this account, which now
    // stands on 1002.01.
    await opened(company, { id: icbc, code: '1002.01' })
    await opened(company, { code: '1002.02', account_number: '2' })
    const accounts: { id: string }[] = await listed(company)
    // The match no longer settles the line, because its entry is on a ledger account that is now
    // another's. The 50 counts for the new account, which has no lines to match.
    expect(accounts.find(({ id }) => id === icbc)).toMatchObject({ book_balance: '0.00', unmatched_count: 1 })
    expect(accounts.find(({ id }) => id !== icbc)).toMatchObject({ book_balance: '50.00', unmatched_count: 0 })
  })

  it('has what was booked on 1002 before anybody set up an account, for the basic one', async () => {
    const company = await house.owner()
    await book(company, '1002', '5001', '50.00')
    await openBelow(company, '1002.01', '工行')
    await openBelow(company, '1002.02', '建行')
    // The general account comes first and still must not take the 50 from 1002; that money waits
    // for the basic one.
    await opened(company, { code: '1002.02', account_type: 'general', account_number: '2' })
    const basic = await opened(company, { code: '1002.01' })
    // Looked up by type rather than by id, since the account is deleted and opened again under a
    // new id.
    const basicBalance = async () =>
      (await listed(company)).find(({ account_type }: { account_type: string }) => account_type === 'basic')
        ?.book_balance
    expect(await basicBalance()).toBe('50.00')
    // Whoever imported a wrong file sets the account up again.
    await house.request(`DELETE /api/bank-accounts/${basic}`, company)
    // Deleting the account gave up its claim to 1002, so the new one receives the 50 again.
    await opened(company, { code: '1002.01' })
    expect(await basicBalance()).toBe('50.00')
  })

  it('of a foreign account is told in its own currency, with what it held before the books', async () => {
    const company = await house.owner()
    await sellForDollars(company)
    const id = await opened(company, { currency: 'USD', current_balance: '250.00' })
    // Booked later, but from before the day on which the bank had 250.
    await sellForDollars(company, '2026-12-22')
    // What the account held before the books is worked out as 250 less what was booked up to the
    // typed day. The later voucher makes that part smaller by its own amount, so the sum stays
    // 250.
    expect(await listed(company)).toMatchObject([{ book_balance: '250.00' }])
    // The 200 dollars that separate this from 250 were booked after 2026-12-21.
    expect(await bookedOn(company, id, '2026-12-21')).toBe(5_000n)
    await opened(company, { id, currency: 'USD', current_balance: '260.00' })
    expect(await listed(company)).toMatchObject([{ book_balance: '260.00' }])
  })
})

it('stands on an active leaf below 1002 that is its alone, and has its number and currency to itself', async () => {
  const company = await house.owner()
  await openBelow(company, '1002.01', '工行')
  const shut = await openBelow(company, '1002.02', '旧账户')
  await openBelow(company, '1002.03', '建行')
  await house.request(`PATCH /api/accounts/${shut}`, company, { is_active: false })
  const first = await opened(company, { code: '1002.01' })
  // Each case is a form, the status it gets and a word its message must contain. An unfit ledger
  // account or date gives 422: 1002 has accounts below it, 1002.02 is inactive, 1001 lies
  // elsewhere, and 30 February does not exist. A clash with the first account gives 409, also for
  // its number written without the space. The ledger cases use another number, so that the number
  // cannot be what is refused.
  const refused: [Parameters<typeof save>[1], number, string][] = [
    [{ code: '1002', account_number: '2' }, 422, '1002'],
    [{ code: '1002.02', account_number: '2' }, 422, '1002.02'],
    [{ code: '1001', account_number: '2' }, 422, '1001'],
    [{ code: '1002.01', account_number: '2' }, 409, '运营账户'],
    [{ code: '1002.03', account_number: '62220011' }, 409, '运营账户'],
    [{ code: '1002.03', opening_date: '2026-02-30' }, 422, 'YYYY-MM-DD'],
  ]
  for (const [fields, status, word] of refused) {
    const answer = await save(company, fields)
    expect(answer.status, JSON.stringify(fields)).toBe(status)
    expect(answer.body.message).toContain(word)
  }
  // The same number is accepted in another currency: number and currency are unique only together.
  const second = await opened(company, { code: '1002.03', currency: 'USD' })
  expect((await save(company, { id: second, code: '1002.01', currency: 'USD' })).status).toBe(409)

  await addLine(company, first, 'credit', '1.00')
  // The currency is fixed once the account has a line; the second account has none and may still
  // change.
  expect((await save(company, { id: first, code: '1002.01', currency: 'HKD' })).status).toBe(409)
  expect((await save(company, { id: second, code: '1002.03', currency: 'HKD' })).status).toBe(200)
})

it('is opened once when many try together', async () => {
  const company = await house.owner()
  // Each request has a number of its own, so the ledger account 1002 is the only thing they
  // compete for. Which one wins is open, hence the sorting.
  const answers = await Promise.all(
    Array.from({ length: 10 }, (_, place) => save(company, { account_number: `${place}` })),
  )
  expect(answers.map(({ status }) => status).sort()).toEqual([200, ...Array(9).fill(409)])
})

it('takes its lines with it, and leaves the vouchers that were made for them', async () => {
  const company = await house.owner()
  const id = await opened(company)
  const line = await addLine(company, id, 'credit', '100.00')
  const voucher = await voucherOf(house, company, [
    ['1002', '100', ''],
    ['5001', '', '100'],
  ])
  // The voucher is made for the bank line and names it, so once it is posted the line no longer
  // counts as unmatched.
  const made = await house.request('POST /api/journal-entries', company, { ...voucher, bank_transaction_id: line })
  await postDraft(company, made.body.id)
  expect(await listed(company)).toMatchObject([{ unmatched_count: 0 }])
  expect((await house.request(`DELETE /api/bank-accounts/${id}`, company)).status).toBe(200)
  expect(await listed(company)).toEqual([])
  expect((await house.request(`GET /api/bank-transactions/${line}`, company)).status).toBe(404)
  // The voucher outlives its line: it stays posted and merely loses the link.
  expect((await house.request(`GET /api/journal-entries/${made.body.id}`, company)).body).toMatchObject({
    status: 'posted',
    bank_transaction_id: null,
  })
  expect((await house.request(`DELETE /api/bank-accounts/${id}`, company)).status).toBe(404)
})

it('opens below 1002 for the number in the profile, with what was booked on 1002 before', async () => {
  const company = await house.owner()
  await book(company, '1002', '5001', '50.00')
  // No request opens the account here; entering the number in the profile does. It has 19 digits,
  // within the 9 to 32 that are accepted.
  await house.request(`PATCH /api/workspaces/${company.workspaceId}`, company, {
    invoice_bank_account: '1202021209900123456',
  })
  expect(await listed(company)).toMatchObject([{ book_balance: '50.00', current_balance: '0.00', last_sync_at: null }])
})

describe('read out of a text', () => {
  const nothing = {
    account_name: null,
    bank_name: null,
    account_number: null,
    account_type: null,
    account_holder: null,
  }
  const parse = async (company: Company, text: string) =>
    (await house.request('POST /api/bank-accounts/ai-parse', company, { text })).body

  // Puts back the empty answer, so that no test sees what an earlier one made the model say.
  beforeEach(() => {
    modelSays = '{}'
  })

  it('by its labels where AI is off, and nothing else', async () => {
    const company = await house.owner()
    await house.request(`PATCH /api/workspaces/${company.workspaceId}`, company, { ai_features_enabled: false })
    // One label fills both the account's name and its holder. The number keeps its space, the
    // phone number is not taken for it, and the type stays null because the text names none.
    expect(await parse(company, '户名：杭州云起科技有限公司 开户行：工商银行 账号：1202 0212 电话：0571')).toEqual({
      account_name: '杭州云起科技有限公司',
      bank_name: '工商银行',
      account_number: '1202 0212',
      account_type: null,
      account_holder: '杭州云起科技有限公司',
    })
    const permit = '基本存款账户信息\n账户名称：云起\n账户号码：12020212\n开户银行：工商银行\n法定代表人：王芳'
    expect(await parse(company, permit)).toMatchObject({ account_type: 'basic', account_number: '12020212' })
    // Here one label covers bank and number, which have to be told apart, and the tax and phone
    // numbers must not be mistaken for the account.
    const details =
      '名称：云起\n税号：91330106MA2\n地址、电话：杭州 0571-88888888\n开户行及账号：工行西湖支行 1202 0212'
    expect(await parse(company, details)).toMatchObject({
      account_holder: '云起',
      bank_name: '工行西湖支行',
      account_number: '1202 0212',
    })
    // Spaces within a label do not hide it.
    expect(await parse(company, '账 号 12020212')).toMatchObject({ account_number: '12020212' })
    expect(await parse(company, '今天天气很好')).toEqual(nothing)
  })

  it('by the model, as far as the text says so itself', async () => {
    const company = await house.owner()
    // The answer wraps its JSON in other words, and two of its values are not borne out by the
    // text: the holder, which becomes null, and the type, which the text itself gives as general.
    // The number holds although the text writes it with a space.
    modelSays =
      '好的：{"bank_name":"工商银行","account_number":"12020212","account_holder":"王芳","account_type":"special"}'
    const text = '我们在工商银行的一般户是 1202 0212'
    expect(await parse(company, text)).toEqual({
      ...nothing,
      bank_name: '工商银行',
      account_number: '12020212',
      account_type: 'general',
    })
    // An answer without JSON is no error: what the text alone tells, here the type, is still
    // returned.
    modelSays = '我不知道'
    expect(await parse(company, text)).toEqual({ ...nothing, account_type: 'general' })
    // The whole log row is searched as text, with and without the space, since the account number
    // must not end up in any column.
    const { rows } = await house.superuser.query(`select * from audit_logs where audit_logs::text ~ '1202 ?0212'`)
    expect(rows).toEqual([])
  })
})
