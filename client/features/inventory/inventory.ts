import { useMutation, useQuery, useQueryClient } from '@tanstack/react-query'
import { useRef, useState } from 'react'
import { invalidateBooks } from '#client/core/books.ts'
import { isOutOfReach } from '#client/core/offline/send.ts'
import { type CallInput, call } from '#client/core/request/call.ts'
import { useWorkspaceId } from '#client/core/workspace/workspace-provider.tsx'
import { failureFrom } from '#domain/failures.ts'
import { inventory } from '#domain/inventory/api.ts'

/** Figures of a moment: none is kept to be shown later, and none is asked for twice. */
const live = { staleTime: 0, gcTime: 0, retry: false, refetchOnMount: 'always' } as const

export function useInventoryOverview() {
  const workspaceId = useWorkspaceId()
  return useQuery({
    queryKey: ['inventory-overview', workspaceId],
    queryFn: ({ signal }) => call(inventory.overview, { signal, retry: false }),
    enabled: workspaceId !== '',
    ...live,
  })
}

export function useOutboundOrders() {
  const workspaceId = useWorkspaceId()
  return useQuery({
    queryKey: ['inventory-orders', workspaceId],
    queryFn: ({ signal }) => call(inventory.orders, { signal, retry: false }),
    select: (answer) => ('orders' in answer ? answer.orders : []),
    enabled: workspaceId !== '',
    ...live,
  })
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
  /** Undefined when it failed. */
  const send = async <Answer>(work: (key: string) => Promise<Answer>): Promise<Answer | undefined> => {
    setFailure(null)
    try {
      const answer = await work(keys.keyOf(subject))
      keys.noteAnswer(subject)
      return answer
    } catch (error) {
      const failed = failureOf(error, texts)
      keys.noteAnswer(subject, failed)
      setFailure(failed)
      return undefined
    }
  }
  return { failure, setFailure, send }
}

const settlingTime = 2000

/** Reads the stock anew afterwards, and what the books got along with a shipment. */
function useStockWrite<Asked, Answer>(work: (asked: Asked) => Promise<Answer>) {
  const client = useQueryClient()
  return useMutation({
    mutationFn: work,
    onSuccess: () => {
      void client.invalidateQueries({ queryKey: ['inventory-orders'] })
      void invalidateBooks()
      // The system behind needs a moment until its sums are right.
      setTimeout(() => void client.invalidateQueries({ queryKey: ['inventory-overview'] }), settlingTime)
    },
    // The dialog tells what went wrong.
    onError: () => undefined,
  })
}

type BodyOf<Endpoint extends typeof inventory.receive | typeof inventory.ship> = NonNullable<
  CallInput<Endpoint>['body']
>

export const useReceive = () =>
  useStockWrite((body: BodyOf<typeof inventory.receive>) => call(inventory.receive, { body, retry: false }))

export const useShip = () =>
  useStockWrite((body: BodyOf<typeof inventory.ship>) => call(inventory.ship, { body, retry: false }))
