/*
 * Checks how data of uncertain shape is read: conversations, folders, tool answers, result cards,
 * runs and plans. A field of the wrong type is mostly left out or replaced, while a record that
 * lacks something essential, such as its id, is refused whole.
 */
import { expect, it } from 'vitest'
import { planWith } from '../../testing/action-plan.ts'
import { isQueryResultCard, messageFieldsFromEnvelope, parseToolEnvelope } from '../envelope.ts'
import { isActionPlan } from '../plans/plans.ts'
import { assistantMessageFromRun, type ServerRun } from './records.ts'
import { normalizeAgentSession, normalizeSessionFolder } from './sessions.ts'

/**
 * Passed in as the clock, so that the time given to a conversation without a last activity can be
 * compared.
 */
const now = new Date('2026-12-24T01:00:00Z')

// `run_state` wins where both spellings are told. An unknown source becomes `cloud` and an unknown
// status `active`; turns without a run state count as completed.
it.each([
  [
    { run_state: 'idle', total_turns: 3 },
    { runState: 'idle', totalTurns: 3 },
  ],
  [{ total_turns: 3 }, { runState: 'completed' }],
  [{ runState: 'idle', run_state: 'active' }, { runState: 'active' }],
  [
    { source: 'external', jurisdiction: 'HK' },
    { source: 'external', jurisdiction: 'HK' },
  ],
  [
    { source: 'elsewhere', status: 'gone' },
    { source: 'cloud', status: 'active' },
  ],
  [
    { sortOrder: '1', sort_order: 2 },
    { sortOrder: 2, lastActivityAt: now.toISOString() },
  ],
])('a conversation told as %j is listed as %j', (told, listed) => {
  expect(normalizeAgentSession({ id: 's', ...told }, now)).toMatchObject(listed)
})

it('drops what has no identity, and a place that it does not know', () => {
  // The first lacks an id, the second a name.
  expect([normalizeAgentSession({ chatId: 'c' }, now), normalizeSessionFolder({ id: 'f' })]).toEqual([
    undefined,
    undefined,
  ])
  // The code counts only as written: `cn` in small letters leaves no key at all.
  expect(normalizeAgentSession({ id: 's', jurisdiction: 'cn' }, now)).not.toHaveProperty('jurisdiction')
  expect(normalizeSessionFolder({ id: 'f', name: '税务', sort_order: 2 })).toEqual({
    id: 'f',
    name: '税务',
    sortOrder: 2,
  })
})

// Text that is no envelope stays as it is, apart from blanks. Within one, an error is read before
// the sentence for a plan, but an empty error gives way to the data.
it.each([
  ['  ', ''],
  ['[1]', '[1]'],
  ['{"other":1}', '{"other":1}'],
  ['{"tool_name":"t"}', '操作已完成。'],
  ['{"error":"","data":"余额 3 元"}', '余额 3 元'],
  ['{"data":{"a":1}}', '{\n  "a": 1\n}'],
  ['{"error":"期间已关闭","action_plan":{}}', '期间已关闭'],
  ['{"action_plan":{}}', '已生成业务操作计划，请确认后执行。'],
])('of the answer %j people read %j', (text, content) => expect(parseToolEnvelope(text).content).toBe(content))

it('shows cards that lead into the application, and no others', () => {
  const card = { kind: 'query_result', id: '1', title: '余额', summary: '3 元' }
  // A card may have no link, or a path within the application. Browsers read `//` and `/\` at the
  // start as leading to another host, so a leading slash alone isn't enough.
  const hrefs = [
    undefined,
    '/accounts',
    '//evil.example',
    '/\\evil.example',
    'https://evil.example',
    'javascript:alert(1)',
  ]
  const cards = hrefs.map((href) => ({ ...card, ...(href && { href }) }))
  expect(cards.map(isQueryResultCard)).toEqual([true, true, false, false, false, false])
  // The reasoning is no text and is dropped, while an empty list of entries is kept.
  const fields = messageFieldsFromEnvelope({ data: { result_cards: cards, reasoning: 3, entries: [] } })
  expect(fields).toEqual({ entries: [], result_cards: cards.slice(0, 2) })
})

it('takes of an answer what has its type', () => {
  // The module is a number, so the run's own is used; the unknown context mode goes, and of the
  // slots only the text stays.
  const response_data = {
    answer: '好',
    module: 3,
    context_mode: 'half',
    pending_slots: ['日期', 4],
    draft_session_id: 'd',
  }
  // Not completed, so the time of creation becomes the message's timestamp.
  const run = { id: 'r', module: 'general', completed_at: null, created_at: 'then', response_data }
  expect(assistantMessageFromRun(run as unknown as ServerRun)).toEqual({
    role: 'assistant',
    content: '好',
    module: 'general',
    timestamp: 'then',
    run_id: 'r',
    pending_slots: ['日期'],
    draft_session_id: 'd',
    diagnostic_id: null,
  })
  // Without an answer there is no message.
  expect(assistantMessageFromRun({ ...run, response_data: {} } as unknown as ServerRun)).toBeUndefined()
})

it('believes a plan only with all its fields', () => {
  const plan = planWith()
  // Takes out one field and keeps the rest; the second plan has them all, but one of the wrong
  // type.
  const { output_payload: _, ...partial } = plan
  expect([plan, { ...plan, confirmed_at: 3 }, partial].map(isActionPlan)).toEqual([true, false, false])
})
