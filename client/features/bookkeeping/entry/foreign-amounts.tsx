import { queryClient } from '#client/core/cache/client.ts'
import { AmountInput } from '#client/ui/amount-input.tsx'
import { NativeSelect } from '#client/ui/native-select.tsx'
import type { ExchangeRate } from '#domain/currency/api.ts'
import { otherWayRound } from '#domain/currency/quotes.ts'
import { exchangeRateSourceLabel } from '#domain/currency/sources.ts'
import { parseAmount } from '#domain/money.ts'
import type { LineChange, ManualEntryLine } from './manual-entry.ts'

const isPositive = (text: string): boolean => (parseAmount(text) ?? 0n) > 0n

interface ForeignAmountsProps {
  line: ManualEntryLine
  /** What the line is called: "第 2 行". */
  title: string
  rates: readonly ExchangeRate[]
  functionalCurrency: string
  onChange: (change: LineChange) => void
}

/** The second row of a line in another currency: the rate of the day, and what was paid. */
export function ForeignAmounts({ line, title, rates, functionalCurrency, onChange }: ForeignAmountsProps) {
  const currency = line.transaction_currency
  const offered = rates.filter(
    ({ quote_currency, base_currency }) => quote_currency === currency && base_currency === functionalCurrency,
  )
  const chosen = offered.find(({ id }) => id === line.exchange_rate_id)
  const source = chosen && [
    otherWayRound(chosen),
    exchangeRateSourceLabel(chosen.source),
    chosen.rate_date,
    chosen.source_reference,
  ]
  return (
    <>
      <div className="grid gap-1 @max-2xl:order-1 @max-2xl:col-span-full @2xl:col-span-2">
        <NativeSelect
          data-entry-field
          aria-label={`${title}适用汇率`}
          value={line.exchange_rate_id}
          // A colleague may have entered the missing rate meanwhile.
          onFocus={() => offered.length === 0 && void queryClient.invalidateQueries({ queryKey: ['exchange-rates'] })}
          onChange={({ target: { value } }) => onChange({ exchange_rate_id: value })}
        >
          <option value="">
            {offered.length > 0 ? `选择 ${currency} 汇率` : `当日没有 ${currency} 汇率，请先在会计设置中录入`}
          </option>
          {offered.map((rate) => (
            <option key={rate.id} value={rate.id}>
              {rate.rate}（{otherWayRound(rate)}）· {exchangeRateSourceLabel(rate.source)} · {rate.rate_date}
            </option>
          ))}
        </NativeSelect>
        {source && <p className="text-muted-foreground text-xs">{source.filter(Boolean).join(' · ')}</p>}
      </div>
      <AmountInput
        data-entry-field
        aria-label={`${title}原币借方（${currency}）`}
        placeholder={`${currency} 借方`}
        className="@max-2xl:order-1 @max-2xl:col-span-6"
        value={line.transaction_debit}
        onChange={(text) => onChange({ transaction_debit: text, ...(isPositive(text) && { transaction_credit: '' }) })}
      />
      <AmountInput
        data-entry-field
        aria-label={`${title}原币贷方（${currency}）`}
        placeholder={`${currency} 贷方`}
        className="@max-2xl:order-1 @max-2xl:col-span-6"
        value={line.transaction_credit}
        onChange={(text) => onChange({ transaction_credit: text, ...(isPositive(text) && { transaction_debit: '' }) })}
      />
    </>
  )
}
