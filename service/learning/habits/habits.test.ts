/*
 * Follows habits and cases from posted vouchers to what the settings page, the assistant and the
 * metrics show of them. Most steps go through the API: a voucher is posted, the clock moves on,
 * the learning job runs, and the answer is compared. Nothing is learnt until `learnt` is called,
 * so several postings can be gathered into one look, or a voucher changed before the service sees
 * it. Each test asks for a company of its own, which keeps the counts apart in the one shared
 * house.
 */
import { describe, expect, it } from 'vitest'
import { runJobsDue } from '../../core/jobs/jobs.ts'
import { assistantOf } from '../../testing/assistant.ts'
import { bookkeeperOf, type Company } from '../../testing/books.ts'
import { openHouse, voucherOf } from '../../testing/house.ts'
import { learnFromBooks } from '../job.ts'

const house = await openHouse()
const { request } = house
const { postDraft } = bookkeeperOf(house)
const assistant = assistantOf(house)

/**
 * Books 30 to the given account against 1002 and posts it, since a mere draft teaches nothing. The
 * id is returned so that a test can take the voucher back.
 */
async function pay(company: Company, description: string, code = '5602'): Promise<string> {
  const voucher = await voucherOf(house, company, [
    [code, '30', ''],
    ['1002', '', '30'],
  ])
  const { body } = await request('POST /api/journal-entries', company, { ...voucher, description })
  await postDraft(company, body.id)
  return body.id
}
const takeBack = async (company: Company, id: string) =>
  expect((await request(`POST /api/journal-entries/${id}/unpost`, company)).status).toBe(200)

/** What the company's settings show, once the minute is over in which the service has learnt. */
async function learnt(company: Company) {
  // The job counts as due only once the clock has moved, so without this step the answer would
  // show the state before the latest postings.
  house.later(60_000)
  await runJobsDue(house.service, [learnFromBooks])
  return (await request('GET /api/workspace-learning', company)).body
}

/**
 * The months 9, 10 and 十一 all become … in the key, which is why differently dated payments count
 * towards one habit.
 */
const habit = (occurrence_count: number, conflict_count: number, lifecycle_state: string) => ({
  habit_key: '支付 … 月快递费 → 管理费用',
  occurrence_count,
  conflict_count,
  lifecycle_state,
})

describe('a habit', () => {
  it('grows with equal postings, falls with those taken back, and ends with another account', async () => {
    const company = await house.owner()
    await pay(company, '支付 9 月快递费')
    await pay(company, '支付 10 月快递费')
    // Three equal postings are needed: two are still warming, the third makes the habit active.
    expect((await learnt(company)).habits).toMatchObject([habit(2, 0, 'warming')])
    const third = await pay(company, '支付十一月快递费')
    expect((await learnt(company)).habits).toMatchObject([habit(3, 0, 'active')])
    await takeBack(company, third)
    expect((await learnt(company)).habits).toMatchObject([habit(2, 0, 'warming')])
    await postDraft(company, third)
    const other = await pay(company, '支付 12 月快递费', '5601')
    // Three votes for 5602 stand against one for 5601. The majority keeps the account, but a
    // single contradiction is enough to disable the habit.
    expect((await learnt(company)).habits).toMatchObject([habit(3, 1, 'disabled')])
    await takeBack(company, other)
    // Before the service has had its next look.
    expect((await request(`DELETE /api/journal-entries/${other}`, company)).status).toBe(200)
    // With the contradicting voucher gone, its vote goes too, and the three that remain make the
    // habit active again. Being disabled by conflict is thus not final, unlike being stopped by
    // hand.
    expect((await learnt(company)).habits).toMatchObject([habit(3, 0, 'active')])
  })

  it('follows a voucher that was corrected, and learns nothing from one with several expenses', async () => {
    const company = await house.owner()
    const id = await pay(company, '支付房租', '5601')
    await learnt(company)
    await takeBack(company, id)
    const voucher = await voucherOf(house, company, [
      ['5602', '30', ''],
      ['1002', '', '30'],
    ])
    await request(`PUT /api/journal-entries/${id}`, company, { ...voucher, description: '支付房租' })
    await postDraft(company, id)
    const mixed = await voucherOf(house, company, [
      ['5601', '10', ''],
      ['5602', '20', ''],
      ['1002', '', '30'],
    ])
    const { body } = await request('POST /api/journal-entries', company, { ...mixed, description: '支付水电费' })
    await postDraft(company, body.id)
    await pay(company, '支付 300 元')
    // The list must have exactly this length, so it also shows that the voucher with two expenses
    // and the one that says only 支付 300 元 made no habit. A conflict count of 0 shows that the
    // corrected voucher replaced its earlier vote for 5601 and did not contradict it.
    expect((await learnt(company)).habits).toMatchObject([
      { habit_key: '支付房租 → 管理费用', occurrence_count: 1, conflict_count: 0 },
    ])
  })

  it('is one for each partner that is called by a short name, which nobody reads once the partner is known', async () => {
    const company = await house.owner()
    for (const [name, code] of [
      ['星河', '5601'],
      ['恒通', '5602'],
    ] as const) {
      // Two payments for each partner, with different accounts. Were the short names hidden in the
      // hashed words, all four would fall into one habit with two conflicts.
      for (let times = 0; times < 2; times++) await pay(company, `支付${name}物流 ${times + 1} 月运费`, code)
    }
    expect((await learnt(company)).habits).toMatchObject([{ habit_key: expect.stringContaining('恒通') }, {}])
    // The partners become known only after the habits were stored, so the names must be hidden
    // when the habits are read.
    await house.superuser.query(
      `insert into partners (workspace_id, id, code, name, partner_type)
       select $1, gen_random_uuid(), name, name, 'supplier' from unnest($2::text[]) name`,
      [company.workspaceId, ['上海星河物流有限公司', '恒通（杭州）物流有限公司']],
    )
    await pay(company, '支付星河物流 3 月运费', '5601')
    const { habits, cases } = await learnt(company)
    // The third payment still reaches the old habit of 星河, two and one making three. Both keys now
    // read alike except for the account.
    expect(habits).toMatchObject([
      { habit_key: '支付…物流 … 月运费 → 销售费用', occurrence_count: 3, lifecycle_state: 'active' },
      { habit_key: '支付…物流 … 月运费 → 管理费用', occurrence_count: 2, lifecycle_state: 'warming' },
    ])
    expect(JSON.stringify(cases)).not.toMatch(/星河|恒通/)
  })

  // Stopping keeps the words, deleting empties them. The last column is the key shown afterwards,
  // and its part before the arrow is what must stand in the table.
  it.each([
    ['stopped', 'PATCH', { action: 'disable' }, 'disabled', '支付话费 → 管理费用'],
    ['deleted', 'DELETE', undefined, 'redacted', ''],
  ])('that was %s by hand stays so, whatever is posted', async (_, method, body, lifecycle_state, habit_key) => {
    const company = await house.owner()
    await pay(company, '支付话费')
    const [{ id }] = (await learnt(company)).habits
    expect((await request(`${method} /api/workspace-learning/habits/${id}`, company, body)).status).toBe(200)
    // Three postings would otherwise be enough to make a habit active.
    for (let times = 0; times < 3; times++) await pay(company, '支付话费')
    expect((await learnt(company)).habits).toMatchObject([{ id, lifecycle_state, habit_key }])
    const { rows } = await house.superuser.query('select words from learning_habits where id = $1', [id])
    expect(rows[0].words).toBe(habit_key.split(' → ')[0])
  })
})

describe('what was learnt', () => {
  it('is governed by those who manage the settings, and read by others', async () => {
    const company = await house.owner()
    const viewer = await house.memberOf(company.workspaceId, 'viewer')
    await pay(company, '支付话费')
    const {
      cases: [{ id }],
      ...state
    } = await learnt(company)
    expect(state).toMatchObject({ enabled: true, embedding_enabled: false, response_cache_enabled: false })
    expect(state.can_manage).toBe(true)
    expect(await learnt(viewer)).toMatchObject({ can_manage: false, cases: [{ id }] })
    const path = `/api/workspace-learning/cases/${id}`
    expect((await request(`DELETE ${path}`, viewer)).status).toBe(403)
    expect((await request(`DELETE ${path}`, company)).body).toMatchObject({
      cases: [{ id, summary: '', lifecycle_state: 'redacted' }],
    })
    // The wiped case held the only vote, so the recount removed its habit altogether.
    expect((await learnt(company)).habits).toEqual([])
    // A redacted case counts as not found, so deleting it twice is refused. The next request is
    // refused for its kind, before the id matters.
    expect((await request(`DELETE ${path}`, company)).status).toBe(404)
    expect((await request(`DELETE /api/workspace-learning/secrets/${id}`, company)).status).toBe(404)
  })

  it('is neither added to nor used while learning is off, and stays for the managers', async () => {
    const company = await house.owner()
    for (let times = 0; times < 3; times++) await pay(company, '支付快递费')
    await learnt(company)
    const ask = () => assistant.invoke(company, 'posting_history.query', { description: '支付快递费' })
    expect(JSON.stringify(await ask())).toContain('3 次一致确认')
    const { body } = await request('POST /api/agent/chat', company, { question: '快递费以前记在哪个科目？' })
    expect(body.answer).toContain('“快递费”通常记入 5602 管理费用')
    const off = await request('PATCH /api/workspace-learning/settings', company, { enabled: false })
    expect(off.body).toMatchObject({ enabled: false, embedding_enabled: false })
    await pay(company, '支付快递费')
    // The fourth posting was made while learning was off: the habit stays at 3 and the cases
    // remain three, still readable here though the assistant no longer uses them.
    expect(await learnt(company)).toMatchObject({ habits: [{ occurrence_count: 3 }], cases: [{}, {}, {}] })
    expect(JSON.stringify(await ask())).not.toContain('一致确认')
    expect((await request('GET /api/ai/bookkeeping/defaults', company)).body.accounts).toEqual([])
  })
})

// Without drafts or habits there is nothing to divide by, so each rate starts as null and not as
// 0.
it('measures how far history helps with what the assistant drafts', async () => {
  const company = await house.owner()
  expect((await learnt(company)).metrics).toEqual({
    acceptance_rate: null,
    retrieval_coverage: null,
    stale_rate: null,
  })
  for (let times = 0; times < 3; times++) await pay(company, '支付快递费', '5601')
  await learnt(company)
  // Drafts a voucher through the assistant, confirms and posts it, and answers whether the plan
  // warned of the habit. It does not call `learnt`, so the habit of three stays active through all
  // the drafts, even after one has gone against it.
  const draft = async (description: string, accountCode: string) => {
    const plan = await assistant.invoke(company, 'propose_journal_entry', {
      entryDate: '2026-12-23',
      description,
      attachmentCount: 0,
      lines: [
        { accountCode, debitAmount: '30', creditAmount: '0' },
        { accountCode: '1002', debitAmount: '0', creditAmount: '30' },
      ],
    })
    const warnings: string[] = plan.action_plan.preview_payload.warnings ?? []
    const { output_payload: done } = await assistant.confirm(company, plan)
    await postDraft(company, done.journalId)
    return warnings.some((warning) => warning.includes('3 次都记入 5601 销售费用'))
  }
  expect(await draft('支付快递费', '5601')).toBe(false)
  expect(await draft('支付快递费', '5602')).toBe(true)
  expect(await draft('支付培训费', '5602')).toBe(false)
  // With memory off there is no warning, and the draft is not noted for a suggestion either, so it
  // stays out of the rates.
  await request('PATCH /api/agent/preferences', company, { memory_enabled: false })
  expect(await draft('支付快递费', '5602')).toBe(false)
  await learnt(company)
  await house.superuser.query(
    `update learning_habits set last_posted_at = last_posted_at - interval '366 days' where workspace_id = $1 and words like '%培训%'`,
    [company.workspaceId],
  )
  // Three drafts were noted. Two had a habit to go by, hence 2/3; one of those two was posted to
  // the suggested account, hence 0.5. Of the two habits, 快递费 and 培训费, the second was dated back
  // 366 days, hence 0.5 again.
  expect((await learnt(company)).metrics).toEqual({ acceptance_rate: 0.5, retrieval_coverage: 2 / 3, stale_rate: 0.5 })
})
