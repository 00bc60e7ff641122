/*
 * Tests tying bank lines to vouchers by hand, and what happens to the ties when vouchers are
 * posted, reversed or unposted. The calls go through the HTTP API, and results are read back from
 * the line, the voucher or the invoice. A voucher can serve several lines up to its amount, while
 * a line has one voucher at most. Several tests send calls together, to see that these limits hold
 * when they compete.
 */
import { expect, it } from 'vitest'
import { bankOf } from '../../testing/bank.ts'
import { bookkeeperOf, type Company, type Lines } from '../../testing/books.ts'
import { openHouse, voucherOf } from '../../testing/house.ts'
import { addInvoice } from '../../testing/invoices.ts'

const house = await openHouse()
const { post, book, openBelow, postDraft, sellForDollars } = bookkeeperOf(house)
const { openAccount, addLine } = bankOf(house)
/**
 * Pays 300.00 out of the bank, so it fits lines of type debit, up to 300.00 together.
 */
const wages: Lines = [
  ['2211', '300.00', ''],
  ['1002', '', '300.00'],
]

/**
 * Returns the whole answer without checking it, because many tests expect a refusal.
 */
const match = (company: Company, line: string, voucher: string, notes?: string) =>
  house.request('POST /api/reconciliation-matches', company, {
    bank_transaction_id: line,
    journal_entry_id: voucher,
    notes,
  })
const unmatch = (company: Company, line: string) => house.request(`DELETE /api/reconciliation-matches/${line}`, company)
const lineNow = async (company: Company, line: string) =>
  (await house.request(`GET /api/bank-transactions/${line}`, company)).body
/**
 * Moves a voucher one step on and insists on success, so a broken preparation is not mistaken for
 * the result under test.
 */
const step = async (company: Company, voucher: string, name: string) => {
  const answer = await house.request(`POST /api/journal-entries/${voucher}/${name}`, company)
  expect(answer.status, JSON.stringify(answer.body)).toBe(200)
  return answer.body
}
/**
 * Reversing gives a draft, which takes effect when posted, so both steps are done here.
 */
const reverse = async (company: Company, voucher: string): Promise<string> => {
  const { id } = await step(company, voucher, 'reverse')
  await postDraft(company, id)
  return id
}

it('ties a line only to a voucher that moves as much on its account, in its direction', async () => {
  const company = await house.owner()
  // Two bank accounts below 1002 show that a movement on the sister account does not count.
  await openBelow(company, '1002.01', '工行')
  await openBelow(company, '1002.02', '建行')
  const account = await openAccount(company, '1002.01')
  const received = await addLine(company, account, 'credit', '100.00')
  const refused = async (voucher: string, status: number, ...words: string[]) => {
    const answer = await match(company, received, voucher)
    expect(answer.status).toBe(status)
    // The message must name the amount of the line and what the voucher has to offer, not just
    // refuse.
    for (const word of words) expect(answer.body.message).toContain(word)
  }
  await refused(await book(company, '1002.01', '1122', '77.00'), 422, '100.00', '77.00')
  // The amount is right but lies on the other account, so 0.00 is left for this one.
  await refused(await book(company, '1002.02', '1122', '100.00'), 422, '100.00', '0.00')
  // The account is right, but the money goes out while the line came in, which again counts as
  // 0.00.
  await refused(await book(company, '2202', '1002.01', '100.00'), 422, '100.00', '0.00')
  // The wages are moved from 1002 to 1002.01, the account of this line. The voucher stays a draft,
  // and the refusal has to name it and say that it needs posting.
  const draft = await house.request(
    'POST /api/journal-entries',
    company,
    await voucherOf(
      house,
      company,
      wages.map(([code, ...rest]) => [code === '1002' ? '1002.01' : code, ...rest]),
    ),
  )
  await refused(draft.body.id, 422, draft.body.entry_number, '过账')
  // The id of a bank line is no voucher, so this is not found rather than unfit.
  await refused(received, 404, '凭证')

  const voucher = await book(company, '1002.01', '1122', '100.00')
  expect((await match(company, received, voucher, '电话确认')).status).toBe(200)
  expect(await lineNow(company, received)).toMatchObject({
    status: 'matched',
    matched_journal_entry_id: voucher,
    notes: '电话确认',
  })
  // The line is taken now, and even its own voucher cannot be tied to it again.
  await refused(voucher, 409)
  expect((await unmatch(company, received)).status).toBe(200)
  expect(await lineNow(company, received)).toMatchObject({ status: 'unmatched', matched_journal_entry_id: null })
  // There is nothing left to undo, which is a conflict and not a silent success.
  expect((await unmatch(company, received)).status).toBe(409)
})

it('keeps a line for the voucher that is under way for it, and names one that somebody else writes by hand', async () => {
  const company = await house.owner()
  const account = await openAccount(company)
  const line = await addLine(company, account, 'debit', '300.00')
  // The day matters: a waiting voucher is recognised by the same day and the same amount as the
  // line.
  const paid = await voucherOf(house, company, wages, '2026-12-20')
  const create = async (more: object = {}) =>
    (await house.request('POST /api/journal-entries', company, { ...paid, ...more })).body
  const waiting = async () => {
    const at = `/api/reconciliation-matches/candidates?bank_account_id=${account}&bank_transaction_id=${line}`
    return (await house.request(`GET ${at}`, company)).body.waiting?.entry_number
  }
  expect(await waiting()).toBeUndefined()
  // Says nothing of the line, yet is found by what it moves.
  const byHand = await create()
  expect(await waiting()).toBe(byHand.entry_number)

  // This one names the line and therefore holds it from now on, although it is not posted until
  // the end.
  const begun = await create({ bank_transaction_id: line })
  await step(company, begun.id, 'submit-review')
  await step(company, begun.id, 'approve')
  // Posted, this voucher would fit the line by amount and direction. The line is still refused,
  // since the other voucher has been approved for it.
  await postDraft(company, byHand.id)
  const answer = await match(company, line, byHand.id)
  expect(answer).toMatchObject({ status: 409, body: { message: expect.stringContaining(begun.entry_number) } })
  // An automatic run must respect the same claim.
  const matchAll = await house.request('POST /api/rpc/auto_match_transactions', company, { bankAccountId: account })
  expect(matchAll.body.totalMatched).toBe(0)
  // Posting ties the line without a separate call to match.
  await step(company, begun.id, 'post')
  expect(await lineNow(company, line)).toMatchObject({ status: 'matched', matched_journal_entry_id: begun.id })
})

it('gives one voucher to several lines until nothing of it is left', async () => {
  const company = await house.owner()
  const account = await openAccount(company)
  const voucher = await post(company, wages)
  const answers = []
  // Sent one after another, because the result depends on what is left: 300.00 becomes 200.00,
  // then 50.00, so 60.00 is refused. The refusal uses nothing up, and the last 50.00 still fits.
  for (const amount of ['100.00', '150.00', '60.00', '50.00'])
    answers.push(await match(company, await addLine(company, account, 'debit', amount), voucher))
  expect(answers.map(({ status }) => status)).toEqual([200, 200, 422, 200])
  // Names the amount of the line first and what is left of the voucher second.
  expect(answers[2]?.body.message).toMatch(/60\.00.*50\.00/)
})

it('counts a foreign account in its own currency', async () => {
  const company = await house.owner()
  const account = await openAccount(company, '1002', 'USD')
  const voucher = await sellForDollars(company)
  // The account is kept in dollars, and the voucher moves 100.00 of them. A line of 728.33 is
  // therefore too large, whatever the voucher is worth in the books.
  const inYuan = await addLine(company, account, 'credit', '728.33')
  expect((await match(company, inYuan, voucher)).body.message).toMatch(/728\.33.*100\.00/)
  expect((await match(company, await addLine(company, account, 'credit', '100.00'), voucher)).status).toBe(200)
})

it('ties a line once when twenty people try together, and never more lines than a voucher covers', async () => {
  const company = await house.owner()
  const account = await openAccount(company)
  // Which call wins is left to chance, so the statuses are sorted and only their numbers compared.
  const statuses = async (calls: Promise<{ status: number }>[]) =>
    (await Promise.all(calls)).map(({ status }) => status).sort()

  const line = await addLine(company, account, 'debit', '300.00')
  const vouchers = await Promise.all(Array.from({ length: 4 }, () => post(company, wages)))
  // Twenty calls spread over four vouchers that each have enough left, so it is the line alone
  // that stops nineteen of them.
  const sameLine = Array.from({ length: 20 }, (_, place) => match(company, line, vouchers[place % 4] ?? ''))
  expect(await statuses(sameLine)).toEqual([200, ...Array(19).fill(409)])

  const run = await post(company, wages)
  const lines: string[] = []
  while (lines.length < 20) lines.push(await addLine(company, account, 'debit', '100.00'))
  // Here each line is free and the voucher runs out: 300.00 covers three lines of 100.00, and the
  // other seventeen are refused for the amount, with 422 and not 409.
  expect(await statuses(lines.map((one) => match(company, one, run)))).toEqual([200, 200, 200, ...Array(17).fill(422)])

  // Undoing is raced as well: the first call frees the line and the others find it free already.
  expect(await statuses(Array.from({ length: 20 }, () => unmatch(company, line)))).toEqual([
    200,
    ...Array(19).fill(409),
  ])
})

it('frees all lines and the invoice of a voucher once its reversal is posted', async () => {
  const company = await house.owner()
  const account = await openAccount(company)
  // One line is named by the voucher when it is created, the other is tied by hand afterwards.
  // Both must be freed in the same way.
  const [started, byHand] = [
    await addLine(company, account, 'debit', '200.00'),
    await addLine(company, account, 'debit', '100.00'),
  ]
  const { id: invoice_id } = await addInvoice(house, company, { name: '卖方', day: '2026-12-19', amount: '300' })
  const voucher = { ...(await voucherOf(house, company, wages)), bank_transaction_id: started, invoice_id }
  const create = () => house.request('POST /api/journal-entries', company, voucher)
  const { body: first } = await create()
  await postDraft(company, first.id)
  expect((await match(company, byHand, first.id)).status).toBe(200)
  // Gathers in one list the status of both lines, whether the invoice counts as booked, and the
  // line the voucher was begun from.
  const standing = async () => {
    const lines = await Promise.all([started, byHand].map((line) => lineNow(company, line)))
    const { invoices } = (await house.request(`GET /api/invoice-entry-links/entry/${first.id}`, company)).body
    const entry = (await house.request(`GET /api/journal-entries/${first.id}`, company)).body
    return [...lines.map(({ status }) => status), invoices[0].has_entry, entry.bank_transaction_id]
  }

  const { id: reversal } = await step(company, first.id, 'reverse')
  // A drafted reversal changes nothing yet; the ties fall when it is posted.
  expect(await standing()).toEqual(['matched', 'matched', true, started])
  await postDraft(company, reversal)
  // The voucher also lets go of the line it was begun from, so that another voucher can take it.
  expect(await standing()).toEqual(['unmatched', 'unmatched', false, null])
  // The reversed voucher no longer counts, and its reversal is no substitute.
  for (const taken of [first.id, reversal]) expect((await match(company, byHand, taken)).status).toBe(422)

  // The reversal was a mistake itself: the first voucher counts again, and nothing can be matched twice through the third.
  const third = await reverse(company, reversal)
  // The third voucher moves the same 300.00 out of the bank as the first. If it could be matched
  // too, one payment would cover lines twice.
  expect((await match(company, byHand, third)).status).toBe(422)
  expect((await match(company, byHand, first.id)).status).toBe(200)
  // The invoice counts as booked again by itself, but the lines do not come back: the one tied by
  // hand had to be matched anew, and the other stays free.
  expect(await standing()).toEqual(['unmatched', 'matched', true, null])
  await step(company, third, 'unpost')
  // Without the third voucher the reversal stands again, so the new tie falls just as the old ones
  // did.
  expect(await standing()).toEqual(['unmatched', 'unmatched', false, null])

  // The same line and invoice can be used for a new voucher, which shows that nothing of the first
  // still holds them.
  const { status, body: right } = await create()
  expect(status).toBe(200)
  await postDraft(company, right.id)
  expect(await lineNow(company, started)).toMatchObject({ status: 'matched', matched_journal_entry_id: right.id })
})

it('posts a voucher that does not fit its line without it', async () => {
  const company = await house.owner()
  const line = await addLine(company, await openAccount(company), 'credit', '100.00')
  // Takes 77.00 in cash, so nothing moves on the bank account that the line of 100.00 belongs to.
  const cash: Lines = [
    ['1001', '77.00', ''],
    ['5001', '', '77.00'],
  ]
  const voucher = { ...(await voucherOf(house, company, cash)), bank_transaction_id: line }
  const { body } = await house.request('POST /api/journal-entries', company, voucher)
  // The misfit does not stop the posting; the voucher goes through and loses its link to the line.
  await postDraft(company, body.id)
  expect((await lineNow(company, line)).status).toBe('unmatched')
  const entry = (await house.request(`GET /api/journal-entries/${body.id}`, company)).body
  expect(entry).toMatchObject({ status: 'posted', bank_transaction_id: null })
})

it('frees every line of a voucher that is unposted, so that it can be deleted', async () => {
  const company = await house.owner()
  const account = await openAccount(company)
  const voucher = await post(company, wages)
  // The two lines use up the voucher's 300.00, so the test covers more than the first tie.
  const lines = [await addLine(company, account, 'debit', '200.00'), await addLine(company, account, 'debit', '100.00')]
  for (const line of lines) expect((await match(company, line, voucher)).status).toBe(200)
  await step(company, voucher, 'unpost')
  for (const line of lines) expect((await lineNow(company, line)).status).toBe('unmatched')
  // The deletion has to succeed after the lines are free, without undoing a match by hand.
  expect((await house.request(`DELETE /api/journal-entries/${voucher}`, company)).status).toBe(200)
})

it('keeps matching and reversing at the same moment apart', async () => {
  const company = await house.owner()
  const account = await openAccount(company)
  // Which of the two calls comes first is chance, so the race is run several times.
  for (let round = 0; round < 5; round++) {
    const [line, voucher] = [await addLine(company, account, 'debit', '300.00'), await post(company, wages)]
    const { id } = await step(company, voucher, 'reverse')
    // The reversal is brought to its last step beforehand, so that just the posting runs against
    // the match.
    for (const name of ['submit-review', 'approve']) await step(company, id, name)
    // If the match wins, the posting must free the line again; if the posting wins, the match must
    // be refused. The answer to the match is therefore not checked.
    await Promise.all([match(company, line, voucher), step(company, id, 'post')])
    expect((await lineNow(company, line)).status).toBe('unmatched')
  }
})

it('settles the debt of whoever the bank or the voucher names, also after the draft was edited', async () => {
  const company = await house.owner()
  const name = '宁波海蓝科技有限公司'
  const account = await openAccount(company)
  // The extra fields are sent when the draft is created and left out of the edit that follows.
  // What the line tells about the payer must survive that edit.
  const receive = async (description: string, more: object = {}) => {
    const voucher = await voucherOf(house, company, [
      ['1002', '88.00', ''],
      ['1122', '', '88.00'],
    ])
    const { body } = await house.request('POST /api/journal-entries', company, { ...voucher, ...more })
    await house.request(`PUT /api/journal-entries/${body.id}`, company, { ...voucher, description })
    await postDraft(company, body.id)
  }
  const line = await addLine(company, account, 'credit', '88.00', '2026-12-20', name)
  // Here the name is known from the bank line alone, as the description does not hold it.
  await receive('货款', { bank_transaction_id: line })
  // Without a line, the name has to be found inside the description written by the edit.
  await receive(`收到${name}尾款`)
  await receive('收到尾款')
  const { body: sums } = await house.request('POST /api/rpc/get_auxiliary_summary', company, {
    p_workspace_id: company.workspaceId,
    p_account_code: '1122',
    p_auxiliary_type: 'partner',
    p_start_date: '2026-12-01',
    p_end_date: '2026-12-31',
  })
  // The partner gets 88.00 through the line and 88.00 through the description, 176.00 together.
  // The third receipt names nobody, so its 88.00 stays without a partner.
  expect(sums.items).toMatchObject([
    { auxiliary_name: name, total_credit: '176.00' },
    { auxiliary_id: null, total_credit: '88.00' },
  ])
})
