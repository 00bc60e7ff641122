import { useId, useRef, useState } from 'react'
import type { Endpoint } from '#domain/contract.ts'
import { reportError, showSuccess } from '../errors/report.ts'
import { type CallAnswer, type CallInput, call } from '../request/call.ts'
import { refresh } from './client.ts'

interface Outcome<E extends Endpoint> {
  /** The act as its user would name it, for the message when it fails: "保存汇率". */
  action: string
  /** What the user reads once it is done. */
  done?: string | ((answer: CallAnswer<E>, input: CallInput<E>) => string)
  /** The query families that hold what it has changed. */
  refreshes?: readonly string[]
  /** Which record it is about, where the path doesn't say. */
  recordOf?: (input: CallInput<E>) => string
}

interface Then<E extends Endpoint> {
  onSuccess?: (answer: CallAnswer<E>) => void
}
type Input<E extends Endpoint, More extends unknown[] = []> =
  object extends CallInput<E> ? [input?: CallInput<E>, ...More] : [input: CallInput<E>, ...More]

export interface Write<E extends Endpoint> {
  /** Rejects when the act has failed, which the user has been told by then. */
  mutateAsync: (...input: Input<E>) => Promise<CallAnswer<E>>
  /** For buttons: `onSuccess` runs once, however often they were pressed. */
  mutate: (...input: Input<E, [then?: Then<E>]>) => void
  isPending: boolean
  /** Of this record alone; the others of a list can go on. */
  isPendingOn: (record: string) => boolean
}

/** Acts under way anywhere on the page. State would tell of them only a drawing later, and a double click is faster. */
const underWay = new Map<string, Promise<unknown>>()

/**
 * A write as screens need it: a second press while it is under way does nothing, it tells of its end, good or bad, and
 * has read anew what it changed. A form that is sent again after a lost answer keeps its key, so it counts once.
 */
export function useWrite<E extends Endpoint>(endpoint: E, outcome: Outcome<E>): Write<E> {
  const form = useId()
  const sent = useRef({ content: '', key: '' })
  const [pending, setPending] = useState<readonly string[]>([])

  const recordOf = (input: CallInput<E>): string => {
    const { params } = input as { params?: Record<string, string> }
    return outcome.recordOf?.(input) ?? (params ? Object.values(params).join('/') : form)
  }

  function withKey(input: CallInput<E>): CallInput<E> {
    const { body } = input as { body?: unknown }
    if (endpoint.method !== 'POST' || body === undefined || body instanceof FormData) return input
    const content = JSON.stringify(body)
    if (sent.current.content !== content) sent.current = { content, key: crypto.randomUUID() }
    const headers = new Headers(input.headers)
    headers.set('idempotency-key', sent.current.key)
    return { ...input, headers }
  }

  async function perform(input: CallInput<E>): Promise<CallAnswer<E>> {
    const { action, done, refreshes = [] } = outcome
    try {
      const answer = await call(endpoint, ...([withKey(input)] as Input<E>))
      sent.current = { content: '', key: '' }
      void refresh(refreshes)
      if (done) showSuccess(typeof done === 'string' ? done : done(answer, input))
      return answer
    } catch (error) {
      reportError(error, { action })
      throw error
    }
  }

  function begin(input: CallInput<E>): { promise: Promise<CallAnswer<E>>; isNew: boolean } {
    const record = recordOf(input)
    const act = `${endpoint.route} ${record}`
    const running = underWay.get(act)
    if (running) return { promise: running as Promise<CallAnswer<E>>, isNew: false }
    const promise = perform(input).finally(() => {
      underWay.delete(act)
      setPending((records) => records.filter((other) => other !== record))
    })
    underWay.set(act, promise)
    setPending((records) => [...records, record])
    return { promise, isNew: true }
  }

  return {
    mutateAsync: (...[input]) => begin(input ?? ({} as CallInput<E>)).promise,
    mutate: (...given) => {
      const [input, then] = given as [CallInput<E>?, Then<E>?]
      const { promise, isNew } = begin((input ?? {}) as CallInput<E>)
      if (isNew) promise.then(then?.onSuccess, () => undefined)
    },
    isPending: pending.length > 0,
    isPendingOn: (record) => pending.includes(record),
  }
}
