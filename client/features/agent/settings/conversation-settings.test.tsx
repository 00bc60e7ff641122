/*
 * Tests the whole settings page against a stubbed service. `open` renders it with optional changes
 * to the learning state and a count of expiring conversations, and collects the bodies of
 * preference changes in `sent`. The tests cover which learnt items and buttons appear, which
 * switches are locked, and when a typed retention period is really saved.
 */
import { screen, waitFor, within } from '@testing-library/react'
import { expect, test } from 'vitest'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { json, serve } from '#client/core/testing/service.ts'
import { ConversationSettings } from './conversation-settings.tsx'

const preferences = {
  response_detail: 'balanced',
  streaming_enabled: true,
  auto_resume_runs: true,
  memory_enabled: true,
  confirm_business_actions: true,
  history_retention_days: 365,
}
/**
 * Places 0 to 2 are redacted, 3 is disabled and 4 to 9 are active, which the counts below build
 * on.
 */
const habits = Array.from({ length: 10 }, (_, place) => ({
  id: `h${place}`,
  habit_key: `业务${place}`,
  occurrence_count: 3,
  conflict_count: 0,
  lifecycle_state: place < 3 ? 'redacted' : place === 3 ? 'disabled' : 'active',
}))
const cases = Array.from({ length: 12 }, (_, place) => ({
  id: `c${place}`,
  summary: `案例${place}`,
  source_action: 'journal_posted',
  lifecycle_state: 'active',
}))
/**
 * The rates cover rounding, a missing value and zero: 0.666 must show as 67%, and `null` as text
 * instead of a number.
 */
const learning = {
  enabled: true,
  embedding_enabled: false,
  response_cache_enabled: false,
  can_manage: true,
  metrics: { acceptance_rate: 0.666, retrieval_coverage: null, stale_rate: 0 },
  habits,
  cases,
}

function open(more: object = {}, expiring = 0) {
  const sent: unknown[] = []
  serve({
    'GET /api/agent/preferences': () => json({ preferences }),
    'GET /api/agent/preferences/expiring-conversations': () => json({ count: expiring }),
    'PATCH /api/agent/preferences': ({ body }) => {
      // The answer merges the change into the fixture, not into earlier changes, so each PATCH
      // starts again from 365 days.
      sent.push(body)
      return json({ preferences: { ...preferences, ...(body as object) } })
    },
    'GET /api/workspace-learning': () => json({ ...learning, ...more }),
  })
  return { sent, ...openScreen(<ConversationSettings />, ['ai:view', 'ai:use']) }
}

test('shows eight at most of what was learnt, with what can be done about it', async () => {
  open()
  const list = within(await screen.findByRole('region', { name: '费用分类习惯' }))
  // Of 10 habits the 3 redacted ones are hidden, which leaves 7, below the limit of eight.
  expect(list.getAllByRole('listitem')).toHaveLength(7)
  // One fewer than the rows: the disabled habit can still be deleted but not disabled again.
  expect(list.getAllByRole('button', { name: '停用' })).toHaveLength(6)
  expect(list.getAllByRole('button', { name: '删除学习习惯内容' })).toHaveLength(7)
  expect(list.getByText('3 次一致确认 · 0 次冲突 · 已停用')).toBeTruthy()
  // All 12 cases are active, so here the limit itself cuts the list to 8.
  expect(within(screen.getByRole('region', { name: '已确认的业务案例' })).getAllByRole('listitem')).toHaveLength(8)
  expect(screen.getByText('67%')).toBeTruthy()
  expect(screen.getByText('暂无数据')).toBeTruthy()
})

test.each([
  ['a reader', { can_manage: false }, [true, true, true]],
  ['a manager while learning is off', { enabled: false }, [false, true, true]],
])('lets %s change only what counts', async (_, state, disabled) => {
  open(state)
  const names = ['允许工作区学习', '允许将脱敏学习摘要用于向量检索', '允许加密的短期 AI 回复缓存']
  await screen.findByRole('switch', { name: names[0] })
  expect(names.map((name) => screen.getByRole<HTMLButtonElement>('switch', { name }).disabled)).toEqual(disabled)
  // 14 is 6 active habits and 8 shown cases, so a manager can still disable items while learning
  // is off. The reader's row is told apart by having `can_manage` in its state.
  expect(screen.queryAllByRole('button', { name: '停用' })).toHaveLength('can_manage' in state ? 0 : 14)
})

test('keeps typed days to itself until they are meant, and asks before conversations go', async () => {
  const { sent, user } = open({}, 4)
  const field = await screen.findByLabelText<HTMLInputElement>('历史保留天数')
  const type = async (days: string) => {
    await user.clear(field)
    await user.type(field, days)
  }
  // 3 lies below the least allowed value of 30, so Enter must show the message and send nothing.
  await type('3')
  await user.keyboard('{Enter}')
  expect(await screen.findByText('请填写 30 至 3650 的整数')).toBeTruthy()
  await type('730')
  // Covers both the refused 3 and the 730 that has been typed but not yet confirmed.
  expect(sent).toEqual([])
  // Leaving the field saves it, just as Enter does. The stub would report 4 expiring conversations
  // here too, yet the longer period goes out without a question.
  await user.tab()
  await waitFor(() => expect(sent).toEqual([{ history_retention_days: 730 }]))
  await waitFor(() => expect(field.value).toBe('730'))
  await type('60')
  await user.keyboard('{Enter}')
  expect(await screen.findByText(/4 个会话已超过 60 天没有使用/)).toBeTruthy()
  // Still only the 730: the shorter period waits for the confirming button.
  expect(sent).toHaveLength(1)
  await user.click(screen.getByRole('button', { name: '保存并删除' }))
  await waitFor(() => expect(sent[1]).toEqual({ history_retention_days: 60 }))
})
