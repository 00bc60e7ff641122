import { InfoIcon } from '@phosphor-icons/react/Info'
import { TrashIcon } from '@phosphor-icons/react/Trash'
import { WarningIcon } from '@phosphor-icons/react/Warning'
import { type KeyboardEvent, useRef } from 'react'
import { queryClient } from '#client/core/query/client.ts'
import { AmountInput } from '#client/ui/amount-input.tsx'
import { Button } from '#client/ui/button.tsx'
import { cn } from '#client/ui/cn.ts'
import { ControlSelect } from '#client/ui/control.tsx'
import { Input } from '#client/ui/input.tsx'
import type { Account } from '#domain/bookkeeping/api.ts'
import { accountTaxHintFor } from '#domain/bookkeeping/tax-hints.ts'
import { isBlankEntryLine } from '#domain/bookkeeping/vouchers.ts'
import { type ExchangeRate, exchangeRateSourceLabel } from '#domain/currency/api.ts'
import { parseAmount } from '#domain/money.ts'
import { SettlementCurrencyOptions } from '#domain/options.ts'
import { AccountPicker } from '../accounts/account-picker.tsx'
import type { LineChange, ManualEntryLine } from './manual-entry.ts'

/** The form stands on pages and in dialogs, so the room that it has decides, not the window. */
export const columns = cn(
  'grid grid-cols-2 gap-2',
  '@2xl:grid-cols-[minmax(10rem,3fr)_minmax(6rem,3fr)_minmax(7rem,9rem)_minmax(7rem,9rem)_4.75rem_2.25rem]',
)

const select = 'field-frame h-control rounded-control-web bg-background px-2 text-control'

interface EntryLineProps {
  line: ManualEntryLine
  position: number
  chart: readonly Account[]
  common: readonly Account[]
  rates: readonly ExchangeRate[]
  functionalCurrency: string
  isFixed: boolean
  onRemove: () => void
  onChange: (change: LineChange) => void
}

/** Account, summary, debit, credit: these four take the focus in turn, what is rarely needed has shortcuts. */
export function EntryLine({
  line,
  position,
  chart,
  common,
  rates,
  functionalCurrency,
  isFixed,
  onRemove,
  onChange,
}: EntryLineProps) {
  const currencySelect = useRef<HTMLSelectElement>(null)
  const title = `第 ${position} 行`
  const isForeign = line.transaction_currency !== ''
  const code = chart.find(({ id }) => id === line.account_id)?.code
  const hint = code && accountTaxHintFor(code)
  const onShortcut = (event: KeyboardEvent) => {
    if (!event.altKey) return
    if (event.code === 'KeyC') currencySelect.current?.focus()
    else if (event.key === 'Delete' && !isFixed) onRemove()
    else return
    event.preventDefault()
  }
  const amount = (side: 'debit' | 'credit', name: string) => (
    <AmountInput
      aria-label={`${title}${isForeign ? `折算${name}` : `${name}金额`}（${functionalCurrency}）`}
      placeholder={name}
      value={line[`${side}_amount`]}
      onChange={(text) => onChange({ [`${side}_amount`]: text })}
      {...(isForeign ? { readOnly: true, tabIndex: -1, className: 'bg-muted' } : { 'data-entry-field': true })}
    />
  )

  return (
    <fieldset className={cn(columns, '@max-2xl:rounded-card @max-2xl:border @max-2xl:p-3')} onKeyDown={onShortcut}>
      <legend className="sr-only">{title}</legend>
      <div className="@max-2xl:col-span-2">
        <AccountPicker
          aria-label={`${title}科目`}
          data-entry-field
          aria-invalid={line.account_id === '' && !isBlankEntryLine(line)}
          accounts={chart}
          value={line.account_id}
          onChange={(account_id) => onChange({ account_id })}
        />
      </div>
      <Input
        aria-label={`${title}摘要`}
        data-entry-field
        placeholder="行摘要"
        className="@max-2xl:col-span-2"
        value={line.description}
        onChange={(event) => onChange({ description: event.target.value })}
      />
      {amount('debit', '借方')}
      {amount('credit', '贷方')}
      <ControlSelect
        ref={currencySelect}
        tabIndex={-1}
        aria-label={`${title}币种`}
        aria-keyshortcuts="Alt+C"
        title="币种（Alt+C）"
        className={select}
        value={line.transaction_currency || functionalCurrency}
        onChange={({ target: { value } }) =>
          onChange({ transaction_currency: value === functionalCurrency ? '' : value })
        }
      >
        {SettlementCurrencyOptions.map(({ value, label }) => (
          <option key={value} value={value}>
            {label}
          </option>
        ))}
      </ControlSelect>
      <Button
        type="button"
        variant="ghost"
        size="icon"
        tabIndex={-1}
        className="@max-2xl:justify-self-end"
        disabled={isFixed}
        aria-label={`删除${title}`}
        aria-keyshortcuts="Alt+Delete"
        title="删除此行（Alt+Delete）"
        onClick={onRemove}
      >
        <TrashIcon aria-hidden />
      </Button>
      {line.account_id === '' && <CommonAccounts accounts={common} onChoose={(id) => onChange({ account_id: id })} />}
      {isForeign && <ForeignAmounts {...{ line, title, rates, functionalCurrency, onChange }} />}
      {hint && (
        <p
          className={cn(
            'col-span-full flex items-start gap-1.5 rounded-control-web px-2 py-1 text-xs',
            hint.level === 'warning' ? 'bg-warning/10 text-warning' : 'bg-info/10 text-info',
          )}
        >
          {hint.level === 'warning' ? <WarningIcon aria-hidden /> : <InfoIcon aria-hidden />}
          <span>{hint.text}</span>
        </p>
      )}
    </fieldset>
  )
}

function CommonAccounts({ accounts, onChoose }: { accounts: readonly Account[]; onChoose: (id: string) => void }) {
  if (accounts.length === 0) return null
  return (
    <div className="col-span-full -mt-1 mb-1 flex flex-wrap items-center gap-1 text-xs @max-2xl:mt-0">
      <span className="text-muted-foreground">本工作区常用</span>
      {accounts.map(({ id, code, name }) => (
        // Out of the way of the keyboard, whose picker offers the same accounts.
        <button
          key={id}
          type="button"
          tabIndex={-1}
          className="focus-ring rounded-pill border px-1.5 py-px hover:bg-accent max-md:min-h-8 max-md:px-2.5"
          onClick={() => onChoose(id)}
        >
          {code} {name}
        </button>
      ))}
    </div>
  )
}

interface ForeignAmountsProps extends Pick<EntryLineProps, 'line' | 'rates' | 'functionalCurrency' | 'onChange'> {
  title: string
}

const isPositive = (text: string): boolean => (parseAmount(text) ?? 0n) > 0n

function ForeignAmounts({ line, title, rates, functionalCurrency, onChange }: ForeignAmountsProps) {
  const currency = line.transaction_currency
  const offered = rates.filter(
    ({ quote_currency, base_currency }) => quote_currency === currency && base_currency === functionalCurrency,
  )
  const chosen = offered.find(({ id }) => id === line.exchange_rate_id)
  const source = chosen && [exchangeRateSourceLabel(chosen.source), chosen.rate_date, chosen.source_reference]
  return (
    <>
      <div className="col-span-2 grid gap-1">
        <ControlSelect
          data-entry-field
          aria-label={`${title}适用汇率`}
          className={cn(select, 'w-full')}
          value={line.exchange_rate_id}
          // A colleague may have entered the missing rate meanwhile.
          onFocus={() => offered.length === 0 && void queryClient.invalidateQueries({ queryKey: ['exchange-rates'] })}
          onChange={({ target: { value } }) => onChange({ exchange_rate_id: value })}
        >
          <option value="">
            {offered.length > 0 ? `选择 ${currency} 汇率` : `当日没有 ${currency} 汇率，请先在会计设置中录入`}
          </option>
          {offered.map(({ id, rate, source, rate_date }) => (
            <option key={id} value={id}>
              {rate} · {exchangeRateSourceLabel(source)} · {rate_date}
            </option>
          ))}
        </ControlSelect>
        {source && <p className="text-muted-foreground text-xs">{source.filter(Boolean).join(' · ')}</p>}
      </div>
      <AmountInput
        data-entry-field
        aria-label={`${title}原币借方（${currency}）`}
        placeholder={`${currency} 借方`}
        value={line.transaction_debit}
        onChange={(text) => onChange({ transaction_debit: text, ...(isPositive(text) && { transaction_credit: '' }) })}
      />
      <AmountInput
        data-entry-field
        aria-label={`${title}原币贷方（${currency}）`}
        placeholder={`${currency} 贷方`}
        value={line.transaction_credit}
        onChange={(text) => onChange({ transaction_credit: text, ...(isPositive(text) && { transaction_debit: '' }) })}
      />
    </>
  )
}
