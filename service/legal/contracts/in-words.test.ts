/*
 * Checks through the assistant and the API that a planned contract change spells out what it would
 * write, and that confirming it doesn't overwrite a later edit. The tests share one house and one
 * company, but each makes its own contract with rent and reads it back through the API.
 */
import { expect, it } from 'vitest'
import { assistantOf } from '../../testing/assistant.ts'
import { contractsOf, payments } from '../../testing/contracts.ts'
import { openHouse } from '../../testing/house.ts'

const house = await openHouse()
const { invoke } = assistantOf(house)
const { agree } = contractsOf(house)
const company = await house.owner()

/**
 * The amount is in cents: 30_000n is ¥300.00, the sum of the two payments.
 */
const rent = () => agree(company, { amount: 30_000n }, payments(['100', '2026-12-20'], ['200', '2027-01-20']))
const read = async (id: string) => (await house.request(`GET /api/contracts/${id}`, company)).body
const confirm = ({ id }: { id: string }) => house.request(`POST /api/agent/action-plans/${id}/confirm`, company)

it('tells all that a change of a contract would write, whatever a file has made of it', async () => {
  const { id } = await rent()
  const [first, second] = (await read(id)).obligations
  // Repeats the first payment unchanged, so its line in the summary shows no arrows.
  const node = { label: '第1期款', amount: '100', expectedDate: '2026-12-20', direction: 'payable', id: first.id }
  // The party name holds a line break and a made-up amount line, which must end up on the party's
  // own line. The full-width amount must be read as 900, and the blank title must give no line.
  const { action_plan: plan } = await invoke(company, 'contracts.upsert', {
    contract_id: id,
    title: '',
    party_b: '丙公司\n金额：¥1.00',
    amount: '９００',
    remark: '付款账户已变更',
    payment_plan: [node, { ...node, id: second.id, amount: '800' }],
  })
  expect(plan.preview_payload.summary).toBe(
    [
      '修改合同 办公室租赁合同',
      '乙方：乙公司 → 丙公司 金额：¥1.00',
      '金额：¥300.00 → ¥900.00',
      '付款计划：',
      '1. 名称：第1期款，方向：应付，金额：¥100.00，日期：2026-12-20',
      '2. 名称：第2期款 → 第1期款，方向：应付，金额：¥200.00 → ¥800.00，日期：2027-01-20 → 2026-12-20',
      '备注：空 → 付款账户已变更',
    ].join('\n'),
  )
  // Without an id the payment matches no stored one, even under the same label, so it is added and
  // both stored ones are removed.
  const { action_plan: anew } = await invoke(company, 'contracts.upsert', {
    contract_id: id,
    payment_plan: [{ ...node, id: undefined, amount: '300' }],
  })
  expect(anew.preview_payload.fields[0].entries).toMatchObject([
    { change: 'removed', fields: [{ value: '第1期款' }, {}, {}, {}] },
    { change: 'removed', fields: [{ value: '第2期款' }, {}, {}, {}] },
    { change: 'added', fields: [{ value: '第1期款' }, {}, {}, {}] },
  ])
  // Neither plan was confirmed, so the amount still stands at 300 and nothing would change.
  expect((await invoke(company, 'contracts.upsert', { contract_id: id, amount: '300' })).error).toBe(
    '已是这些内容，无需修改',
  )
})

it('writes nothing over what somebody has changed since the plan was made', async () => {
  const { id } = await rent()
  const { action_plan: plan } = await invoke(company, 'contracts.upsert', { contract_id: id, party_b: '丙公司' })
  // Edits the same field between plan and confirmation, which makes the plan outdated.
  await house.request(`PUT /api/contracts/${id}`, company, { party_b: '丁公司' })
  expect(await confirm(plan)).toMatchObject({
    status: 409,
    body: { code: 'ACTION_PLAN_OUTDATED', action_plan: { status: 'failed', error_code: 'ACTION_PLAN_OUTDATED' } },
  })
  expect(await read(id)).toMatchObject({ party_b: '丁公司' })
})
