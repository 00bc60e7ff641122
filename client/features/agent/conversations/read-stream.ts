/*
 * Reads a server-sent event response and hands its JSON frames to a callback in order. Bytes are
 * decoded, split at blank lines and parsed by `frameIn`. Silence and the caller's signal both
 * cancel the reader, and the loop then turns that into the matching error.
 */
import type { AgentStreamEvent } from '#domain/agent/conversations/stream.ts'

export const streamTimedOut = 'Agent stream timed out'

interface Reading {
  /** The longest time without any bytes. */
  timeoutMs?: number
  signal?: AbortSignal
}

/** Hands over each frame of a streamed answer as it arrives, until the answer is done or breaks off. */
export async function readAgentStream(
  response: Response,
  handle: (frame: AgentStreamEvent) => void,
  { timeoutMs = 180_000, signal }: Reading = {},
): Promise<void> {
  const isStream = response.headers.get('content-type')?.includes('text/event-stream')
  if (!response.ok || !isStream || !response.body) throw new Error('Agent stream request failed')
  const reader = response.body.getReader()
  const decoder = new TextDecoder()
  let rest = ''
  let silence: Error | undefined
  const giveUp = () => void reader.cancel().catch(() => {})
  const goOnUnlessStopped = () => {
    if (signal?.aborted) throw new DOMException('The operation was aborted', 'AbortError')
  }
  signal?.addEventListener('abort', giveUp)
  try {
    for (;;) {
      goOnUnlessStopped()
      // Set anew for every read, so it limits the silence between pieces and not the length of the
      // whole answer.
      const timer = setTimeout(() => {
        silence = new Error(streamTimedOut)
        giveUp()
      }, timeoutMs)
      const { done, value } = await reader.read().finally(() => clearTimeout(timer))
      // Cancelling makes a waiting read resolve as done. Without these two checks before `done`, a
      // timeout or an abort would pass for a normal end.
      if (silence) throw silence
      goOnUnlessStopped()
      if (done) return
      const frames = (rest + decoder.decode(value, { stream: true })).split('\n\n')
      // The last piece may be half a frame and waits for more bytes: `data: 1\n\nda` yields one
      // frame and keeps `da`.
      rest = frames.pop() ?? ''
      for (const text of frames) {
        const frame = frameIn(text)
        if (frame) handle(frame)
        if (frame && 'type' in frame && frame.type === 'done') return
      }
    }
  } finally {
    signal?.removeEventListener('abort', giveUp)
    giveUp()
  }
}

function frameIn(text: string): AgentStreamEvent | undefined {
  const lines = text.split('\n').filter((line) => line.startsWith('data:'))
  const payload = lines.map((line) => line.slice('data:'.length).trim()).join('\n')
  // Frames without data, such as comment lines sent to keep the connection alive, give undefined
  // and are skipped.
  return payload ? (JSON.parse(payload) as AgentStreamEvent) : undefined
}
