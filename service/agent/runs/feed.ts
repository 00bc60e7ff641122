import type { AgentStreamEvent } from '#domain/agent/conversations/stream.ts'
import type { RunRow } from '../conversations/conversations.ts'

type Hear = (frame: AgentStreamEvent) => void

interface Feed {
  frames: AgentStreamEvent[]
  listeners: Set<Hear>
}

/** What the runs of this process have said so far. Whoever comes later hears it from the beginning. */
const feeds = new Map<string, Feed>()

type Run = Pick<RunRow, 'workspaceId' | 'id'>

/** People choose the ids of their runs, so those of two companies may be the same. */
const keyOf = ({ workspaceId, id }: Run): string => `${workspaceId} ${id}`

const feedOf = (run: Run): Feed => {
  const feed = feeds.get(keyOf(run)) ?? { frames: [], listeners: new Set() }
  feeds.set(keyOf(run), feed)
  return feed
}

export function say(run: Run, frame: AgentStreamEvent): void {
  const { frames, listeners } = feedOf(run)
  frames.push(frame)
  for (const hear of listeners) hear(frame)
}

export const endFeed = (run: Run): void => void feeds.delete(keyOf(run))

/** The words of an answer, as far as it has come. */
export const saidSoFar = (run: Run): string =>
  (feeds.get(keyOf(run))?.frames ?? [])
    .map((frame) => ('type' in frame && frame.type === 'content' ? frame.content : ''))
    .join('')

/** Whether anybody in this process waits for the answer. */
export const isHeard = (run: Run): boolean => (feeds.get(keyOf(run))?.listeners.size ?? 0) > 0

export function listen(run: Run, hear: Hear): () => void {
  const { frames, listeners } = feedOf(run)
  for (const frame of frames) hear(frame)
  listeners.add(hear)
  return () => {
    listeners.delete(hear)
    if (listeners.size === 0 && frames.length === 0) feeds.delete(keyOf(run))
  }
}
