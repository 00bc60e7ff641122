/*
 * Tries the assistant's claim tools and its chat against one shared house and checks the words
 * that people get back. In the first test each change is proposed by invoke and carried out only
 * by confirm. The second types requests into the chat and reads the summary of the proposed plan,
 * or the question when something is missing. Each test starts with an owner of its own.
 */
import { expect, it } from 'vitest'
import { assistantOf } from '../testing/assistant.ts'
import { openHouse } from '../testing/house.ts'

const house = await openHouse()
const { invoke, confirm } = assistantOf(house)

it('lets the assistant fill in, correct and submit somebody’s own claims, and no others', async () => {
  const company = await house.owner()
  // The colleague belongs to the owner's workspace, so the owner's refusals below come from not
  // being the applicant and not from another workspace.
  const colleague = await house.memberOf(company.workspaceId, 'tax_specialist')
  const items = [
    { category: '差旅费', expense_date: '2026-12-20', amount: '553', description: '高铁' },
    { category: '交通', expense_date: '2026-12-20', amount: '42.5' },
  ]
  const odd = await invoke(colleague, 'expense_claim.create', {
    title: '出差',
    items: [{ ...items[0], category: '咖啡' }],
  })
  expect(odd.text).toContain('没有费用类别“咖啡”')

  const proposal = await invoke(colleague, 'expense_claim.create', { title: '出差', items: [items[0]] })
  expect(proposal.action_plan.preview_payload.summary).toContain(
    '日期：2026-12-20，费用类别：差旅费，金额：¥553.00，描述：高铁',
  )
  const { claim_id } = (await confirm(colleague, proposal)).output_payload
  const change = await invoke(colleague, 'expense_claim.update', { claim_id, items })
  // 553.00 and 42.50 make 595.50. Only the second item is marked as new. The dot doesn't match a
  // line break, so exactly one line may stand between the total and the first item.
  expect(change.action_plan.preview_payload.summary).toMatch(
    /^修改报销单 BX-202612-0001 出差\n合计：¥553\.00 → ¥595\.50\n.*\n1\. 日期.*\n2\. 新增 日期/,
  )
  await confirm(colleague, change)

  // The claim is still a draft here, so its status can't be the reason for the refusal.
  for (const tool of ['expense_claim.submit', 'expense_claim.update']) {
    expect((await invoke(company, tool, { claim_id })).text).toContain('只能由申请人本人')
  }
  // The workspace does have a claim by now, but it isn't the owner's own.
  expect((await invoke(company, 'expense_claim.query_own', {})).text).toBe('没有符合条件的报销单。')
  await confirm(colleague, await invoke(colleague, 'expense_claim.submit', { claim_id }))
  expect((await invoke(colleague, 'expense_claim.query_own', {})).text).toBe('- BX-202612-0001 出差，¥595.50，待审核')
})

it('hears without a model that a claim is wanted, not a voucher, and asks for what is missing', async () => {
  const company = await house.owner()
  // The extra fields carry the session and chat of an earlier answer, so that a question can go on
  // in the same conversation.
  const ask = async (question: string, more: object = {}) => {
    const asked = { question, runtime_context: { surface: 'copilot', mode: 'agent' }, ...more }
    const { answer, action_plan, session_id, chat_id } = (await house.request('POST /api/agent/chat', company, asked))
      .body
    return { answer, summary: action_plan?.preview_payload.summary, goOn: { session_id, chat_id } }
  }
  const taxi = '日期：2026-12-05，费用类别：交通费，金额：¥35.00，描述：打车'
  expect((await ask('新增报销单：12月5日打车 35 元')).summary).toBe(
    `新建报销单草稿\n标题：打车\n合计：¥35.00\n费用明细：\n1. ${taxi}`,
  )
  // The request may stand before or after the purchase, and neither way does it get into the
  // title.
  expect((await ask('我要报销12月5日的打车 35 元，填报销单')).summary).toContain('标题：打车\n')
  expect((await ask('12月5日打车 35 元，我要报销')).summary).toContain('标题：打车\n')
  expect((await ask('填一张报销单，12月5日打车 35 元，12月6日高铁 200 元')).summary).toContain(
    `${taxi}\n2. 日期：2026-12-06，费用类别：差旅费，金额：¥200.00，描述：高铁`,
  )
  // The category is known from “打车”, so only the day and the amount are asked for. The reply gives
  // just these two, and the purchase is taken from the earlier turn.
  const first = await ask('新建报销单：打车')
  expect(first.answer).toMatch(/请补充：费用日期、每项费用的一个明确金额。/)
  expect((await ask('12月5日，35 元', first.goOn)).summary).toContain(taxi)
  // The same purchase without a word about a claim leads to a voucher, recognised by its debit
  // side.
  expect((await ask('12月5日打车 35 元，无附件')).summary).toContain('借：')
})
