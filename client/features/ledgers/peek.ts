import { useSearchParams } from 'react-router'
import { withParameters } from '#client/core/with-parameters.ts'

const kinds = ['entry', 'bank', 'ledger'] as const

/** What is opened over a page without leaving it: a voucher, a bank line or an account's ledger. */
export interface FinancePeek {
  kind: (typeof kinds)[number]
  id: string
}

export function readPeek(text: string | null): FinancePeek | null {
  const [, name, id] = /^([^:]+):([A-Za-z0-9_-]{1,64})$/.exec(text ?? '') ?? []
  const kind = kinds.find((kind) => kind === name)
  return kind && id ? { kind, id } : null
}

/** The page's address names it, so that it can be linked and Back closes it. */
export function useFinancePeek() {
  const [parameters, setParameters] = useSearchParams()
  const change = (value: string | null, replace: boolean) => setParameters(withParameters({ peek: value }), { replace })
  return {
    peek: readPeek(parameters.get('peek')),
    openPeek: ({ kind, id }: FinancePeek, { replace = false } = {}) => change(`${kind}:${id}`, replace),
    closePeek: () => change(null, true),
  }
}
