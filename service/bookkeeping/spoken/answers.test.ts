/*
 * Speaks to the agent through the chat endpoint of one test house and checks what it plans to
 * book. afterAll sends the answers of a conversation one after the other, and planAfter writes the
 * last plan as a line of text, or gives the agent's answer where there is no plan. All cases share
 * the house and its owner, while each call of afterAll begins a new conversation. "今天" is expected
 * to be 23 December 2026 throughout.
 */
import { readFileSync } from 'node:fs'
import { expect, it } from 'vitest'
import { analyseFiles, continueWorkflow, switchWorkflow } from '#domain/agent/conversations/page-sentences.ts'
import { draftCompletion, slotsFilled } from '#domain/agent/drafts/form-sentences.ts'
import { openHouse } from '../../testing/house.ts'

const house = await openHouse()
const owner = await house.owner()
// Stands at the top level and so is done before the first case runs. The cases with a 专票 expect
// its tax apart, on 2221.
await house.superuser.query(`update workspaces set taxpayer_type = 'general' where id = $1`, [owner.workspaceId])

type Said = string | Record<string, string | number> | { file: string }

/** What was answered last, when somebody says one after the other, sends a file or fills in a form. */
async function afterAll(...said: Said[]) {
  // biome-ignore lint/suspicious/noExplicitAny: answers differ by what was said
  let told: any = {}
  for (const one of said) {
    // The key "file" alone tells an upload from the values of a form, so no form field here may
    // have that name.
    const file = typeof one === 'object' && 'file' in one ? one.file : undefined
    const values = typeof one === 'string' || file ? undefined : one
    // Without a session in the first request a conversation starts afresh; later requests send
    // back the session and chat of the last answer. That is why the loop has to wait for each
    // answer before it goes on.
    const { body } = await house.request('POST /api/agent/chat', owner, {
      question: file ? analyseFiles : values ? slotsFilled : one,
      ...(file && { attachment_urls: [file] }),
      ...(values && { structured_input: { kind: 'bookkeeping_slot_values', values } }),
      ...(told.session_id && { session_id: told.session_id, chat_id: told.chat_id }),
      runtime_context: { surface: 'copilot', mode: 'agent' },
    })
    told = body
  }
  return told
}

const planAfter = async (...said: Parameters<typeof afterAll>): Promise<string> => {
  const { action_plan: plan, answer } = await afterAll(...said)
  // A question or refusal comes without a plan, and its text is what the cases with toMatch read.
  if (!plan) return answer
  // A plan for several vouchers holds them in items; a plan for one is itself the voucher.
  const vouchers = plan.input_payload.items ?? [plan.input_payload]
  return vouchers
    .map(({ entry_date: day, description, lines }: Record<string, string> & { lines: Record<string, string>[] }) => {
      // Debits stand plain and each credit gets a slash: 300 on 5601 against 1001 becomes "5601
      // 300 / 1001 300". Number is needed because a zero written as text, such as "0.00", would
      // count as true.
      const sides = lines.map(
        ({ account_code, debit, credit }) =>
          `${Number(debit) ? '' : '/ '}${account_code} ${Number(debit) || Number(credit)}`,
      )
      // "2026-12-23" is cut to "12-23"; a voucher without a day leaves that place empty instead of
      // failing.
      return [day?.slice(5), description, ...sides].join(' ')
    })
    .join(' + ')
}

/**
 * These sentences each leave one thing open, except the last. Here it is the name 顺达, which no
 * word list knows.
 */
const strange = '今天付顺达运费 300 元，现金，1张'
/**
 * An unknown name before the payment may be payer or payee, so the direction is asked for.
 */
const unknownPayer = '今天华强贸易付清了欠款 5000 元，现金，1张'
const fine = '今天付交通违章罚款 200 元，现金，1张'
/**
 * Two purposes share one amount, so neither can be booked until 800 is divided, as into 500 and
 * 300.
 */
const twoPurposes = '今天付房租和水电费 800 元，现金，2张'
/**
 * 1130 includes the tax: with 130 told, 1000 is left for the expense.
 */
const taxed = '今天付办公费 1130 元，专票，现金，1张'
/**
 * Lacks nothing, so that a plan is waiting at once and the next sentence corrects it.
 */
const office = '今天付办公费 300 元，现金，1张'

// The expected voucher comes first, then what is said. A new total makes the old tax void: after
// 1130 becomes 2260, the tax has to be told again, and 260 leaves 2000.
it.each<[string, Parameters<typeof afterAll>]>([
  // A strange name costs one click or word.
  ['12-23 付顺达运费 5601 300 / 1001 300', [strange, draftCompletion({ description: '付顺达运费' }) ?? '']],
  ['12-23 付顺达运费 5601 300 / 1001 300', [strange, '没问题']],
  // Which way money went.
  ['12-23 华强贸易付清了欠款 1001 5000 / 1122 5000', [unknownPayer, '收款']],
  ['12-23 华强贸易付清了欠款 2202 5000 / 1001 5000', [unknownPayer, { business_type: '付款' }]],
  // What for.
  ['12-23 付交通违章罚款 5711 200 / 1001 200', [fine, '营业外支出']],
  ['12-23 付交通违章罚款 5711 200 / 1001 200', [fine, { account: '5711' }]],
  [
    '12-23 房租 5602 500 / 1001 500 + 12-23 水电费 5602 300 / 1001 300',
    [twoPurposes, '房租 500 元，水电费 300 元', '各 1 张'],
  ],
  ['12-23 付办公费 5602 1000 2221 130 / 1001 1130', [taxed, '130']],
  ['12-23 付办公费 5602 1000 2221 130 / 1001 1130', [taxed, { tax_amount: 130 }]],
  ['12-23 付办公费 5602 1130 / 1001 1130', [taxed, '是普票']],
  ['12-23 付房租 5602 2000 / 1001 2000', ['今天付 2000 元，现金，1张', '是房租']],
  ['12-23 付交通违章罚款 5711 200 / 1001 200', [fine, '5711']],
  ['12-23 付办公费 5602 1130 / 1001 1130', [taxed, '不是专票']],
  // Of a plan that waits.
  ['12-22 付办公费 5602 300 / 1001 300', [office, '昨天付的']],
  ['12-23 付办公费 5602 300 / 1002 300', [office, '银行付的']],
  ['12-23 收到房租 1001 30 / 5051 30', ['今天收到利息 30 元，现金，1张', '不是利息，是房租']],
  ['12-23 收到水费退款 1001 30 / 5602 30', ['今天收到电费退款 30 元，现金，1张', '不是电费，是水费']],
  ['12-23 付办公费 5711 300 / 1001 300', [office, '科目改成 5711']],
  ['12-22 付办公费 5602 300 / 1001 300', [office, '是昨天付的']],
  ['12-23 付招待费 5602 300 / 1001 300', [office, '不是办公费，是招待费']],
  ['12-23 付快递费 5601 300 / 1001 300', [office, '改成快递费']],
  ['12-23 付办公费 5602 300 / 1002 300', [office, '是银行付的']],
  ['12-23 付办公费 5602 300 / 2241 300', [office, '是老板付的']],
  ['12-23 付办公费 5602 300 / 1002 300', [office, '不是现金，是银行']],
  ['12-23 付办公费 5602 350 / 1001 350', [office, '不是 300，是 350']],
  ['12-23 付办公费 5602 3500 / 1001 3500', [office, '改成 3，500 元']],
  ['12-23 付办公费 5602 2000 2221 260 / 1001 2260', [taxed, '130', '改成 2260 元', '260']],
  ['12-23 付招待费 5602 1000 2221 130 / 1001 1130', [taxed, '130', '不是办公费，是招待费']],
  // The same word stands for other accounts where money comes.
  ['12-23 收到货款 1001 5000 / 1122 5000', ['今天收到 5000 元，现金，1张', '货款']],
  ['12-23 收到房租 1001 5000 / 5051 5000', ['今天收到 5000 元，现金，1张', '房租']],
  ['12-23 付房租 5602 9000 / 1001 9000', ['今天付房租 9000 本季度，现金，1张']],
  ['12-23 付办公费 5602 3500 / 1001 3500', ['今天付办公费 3000 元', '现金，金额3500，附件1张']],
  ['12-23 付办公费 5602 500 / 1001 500', [office, '科目是对的，金额改成 500 元']],
])('makes %s of %j', async (voucher, said) => {
  expect(await planAfter(...said)).toBe(voucher)
})

it('keeps of an invoice what is owed and its tax, and leaves sales alone, when told that it was for something else', async () => {
  const invoice = readFileSync(new URL('../../file-formats/samples/invoice.xml', import.meta.url), 'utf8')
  const { url } = await house.upload(owner, 'invoice.xml', invoice)
  const correction = '不是办公费，是快递费'
  // No day was said, so the invoice's own date stays, and the credit stays on 2202 because nothing
  // has been paid yet.
  expect(await planAfter({ file: url }, correction)).toBe(
    '12-18 快递费（上海纸墨办公用品有限公司） 5601 1000 2221 130 / 2202 1130',
  )
  // A line of revenue can't be retold as a simple payment, so the correction is refused and the
  // whole has to be said again.
  expect(await planAfter('今天销售收入 1130 元，收到现金，1张', correction)).toMatch(/请重新说明整笔业务/)
})

it('asks again while the account is none of the chart’s, or nobody knows the tax', async () => {
  expect(await planAfter(fine, '乱七八糟')).toMatch(/请补充：明细科目（编码或名称）/)
  expect(await planAfter(taxed, '不知道')).toMatch(/请补充：专用发票上的税额/)
  // "无附件" settles the papers only; the tax is still missing.
  expect(await planAfter('今天付办公费 1130 元，专票，现金', '无附件')).toMatch(/请补充：专用发票上的税额/)
})

it('lets people choose with which of two payments to go on, and goes on with what they have typed', async () => {
  const said = ['今天付房租 3000 元，现金', '银行存款余额', '今天付水费 20 元，现金，1张']
  // The slot still open is that of the rent; the question about the balance in between has not
  // ended its draft.
  expect(await afterAll(...said)).toMatchObject({
    answer: expect.stringContaining('上一张凭证还没有完成，您又说了“付水费”'),
    workflow_action: 'clarify',
    active_workflow: 'bookkeeping',
    pending_switch: { intent: 'data_operations' },
    pending_slots: ['attachment_count'],
  })
  const water = '12-23 付水费 5602 20 / 1001 20'
  const both = `12-23 付房租 5602 3000 / 1001 3000 + ${water}`
  expect(await planAfter(...said, switchWorkflow)).toBe(water)
  expect(await planAfter(...said, '切换')).toBe(water)
  // Filling in the missing count instead of choosing completes the rent and keeps the water, so
  // both are planned together.
  expect(await planAfter(...said, { attachment_count: 1 })).toBe(both)
  expect(await planAfter(...said, continueWorkflow)).toMatch(/请补充（付房租）：原始凭证张数/)
  expect(await planAfter(...said, '继续', '2 张')).toBe(both)
  // Once the rent is dropped there is nothing to choose between, and the water is planned
  // directly.
  expect(await planAfter('今天付房租 3000 元，现金', '算了', '今天付水费 20 元，现金，1张')).toBe(water)
})

it('names among the warnings that the same was said before, and where that is', async () => {
  // No other case pays this parking fee; otherwise the first plan would not be free of warnings in
  // the shared house.
  const again = '今天付停车费 15 元，现金，1张'
  const { action_plan: first } = await afterAll(again)
  const warnings = async () => (await afterAll(again)).action_plan.preview_payload.warnings
  expect(first.preview_payload.warnings).toEqual([])
  expect(await warnings()).toEqual([
    expect.stringMatching(/“2026-12-23 付停车费”与另一个待确认的方案的日期、科目和金额都相同/),
  ])
  const { body } = await house.request(`POST /api/agent/action-plans/${first.id}/confirm`, owner)
  // The plan of the second saying still waits too, yet exactly one warning is expected, and it
  // names the booked voucher.
  expect(await warnings()).toEqual([expect.stringContaining(`与凭证 ${body.action_plan.output_payload.entryNumber}的`)])
})
