import { useRef, useState } from 'react'
import { bookFamilies } from '#client/core/books.ts'
import { refresh } from '#client/core/cache/client.ts'
import { isOutOfReach } from '#client/core/offline/send.ts'
import { useRead } from '#client/core/query/use-read.ts'
import { type CallInput, call } from '#client/core/request/call.ts'
import { failureFrom } from '#domain/failures.ts'
import { inventoryApi } from '#domain/inventory/api.ts'

/** Figures of a moment: none is kept to be shown later, and none is asked for twice. */
const live = { staleTime: 0, gcTime: 0, retry: false, refetchOnMount: 'always' } as const

const once = { retry: false }

export const useInventoryOverview = () => useRead('inventory-overview', inventoryApi.overview, once, live)

export function useOutboundOrders() {
  const list = useRead('inventory-orders', inventoryApi.orders, once, live)
  return { ...list, data: list.data && ('orders' in list.data ? list.data.orders : []) }
}

export interface WriteFailure {
  code?: string
  message: string
}

interface FailureTexts {
  wakingUp: string
  other: string
}

const UNCONFIRMED = 'INVENTORY_WRITE_UNCONFIRMED'

/** Without an answer nobody knows whether the goods were booked, and the screen must not say that they weren't. */
function failureOf(error: unknown, texts: FailureTexts): WriteFailure {
  const { code, message } = failureFrom(error)
  if (code === 'INVENTORY_WAKING_UP') return { code, message: texts.wakingUp }
  if (isOutOfReach(error)) return { code: UNCONFIRMED, message: '没有收到答复，这一笔可能已经记入。' }
  return { code, message: message || texts.other }
}

/**
 * The key under which a write is sent, one per item or order line. A write without an answer keeps its key, also when
 * its dialog is closed and opened again: the service then tells whether it has booked it.
 */
export function useWriteKeys() {
  const keys = useRef(new Map<string, { key: string; isAnswered: boolean }>())
  return {
    open: (subject: string) => {
      const known = keys.current.get(subject)
      if (!known || known.isAnswered) keys.current.set(subject, { key: newKey(), isAnswered: false })
    },
    keyOf: (subject: string): string => keys.current.get(subject)?.key ?? newKey(),
    noteAnswer: (subject: string, { code }: { code?: string } = {}) => {
      const known = keys.current.get(subject)
      if (known) known.isAnswered = code !== UNCONFIRMED
    },
  }
}
export type WriteKeys = ReturnType<typeof useWriteKeys>

const newKey = (): string =>
  Array.from(crypto.getRandomValues(new Uint8Array(16)), (byte) => byte.toString(16).padStart(2, '0')).join('')

/** Sends a write under the key of its subject, and keeps what went wrong for the form to show. */
export function useKeyedWrite(keys: WriteKeys, subject: string, texts: FailureTexts) {
  const [failure, setFailure] = useState<WriteFailure | null>(null)
  const send = async <Answer>(work: (key: string) => Promise<Answer>): Promise<Answer> => {
    setFailure(null)
    try {
      const answer = await work(keys.keyOf(subject))
      keys.noteAnswer(subject)
      return answer
    } catch (error) {
      const failed = failureOf(error, texts)
      keys.noteAnswer(subject, failed)
      setFailure(failed)
      throw error
    }
  }
  return { failure, send }
}

const settlingTime = 2000

/** Reads the stock anew, and what the books got along with a shipment. */
function refreshStock(): void {
  void refresh(['inventory-orders', ...bookFamilies])
  // The system behind needs a moment until its sums are right.
  setTimeout(() => void refresh(['inventory-overview']), settlingTime)
}

type BodyOf<E extends typeof inventoryApi.receive | typeof inventoryApi.ship> = NonNullable<CallInput<E>['body']>

/* A colleague was faster, or only the answer was lost: after a failure too the screen shows what is there now. */

export const receive = (body: BodyOf<typeof inventoryApi.receive>) =>
  call(inventoryApi.receive, { body, retry: false }).finally(refreshStock)

export const ship = (body: BodyOf<typeof inventoryApi.ship>) =>
  call(inventoryApi.ship, { body, retry: false }).finally(refreshStock)
