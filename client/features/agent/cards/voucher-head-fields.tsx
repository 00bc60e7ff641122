/*
 * Shows the entry date, attachment count and description of a voucher as three controlled inputs.
 * It keeps no state: each value is read from the voucher, and each edit goes out through onChange
 * with the name of its field, so the caller has to feed the changed voucher back. A field named in
 * missing is tinted, while an issue marks the input invalid and is printed beneath it.
 */
import type { ReactNode } from 'react'
import { cn } from '#client/ui/cn.ts'
import { DayInput } from '#client/ui/day-input.tsx'
import { FieldError } from '#client/ui/field.tsx'
import { NamedInput } from '#client/ui/named-control.tsx'
import type { VoucherProposal } from '#domain/agent/conversations/records.ts'
import { type VoucherField, VoucherFieldLabels } from '#domain/agent/drafts/slots.ts'

interface VoucherHeadFieldsProps {
  voucher: VoucherProposal
  /** Empty fields have no value. */
  onChange: (field: VoucherField, value: string | number | undefined) => void
  missing?: readonly VoucherField[]
  /** What the last check had against a field. */
  issues?: Readonly<Partial<Record<string, string>>>
}

/** What nobody but the person knows of a voucher, in one row where there is room. */
export function VoucherHeadFields({ voucher, onChange, missing = [], issues = {} }: VoucherHeadFieldsProps) {
  // The names on the left follow the order of the array, so the two must be changed together. A
  // field that is not missing gives false, which adds no class.
  const [dayLook, countLook, textLook] = (['entryDate', 'attachmentCount', 'description'] as const).map(
    (field) => missing.includes(field) && 'border-warning bg-warning/5',
  )
  // An empty issue text counts as no issue, here as in Checked. With several issues, several
  // inputs carry data-autofocus.
  const marksOf = (field: VoucherField) => (issues[field] ? { 'aria-invalid': true, 'data-autofocus': true } : {})
  return (
    <div className="grid grid-cols-2 items-start gap-2 @min-lg:grid-cols-[11rem_9.5rem_minmax(0,1fr)]">
      <Checked issue={issues.entryDate}>
        <DayInput
          caption={VoucherFieldLabels.entryDate}
          captionClassName="@max-lg:hidden"
          label={VoucherFieldLabels.entryDate}
          placeholder={VoucherFieldLabels.entryDate}
          value={voucher.entryDate ?? ''}
          className={cn(dayLook)}
          onChange={(day) => onChange('entryDate', day || undefined)}
          {...marksOf('entryDate')}
        />
      </Checked>
      <Checked issue={issues.attachmentCount}>
        <NamedInput
          label={VoucherFieldLabels.attachmentCount}
          inputMode="numeric"
          value={voucher.attachmentCount ?? ''}
          className={cn('[&_input]:text-right', countLook)}
          onChange={({ target }) => {
            // NFKC comes first because \D would strip full-width digits: "１２张" becomes "12张" and
            // then "12". Five digits at most keep the count at or below 99999.
            const digits = target.value.normalize('NFKC').replace(/\D/g, '').slice(0, 5)
            // The text is tested, not the number, so "0" is passed on as 0 and only an input
            // without digits becomes undefined.
            onChange('attachmentCount', digits ? Number(digits) : undefined)
          }}
          {...marksOf('attachmentCount')}
        />
      </Checked>
      <Checked issue={issues.description} className="@max-lg:col-span-2">
        <NamedInput
          label={VoucherFieldLabels.description}
          value={voucher.description ?? ''}
          className={cn(textLook)}
          onChange={({ target }) => onChange('description', target.value || undefined)}
          {...marksOf('description')}
        />
      </Checked>
    </div>
  )
}

interface CheckedProps {
  issue: string | undefined
  className?: string
  children: ReactNode
}

/**
 * It may stand below its use, because it is read only when the fields render, after the module has
 * been evaluated.
 */
const Checked = ({ issue, className, children }: CheckedProps) => (
  <div className={cn('grid min-w-0 gap-1', className)}>
    {children}
    {issue && <FieldError>{issue}</FieldError>}
  </div>
)
