import { once } from 'node:events'
import { type MessagePort, Worker } from 'node:worker_threads'
import type { Whose } from './fair-turns.ts'
import { TookTooLong, twoLanes } from './lanes.ts'
import { refuse } from './refusal.ts'

const megabytes = 300
/** In milliseconds; the longest honest contract takes a second. */
const longestWork = 20_000
const longestIdle = 60_000
/** Beside those of one company there is always room for others. */
const inLane = twoLanes('texts', { atOnce: 3, perPerson: 1, perCompany: 2 })

// Run from its sources, the service needs a translator in each thread as well.
const code = process.env.IS_BUILT ? '../../.build/service/threads.js' : '../threads-from-sources.mjs'
/** They wait a while for more work. */
const idle = new Map<Worker, NodeJS.Timeout>()

function begin(): Worker {
  // It gets none of the service's secrets.
  const options = { env: {}, execArgv: [], resourceLimits: { maxOldGenerationSizeMb: megabytes } }
  const thread = new Worker(new URL(code, import.meta.url), options)
  thread.on('error', () => {})
  thread.on('exit', () => idle.delete(thread))
  return thread
}

function take(): Worker {
  const [waiting] = idle
  if (!waiting) return begin()
  const [thread, ending] = waiting
  clearTimeout(ending)
  idle.delete(thread)
  thread.ref()
  return thread
}

function release(thread: Worker): void {
  thread.unref()
  idle.set(thread, setTimeout(() => thread.terminate(), longestIdle).unref())
}

const tooMuch = () => refuse(422, 'TOO_MUCH_TEXT', '内容过长或过于复杂，无法处理，请拆分后重试')

type Answer = { answer: unknown } | { failure: string }

async function answerOf(name: string, input: unknown, limit: number, signal?: AbortSignal): Promise<unknown> {
  const thread = take()
  const late = AbortSignal.timeout(limit)
  thread.postMessage({ name, input })
  const heard = once(thread, 'message', { signal: signal ? AbortSignal.any([signal, late]) : late })
  const [told]: Answer[] = await heard.catch((error: NodeJS.ErrnoException) => {
    void thread.terminate()
    signal?.throwIfAborted()
    if (late.aborted) throw new TookTooLong()
    throw error.code === 'ERR_WORKER_OUT_OF_MEMORY' ? tooMuch() : error
  })
  release(thread)
  if (!told || 'failure' in told) throw new Error(told?.failure)
  return told.answer
}

const works = new Map<string, (input: never) => unknown>()

/**
 * Does work that looks at long texts of strangers, and at nothing else, in a thread with limits of time and memory. It
 * is named in a module that `service/threads.ts` loads, and that shouldn't need much itself.
 */
export function inOwnThread<Input, Output>(name: string, work: (input: Input) => Output) {
  works.set(name, work)
  return (input: Input, whose: Whose): Promise<Output> =>
    inLane(whose, longestWork, (limit) => answerOf(name, input, limit, whose.signal) as Promise<Output>).catch(
      (error: unknown) => {
        throw error instanceof TookTooLong ? tooMuch() : error
      },
    )
}

/** On the other side. */
export function answerAsked(port: MessagePort): void {
  port.on('message', ({ name, input }: { name: string; input: never }) => {
    try {
      const work = works.get(name)
      if (!work) throw new Error(`"service/threads.ts" loads no module that does "${name}"`)
      port.postMessage({ answer: work(input) } satisfies Answer)
    } catch (error) {
      port.postMessage({ failure: error instanceof Error ? (error.stack ?? error.message) : String(error) })
    }
  })
}
