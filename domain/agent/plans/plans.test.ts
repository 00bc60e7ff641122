/*
 * Checks how copies of a plan are merged, which year its input names, and how the events of a run
 * become steps, a standing and a note. `plan` and `event` build the smallest valid values, so each
 * case states just what matters to it.
 */
import { expect, it } from 'vitest'
import { planWith } from '../../testing/action-plan.ts'
import { contextNoteFor, hasRunProgressDetail, runProgressSteps, runStandingOf } from '../conversations/progress.ts'
import type { AgentRunEvent } from '../conversations/stream.ts'
import { planYear } from './plan-labels.ts'
import { mergeActionPlan, type PlanStatus } from './plans.ts'

const plan = (status: PlanStatus, id = 'p') => planWith({ id, status })

// The columns are the shown status, the incoming one and the result. The second and third rows
// hold against a return to pending, the last against leaving an end state for 'executing', which
// isn't pending.
it.each<[PlanStatus, PlanStatus, PlanStatus]>([
  ['pending', 'completed', 'completed'],
  ['completed', 'pending', 'completed'],
  ['confirmed', 'pending', 'confirmed'],
  ['failed', 'executing', 'failed'],
])('a plan that is %s and comes as %s stands as %s', (present, incoming, shown) => {
  expect(mergeActionPlan(plan(present), plan(incoming))?.status).toBe(shown)
})

it('takes another plan in place of the shown one', () => {
  // Lateness is judged between copies with the same id, so a pending 'q' may replace a completed
  // 'p'.
  expect(mergeActionPlan(plan('completed'), plan('pending', 'q'))?.id).toBe('q')
})

it.each([
  [{ entry_date: '2025-03-31' }, '2025'],
  [{ accounting_period: '12025' }, undefined],
  [{ period: '2025-Q1' }, '2025'],
  [{ year: 2024 }, '2024'],
  [{}, undefined],
])('for %j the books of %s have to be opened', (input_payload, year) => expect(planYear({ input_payload })).toBe(year))

/**
 * `more` is spread last, so it can override the status 'running' as well.
 */
const event = (stage: AgentRunEvent['stage'], more: Partial<AgentRunEvent> = {}): AgentRunEvent => ({
  agent_event_version: 1,
  sequence: 1,
  run_id: 'r',
  stage,
  status: 'running',
  ...more,
})

it('tells each step once, and how far the last one has come', () => {
  // Three events make two steps: the second 'ocr' updates the first instead of adding one. The
  // progress 42.9 is cut to 42, not rounded.
  const events = [event('processing'), event('ocr'), event('ocr', { status: 'succeeded', progress: 42.9 })]
  expect(runProgressSteps(events).map(({ label, status }) => [label, status])).toEqual([
    ['正在理解您的问题', 'running'],
    ['正在识别附件', 'succeeded'],
  ])
  expect(runStandingOf(events)).toMatchObject({ standing: 'live', percentage: 42 })
  // 'processing' alone doesn't count as detail worth showing.
  expect([hasRunProgressDetail([event('processing')]), hasRunProgressDetail(events)]).toEqual([false, true])
})

// Each row changes a running 'processing' event. A cancelled stage counts although the status
// still says 'running', 180 is capped at 100, and progress given as text yields no percentage.
it.each<[Partial<AgentRunEvent>, object]>([
  [
    { stage: 'completed', status: 'succeeded' },
    { standing: 'done', headline: '已完成' },
  ],
  [
    { status: 'failed', error: { message: '超时' } },
    { standing: 'failed', headline: '处理失败', error: '超时' },
  ],
  [{ stage: 'cancelled' }, { standing: 'cancelled', headline: '已取消' }],
  [{ payload: { connection_status: 'interrupted' } }, { standing: 'interrupted', headline: '连接中断' }],
  [
    { label: '查询科目', progress: 180 },
    { standing: 'live', headline: '查询科目', percentage: 100 },
  ],
  [{ progress: '50' as unknown as number }, { percentage: undefined }],
])('a run whose last event says %j stands as %j', (more, standing) => {
  expect(runStandingOf([event('processing', more)])).toMatchObject(standing)
})

it('says from what a shortened conversation was made', () => {
  const note = contextNoteFor('derived', { derived_source_message_ids: ['1', '2'], reason: '对话过长' })
  expect(note).toContain('，本次引用 2 个来源。 原因：对话过长')
  // Without source ids the note leaves out the count and goes straight on to the reason, which the
  // `$` pins to the end.
  expect(contextNoteFor('derived', { reason: '对话过长' })).toMatch(/完整保留。 原因：对话过长$/)
})
