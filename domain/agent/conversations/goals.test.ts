/*
 * Checks how a goal's use is written, when a goal goes on by itself, and that the prompt sent for
 * it can be read back. The cases start from one shared goal or idle state and override just the
 * fields they are about.
 */
import { expect, it } from 'vitest'
import { buildGoalContinuationPrompt, decideGoalContinuation, inOwnWords, objectiveIn } from './goal-continuation.ts'
import { type ChatGoal, formatGoalUsage } from './goals.ts'

const goal: ChatGoal = {
  goalId: 'g',
  objective: '完成对账\n再报税',
  status: 'active',
  tokenBudget: null,
  tokensUsed: 0,
  remainingTokens: null,
  timeUsedSeconds: 0,
  timesContinued: 0,
}

// With a budget the use is told in tokens, without one in time. Seconds are floored and negative
// ones count as zero.
it.each([
  [{ tokenBudget: 20_000, tokensUsed: 1500 }, '1.5K / 20.0K'],
  [{ tokenBudget: 2_000_000, tokensUsed: 999 }, '999 / 2.0M'],
  [{ timeUsedSeconds: -5 }, '0s'],
  [{ timeUsedSeconds: 59.9 }, '59s'],
  [{ timeUsedSeconds: 60 }, '1m'],
  [{ timeUsedSeconds: 3600 }, '1h'],
  [{ timeUsedSeconds: 3660 }, '1h 1m'],
  [{ timeUsedSeconds: 90_000 }, '1d 1h 0m'],
])('tells of %o as %s', (used, text) => expect(formatGoalUsage({ ...goal, ...used })).toBe(text))

/**
 * Two continuations are one below the limit, so this state as it stands answers `ok`.
 */
const idle = {
  goal,
  isStreaming: false,
  isLoading: false,
  hasPendingActionPlan: false,
  lastRunFailed: false,
  consecutiveContinuations: 2,
}

// Rows that break two conditions at once fix the order of the tests: the goal itself first, then
// busy, then a failed run, then the count.
it.each([
  ['ok', {}],
  ['no-goal', { goal: null, isLoading: true }],
  ['not-active', { goal: { ...goal, status: 'blocked' }, isLoading: true }],
  ['busy', { isStreaming: true, lastRunFailed: true }],
  ['busy', { isLoading: true }],
  ['busy', { hasPendingActionPlan: true }],
  ['terminal-run', { lastRunFailed: true, consecutiveContinuations: 3 }],
  ['exhausted', { consecutiveContinuations: 3 }],
] as const)('answers %s to %o', (reason, now) =>
  expect(decideGoalContinuation({ ...idle, ...now })).toEqual({ shouldContinue: reason === 'ok', reason }),
)

it('asks in words from which the goal can be read again', () => {
  // Blank lines part the blocks, so the objective used here must hold none, or the indices below
  // would shift.
  const blocks = buildGoalContinuationPrompt(goal).split('\n\n')
  expect(blocks[0]).toBe('继续推进当前会话的长期目标。')
  expect(blocks[2]).toBe('<objective>\n完成对账\n再报税\n</objective>')
  expect(blocks[3]).toBe('预算：\nToken budget: none (unbounded)')
  // The heading and five rules make six pieces.
  expect(blocks[4]?.split('\n- ')).toHaveLength(6)
  // The remainder is still null here, and is written as 0 once there is a budget.
  const counted = buildGoalContinuationPrompt({ ...goal, tokenBudget: 500, tokensUsed: 120 })
  expect(counted).toContain('预算：\nTokens used: 120\nToken budget: 500\nTokens remaining: 0\n\n')
  expect(objectiveIn(counted)).toBe(goal.objective)
  expect(inOwnWords('余额？')).toBe('余额？')
  // A torn one is found out at once, however long.
  expect(objectiveIn(counted.replace('</objective>', ' '.repeat(20_000)))).toBeUndefined()
})
