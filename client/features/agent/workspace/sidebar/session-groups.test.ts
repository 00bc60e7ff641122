/*
 * Checks how conversations are sorted into day windows and into pinned, folder and unfiled groups,
 * against a fixed clock so that the results do not depend on when the tests run.
 */
import { expect, it } from 'vitest'
import { normalizeAgentSession } from '#domain/agent/conversations/sessions.ts'
import { dayGroupOf, groupSessions, inDayGroups } from './session-groups.ts'

const now = Date.parse('2026-12-24T01:00:00Z')
const hoursAgo = (hours: number) => new Date(now - hours * 3_600_000).toISOString()
/**
 * Builds records through the domain's own normaliser, by default active one hour ago. An input it
 * rejects throws here, so a bad fixture is not mistaken for a grouping error.
 */
const session = (id: string, more: object = {}) => {
  const found = normalizeAgentSession({ id, lastActivityAt: hoursAgo(1), ...more }, new Date(now))
  if (!found) throw new Error('no session')
  return found
}
const ids = (sessions: readonly { id: string }[]) => sessions.map(({ id }) => id).join(' ')

// The rows sit at the window edges: 24 hours still counts as today, while 25, 49 and 169 hours
// each fall just past a limit. A time in the future is today, and an unreadable one is the oldest
// group.
it.each([
  [hoursAgo(-5), '今天'],
  [hoursAgo(24), '今天'],
  [hoursAgo(25), '昨天'],
  [hoursAgo(49), '最近 7 天'],
  [hoursAgo(169), '更早'],
  ['某天', '更早'],
])('of %s says %s', (time, group) => expect(dayGroupOf(time, now)).toBe(group))

it('shows every conversation once: above the folders, in its own, or with those that have none', () => {
  const groups = groupSessions(
    [
      session('pinned', { pinned: true, folderId: 'f' }),
      session('old', { folderId: 'f', lastActivityAt: hoursAgo(30) }),
      session('new', { folderId: 'f' }),
      session('stray', { folderId: 'gone' }),
      session('loose'),
    ],
    [{ id: 'f', name: '税务', sortOrder: 0 }],
  )
  // The pinned one names folder f yet is missing from it, and the one whose folder is not in the
  // list joins the unfiled. "old" stays before "new" because grouping keeps the input order.
  expect([ids(groups.pinned), ids(groups.inFolder('f')), ids(groups.unfiled)]).toEqual([
    'pinned',
    'old new',
    'stray loose',
  ])
  // Here the order turns round: the windows run from newest to oldest, whatever order the rows
  // came in.
  expect(inDayGroups(groups.inFolder('f'), now).map(({ title, rows }) => `${title} ${ids(rows)}`)).toEqual([
    '今天 new',
    '昨天 old',
  ])
})
