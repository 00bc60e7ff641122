import { InfoIcon } from '@phosphor-icons/react/Info'
import { TrashIcon } from '@phosphor-icons/react/Trash'
import { WarningIcon } from '@phosphor-icons/react/Warning'
import { type KeyboardEvent, useRef } from 'react'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { AmountInput } from '#client/ui/amount-input.tsx'
import { Button } from '#client/ui/button.tsx'
import { cn } from '#client/ui/cn.ts'
import { Input } from '#client/ui/input.tsx'
import { NameInside } from '#client/ui/named-control.tsx'
import { NativeSelect } from '#client/ui/native-select.tsx'
import type { Account } from '#domain/bookkeeping/api.ts'
import { accountTaxHintFor } from '#domain/bookkeeping/tax-hints.ts'
import { isBlankEntryLine, isDividedSince } from '#domain/bookkeeping/vouchers.ts'
import type { ExchangeRate } from '#domain/currency/api.ts'
import { mainlandWorkspaceId } from '#domain/jurisdictions/index.ts'
import { SettlementCurrencyOptions } from '#domain/options.ts'
import { AccountPicker, whyUnbookable } from '../accounts/account-picker.tsx'
import { ForeignAmounts } from './foreign-amounts.tsx'
import type { LineChange, ManualEntryLine } from './manual-entry.ts'

/** The form stands on pages and in dialogs, so the room that it has decides, not the window. */
export const columns = cn(
  'grid grid-cols-12 gap-2',
  '@2xl:grid-cols-[minmax(10rem,5fr)_minmax(6rem,6fr)_9rem_9rem_4.5rem_2rem]',
)

interface EntryLineProps {
  line: ManualEntryLine
  position: number
  chart: readonly Account[] | undefined
  common: readonly Account[]
  /** Why these accounts are offered; once in a form is enough. */
  explanation?: string | undefined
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
  explanation,
  rates,
  functionalCurrency,
  isFixed,
  onRemove,
  onChange,
}: EntryLineProps) {
  const currencySelect = useRef<HTMLSelectElement>(null)
  const title = `第 ${position} 行`
  const isForeign = line.transaction_currency !== ''
  const account = chart?.find(({ id }) => id === line.account_id)
  const isDivided = account !== undefined && isDividedSince(line.account_code, account.code)
  const reason = account && whyUnbookable(account)
  const problem = isDivided
    ? `科目 ${line.account_code} 已细分，请选择明细科目。`
    : reason && `该科目${reason}，不能记账，请改选末级科目。`
  const choose = (id: string) =>
    onChange({ account_id: id, account_code: chart?.find((other) => other.id === id)?.code })
  // The hints quote the mainland's tax law.
  const isMainland = mainlandWorkspaceId(useWorkspace().currentWorkspace) !== undefined
  const hint = chart && account && isMainland && accountTaxHintFor(account, chart)
  const onShortcut = (event: KeyboardEvent) => {
    if (!event.altKey) return
    if (event.code === 'KeyC') currencySelect.current?.focus()
    else if (event.key === 'Delete' && !isFixed) onRemove()
    else return
    event.preventDefault()
  }
  const amount = (side: 'debit' | 'credit', name: string) => (
    <span className="relative @max-2xl:col-span-6">
      <NameInside className="pointer-events-none absolute inset-y-0 left-px z-1 flex items-center pl-control-x @2xl:hidden">
        {name}
      </NameInside>
      <AmountInput
        aria-label={`${title}${isForeign ? `折算${name}` : `${name}金额`}（${functionalCurrency}）`}
        placeholder={line[side === 'debit' ? 'credit_amount' : 'debit_amount'] ? '' : name}
        value={line[`${side}_amount`]}
        onChange={(text) => onChange({ [`${side}_amount`]: text })}
        className={cn('@max-2xl:placeholder:text-transparent', isForeign && 'bg-muted')}
        {...(isForeign ? { readOnly: true, tabIndex: -1 } : { 'data-entry-field': true })}
      />
    </span>
  )

  return (
    <fieldset className={cn(columns, '@max-2xl:border-b @max-2xl:p-3 @2xl:px-3')} onKeyDown={onShortcut}>
      <legend className="sr-only">{title}</legend>
      <div className="@max-2xl:col-span-full">
        <AccountPicker
          aria-label={`${title}科目`}
          data-entry-field
          aria-invalid={problem !== undefined || (line.account_id === '' && !isBlankEntryLine(line))}
          accounts={chart}
          value={isDivided ? '' : line.account_id}
          onChange={choose}
        />
      </div>
      <Input
        aria-label={`${title}摘要`}
        data-entry-field
        placeholder="行摘要"
        className="@max-2xl:order-1 @max-2xl:col-span-6"
        value={line.description}
        onChange={(event) => onChange({ description: event.target.value })}
      />
      {amount('debit', '借方')}
      {amount('credit', '贷方')}
      <NativeSelect
        ref={currencySelect}
        tabIndex={-1}
        aria-label={`${title}币种`}
        aria-keyshortcuts="Alt+C"
        title="币种（Alt+C）"
        className={cn(
          '@max-2xl:order-1 @max-2xl:col-span-4',
          !isForeign && '@2xl:[&>select]:border-transparent @2xl:[&>select]:text-muted-foreground',
        )}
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
      </NativeSelect>
      <Button
        type="button"
        variant="ghost"
        size="icon"
        tabIndex={-1}
        className="text-muted-foreground @max-2xl:order-1 @max-2xl:col-span-2 @max-2xl:justify-self-end"
        disabled={isFixed}
        aria-label={`删除${title}`}
        aria-keyshortcuts="Alt+Delete"
        title="删除此行（Alt+Delete）"
        onClick={onRemove}
      >
        <TrashIcon aria-hidden />
      </Button>
      {line.account_id === '' && <CommonAccounts accounts={common} explanation={explanation} onChoose={choose} />}
      {problem && (
        <p className="col-span-full text-destructive text-xs @max-2xl:order-1 @2xl:pl-control-x">{problem}</p>
      )}
      {isForeign && <ForeignAmounts {...{ line, title, rates, functionalCurrency, onChange }} />}
      {hint && (
        <p
          className={cn(
            'col-span-full flex items-start @max-2xl:order-2 gap-1.5 rounded-control-web px-2 py-1 text-xs',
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

interface CommonAccountsProps {
  accounts: readonly Account[]
  explanation: string | undefined
  onChoose: (id: string) => void
}

function CommonAccounts({ accounts, explanation, onChoose }: CommonAccountsProps) {
  if (accounts.length === 0) return null
  return (
    <div className="col-span-full flex flex-wrap items-center gap-1.5 text-xs max-md:gap-y-3 max-md:py-1 @max-2xl:order-2 @2xl:-mt-0.5 @2xl:mb-1">
      <span className="text-muted-foreground @2xl:pl-control-x">本工作区常用</span>
      {accounts.map(({ id, code, name }) => (
        // Out of the way of the keyboard, whose picker offers the same accounts.
        <button
          key={id}
          type="button"
          tabIndex={-1}
          className="focus-ring rounded-pill bg-muted px-2 py-px tabular-nums hover:bg-accent max-md:selection-hit-area max-md:min-h-8 max-md:px-2.5"
          onClick={() => onChoose(id)}
        >
          {code} {name}
        </button>
      ))}
      {explanation && (
        <span className="text-muted-foreground @2xl:ml-1.5">{explanation}，点选常用科目即填入对应分录行。</span>
      )}
    </div>
  )
}
