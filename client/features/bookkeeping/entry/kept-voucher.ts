import { useEffect, useEffectEvent, useRef } from 'react'
import { useKeptDraft } from '#client/shell/use-kept-draft.ts'
import { toast } from '#client/ui/toaster.tsx'
import { failureFrom } from '#domain/failures.ts'
import { recordOf } from '#domain/records.ts'
import { entryFromKept, type ManualEntry } from './manual-entry.ts'

const textOf = (value: unknown): string => (typeof value === 'string' ? value : '')

function readKept(content: unknown) {
  const { entry: kept, invoiceId, number } = recordOf(content)
  const entry = entryFromKept(kept)
  return entry && { entry, invoiceId: textOf(invoiceId), number: textOf(number) }
}

/** The voucher that somebody was typing when its page ended; each bank line has its own. */
export function useKeptVoucher(bankTransactionId: string | null) {
  const address = '/journal-entries/new'
  const kept = useKeptDraft({
    address: bankTransactionId ? `${address}?bank_transaction_id=${bankTransactionId}` : address,
    read: readKept,
  })
  // By the time that a lost answer is asked for again, the next voucher has another number.
  const sentNumber = useRef(kept.found?.number ?? '')
  return {
    ...kept,
    keep: (entry: ManualEntry, invoiceId: string) => kept.keep({ entry, invoiceId, number: sentNumber.current }),
    numberToSend(next: string | undefined): string | undefined {
      sentNumber.current ||= next ?? ''
      return sentNumber.current || undefined
    },
    /** To be called when the voucher wasn't saved. */
    settle(error: unknown) {
      const { status, code } = failureFrom(error)
      if (status !== undefined) sentNumber.current = ''
      if (code !== 'IDEMPOTENCY_KEY_REUSED') return
      kept.renewKey()
      toast('上次提交的凭证已经保存', {
        variant: 'warning',
        description: '请先在凭证管理中核对。如果这是另一张凭证，请再次保存。',
      })
    },
  }
}

/** Keeps every change as it is made. */
export function useKeeping(
  { keep, key }: ReturnType<typeof useKeptVoucher>,
  entry: ManualEntry,
  invoiceId: string | null,
) {
  const write = useEffectEvent(() => invoiceId !== null && keep(entry, invoiceId))
  // biome-ignore lint/correctness/useExhaustiveDependencies: each of them is part of the draft
  useEffect(() => void write(), [entry, invoiceId, key])
}
