import type { AgentStreamEvent } from '#domain/agent/conversations/stream.ts'

type Hear = (frame: AgentStreamEvent) => void

interface Feed {
  frames: AgentStreamEvent[]
  listeners: Set<Hear>
}

/** What the runs of this process have said so far. Whoever comes later hears it from the beginning. */
const feeds = new Map<string, Feed>()

const feedOf = (runId: string): Feed => {
  const feed = feeds.get(runId) ?? { frames: [], listeners: new Set() }
  feeds.set(runId, feed)
  return feed
}

export function say(runId: string, frame: AgentStreamEvent): void {
  const { frames, listeners } = feedOf(runId)
  frames.push(frame)
  for (const hear of listeners) hear(frame)
}

export const endFeed = (runId: string): void => void feeds.delete(runId)

/** The words of an answer, as far as it has come. */
export const saidSoFar = (runId: string): string =>
  (feeds.get(runId)?.frames ?? [])
    .map((frame) => ('type' in frame && frame.type === 'content' ? frame.content : ''))
    .join('')

/** Whether anybody in this process waits for the answer. */
export const isHeard = (runId: string): boolean => (feeds.get(runId)?.listeners.size ?? 0) > 0

export function listen(runId: string, hear: Hear): () => void {
  const { frames, listeners } = feedOf(runId)
  for (const frame of frames) hear(frame)
  listeners.add(hear)
  return () => {
    listeners.delete(hear)
    if (listeners.size === 0 && frames.length === 0) feeds.delete(runId)
  }
}
