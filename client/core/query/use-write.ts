import { useId, useRef, useState } from 'react'
import type { Endpoint } from '#domain/endpoint.ts'
import { classifyError, isRefusal } from '#domain/failures.ts'
import { refresh } from '../cache/client.ts'
import { reportError, showSuccess } from '../errors/report.ts'
import { type CallAnswer, type CallInput, call } from '../request/call.ts'

type Words<Asked, Answer> = string | ((answer: Answer, asked: Asked) => string | undefined)

export interface Outcome<Asked, Answer> {
  /** The act as its user would name it, for the message when it fails: "保存汇率". */
  action: string
  /** What the user reads once it is done. */
  done?: Words<Asked, Answer>
  /** A second line below that. */
  more?: Words<Asked, Answer>
  /** What else follows from it, such as a change that the screen shows before it has read anew. */
  onDone?: (answer: Answer, asked: Asked) => void
  /** For failures with words of their own: answers whether it has told the user. */
  tellFailure?: (error: unknown, asked: Asked) => boolean
  /** The query families that hold what it has changed. */
  refreshes?: readonly string[]
  /** Which record it is about; without it the act belongs to the form at hand. */
  recordOf?: (asked: Asked) => string
  /** The record's next step will stand in the same place, so it stays busy until that is drawn and a double click over. */
  isStep?: boolean
  /** Whoever gets no answer is told that it may have been done. */
  isWrite?: boolean
}

export interface Then<Answer> {
  onSuccess?: (answer: Answer) => void
}
export type Given<Asked, More extends unknown[] = []> = object extends Asked
  ? [asked?: Asked, ...More]
  : [asked: Asked, ...More]

export interface Work<Asked, Answer> {
  /** Rejects when the act has failed, which the user has been told by then. */
  mutateAsync: (...given: Given<Asked>) => Promise<Answer>
  /** For buttons: `onSuccess` runs once, however often they were pressed. */
  mutate: (...given: Given<Asked, [then?: Then<Answer>]>) => void
  isPending: boolean
  /** Of this record alone; the others of a list can go on. */
  isPendingOn: (record: string) => boolean
}

/** Acts under way anywhere on the page. State would tell of them only a drawing later, and a double click is faster. */
const underWay = new Map<string, Promise<unknown>>()

const doubleClick = 500

const isSecondPress = () =>
  window.event instanceof MouseEvent && window.event.type === 'click' && window.event.detail > 1

/** Somebody else has changed or removed the record, or it was changed all the same and only the answer was lost. */
const isScreenOld = (error: unknown) => !isRefusal(error) || ['CONFLICT', 'NOT_FOUND'].includes(classifyError(error))

/**
 * Work as screens need it: a second press while it is under way does nothing, it tells of its end, good or bad, and has
 * read anew what it changed. Most of it is a single write: see `useWrite`.
 */
export function useWork<Asked, Answer>(
  work: (asked: Asked) => Promise<Answer>,
  {
    action,
    done,
    more,
    onDone,
    tellFailure,
    refreshes = [],
    recordOf,
    isStep,
    isWrite = false,
  }: Outcome<Asked, Answer>,
): Work<Asked, Answer> {
  const form = useId()
  const [pending, setPending] = useState<readonly string[]>([])
  const pressed = useRef<string>(undefined)

  async function perform(asked: Asked, readAnew: () => void): Promise<Answer> {
    try {
      const answer = await work(asked)
      onDone?.(answer, asked)
      readAnew()
      const [text, below] = [done, more].map((words) => (typeof words === 'function' ? words(answer, asked) : words))
      if (text) showSuccess(text, below)
      return answer
    } catch (error) {
      if (isScreenOld(error)) readAnew()
      if (!tellFailure?.(error, asked)) reportError(error, { action, isSent: isWrite && navigator.onLine })
      throw error
    }
  }

  function begin(asked: Asked): { promise: Promise<Answer>; isNew: boolean } {
    const record = recordOf?.(asked) ?? form
    const act = `${action} ${record}`
    const running = underWay.get(act)
    if (running) return { promise: running as Promise<Answer>, isNew: false }
    let reading: Promise<void> | undefined
    const work = perform(asked, () => {
      reading = refresh(refreshes)
    })
    const release = () => {
      underWay.delete(act)
      setPending((records) => records.filter((other) => other !== record))
    }
    const releaseLater = () => void Promise.resolve(reading).then(() => setTimeout(release, doubleClick))
    const promise = work.finally(isStep ? releaseLater : release)
    underWay.set(act, promise)
    setPending((records) => [...records, record])
    return { promise, isNew: true }
  }

  return {
    mutateAsync: (...[asked]) => begin(asked as Asked).promise,
    mutate: (...given) => {
      const [asked, then] = given as [Asked, Then<Answer>?]
      // A row that is done with may be gone by then, and the double click would go on to the one in its place.
      const record = recordOf?.(asked) ?? form
      if (record !== pressed.current && isSecondPress()) return
      pressed.current = record
      const { promise, isNew } = begin(asked)
      if (isNew) promise.then(then?.onSuccess, () => undefined)
    },
    isPending: pending.length > 0,
    isPendingOn: (record) => pending.includes(record),
  }
}

const recordIn = (input: object = {}): string | undefined => {
  const { params } = input as { params?: Record<string, string> }
  return params && Object.values(params).join('/')
}

export type Write<E extends Endpoint> = Work<CallInput<E>, CallAnswer<E>>

/**
 * A write that the service offers. The path says which record it is about. A form that is sent again after a lost
 * answer keeps its key until its content changes, so it counts once.
 */
export function useWrite<E extends Endpoint>(
  endpoint: E,
  { recordOf, ...outcome }: Outcome<CallInput<E>, CallAnswer<E>>,
): Write<E> {
  const form = useId()
  /** What each record was last sent, and under which key, until it is answered. */
  const sent = useRef(new Map<string, { content: string; key: string }>())
  const recordFor = (input: CallInput<E>) => recordOf?.(input) ?? recordIn(input) ?? form

  function withKey(input: CallInput<E>): CallInput<E> {
    const { params, body } = input as { params?: unknown; body?: unknown }
    if (endpoint.method !== 'POST' || body === undefined || body instanceof FormData) return input
    const headers = new Headers(input.headers)
    // A form that outlives its page brings its own.
    if (headers.has('idempotency-key')) return input
    const content = JSON.stringify([params, body])
    const last = sent.current.get(recordFor(input))
    const key = last?.content === content ? last.key : crypto.randomUUID()
    sent.current.set(recordFor(input), { content, key })
    headers.set('idempotency-key', key)
    return { ...input, headers }
  }

  async function write(input = {} as CallInput<E>): Promise<CallAnswer<E>> {
    const answer = await call(endpoint, ...([withKey(input)] as Given<CallInput<E>>))
    sent.current.delete(recordFor(input))
    return answer
  }

  return useWork(write, { ...outcome, recordOf: recordFor, isWrite: endpoint.method !== 'GET' })
}
