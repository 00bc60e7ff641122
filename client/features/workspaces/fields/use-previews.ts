/*
 * Fetches previews while somebody types: a location from a credit code, a bank from an account
 * number. Each public hook debounces its input, decides whether there is enough to ask about and
 * hands usePreview a question, or null. usePreview keeps answer and status, and aborts the running
 * request when the question changes or the component unmounts.
 */
import { useEffect, useState } from 'react'
import { call } from '#client/core/request/call.ts'
import { useDebouncedValue } from '#client/ui/use-debounced-value.ts'
import { type BankCardPreview, type LocationPreview, previewsApi } from '#domain/workspaces/api.ts'

export type PreviewStatus = 'idle' | 'loading' | 'error'

export interface Preview<Answer> {
  preview: Answer | null
  status: PreviewStatus
}

/** Asks whenever the question changes and forgets every answer but the last. A null question asks nothing. */
function usePreview<Answer>(question: string | null, ask: (signal: AbortSignal) => Promise<Answer>): Preview<Answer> {
  const [state, setState] = useState<Preview<Answer>>({ preview: null, status: 'idle' })
  // biome-ignore lint/correctness/useExhaustiveDependencies: the question says all that the answer depends on
  useEffect(() => {
    // Clears the old answer too; the previous effect's cleanup has already aborted its request.
    if (question === null) return setState({ preview: null, status: 'idle' })
    const controller = new AbortController()
    const { signal } = controller
    // The previous answer stays up while the next one loads, so the preview doesn't blink.
    setState(({ preview }) => ({ preview, status: 'loading' }))
    // A request may still settle after its abort; the check on signal keeps it from overwriting
    // newer state.
    ask(signal).then(
      (preview) => signal.aborted || setState({ preview, status: 'idle' }),
      () => signal.aborted || setState({ preview: null, status: 'error' }),
    )
    return () => controller.abort()
  }, [question])
  return state
}

interface LocationQuestion {
  unifiedSocialCreditCode: string | null | undefined
  registeredAddress: string | null | undefined
  jurisdiction?: string | null | undefined
  enabled?: boolean
  debounceMs?: number
}

/** What a credit code that is being typed says about the company's place. */
export function useLocationPreview({
  unifiedSocialCreditCode,
  registeredAddress,
  jurisdiction = 'CN',
  enabled = true,
  debounceMs = 350,
}: LocationQuestion): Preview<LocationPreview> {
  const code = useDebouncedValue((unifiedSocialCreditCode ?? '').trim().toUpperCase(), debounceMs)
  const address = useDebouncedValue((registeredAddress ?? '').trim(), debounceMs)
  // With 17 characters the question is null and the preview empties.
  const isAsked = enabled && (jurisdiction ?? 'CN') === 'CN' && code.length === 18
  const body = { unified_social_credit_code: code, registered_address: address || null, jurisdiction: 'CN' }
  // The address belongs to the question, so a changed address asks again under the same code.
  return usePreview(isAsked ? `${code} ${address}` : null, (signal) => call(previewsApi.location, { body, signal }))
}

const fewestDigits = 6
const countDigits = (text: string): number => text.replace(/\D/g, '').length

/** Which bank issued the number that is being typed. */
export function useBankCardPreview(bankAccount: string | null | undefined, enabled = true): Preview<BankCardPreview> {
  const typed = bankAccount ?? ''
  const account = useDebouncedValue(typed, 400)
  const isAsked = enabled && countDigits(account) >= fewestDigits
  const { preview, status } = usePreview(isAsked ? account : null, (signal) =>
    call(previewsApi.bankCard, { body: { bank_account: account }, signal }),
  )
  // Checks what is typed, not the debounced account: cutting the number to five digits hides the
  // preview at once, before the 400 ms are over.
  return { preview: enabled && countDigits(typed) >= fewestDigits ? preview : null, status }
}
