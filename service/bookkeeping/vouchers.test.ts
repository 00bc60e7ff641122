/*
 * Sends voucher requests to one opened house and checks the answers, following vouchers through
 * draft, review, approval, posting, unposting, reversal and deletion. Most tests build a body with
 * voucherOf, send it with house.request and read the result back through another request, going to
 * the database through house.superuser for what they set up or check directly. Many fire up to
 * thirty requests at once and then check that numbers, statuses and links come out as if they had
 * come one by one. The house and its clock are shared by all tests, so the clock moves made by one
 * carry over to those after it.
 */
import { describe, expect, it } from 'vitest'
import { longestDescription } from '#domain/bookkeeping/api.ts'
import { newId } from '../core/ids.ts'
import { runJobsDue } from '../core/jobs/jobs.ts'
import { jobs } from '../jobs.ts'
import { type Caller, openHouse, voucherOf } from '../testing/house.ts'

const house = await openHouse()
/**
 * Shared by several tests below. The first of them expects number 0001, empty balances and a total
 * of 1, so it has to run before anything else saves a voucher for this owner. Tests further down
 * that need exact numbers or totals open a company of their own.
 */
const owner = await house.owner()
/**
 * Each tuple is account code, debit, credit, with an empty string for the side not used. The sale
 * balances: 113.00 on the debit side against 100.00 + 13.00 on the credit side.
 */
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

    // A draft can't jump to posted: the refusal is a 409 whose message names the state the voucher
    // is in.
    expect(await house.request(`POST ${at}/post`, owner)).toMatchObject({ status: 409, body: { message: /草稿/ } })
    for (const [step, status] of [
      ['submit-review', 'pending_review'],
      ['approve', 'approved'],
    ]) {
      expect((await house.request(`POST ${at}/${step}`, owner)).body.status).toBe(status)
    }
    // Approval alone moves no balance; the report stays empty until the posting on the next line.
    expect(await balances()).toEqual([])
    expect((await house.request(`POST ${at}/post`, owner)).body.status).toBe('posted')
    // Matching an array also fixes its length, so exactly these three accounts may appear, ordered
    // by code and not by voucher line. Liability and revenue show a positive balance although they
    // were credited.
    expect(await balances()).toMatchObject([
      { account_code: '1122', account_type: 'asset', total_debit: '113.00', total_credit: '0.00', balance: '113.00' },
      { account_code: '2221', account_type: 'liability', balance: '13.00' },
      { account_code: '5001', account_type: 'revenue', balance: '100.00' },
    ])
    const list = await house.request('GET /api/journal-entries?status=posted&page_size=10', owner)
    // The voucher is posted by now, yet status_counts has it under approved.
    expect(list.body).toMatchObject({ total: 1, status_counts: { all: 1, draft: 0, approved: 1 } })
    expect(list.body.entries[0].lines).toHaveLength(3)
  })

  // The expected codes also fix which check speaks first. "One line" (1 against 0) and "both
  // sides" (1 against 2) are unbalanced too, but must answer with their more exact code.
  // "Thousandths" does balance, and is refused for its third decimal place.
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
    // The owner has vouchers from the test before, so the count is compared with itself before and
    // after instead of with a fixed number. A page size of 0 still has to answer with the total.
    const count = async () => (await house.request('GET /api/journal-entries?page_size=0', owner)).body.total
    const before = await count()
    const answer = await house.request('POST /api/journal-entries', owner, await voucherOf(house, owner, lines))
    expect(answer).toMatchObject({ status: 422, body: { code } })
    expect(await count()).toBe(before)
  })

  it("can't name another company's account, and stays unseen by it", async () => {
    const neighbour = await house.owner()
    // Built for the neighbour, so its lines point at the neighbour's accounts. The owner is
    // refused with this very body, and the neighbour then sends it unchanged.
    const foreign = await voucherOf(house, neighbour, sale)
    expect(await house.request('POST /api/journal-entries', owner, foreign)).toMatchObject({
      status: 422,
      body: { code: 'JOURNAL_ENTRY_ACCOUNT_FORBIDDEN' },
    })
    const theirs = await house.request('POST /api/journal-entries', neighbour, foreign)
    // Reading and acting both answer 404, as for an id that doesn't exist, so the answer doesn't
    // give away that another company has such a voucher.
    expect((await house.request(`GET /api/journal-entries/${theirs.body.id}`, owner)).status).toBe(404)
    expect((await house.request(`POST /api/journal-entries/${theirs.body.id}/submit-review`, owner)).status).toBe(404)
  })
})

it('keeps the customer of a line through every edit, and refuses one that isn’t there', async () => {
  const partnerId = newId()
  await house.superuser.query(
    `insert into partners (workspace_id, id, code, name, partner_type) values ($1, $2, '0001', '禾木', 'customer')`,
    [owner.workspaceId, partnerId],
  )
  const save = async (partner: string) => {
    const voucher = await voucherOf(house, owner, sale)
    // Puts the partner on the first line alone, which lets the checks below compare a line that
    // has one with a line that doesn't.
    const lines = voucher.lines.map((line, place) => (place === 0 ? { ...line, partner_id: partner } : line))
    return house.request('POST /api/journal-entries', owner, { ...voucher, lines })
  }
  const { body } = await save(partnerId)
  expect(body.lines[0].partner_id).toBe(partnerId)
  // A line without a partner leaves the key out altogether; a null there would fail this check.
  expect(body.lines[1]).not.toHaveProperty('partner_id')
  // A fresh id has no row in partners, so the save is refused instead of keeping a dangling
  // reference.
  expect((await save(newId())).body).toMatchObject({ code: 'VOUCHER_DIMENSION_MISSING' })
})

it('numbers vouchers without gaps when twenty people save at once', async () => {
  const company = await house.owner()
  const good = await voucherOf(house, company, sale)
  // Dropping the third line leaves 113.00 against 100.00, which is refused as unbalanced.
  const wrong = { ...good, lines: good.lines.slice(0, 2) }
  // Every third request (i = 2, 5, … 29) is a wrong one, so 20 good and 10 refused saves compete.
  // A refused save that used up a number would show as a gap in 0001 to 0020.
  const answers = await Promise.all(
    Array.from({ length: 30 }, (_, i) =>
      house.request('POST /api/journal-entries', company, i % 3 === 2 ? wrong : good),
    ),
  )
  const numbers = answers.filter(({ status }) => status === 200).map(({ body }) => body.entry_number)
  // The numbers are padded to four digits, so the plain string sort is also the numeric order.
  expect(numbers.sort()).toEqual(Array.from({ length: 20 }, (_, i) => `记-202612-${String(i + 1).padStart(4, '0')}`))
})

it('saves a voucher once, however often the same request comes', async () => {
  const company = await house.owner()
  const voucher = await voucherOf(house, company, sale)
  const key = { 'idempotency-key': 'form-1' }
  const answers = await Promise.all(
    Array.from({ length: 10 }, () => house.request('POST /api/journal-entries', company, voucher, key)),
  )
  // All ten answers carry the same id: a repeated request gets the voucher already saved, not an
  // error.
  expect(new Set(answers.map(({ body }) => body.id)).size).toBe(1)
  expect((await house.request('GET /api/journal-entries', company)).body.total).toBe(1)
  const other = { ...voucher, description: '另一张' }
  // The key stands for one particular content. The same key with another description is a conflict
  // and doesn't hand back the first voucher.
  expect((await house.request('POST /api/journal-entries', company, other, key)).status).toBe(409)
})

it('lets one of twenty approvals win', async () => {
  const company = await house.owner()
  const { body } = await house.request('POST /api/journal-entries', company, await voucherOf(house, company, sale))
  const at = `/api/journal-entries/${body.id}`
  await house.request(`POST ${at}/submit-review`, company)
  const answers = await Promise.all(Array.from({ length: 20 }, () => house.request(`POST ${at}/approve`, company)))
  // Which request wins is open, so the statuses are sorted before comparing: one 200, then
  // nineteen 409.
  expect(answers.map(({ status }) => status).sort()).toEqual([200, ...Array(19).fill(409)])
})

/** Takes a voucher as far as wanted; answers with its address. */
async function voucherAt(
  caller: Caller,
  steps: ('submit-review' | 'approve' | 'post')[] = [],
  date?: string,
): Promise<{ id: string; at: string; entry_number: string }> {
  const { body } = await house.request('POST /api/journal-entries', caller, await voucherOf(house, caller, sale, date))
  const at = `/api/journal-entries/${body.id}`
  // The steps go one after another because each needs the status left by the one before. Checking
  // here makes a failed preparation show up at once, not as a puzzling failure later in the test.
  for (const step of steps) expect((await house.request(`POST ${at}/${step}`, caller)).status).toBe(200)
  // The body is the answer to the creation, so a status in it is older than the steps. Read the
  // voucher again where its present state matters.
  return { ...body, at }
}
/**
 * Being readonly, it can't be passed to voucherAt as it is; callers spread it into a new array.
 */
const allTheWay = ['submit-review', 'approve', 'post'] as const

describe('a mistake', () => {
  it('is rejected with a reason, edited and sent again', async () => {
    const { at } = await voucherAt(owner, ['submit-review'])
    // A reason of blanks counts as none. The refusal leaves the voucher in review, or the proper
    // rejection that follows couldn't succeed.
    expect((await house.request(`POST ${at}/reject`, owner, { reason: '  ' })).status).toBe(422)
    const rejected = await house.request(`POST ${at}/reject`, owner, { reason: '金额有误' })
    expect(rejected.body).toMatchObject({
      status: 'rejected',
      reject_reason: '金额有误',
      reviewer: { full_name: '测试' },
    })
    const better = await voucherOf(house, owner, [
      ['1001', '5.00', ''],
      ['5001', '', '5.00'],
    ])
    const edited = await house.request(`PUT ${at}`, owner, better)
    // Editing a rejected voucher makes it a draft again and clears the reason. The new lines
    // replace the old: two remain of what were three, and cash_effect follows the 5.00 debited to
    // 1001.
    expect(edited.body).toMatchObject({
      status: 'draft',
      total_debit: '5.00',
      reject_reason: null,
      cash_effect: '5.00',
    })
    expect(edited.body.lines).toHaveLength(2)
    expect((await house.request(`POST ${at}/submit-review`, owner)).body.status).toBe('pending_review')
    // Once in review, the voucher can be neither edited nor deleted; the message names the state
    // that stands in the way.
    expect((await house.request(`PUT ${at}`, owner, better)).body.message).toContain('待审核')
    expect((await house.request(`DELETE ${at}`, owner)).status).toBe(409)
  })

  it('is put right by one of twenty people, and the others learn of it', async () => {
    const { at } = await voucherAt(owner)
    const { body } = await house.request(`GET ${at}`, owner)
    // Moves the clock on a second, so that a save stamped by it differs from the updated_at just
    // read. With equal times, a second edit couldn't be told from the first.
    house.clock.now = new Date(house.clock.now.getTime() + 1000)
    const voucher = await voucherOf(house, owner, sale)
    const edit = (i: number, more: object = {}) =>
      house.request(`PUT ${at}`, owner, { ...voucher, description: `第 ${i} 次修改`, ...more })
    // All twenty send the updated_at they read. The first save changes it, and the other nineteen
    // then refer to a version that is gone.
    const answers = await Promise.all(Array.from({ length: 20 }, (_, i) => edit(i, { updated_at: body.updated_at })))
    expect(answers.map(({ status }) => status).sort()).toEqual([200, ...Array(19).fill(409)])
    expect(answers.find(({ status }) => status === 409)?.body.message).toContain('草稿')
    // Three lines and not six or more: the losing edits added none of their own.
    expect((await house.request(`GET ${at}`, owner)).body.lines).toHaveLength(3)
    // Without updated_at there is nothing to compare, so the edit goes through even though the
    // voucher has changed since it was read.
    expect((await edit(21)).status).toBe(200)
  })

  it('is unposted while nothing hangs on it, or reversed once by a second voucher', async () => {
    const company = await house.owner()
    const { id, at, entry_number } = await voucherAt(company, [...allTheWay])
    // Unposting goes all the way back to draft and drops the approver, not just one step back to
    // approved. That is why the full round of steps is needed again below.
    expect((await house.request(`POST ${at}/unpost`, company)).body).toMatchObject({ status: 'draft', approver: null })
    // The account keeps its row with a zero balance, unlike a company that has posted nothing,
    // whose report is empty.
    expect((await house.request('GET /api/reports/account-balances', company)).body[0].balance).toBe('0.00')
    for (const step of allTheWay) await house.request(`POST ${at}/${step}`, company)

    const answers = await Promise.all(Array.from({ length: 20 }, () => house.request(`POST ${at}/reverse`, company)))
    // Unlike approving, a repeated reversal is no conflict: all twenty callers get the one
    // reversing voucher.
    expect(new Set(answers.map(({ body }) => body.id)).size).toBe(1)
    const { body: reversal } = answers[0] ?? { body: {} }
    expect(reversal).toMatchObject({ status: 'draft', reverses_entry_id: id, total_debit: '113.00' })
    expect(reversal.description).toContain(entry_number)
    // Debit and credit change sides: the 113.00 debited to 1122 is now credited.
    expect(reversal.lines[0]).toMatchObject({
      account: { code: '1122' },
      debit_amount: '0.00',
      credit_amount: '113.00',
    })
    // The reversal is still a draft, but its existence is enough to block unposting the original.
    expect((await house.request(`POST ${at}/unpost`, company)).body.code).toBe('JOURNAL_ENTRY_REVERSED')
  })
})

it('gives the number of the month, whatever was wished, and fills the gap that a deleted draft leaves', async () => {
  const company = await house.owner()
  const voucher = await voucherOf(house, company, sale)
  const save = async (change: object) =>
    (await house.request('POST /api/journal-entries', company, { ...voucher, ...change })).body
  // Asks which number a voucher of that day would get. It must not reserve it: the saves below
  // still receive the numbers it has named.
  const next = async (day: string) =>
    (await house.request('POST /api/rpc/generate_entry_number', company, { p_entry_date: day })).body
  // A wished number is ignored, be it huge, already taken or from another month; the entry date
  // alone decides the month.
  const first = await save({ entry_number: '记-202612-2147483647' })
  const second = await save({ entry_number: '记-202612-0001' })
  expect([first, second].map(({ entry_number }) => entry_number)).toEqual(['记-202612-0001', '记-202612-0002'])
  expect((await save({ date: '2026-11-30', entry_number: '记-202612-0003' })).entry_number).toBe('记-202611-0001')
  // Moving the second voucher to October gives it that month's first number and leaves 0002 free
  // in December, which the next line sees.
  const moved = await house.request(`PUT /api/journal-entries/${second.id}`, company, {
    ...voucher,
    date: '2026-10-08',
  })
  expect(moved.body.entry_number).toBe('记-202610-0001')
  expect(await next('2026-12-31')).toBe('记-202612-0002')
  // Takes the free 0002. Deleting the first voucher then opens 0001, so the two saves at once must
  // share out the gap and the next number after the highest: 0001 and 0003.
  await save({})
  expect((await house.request(`DELETE /api/journal-entries/${first.id}`, company)).status).toBe(200)
  expect(await next('2026-12-31')).toBe('记-202612-0001')
  const later = await Promise.all([save({}), save({})])
  expect(later.map(({ entry_number }) => entry_number).sort()).toEqual(['记-202612-0001', '记-202612-0003'])
})

it('is unposted or reversed, never both, when two people are at it', async () => {
  const company = await house.owner()
  // Either act may win, and a single race might show just one of the two orders, so it is run five
  // times with a new voucher each round.
  for (let round = 0; round < 5; round += 1) {
    const { at } = await voucherAt(company, [...allTheWay])
    const answers = await Promise.all(['reverse', 'unpost'].map((act) => house.request(`POST ${at}/${act}`, company)))
    expect(answers.map(({ status }) => status).sort()).toEqual([200, 409])
  }
})

it('is reversed with a sound summary when an emoji would stand across its end', async () => {
  const company = await house.owner()
  const { at } = await voucherAt(company, [...allTheWay])
  // The number is sure to be 0001, as the company is new and this is its first voucher.
  const beginning = '冲销 记-202612-0001：'
  // Leaves exactly one UTF-16 unit of room behind the 17 of the beginning. An emoji takes two, so
  // a plain cut at the limit would keep half of one; the expected text drops it whole and ends one
  // unit short.
  const kept = '餐'.repeat(longestDescription - beginning.length - 1)
  // Written straight to the table because the voucher is already posted. The text alone is 14
  // units below the limit, so it is the added beginning that makes it too long.
  await house.superuser.query('update journal_entries set description = $2 where workspace_id = $1', [
    company.workspaceId,
    `${kept}🍜🍜`,
  ])
  expect((await house.request(`POST ${at}/reverse`, company)).body.description).toBe(beginning + kept)
})

describe('a closed period', () => {
  it('takes and gives nothing, but lets a leftover draft out', async () => {
    const company = await house.owner()
    const posted = await voucherAt(company, [...allTheWay], '2026-08-15')
    const approved = await voucherAt(company, ['submit-review', 'approve'], '2026-08-15')
    const draft = await voucherAt(company, [], '2026-08-15')
    // Changes the one kind of period asked for that contains 15 August, so month, quarter and year
    // can be closed independently.
    const set = (status: string, type: string) =>
      house.superuser.query(
        `update accounting_periods set status = $2 where workspace_id = $1 and period_type = $3 and '2026-08-15' between start_date and end_date`,
        [company.workspaceId, status, type],
      )
    // Tries to add, unpost and post in August. The set has a single member only if all three are
    // refused with the same code, and as nothing gets through, it can be run again.
    const codes = async () => {
      const answers = [
        await house.request('POST /api/journal-entries', company, await voucherOf(house, company, sale, '2026-08-31')),
        await house.request(`POST ${posted.at}/unpost`, company),
        await house.request(`POST ${approved.at}/post`, company),
      ]
      return new Set(answers.map(({ body }) => body.code))
    }
    await set('closed', 'quarter')
    expect(await codes()).toEqual(new Set(['JOURNAL_ENTRY_PERIOD_CLOSED']))
    const reversal = await house.request(`POST ${posted.at}/reverse`, company)
    // The reversal isn't dated in August like its original but in an open period, so a closed
    // quarter doesn't prevent it.
    expect(reversal.body.entry_date).toBe('2026-12-23')
    const moved = await voucherOf(house, company, sale, '2026-12-01')
    expect((await house.request(`PUT ${draft.at}`, company, moved)).body.entry_date).toBe('2026-12-01')
    // The quarter is reopened first, so that the refusals can come from the year alone. The posted
    // voucher has a reversal by now, yet unposting it must still name the period: that check comes
    // before the one for reversals.
    await set('open', 'quarter')
    await set('locked', 'year')
    expect(await codes()).toEqual(new Set(['JOURNAL_ENTRY_PERIOD_LOCKED']))
    // No period covers this date, which is told apart from a closed or locked one.
    const early = await voucherOf(house, company, sale, '2024-05-01')
    expect((await house.request('POST /api/journal-entries', company, early)).body.code).toBe(
      'JOURNAL_ENTRY_PERIOD_NOT_INITIALIZED',
    )
  })

  it('leaves no unposted voucher behind', async () => {
    const company = await house.owner()
    // Approved but not posted, on the last day of the third quarter: it still has to hold up the
    // closing.
    const { at } = await voucherAt(company, ['submit-review', 'approve'], '2026-09-30')
    const { body: periods } = await house.request('GET /api/accounting-periods?year=2026&month=9', company)
    const close = () =>
      house.request('POST /api/rpc/close_accounting_period', company, {
        p_workspace_id: company.workspaceId,
        p_period_id: periods.find(({ quarter }: { quarter: number }) => quarter === 3).id,
      })
    expect(await close()).toMatchObject({
      status: 409,
      body: { code: 'PERIOD_NOT_READY', message: expect.stringContaining('1 张凭证未过账') },
    })
    await house.request(`POST ${at}/post`, company)
    expect((await close()).status).toBe(200)
  })
})

describe('a line in another currency', () => {
  it('is worth what a rate of its day makes of it', async () => {
    const company = await house.owner()
    // The rate is dollars for one unit of the books' currency: 100 / 0.1373 = 728.33, the amount
    // on the bank line.
    const { body: rate } = await house.request('POST /api/exchange-rates', company, {
      rate_date: '2026-12-23',
      quote_currency: 'USD',
      rate: '0.1373',
      source: 'central_bank',
    })
    const voucher = await voucherOf(house, company, [
      ['1002', '728.33', ''],
      ['5001', '', '728.33'],
    ])
    const [bank, revenue] = voucher.lines
    // The first argument changes the bank line, the second the voucher around it; the revenue line
    // stays the same.
    const save = (change: object, more: object = {}) =>
      house.request('POST /api/journal-entries', company, {
        ...voucher,
        ...more,
        lines: [{ ...bank, ...change }, revenue],
      })
    const usd = { transaction_currency: 'USD', transaction_debit: '100', transaction_credit: '0' }
    // Each case breaks one thing: no rate given, 101 dollars where 728.33 is worth 100, and a
    // dollar rate on a euro line.
    for (const [wrong, code] of [
      [{ ...usd }, 'VOUCHER_RATE_REQUIRED'],
      [{ ...usd, transaction_debit: '101', exchange_rate_id: rate.id }, 'VOUCHER_CONVERSION_WRONG'],
      [{ ...usd, transaction_currency: 'EUR', exchange_rate_id: rate.id }, 'VOUCHER_RATE_MISMATCH'],
    ] as const) {
      expect((await save(wrong)).body.code).toBe(code)
    }
    // The line itself is right, but the voucher is dated a day before the rate.
    expect((await save({ ...usd, exchange_rate_id: rate.id }, { date: '2026-12-22' })).body.code).toBe(
      'VOUCHER_RATE_MISMATCH',
    )
    const saved = await save({ ...usd, exchange_rate_id: rate.id })
    expect(saved.body.lines[0]).toMatchObject({
      debit_amount: '728.33',
      transaction_currency: 'USD',
      transaction_debit: '100.00',
    })
    // A saved line refers to the rate, so it can no longer be deleted.
    expect((await house.request(`DELETE /api/exchange-rates/${rate.id}`, company)).body.code).toBe('RATE_IN_USE')
  })
})

it('books a bank line once, matches it by posting, and shows what proves the voucher', async () => {
  const company = await house.owner()
  const { workspaceId } = company
  // One statement builds the account, its bank line, a partner and that partner's invoice. The
  // parts can't see each other's rows in the tables, so ids pass on through "returning". The
  // amounts are in cents: 11300 is the 113.00 of the voucher.
  const { rows } = await house.superuser.query(
    `with account as (
       insert into bank_accounts (workspace_id, id, account_name, bank_name, account_number, account_type, currency, ledger_account_id)
       select $1, gen_random_uuid(), '基本户', '工商银行', '6222', 'basic', 'CNY', id from accounts where workspace_id = $1 and code = '1002'
       returning id
     ), line as (
       insert into bank_transactions (workspace_id, id, bank_account_id, transaction_date, transaction_type, amount, currency, description)
       select $1, gen_random_uuid(), id, '2026-12-20', 'credit', 11300, 'CNY', '货款' from account returning id
     ), partner as (
       insert into partners (workspace_id, id, code, name, partner_type)
       values ($1, gen_random_uuid(), 'K1', '买方', 'customer') returning id
     ), invoice as (
       insert into business_vat_invoices (workspace_id, id, direction, invoice_type, invoice_format, invoice_number, issue_date,
         buyer_name, seller_name, amount_excl_tax, tax_rate, tax_amount, amount_incl_tax, partner_id)
       select $1, gen_random_uuid(), 'output', 'vat_special', 'fully_digital', '26117000000000000001', '2026-12-19', '买方', '本公司', 10000, 13, 1300, 11300, id
       from partner returning id
     ) select line.id as line, invoice.id as invoice from line, invoice`,
    [workspaceId],
  )
  const [{ line, invoice }] = rows
  const paid: typeof sale = [['1002', '113.00', ''], ...sale.slice(1)]
  const voucher = { ...(await voucherOf(house, company, paid)), bank_transaction_id: line, invoice_id: invoice }
  // No idempotency key here, so these count as twenty separate attempts on one bank line. One
  // books it; the others are told the number of the voucher that did.
  const answers = await Promise.all(
    Array.from({ length: 20 }, () => house.request('POST /api/journal-entries', company, voucher)),
  )
  expect(answers.map(({ status }) => status).sort()).toEqual([200, ...Array(19).fill(409)])
  const { id, entry_number } = answers.find(({ status }) => status === 200)?.body ?? {}
  expect(answers.find(({ status }) => status === 409)?.body.message).toContain(entry_number)
  const at = `/api/journal-entries/${id}`
  const status = async () => (await house.request(`GET /api/bank-transactions/${line}`, company)).body.status
  for (const step of allTheWay) await house.request(`POST ${at}/${step}`, company)
  expect(await status()).toBe('matched')
  await house.request(`POST ${at}/unpost`, company)
  // The match follows the posting, while the link does not: after unposting, the evidence still
  // lists both the invoice and the bank line.
  expect(await status()).toBe('unmatched')
  const { evidence } = (await house.request(`GET ${at}/evidence`, company)).body
  expect(evidence.map(({ type }: { type: string }) => type)).toEqual(['发票', '银行流水'])
  expect((await house.request(`GET /api/invoice-entry-links/entry/${id}`, company)).body.invoices).toHaveLength(1)
  const partners = async () => {
    const lines =
      'select name from journal_entry_lines line join partners on partners.id = partner_id where entry_id = $1'
    return (await house.superuser.query(lines, [id])).rows.map(({ name }) => name)
  }
  // The request named no partner; all three lines took theirs from the invoice.
  expect(await partners()).toEqual(['买方', '买方', '买方'])
  // The new body mentions neither invoice, bank line nor partner, and the edit must not lose the
  // partner over that.
  expect((await house.request(`PUT ${at}`, company, await voucherOf(house, company, paid))).status).toBe(200)
  expect(await partners()).toEqual(['买方', '买方', '买方'])
  expect((await house.request(`DELETE ${at}`, company)).status).toBe(200)
  // Deleting the voucher frees the bank line and the invoice, so the same body that met nineteen
  // conflicts is accepted again.
  expect((await house.request('POST /api/journal-entries', company, voucher)).status).toBe(200)
})

it('goes with its company, posted or not', async () => {
  const company = await house.owner()
  await voucherAt(company, [...allTheWay])
  await voucherAt(company)
  expect((await house.request(`DELETE /api/workspaces/${company.workspaceId}`, company)).status).toBe(200)
  // A select without columns still returns one empty row for each match, which is enough to see
  // whether any sums are left.
  const { rows } = await house.superuser.query('select from account_day_sums where workspace_id = $1', [
    company.workspaceId,
  ])
  expect(rows).toEqual([])
})

it('tells those who may approve of what was submitted, of a batch once, until somebody has decided on it', async () => {
  const company = await house.owner()
  // Both have the same role, so what sets them apart below is who submitted the vouchers.
  const [reviewer, author] = [
    await house.memberOf(company.workspaceId, 'finance_specialist'),
    await house.memberOf(company.workspaceId, 'finance_specialist'),
  ]
  const noticesOf = async (person: Caller) => {
    const { notifications } = (await house.request('GET /api/notifications', person)).body
    return notifications.filter(({ type }: { type: string }) => type === 'journal_entry_created')
  }
  const create = async () =>
    (await house.request('POST /api/journal-entries', author, await voucherOf(house, author, sale))).body.id as string
  const ids = [await create(), await create(), await create(), await create()]
  // The reason goes along with every step, though it is there for the rejection.
  const step = (name: string, wanted: string[], by: Caller) =>
    Promise.all(wanted.map((id) => house.request(`POST /api/journal-entries/${id}/${name}`, by, { reason: '缺附件' })))
  await runJobsDue(house.service, jobs)
  expect(await noticesOf(reviewer), 'drafts concern nobody yet').toEqual([])

  await step('submit-review', ids.slice(0, 3), author)
  house.later(6000)
  await runJobsDue(house.service, jobs)
  // Three submissions make one notice, for the owner and the reviewer alike. The author gets none,
  // despite having the reviewer's role.
  for (const person of [reviewer, company])
    expect(await noticesOf(person)).toMatchObject([{ title: '3 张凭证待审核', is_read: false }])
  expect(await noticesOf(author)).toEqual([])
  await step('submit-review', ids.slice(3), author)
  house.later(6000)
  await runJobsDue(house.service, jobs)
  // Newest first: the later submission has a notice of its own, pointing at its single voucher.
  expect((await noticesOf(reviewer))[0]).toMatchObject({ metadata: { entry_id: ids[3] }, is_read: false })

  await step('approve', ids.slice(0, 1), reviewer)
  // One of the batch's three vouchers is decided and two are open, so its notice stays unread.
  expect((await noticesOf(company))[1]).toMatchObject({ is_read: false })
  await Promise.all([step('approve', ids.slice(1, 2), company), step('reject', ids.slice(2, 3), reviewer)])
  // With the second approved and the third rejected, the whole batch is decided and its notice
  // counts as read, even for the owner, who decided just one of them. The newer notice stays
  // unread because the fourth voucher still waits.
  expect((await noticesOf(company)).map(({ is_read }: { is_read: boolean }) => is_read)).toEqual([false, true])
})
