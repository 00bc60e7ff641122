import type { Icon } from '@phosphor-icons/react'
import { type ReactNode, useState } from 'react'
import { AmountText } from '#client/ui/amount-cell.tsx'
import { AmountInput } from '#client/ui/amount-input.tsx'
import { cn } from '#client/ui/cn.ts'
import { Field, type FieldTexts } from '#client/ui/field.tsx'
import { formatAmount } from '#domain/money.ts'

interface PanelProps {
  icon: Icon
  title: string
  text: string
  /** The entries, and beside them what follows from them. */
  children: ReactNode
}

/** A calculator: two cards beside each other where there is room. */
export const CalculatorPanel = ({ icon: PanelIcon, title, text, children }: PanelProps) => (
  <section aria-label={title} className="@container grid gap-2">
    <h2 className="sr-only">{title}</h2>
    <div className="grid @min-2xl:grid-cols-2 grid-cols-1 items-start gap-3">{children}</div>
    <p className="flex items-center gap-1.5 px-1 text-muted-foreground text-xs">
      <PanelIcon aria-hidden weight="duotone" className="size-icon shrink-0" />
      {text}
    </p>
  </section>
)

/** Stays in sight beside a form that is longer than the window. */
export const besideForm = '@min-2xl:sticky @min-2xl:top-3'

/** Amounts as they are typed, each under its name. */
export function useEntries<Name extends string>(start: Readonly<Record<Name, string>>) {
  const [entries, setEntries] = useState(start)
  return {
    entries,
    clear: () => setEntries(start),
    put: (changes: Partial<Record<Name, string>>) => setEntries((before) => ({ ...before, ...changes })),
    bind: (name: Name) => ({
      name,
      value: entries[name],
      onChange: (text: string) => setEntries((before) => ({ ...before, [name]: text })),
    }),
  }
}

interface AmountEntryProps extends FieldTexts {
  name: string
  value: string
  onChange: (text: string) => void
}

export const AmountEntry = ({ name, value, onChange, ...field }: AmountEntryProps) => (
  <Field {...field}>
    <AmountInput name={name} value={value} onChange={onChange} placeholder="0.00" />
  </Field>
)

interface ResultLineProps {
  label: string
  note?: string
  amount: string
  /** `due` is what the calculation was made for. */
  weight?: 'plain' | 'strong' | 'due'
}

const weights = { plain: 'text-sm', strong: 'font-semibold text-base', due: 'font-semibold text-success text-xl' }

export const ResultLine = ({ label, note, amount, weight = 'plain' }: ResultLineProps) => (
  <div className="flex items-baseline justify-between gap-3 border-b py-2 last:border-b-0">
    <dt className={cn('text-sm', weight !== 'plain' && 'font-semibold')}>
      {label}
      {note && <span className="ml-2 font-normal text-muted-foreground text-xs">{note}</span>}
    </dt>
    <dd>
      <AmountText amount={formatAmount(amount)} className={weights[weight]} />
    </dd>
  </div>
)

export const Pairs = ({ pairs }: { pairs: readonly (readonly [label: string, value: string])[] }) => (
  <dl className="grid grid-cols-2 gap-x-6 gap-y-1.5 text-sm">
    {pairs.map(([label, value]) => (
      <div key={label} className="flex flex-wrap justify-between gap-x-2">
        <dt className="text-muted-foreground">{label}</dt>
        <dd className="tabular-nums">{value}</dd>
      </div>
    ))}
  </dl>
)

/** The figures stay until they are worked out anew, so they say what they were worked out for. */
export const OtherPeriodNote = ({ shown, calculated }: { shown: string; calculated: string }) =>
  shown !== calculated && (
    <p role="status" className="rounded-card bg-warning/10 px-3 py-2 text-sm">
      以下仍是{calculated}的计算结果，请重新计算。
    </p>
  )
