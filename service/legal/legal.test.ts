import { expect, it } from 'vitest'
import { openHouse } from '../testing/house.ts'
import { calls, says, scriptedModel } from '../testing/scripted-model.ts'

const { script, asked, settings } = await scriptedModel()
const house = await openHouse(settings)
const owner = await house.owner()
const plain = await openHouse()
const ask = async (question: string, more: object) =>
  (await house.request('POST /api/agent/chat', owner, { question, ...more })).body

it('leaves a record of each compliance answer that leads neither to the company nor to the person', async () => {
  script.push(says(JSON.stringify({ answer: '能证明不符合录用条件的，不用。', sources: [1] })))
  const answer = await ask('试用期辞退员工要赔偿吗', { module: 'compliance_qa', new_conversation: true })
  expect(answer).toMatchObject({ answer: '能证明不符合录用条件的，不用。', module: 'compliance_qa' })
  const { rows } = await house.superuser.query('select *, day::text from answer_records')
  expect(rows).toEqual([
    {
      id: answer.diagnostic_id,
      day: '2026-12-23',
      outcome: 'answered',
      category: 'labor',
      region: 'CN',
      sources: answer.sources,
      user_feedback: null,
      issue_type: null,
      feedback_comment: null,
    },
  ])
  expect(answer.diagnostic_id).not.toBe(answer.run_id)
  const { session } = (await house.request(`GET /api/agent/sessions/${answer.session_id}`, owner)).body
  expect(session.messagesHistory.at(-1)).toMatchObject({ diagnostic_id: answer.diagnostic_id })

  const somebody = await plain.owner()
  for (const question of ['小规模纳税人免税额度是多少', '如何注册商标']) {
    await plain.request('POST /api/agent/chat', somebody, { question, module: 'compliance_qa' })
  }
  const degraded = await plain.superuser.query('select outcome, category from answer_records order by category')
  expect(degraded.rows).toEqual([
    { outcome: 'not_indexed', category: 'license' },
    { outcome: 'degraded', category: 'tax' },
  ])
})

it('reviews a contract for one side, clause by clause, and answers questions about the review', async () => {
  const risk = { clause_type: 'penalty', level: 'red', content: '每日千分之五', reason: '过高', suggestion: '下调' }
  const review = { contract_type: 'purchase', risks: [risk], missing_clauses: [] }
  script.push(calls('contract_review-report', { ...review, contract_type: 'gift' }))
  script.push(calls('contract_review-report', review), says('违约金过高。'))
  const answer = await ask('请审查这份合同', { module: 'contract_review', review_perspective: 'party_b' })
  expect(answer).toMatchObject({ answer: '违约金过高。', module: 'contract_review', ...review })
  expect(asked.at(-1)?.messages[0]?.content).toContain('立场：乙方')

  script.push(says('可以改为每日万分之五。'))
  const more = await ask('怎么改？', { module: 'contract_review', review_id: answer.session_id })
  expect(more.session_id).toBe(answer.session_id)
  expect(asked.at(-1)?.messages.map(({ content }) => content)).toContain('违约金过高。')
})
