/*
 * Holds the pure sorting and naming rules for the conversation list. Sessions are first split into
 * pinned, per folder and unfiled, and the rows of one such group can then be cut into day windows.
 * Nothing here reads the clock or changes its input; the caller passes the current time.
 */
import type { AgentSession } from '#domain/agent/conversations/records.ts'
import type { AgentSessionFolder } from '#domain/agent/conversations/sessions.ts'

/**
 * Uses || so that an empty name falls through to the next choice, as a missing one does.
 */
export const nameOf = ({ customName, sessionName }: AgentSession): string => customName || sessionName || '新对话'

export const SessionSourceLabels = { cloud: '云端', local: '本地', external: '外部' } as const
export const AgentJurisdictionLabels = { CN: '中国大陆', HK: '香港', MO: '澳门', US: '美国' } as const

const day = 86_400_000

/** Windows that roll with the clock, as in "24 hours ago". */
export function dayGroupOf(lastActivityAt: string, now: number): (typeof dayGroups)[number] {
  // A future time gives a negative age and so counts as today. An unreadable time gives NaN, which
  // fails each comparison and ends in the last group. 30 hours is 108,000,000 ms: over one day,
  // within two, so yesterday.
  const age = now - Date.parse(lastActivityAt)
  if (age <= day) return '今天'
  if (age <= 2 * day) return '昨天'
  return age <= 7 * day ? '最近 7 天' : '更早'
}

/**
 * The order here is the order on screen, and the type of dayGroupOf's result is taken from it.
 */
const dayGroups = ['今天', '昨天', '最近 7 天', '更早'] as const

/**
 * Each session matches exactly one title, so none is lost or doubled. Rows keep their incoming
 * order, and windows without rows are dropped.
 */
export const inDayGroups = (sessions: readonly AgentSession[], now: number) =>
  dayGroups
    .map((title) => ({ title, rows: sessions.filter((session) => dayGroupOf(session.lastActivityAt, now) === title) }))
    .filter(({ rows }) => rows.length > 0)

/** Pinned ones stand above all folders; one whose folder nobody knows is with those that have none. */
export function groupSessions(sessions: readonly AgentSession[], folders: readonly AgentSessionFolder[]) {
  const known = new Set(folders.map(({ id }) => id))
  // Folders and unfiled both draw from this, so a pinned conversation does not show up a second
  // time below.
  const loose = sessions.filter(({ pinned }) => !pinned)
  return {
    pinned: sessions.filter(({ pinned }) => pinned),
    // Filters anew on every call and gives an empty array for a folder without rows.
    inFolder: (id: string) => loose.filter(({ folderId }) => folderId === id),
    unfiled: loose.filter(({ folderId }) => !folderId || !known.has(folderId)),
  }
}
