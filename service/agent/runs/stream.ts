/*
 * Turns one run into a stream of server-sent events. Frames from `listen` go out as they come, and
 * their text gathers in `heard`. A notice on the run's topic, and once the start itself, makes
 * `finish` read the stored run; when that is no longer live, `closing` works out what the listener
 * still lacks. Closing and cancelling both go through `leave`, which ends the subscriptions and
 * the timer.
 */
import { isLiveRun } from '#domain/agent/conversations/records.ts'
import { type AgentStreamEvent, runCancelled } from '#domain/agent/conversations/stream.ts'
import { storable } from '#domain/text.ts'
import type { Transact } from '../../core/http/serve.ts'
import { Refusal } from '../../core/refusal.ts'
import type { Service } from '../../core/service.ts'
import { type RunRow, runOf, topicOf } from '../conversations/conversations.ts'
import { leavingOf } from './engine.ts'
import { listen } from './feed.ts'

const encoder = new TextEncoder()
const stillHere = 15_000

interface Listener {
  service: Service
  run: RunRow
  transact: Transact
}

/**
 * Tells an answer as it arises. Its end doesn't end the run, and it says that it is done only once the answer is stored;
 * when another process works on the run, the answer comes whole.
 */
export function streamRun({ service, run, transact }: Listener): Response {
  const person = { workspaceId: run.workspaceId, userId: run.userId }
  // Does nothing only until `start`, which the constructor of the stream calls at once, puts the
  // real one in its place.
  let leave = () => {}
  const body = new ReadableStream<Uint8Array>({
    start(stream) {
      let heard = ''
      let isOver = false
      // Once the stream is closed or cancelled, `enqueue` would throw, so late frames are dropped
      // here.
      const write = (text: string) => isOver || stream.enqueue(encoder.encode(text))
      const send = (frame: AgentStreamEvent) => write(`data: ${JSON.stringify(frame)}\n\n`)
      const finish = async () => {
        // A database may be away for a moment; a conversation that was deleted doesn't come back.
        const now = await transact((db) => runOf(db, person, run.id)).catch((error: unknown) =>
          error instanceof Refusal ? undefined : run,
        )
        // `isOver` is asked after the wait, since another notice or the shutdown may have closed
        // the stream meanwhile. While the run is live, the next notice tries again.
        if (isOver || (now && isLiveRun(now))) return
        for (const frame of closing(now, heard)) send(frame)
        close()
      }
      const close = () => {
        if (isOver) return
        leave()
        stream.close()
      }
      const leaving = leavingOf(service)
      leaving.addEventListener('abort', close)
      // A line that begins with a colon is a comment in this format: clients skip it, but the
      // connection doesn't fall idle.
      const beat = setInterval(() => write(': \n\n'), stillHere)
      // These subscriptions stand before `finish` first reads the run, so an end that falls in
      // between still arrives as a notice.
      const ends = [
        () => leaving.removeEventListener('abort', close),
        () => clearInterval(beat),
        listen(run, (frame) => {
          if ('type' in frame && frame.type === 'content') heard += frame.content
          send(frame)
        }),
        service.database.subscribe(topicOf(run.id), () => void finish()),
      ]
      leave = () => {
        isOver = true
        for (const end of ends) end()
      }
      const { sessionId: session_id, chatId: chat_id, id: run_id, module } = run
      send({ type: 'metadata', session_id, chat_id, run_id, module })
      // A signal that has fired already sends no further event, so it is asked directly.
      if (leaving.aborted) close()
      else void finish()
    },
    cancel: () => leave(),
  })
  return new Response(body, {
    headers: { 'content-type': 'text/event-stream; charset=utf-8', 'x-accel-buffering': 'no' },
  })
}

function closing(run: RunRow | undefined, heard: string): AgentStreamEvent[] {
  if (!run) return [{ type: 'error', error: '会话已被删除' }]
  const { answer, errorMessage, status } = run
  if (status !== 'completed' || !answer) {
    return [{ type: 'error', error: errorMessage ?? '已取消', ...(status === 'cancelled' && { code: runCancelled }) }]
  }
  const { answer: text, ...fields } = answer
  // Having heard "ab" of a stored "abcd", the listener gets "cd". Having heard "ax", they get no
  // more content, but the whole text as `answer` in the metadata.
  const known = storable(heard)
  const isOther = !text.startsWith(known)
  const rest = isOther ? '' : text.slice(known.length)
  return [
    ...(rest ? [{ type: 'content' as const, content: rest }] : []),
    { type: 'metadata', ...fields, ...(isOther && { answer: text }) },
    { type: 'done' },
  ]
}
