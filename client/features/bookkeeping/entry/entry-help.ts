import { useEffect, useState } from 'react'
import { forgetPrevious } from '#client/core/cache/client.ts'
import { useRead } from '#client/core/query/use-read.ts'
import { call } from '#client/core/request/call.ts'
import { type Account, journalEntriesApi, type TaxComplianceWarning } from '#domain/bookkeeping/api.ts'
import type { TypedLine } from '#domain/bookkeeping/vouchers.ts'
import { exchangeRatesApi } from '#domain/currency/api.ts'

/** The rates of one day; without a day, all of them. */
export function useExchangeRates(day?: string) {
  // Those of another day must not convert anything while the right ones load.
  const ways = { ...forgetPrevious, enabled: day !== '' }
  const list = useRead('exchange-rates', exchangeRatesApi.list, { query: { rate_date: day } }, ways)
  return { ...list, data: list.data?.rates }
}

const shortcuts = 5

/** The accounts that this company uses most, as far as its chart holds them. */
export function useCommonAccounts(chart: readonly Account[]): { accounts: Account[]; explanation: string } {
  const { data } = useRead('bookkeeping-defaults', journalEntriesApi.defaults)
  const found = (data?.accounts ?? []).flatMap(
    ({ accountCode }) => chart.find(({ code }) => code === accountCode) ?? [],
  )
  return { accounts: found.slice(0, shortcuts), explanation: data?.explanation ?? '' }
}

const nothing: TaxComplianceWarning[] = []
const typingPause = 500

/** Asks about what is being typed when the typing pauses; only the newest answer counts. */
export function useTaxWarnings(date: string, lines: readonly TypedLine[]): TaxComplianceWarning[] {
  const [warnings, setWarnings] = useState(nothing)
  const question = JSON.stringify({
    entry_date: date,
    lines: lines.map(({ account_id, debit_amount, credit_amount }) => ({
      account_id,
      debit_amount: debit_amount || 0,
      credit_amount: credit_amount || 0,
    })),
  })
  useEffect(() => {
    const body = JSON.parse(question)
    if (!body.entry_date) return setWarnings(nothing)
    const asking = new AbortController()
    const timer = setTimeout(() => {
      call(journalEntriesApi.checkTax, { body, signal: asking.signal })
        .then((answer) => setWarnings(answer.warnings))
        .catch((error: unknown) => {
          if (asking.signal.aborted) return
          setWarnings(nothing)
          console.warn('Tax compliance validation failed:', error)
        })
    }, typingPause)
    return () => {
      clearTimeout(timer)
      asking.abort()
    }
  }, [question])
  return warnings
}
