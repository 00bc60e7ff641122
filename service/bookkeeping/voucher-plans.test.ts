/*
 * Takes bookkeeping requests from a sentence, form or tool call through the stored plan to the
 * confirmed voucher, and reads the books back to see what was really written. Most tests speak
 * through the chat endpoint; those about ids, batches and races call the tools directly. The
 * house's today is 2026-12-23, which the expected dates rely on. Each test takes an owner of its
 * own, so voucher numbers and lists start afresh. The superuser connection sets up states that the
 * endpoints would not produce on request.
 */
import { expect, it } from 'vitest'
import { buildGoalContinuationPrompt } from '#domain/agent/conversations/goal-continuation.ts'
import { continueWorkflow, switchWorkflow } from '#domain/agent/conversations/page-sentences.ts'
import { draftCompletion, slotsFilled } from '#domain/agent/drafts/form-sentences.ts'
import { bankOf } from '../testing/bank.ts'
import { type Caller, openHouse } from '../testing/house.ts'

const house = await openHouse()

/**
 * Calls a tool without a chat around it, so a test decides exactly which ids and lines are given.
 * The body alone is returned, and a refusal is read from its error.
 */
const invoke = async (caller: Caller, tool: string, given: object) =>
  (await house.request(`POST /api/agent/tools/${tool}/invoke`, caller, { arguments: given })).body
/**
 * Returns the whole response, unlike ask and invoke, because the status tells a booking (200) from
 * a refusal (409).
 */
const confirm = (caller: Caller, { id }: { id: string }) =>
  house.request(`POST /api/agent/action-plans/${id}/confirm`, caller)
/**
 * Shows each voucher as date, description and total. One page of 100 is read, so a test with more
 * vouchers has to look at the plan's output instead.
 */
const vouchers = async (caller: Caller) =>
  (await house.request('GET /api/journal-entries?page_size=100', caller)).body.entries.map(
    ({ entry_date, description, total_debit }: Record<string, string>) => `${entry_date} ${description} ${total_debit}`,
  )
/**
 * Whatever is in more is spread last and so may add to or replace the fields before it, such as
 * the session to go on with.
 */
const ask = async (caller: Caller, question: string, more: object = {}) => {
  const runtime_context = { surface: 'copilot', mode: 'agent' }
  return (await house.request('POST /api/agent/chat', caller, { question, runtime_context, ...more })).body
}
/**
 * Picks just the two ids that tie the next message to the same conversation; the rest of an answer
 * must not be sent back.
 */
const goOn = ({ session_id, chat_id }: { session_id: string; chat_id: string }) => ({ session_id, chat_id })
/**
 * Writes the status straight into the table for the periods around that day. The year's own period
 * is left as it is.
 */
const setPeriods = (caller: Caller, day: string, status: string) =>
  house.superuser.query(
    `update accounting_periods set status = $3
     where workspace_id = $1 and $2 between start_date and end_date and period_type <> 'year'`,
    [caller.workspaceId, day, status],
  )

/**
 * A balanced voucher with the same amount on both sides. Its default date is the house's today.
 */
const office = (amount: string, entryDate = '2026-12-23') => ({
  entryDate,
  description: '支付办公费',
  attachmentCount: 1,
  lines: [
    { accountCode: '5602', debitAmount: amount, creditAmount: 0 },
    { accountCode: '1002', debitAmount: 0, creditAmount: amount },
  ],
})

it('puts a correction in the place of what it corrects', async () => {
  const owner = await house.owner()
  const first = await ask(owner, '支付办公费 300 元，今天，无附件')
  // Both corrections go on from the first answer. The third still shows 500, so changes add up in
  // the stored draft and not in what the caller sends.
  const second = await ask(owner, '改成 500 元', goOn(first))
  const third = await ask(owner, '日期改为昨天', goOn(first))
  expect(third.action_plan.preview_payload.summary).toBe(
    '2026-12-22 支付办公费\n借：¥500.00 5602 管理费用\n贷：¥500.00 1002 银行存款\n附件：0 张',
  )
  const entries = [first, second, third].map(({ draft_session_id, draft_entry_id }) => [
    draft_session_id,
    draft_entry_id,
  ])
  // String turns each pair of ids into text. Without it the Set would compare arrays by identity
  // and hold three, even for equal ids.
  expect(new Set(entries.map(String)).size).toBe(1)
  // A plan overtaken by a correction can't be confirmed any more, otherwise 300 and 500 could both
  // be booked.
  for (const { action_plan } of [first, second]) {
    expect(await confirm(owner, action_plan)).toMatchObject({
      status: 409,
      body: { action_plan: { status: 'invalidated', error_code: 'ACTION_PLAN_SUPERSEDED' } },
    })
  }
  expect((await confirm(owner, third.action_plan)).status).toBe(200)
  expect(await vouchers(owner)).toEqual(['2026-12-22 支付办公费 500.00'])
  // Once the draft is a voucher, a further correction is answered with the voucher's number
  // instead of a new plan.
  expect((await ask(owner, '改成 600 元', goOn(first))).answer).toMatch(/已记入凭证 记-202612-0001/)
})

it('finds the account below one that is divided, or asks for its name', async () => {
  const owner = await house.owner()
  const { body: accounts } = await house.request('GET /api/accounts', owner)
  for (const [parent, ...names] of [
    ['1002', '工商银行基本户', '招商银行一般户'],
    ['5602', '差旅费', '办公费', '租赁费'],
  ]) {
    // A child account takes its kind and balance direction from its parent, as the books would
    // expect.
    const {
      id: parent_id,
      account_type,
      balance_direction,
    } = accounts.find(({ code }: { code: string }) => code === parent)
    // Places count from 0 and codes from 1, so the first name below 1002 becomes 1002.01.
    for (const [place, name] of names.entries()) {
      const account = { code: `${parent}.0${place + 1}`, name, account_type, balance_direction, parent_id }
      expect((await house.request('POST /api/accounts', owner, account)).status).toBe(200)
    }
  }
  const summary = async (question: string) =>
    (await ask(owner, `${question}，今天，无附件`)).action_plan.preview_payload.summary
  const first = await ask(owner, '支付办公费 300 元，今天，无附件')
  // The expense account follows from the words, but nothing says which of the two banks paid, so
  // only that is asked.
  expect(first.answer).toMatch(/请补充：收付款的账户（1002.01 工商银行基本户、1002.02 招商银行一般户）/)
  // 工行 is a short form that isn't contained in the account's name as such, and must still lead to
  // 工商银行基本户.
  const named = await ask(owner, '工行', goOn(first))
  expect(named.action_plan.preview_payload.summary).toMatch(/5602.02 办公费\n.* 1002.01 工商银行基本户/)
  // Whoever has said it once isn't asked again.
  const next = await ask(owner, '因招聘支付打车费 300 元，今天，无附件', goOn(named))
  // 招聘 shares its first character with 招商银行. That must not pull the payment away from the bank
  // named before.
  expect(next.action_plan.preview_payload.summary).toMatch(/5602.01 差旅费\n.* 1002.01 工商银行基本户/)
  expect(await summary('用招商银行支付房租 300 元')).toMatch(/5602.03 租赁费\n.* 1002.02 招商银行一般户/)
  // 办公室 sounds like 办公费, but what is paid for is rent, so 租赁费 has to win.
  expect(await summary('用招商银行支付办公室房租 300 元')).toContain('5602.03 租赁费')
  const unnamed = await ask(owner, '用工行支付审计咨询 300 元，今天，无附件')
  // No child of 5602 fits audit advice. The question lists all three instead of picking one.
  expect(unnamed.answer).toMatch(/请补充：明细科目（5602.01 差旅费、5602.02 办公费、5602.03 租赁费）/)
  const told = await ask(owner, '5602.02', goOn(unnamed))
  expect(told.action_plan.preview_payload.summary).toMatch(/借：¥300.00 5602.02 办公费\n.* 1002.01 工商银行基本户/)
  const banked = await ask(owner, '支付办公费 300 元')
  // The reply opens with an account code. Both sides must stay at 300.00, so 1002.02 may not be
  // taken for a new amount.
  const paid = await ask(owner, '1002.02，今天，无附件', goOn(banked))
  expect(paid.action_plan.preview_payload.summary).toMatch(/借：¥300.00 .*\n贷：¥300.00 1002.02 招商银行一般户/)
  // The form gives the bank by name and the account by code; either way of naming has to work in a
  // slot.
  const formed = await ask(owner, slotsFilled, {
    ...goOn(await ask(owner, '支付审计咨询 300 元，今天')),
    structured_input: {
      kind: 'bookkeeping_slot_values',
      values: { attachment_count: 0, bank_account: '招商银行', account: '5602.02' },
    },
  })
  expect(formed.action_plan.preview_payload.summary).toMatch(/5602.02 办公费\n.* 1002.02 招商银行一般户/)
  // Cash said in answer to a draft replaces the bank that was remembered from earlier messages.
  const cash = await ask(owner, '现金', goOn(await ask(owner, '支付办公费 300 元，今天，无附件')))
  expect(cash.action_plan.preview_payload.summary).toMatch(/贷：¥300.00 1001 库存现金/)
})

it('asks which bank is meant before money of the books goes to a foreign account', async () => {
  const owner = await house.owner('HK')
  // Now 1002 has a bank account in USD, while the sale is in HKD, the currency of the books.
  await bankOf(house).openAccount(owner, '1002', 'USD')
  const sale = await ask(owner, '今天销售收入 HK$7,000，已收到，无附件')
  // There is just one account to offer, and still it is asked for, because booking on it silently
  // would mix currencies.
  expect(sale.answer).toMatch(/请补充：收付款的账户（1002 银行存款）/)
  const { preview_payload: preview } = (await ask(owner, '1002', goOn(sale))).action_plan
  expect(preview.summary).toMatch(/借：.*7,000.00 1002 银行存款/)
  // The whole preview is searched as text, so the test fixes the wording of the warning but not
  // its place.
  expect(JSON.stringify(preview)).toContain('是 USD 账户，方案中的金额为 HKD')
})

it('books nothing on an account that only shares a sign with what was said', async () => {
  const owner = await house.owner()
  const { body: accounts } = await house.request('GET /api/accounts', owner)
  // These names share characters with the sentences below, such as 税 or 工, without meaning the
  // same.
  for (const [code, names] of [
    ['2221', ['进项税额', '应交企业所得税', '应交个人所得税', '已交税金']],
    ['5602', ['工资', '其他']],
  ] as const) {
    const parent = accounts.find((account: { code: string }) => account.code === code)
    const { id: parent_id, account_type, balance_direction } = parent
    for (const [place, name] of names.entries()) {
      const account = { code: `${code}.0${place + 1}`, name, account_type, balance_direction, parent_id }
      expect((await house.request('POST /api/accounts', owner, account)).status).toBe(200)
    }
  }
  // Gives the debit line, which is the second line of the summary, or the question when no plan
  // was made.
  const told = async (question: string) => {
    const { answer, action_plan: plan } = await ask(owner, `今天${question}，无附件`)
    return plan?.preview_payload.summary.split('\n')[1] ?? answer
  }
  // 进项税额 has 税 in common with 增值税, but paying the tax isn't input tax, so the choice is left to
  // the person.
  expect(await told('缴纳增值税 2150 元')).toMatch(/请补充：明细科目（2221.01 进项税额、/)
  const vat = await ask(owner, '今天缴纳增值税 2150 元，无附件')
  const named = await ask(owner, '已交税金', goOn(vat))
  expect(named.action_plan.preview_payload.summary).toContain('借：¥2,150.00 2221.04 已交税金')
  // 所得税 fits both 2221.02 and 2221.03 and has to be asked about. With 企业 in front only one is
  // left.
  expect(await told('缴纳所得税 900 元')).toMatch(/请补充：明细科目/)
  expect(await told('缴纳企业所得税 900 元')).toBe('借：¥900.00 2221.02 应交企业所得税')
  // 员工 shares a character with 工资. Travel costs belong to neither wages nor another named child,
  // so 其他 takes them.
  expect(await told('员工报销差旅费 800 元')).toBe('借：¥800.00 5602.02 其他')
})

it('books three payments as three vouchers, although one month was locked at first', async () => {
  const owner = await house.owner()
  // Only the third payment falls into August, so two of the three can be booked.
  await setPeriods(owner, '2026-08-15', 'locked')
  const told = await ask(owner, '今天支付办公费 300 元，快递费 20 元，8月15日支付房租 3000 元，无附件')
  const { action_plan: plan } = told
  // The locked month is told beside the plan, with the voucher's place in the batch, and the plan
  // can still be confirmed.
  expect(plan.preview_payload.warnings).toEqual([expect.stringMatching(/^凭证 3：2026-08-15 .*已锁定/)])
  expect((await confirm(owner, plan)).body.action_plan).toMatchObject({
    status: 'completed',
    output_payload: {
      status: 'partially_completed',
      items: [
        { status: 'completed', entryNumber: '记-202612-0001' },
        { status: 'completed', entryNumber: '记-202612-0002' },
        { status: 'failed', errorCode: 'JOURNAL_ENTRY_PERIOD_LOCKED' },
      ],
    },
  })
  // The correction comes after two of the three were booked. It must move the rent alone and leave
  // the others as they are.
  const { action_plan: corrected } = await ask(owner, '日期改为今天', goOn(told))
  expect((await confirm(owner, corrected)).body.action_plan.status).toBe('completed')
  // The voucher booked last stands first in the list.
  const booked = ['2026-12-23 支付房租 3000.00', '2026-12-23 支付快递费 20.00', '2026-12-23 支付办公费 300.00']
  expect(await vouchers(owner)).toEqual(booked)

  // A screen that still holds all three sends them all again.
  const { draft_session_id: draftSessionId, draft_vouchers: drafts } = told
  // The ids are those of the three booked drafts, but the contents are new. What is booked has to
  // be recognised by id, not by amount or text.
  const items = drafts.map(({ draft_entry_id: id }: { draft_entry_id: string }) => ({ id, input: office('1') }))
  const again = await invoke(owner, 'propose_journal_entry_batch', { draftSessionId, items })
  expect(again.error).toMatch(/已记入凭证/)
  const more = [...items, { id: 'new', input: office('7') }]
  const { action_plan: rest } = await invoke(owner, 'propose_journal_entry_batch', { draftSessionId, items: more })
  // Of four items three are vouchers already. Only the new one stays in the plan, and the summary
  // names the others.
  expect(rest.input_payload.items).toHaveLength(1)
  expect(rest.preview_payload.summary).toContain('已记账，不再重复：记-202612-0001')
})

it('takes what a form was filled with, and keeps asking for the rest', async () => {
  const owner = await house.owner()
  const first = await ask(owner, '支付办公费')
  // With no amount there are no lines yet. The missing slots come in a fixed order, whatever was
  // said.
  expect(first).toMatchObject({ module: 'bookkeeping', pending_slots: ['amount', 'entry_date', 'attachment_count'] })
  // Each filling goes on from the first answer, so values of an earlier one must have been kept by
  // the service.
  const fill = (values: object) =>
    ask(owner, '已通过表单补充记账信息，请继续当前记账流程。', {
      ...goOn(first),
      structured_input: { kind: 'bookkeeping_slot_values', values },
    })
  // The amount and the way of payment are enough for both lines; date and attachments are still
  // asked for.
  const second = await fill({ amount: 12.5, payment_method: 'cash' })
  expect(second).toMatchObject({
    draft_entry_id: first.draft_entry_id,
    pending_slots: ['entry_date', 'attachment_count'],
    entries: [{ debit_amount: 12.5 }, { account_code: '1001', credit_amount: 12.5 }],
  })
  const third = await fill({ entry_date: '2026-12-01', attachment_count: 0, description: '购买打印纸' })
  expect(third.pending_slots).toEqual([])
  expect((await confirm(owner, third.action_plan)).status).toBe(200)
  expect(await vouchers(owner)).toEqual(['2026-12-01 购买打印纸 12.50'])
})

it('books a purchase in cash once its draft has been completed', async () => {
  const owner = await house.owner()
  const first = await ask(owner, '今天用现金买办公用品 300 元')
  expect(first).toMatchObject({
    pending_slots: ['attachment_count'],
    entries: [{ account_code: '5602', debit_amount: 300 }, { account_code: '1001' }],
  })
  // Asking to continue fills nothing in, so the same slot stays open.
  expect((await ask(owner, continueWorkflow, goOn(first))).pending_slots).toEqual(['attachment_count'])
  // What was typed into a field is that field's, whatever else it could mean.
  const description = '买 2 张桌子，不含税（9 折）；昨天'
  // The description holds a count, a tax remark, a discount and a day. None may change the 300.00
  // or the date, as the expected voucher shows.
  const completed = await ask(owner, draftCompletion({ description, attachmentCount: 0 }) ?? '', goOn(first))
  expect(completed.draft_entry_id).toBe(first.draft_entry_id)
  expect((await confirm(owner, completed.action_plan)).status).toBe(200)
  expect(await vouchers(owner)).toEqual([`2026-12-23 ${description} 300.00`])

  // The answer leads to where the voucher is.
  expect((await ask(owner, '12月有哪些草稿凭证')).result_cards).toEqual([
    expect.objectContaining({
      title: '草稿凭证',
      summary: '1 张，合计 ¥300.00',
      href: '/journal-entries?status=draft&start_date=2026-12-01&end_date=2026-12-31',
    }),
  ])

  const next = await ask(owner, '支付房租 3000 元', goOn(first))
  // Switching puts the rent draft aside, and afterwards there is nothing left to continue.
  expect((await ask(owner, switchWorkflow, goOn(next))).answer).toContain('先放下')
  expect((await ask(owner, continueWorkflow, goOn(next))).answer).toContain('没有进行中的流程')
})

it('prepares no payment again when a goal goes on by itself', async () => {
  const owner = await house.owner()
  const first = await ask(owner, '支付办公费 300 元，今天，无附件')
  // Sets the goal and then sends the sentence with which a goal goes on by itself, in the same
  // chat as the first request.
  const pursue = async (objective: string) => {
    const { goal } = (await house.request(`PUT /api/agent/chats/${first.chat_id}/goal`, owner, { objective })).body
    return ask(owner, buildGoalContinuationPrompt(goal), goOn(first))
  }
  // The payment has a plan that waits for its person. Going on must not prepare a second one.
  expect(await pursue('支付办公费 300 元，今天，无附件')).toMatchObject({ code: 'GOAL_AT_REST' })
  await confirm(owner, first.action_plan)
  const again = await pursue('支付办公费 300 元，今天，无附件')
  // After the booking the goal finds its payment in the books and says so, without a plan.
  expect(again.answer).toContain('没有新的进展：“2026-12-23 支付办公费”')
  expect(again).not.toHaveProperty('action_plan')

  // What its person has made of a draft is known as well.
  const { action_plan: rent } = await pursue('支付房租 3000 元，今天，无附件')
  const { draft_session_id: draftSessionId, source_entry_ids: sourceEntryIds, lines } = rent.input_payload
  const [debit, credit] = lines.map(({ account_id: accountId }: { account_id: string }) => ({ accountId }))
  // The same draft and entry ids with 3200 instead of 3000: an edit by the person, not a second
  // payment.
  const edited = await invoke(owner, 'propose_journal_entry', {
    ...{ draftSessionId, sourceEntryIds, entryDate: '2026-12-23', description: '十二月房租', attachmentCount: 0 },
    lines: [
      { ...debit, debitAmount: 3200, creditAmount: 0 },
      { ...credit, debitAmount: 0, creditAmount: 3200 },
    ],
  })
  await confirm(owner, edited.action_plan)
  // The conversation must show the edited plan as completed, since later turns read what became of
  // the draft from it.
  const { body } = await house.request(`GET /api/agent/sessions/${first.session_id}`, owner)
  const plan = { id: edited.action_plan.id, status: 'completed' }
  expect(body.session.messagesHistory.at(-1)).toMatchObject({ draft_session_id: draftSessionId, actionPlan: plan })
  // The goal now names 3200, the amount that was booked and not the one first proposed, and is
  // still recognised.
  expect((await pursue('支付房租 3200 元，今天，无附件')).answer).toContain('没有新的进展')
  expect(await vouchers(owner)).toHaveLength(2)
  // Whoever says it again means it.
  expect((await ask(owner, '支付办公费 300 元，今天，无附件', goOn(first))).action_plan.status).toBe('pending')
})

it('books a draft once, although two plans for it are confirmed at the same time', async () => {
  const owner = await house.owner()
  // One voucher made from two entries of a draft, so both ids have to be taken by a single
  // booking.
  const draft = { draftSessionId: crypto.randomUUID(), sourceEntryIds: ['one', 'two'] }
  const made = await Promise.all(
    ['150.00', '150.00', '150.00'].map((amount) =>
      invoke(owner, 'propose_journal_entry', { ...draft, ...office(amount) }),
    ),
  )
  // As if each had been made before the others were stored.
  await house.superuser.query(`update action_plans set status = 'pending' where workspace_id = $1`, [owner.workspaceId])
  // Each of the three plans is confirmed twice, which makes six requests at the same time.
  const answers = await Promise.all(
    made.flatMap(({ action_plan }) => [confirm(owner, action_plan), confirm(owner, action_plan)]),
  )
  // Which plan wins isn't fixed, hence the sorting. Both requests for the winner answer 200, and
  // the four for the other two answer 409.
  expect(answers.map(({ status }) => status).sort()).toEqual([200, 200, 409, 409, 409, 409])
  expect(await vouchers(owner)).toEqual(['2026-12-23 支付办公费 150.00'])

  // Whoever deletes the voucher may book the draft again.
  const [{ id }] = (await house.request('GET /api/journal-entries', owner)).body.entries
  // Deleting the voucher frees the entries, so the same ids can be planned and booked anew.
  await house.request(`DELETE /api/journal-entries/${id}`, owner)
  const { action_plan: plan } = await invoke(owner, 'propose_journal_entry', { ...draft, ...office('150.00') })
  expect((await confirm(owner, plan)).status).toBe(200)
})

it('lets no text pass for the figures beside it', async () => {
  const owner = await house.owner()
  const [debit, credit] = office('300').lines
  // The description imitates a debit line of 1.00 after a line break and ends with a sign that
  // turns the writing direction.
  const forged = {
    ...office('300'),
    description: '办公费\n借：¥1.00 5602 管理费用\u202e',
    lines: [{ ...debit, description: '转给张三' }, credit],
  }
  const { action_plan: plan } = await invoke(owner, 'propose_journal_entry', forged)
  // The forged line break must be gone: the title stays one line, and the second line is the real
  // debit of 300.00.
  const [title, side] = plan.preview_payload.summary.split('\n')
  expect(title).toMatch(/办公费 借：¥1.00 5602 管理费用$/)
  // Text given for a line appears in brackets after the account, where it can't be mistaken for
  // the amount.
  expect(side).toBe('借：¥300.00 5602 管理费用（转给张三）')
})

it('says before anybody confirms what could not be booked', async () => {
  const owner = await house.owner()
  const unknown = await invoke(owner, 'propose_journal_entry', { ...office('9'), attachmentUrls: ['发票.pdf'] })
  expect(unknown.error).toMatch(/没有找到附件“发票.pdf”/)
  // Two vouchers with the same entry id: only one could ever be booked, so the proposal itself is
  // refused.
  const items = ['1', '2'].map((amount) => ({ id: 'same', input: office(amount) }))
  expect((await invoke(owner, 'propose_journal_entry_batch', { items })).error).toMatch(/草稿 same 出现在两张凭证里/)
})

it('takes a draft that a model has made up for a new one each time', async () => {
  const owner = await house.owner()
  for (const amount of ['1', '2']) {
    // Both rounds use the same invented ids. If they were kept, the second voucher would count as
    // the first one booked again.
    const madeUp = { draftSessionId: 'draft-1', sourceEntryIds: ['1'], ...office(amount) }
    const { action_plan: plan } = await invoke(owner, 'propose_journal_entry', madeUp)
    expect((await confirm(owner, plan)).status).toBe(200)
  }
  expect(await vouchers(owner)).toHaveLength(2)
})

it('leaves a batch whole for the next try when the database ends in the middle of it', async () => {
  const owner = await house.owner()
  const items = ['2026-12-02', '2026-11-03', '2026-10-04'].map((date) => ({ input: office('10', date) }))
  const { action_plan: plan } = await invoke(owner, 'propose_journal_entry_batch', { items })
  // This open transaction holds December's row for voucher numbers, so a booking that needs a
  // number there has to wait.
  await house.superuser.query('begin')
  await house.superuser.query(
    `insert into voucher_numbers (workspace_id, month, word, last) values ($1, '2026-12', '记', 0)`,
    [owner.workspaceId],
  )
  // Not awaited here: the request must hang on the lock while the test looks for it.
  const cutOff = confirm(owner, plan)
  const waiting = `select pid from pg_stat_activity where datname = current_database() and wait_event_type = 'Lock'`
  // Only when exactly one connection is seen waiting is it ended. Sooner, there would be nothing
  // to cut off.
  await expect.poll(async () => (await house.superuser.query(waiting)).rowCount).toBe(1)
  await house.superuser.query(`select pg_terminate_backend(pid) from (${waiting}) stuck`)
  expect((await cutOff).status).toBeGreaterThanOrEqual(500)
  await house.superuser.query('rollback')
  // The batch covers three months, and none of it may remain, not even the vouchers outside
  // December.
  expect(await vouchers(owner)).toEqual([])
  // Both confirmations report success, but the three vouchers exist once.
  const answers = await Promise.all([confirm(owner, plan), confirm(owner, plan)])
  expect(answers.map(({ body }) => body.action_plan.output_payload.status)).toEqual(['completed', 'completed'])
  expect(await vouchers(owner)).toHaveLength(3)
})

it('lets a plan wait until the books of its year are open', async () => {
  const owner = await house.owner()
  const items = [{ input: office('20', '2025-03-31') }]
  const { action_plan: plan } = await invoke(owner, 'propose_journal_entry_batch', { items })
  expect(plan.input_payload.entry_date).toBe('2025-03-31')
  // A year that isn't open is no final failure. The plan stays pending and can be confirmed later.
  expect(await confirm(owner, plan)).toMatchObject({
    status: 409,
    body: { action_plan: { status: 'pending', error_code: 'JOURNAL_ENTRY_PERIOD_NOT_INITIALIZED' } },
  })
  // Opens the quarter that holds 2025-03-31; then the same plan goes through and its error is
  // cleared.
  await house.request('POST /api/accounting-periods/batch', owner, {
    periods: [{ period_type: 'quarter', year: 2025, quarter: 1, month: null }],
  })
  expect((await confirm(owner, plan)).body.action_plan).toMatchObject({ status: 'completed', error_code: null })
})

it('takes two hundred vouchers at once and no more', async () => {
  const owner = await house.owner()
  // The months run backwards from December: index 0 gives 2026-12-05, index 11 gives 2026-01-05,
  // and index 12 starts again with December.
  const items = Array.from({ length: 200 }, (_, index) => ({
    input: office(String(index + 1), `2026-${String(12 - (index % 12)).padStart(2, '0')}-05`),
  }))
  // The first item is added once more to reach 201.
  const { error } = await invoke(owner, 'propose_journal_entry_batch', { items: [...items, ...items.slice(0, 1)] })
  expect(error).toMatch(/一次最多 200 张/)
  const { action_plan: plan } = await invoke(owner, 'propose_journal_entry_batch', { items })
  const { body } = await confirm(owner, plan)
  expect(body.action_plan.output_payload).toMatchObject({ status: 'completed', items: { length: 200 } })
})
