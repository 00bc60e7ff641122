/*
 * Tests compliance answers and contract reviews through the chat, from the question to what is
 * stored. One house talks to a scripted model whose replies each test queues in advance, and the
 * other has no model, so that the fallback can be seen. Replies are shared through one script, so
 * a test has to queue just as many as its questions use up.
 */
import { expect, it } from 'vitest'
import { runJobsDue } from '../core/jobs/jobs.ts'
import { type Caller, openHouse } from '../testing/house.ts'
import { calls, says, scriptedModel } from '../testing/scripted-model.ts'
import { indexKnowledge } from './questions/indexing.ts'

const { script, asked, settings } = await scriptedModel()
const house = await openHouse(settings)
const owner = await house.owner()
const plain = await openHouse()
// Both houses need their index before the first question, or no entry could be found.
for (const { service } of [house, plain]) await runJobsDue(service, [indexKnowledge])
const ask = async (question: string, more: object) =>
  (await house.request('POST /api/agent/chat', owner, { question, ...more })).body

it('leaves a record of each compliance answer that leads neither to the company nor to the person', async () => {
  script.push(says(JSON.stringify({ answer: '能证明不符合录用条件的，不用。', sources: [1] })))
  const answer = await ask('试用期辞退员工要赔偿吗', { module: 'compliance_qa', new_conversation: true })
  expect(answer).toMatchObject({ answer: '能证明不符合录用条件的，不用。', module: 'compliance_qa' })
  const { rows } = await house.superuser.query('select *, day::text from answer_records')
  // The whole row is compared, not a part of it. A column for the user, the workspace or the
  // session would make this fail, which is what keeps the record anonymous.
  expect(rows).toEqual([
    {
      id: answer.diagnostic_id,
      day: '2026-12-23',
      outcome: 'answered',
      category: 'labor',
      region: 'CN',
      excerpt: '试用期辞退员工要赔偿吗',
      covered_on: null,
      feedback_status: null,
      sources: answer.sources,
      user_feedback: null,
      issue_type: null,
      feedback_comment: null,
    },
  ])
  // The record's id is not that of the run, as a shared id would lead from the record back to who
  // asked.
  expect(answer.diagnostic_id).not.toBe(answer.run_id)
  const { session } = (await house.request(`GET /api/agent/sessions/${answer.session_id}`, owner)).body
  // The link goes one way: the conversation knows its record, but the record does not know the
  // conversation.
  expect(session.messagesHistory.at(-1)).toMatchObject({ diagnostic_id: answer.diagnostic_id })

  const somebody = await plain.owner()
  // Without a model, a question that finds an entry is recorded as degraded, and one that finds
  // none as not indexed.
  for (const question of ['小规模纳税人免税额度是多少', '如何注册商标']) {
    await plain.request('POST /api/agent/chat', somebody, { question, module: 'compliance_qa' })
  }
  const degraded = await plain.superuser.query('select outcome, category from answer_records order by category')
  expect(degraded.rows).toEqual([
    { outcome: 'not_indexed', category: 'license' },
    { outcome: 'degraded', category: 'tax' },
  ])
})

/** What a conversation keeps of the last answer in it. */
async function talk(where: typeof house, caller: Caller, question: string, more: object) {
  const asked = { question, module: 'contract_review', ...more }
  const { body } = await where.request('POST /api/agent/chat/stream', caller, asked)
  // The stream is read as plain text, and the session id is picked out of its events to fetch the
  // stored conversation.
  const [, id] = /"session_id":"([^"]+)"/.exec(body) ?? []
  const { session } = (await where.request(`GET /api/agent/sessions/${id}`, caller)).body
  return { id, ...session.messagesHistory.at(-1) }
}

it('reviews a contract inside a conversation for one side, and answers questions there', async () => {
  const risk = { clause_type: 'penalty', level: 'red', content: '每日千分之五', reason: '过高', suggestion: '下调' }
  const review = { contract_type: 'purchase', risks: [risk], missing_clauses: [] }
  // This first report has a contract type that is not accepted, so the model has to report again.
  // One question therefore uses three replies: the refused report, the good one and the closing
  // words.
  script.push(calls('contract_review-report', { ...review, contract_type: 'gift' }))
  script.push(calls('contract_review-report', review), says('违约金过高。'))
  const answer = await talk(house, owner, '请审查这份合同', { review_perspective: 'party_b' })
  expect(answer).toMatchObject({ content: '违约金过高。', module: 'contract_review', ...review })
  // The chosen side has to reach the model in its instructions; party_b appears there as 乙方.
  expect(asked.at(-1)?.messages[0]?.content).toContain('立场：乙方')

  script.push(says('可以改为每日万分之五。'))
  expect(await talk(house, owner, '怎么改？', { session_id: answer.id })).toMatchObject({ id: answer.id })
  // The follow-up goes to the same session, and the model is given the earlier answer along with
  // the new question.
  expect(asked.at(-1)?.messages.map(({ content }) => content)).toContain('违约金过高。')
})

it('reviews there by rules while no model is set up', async () => {
  const somebody = await plain.owner()
  // Three clauses, each with a term that the rules rate as a high risk for party A: full payment
  // on signing, a vague dispute clause and a release of the other side from liability.
  const text = '服务合同\n第一条 付款\n签订后支付100%。\n第二条 争议\n提交仲裁解决。\n第三条 责任\n乙方不承担任何责任。'
  const { url } = await plain.upload(somebody, '合同.txt', text)
  const answer = await talk(plain, somebody, '请审查这份合同', {
    attachment_urls: [url],
    review_perspective: 'party_a',
  })
  expect(answer.risks.map(({ level }: { level: string }) => level)).toEqual(['red', 'red', 'red'])
  expect(answer.content).toContain('3 项高风险')
})
