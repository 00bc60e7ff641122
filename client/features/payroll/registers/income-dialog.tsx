import { useToday } from '#client/core/today.ts'
import { FormDialog } from '#client/shell/form-dialog.tsx'
import type { SavedForm } from '#client/shell/use-saved-form.ts'
import { FactLine } from '#client/ui/fact.tsx'
import {
  AmountField,
  ChoiceField,
  DayField,
  LongTextField,
  MonthField,
  SwitchField,
  TextField,
} from '#client/ui/form-fields.tsx'
import { monthOf } from '#domain/dates.ts'
import { formatAmount, formatFigure, formatPercent, parseAmount, toCents, toDecimal } from '#domain/money.ts'
import type { IncomeEntry, IncomeFilterValues } from '#domain/payroll/registers/api.ts'
import { incomeEntry, type TypedIncome } from '#domain/payroll/registers/inputs.ts'
import {
  type IncomeField,
  type IncomeRegister,
  type IncomeValues,
  namedFigures,
} from '#domain/payroll/registers/register.ts'
import type { Employee } from '#domain/payroll/staff/api.ts'
import { useCreateIncome, useUpdateIncome } from './entries.ts'
import { recentYears } from './income-filters.tsx'
import { LaborPersonField } from './labor-person-field.tsx'

interface IncomeDialogProps {
  register: IncomeRegister
  /** None for a new one. */
  entry: IncomeEntry | undefined
  /** What the list shows is what a new entry begins with. */
  filter: IncomeFilterValues
  staff: readonly Employee[]
  onClose: () => void
}

/** The rest may have been changed by somebody else while the form was open. */
const changesOf = (entry: IncomeEntry, typed: IncomeValues): TypedIncome =>
  Object.fromEntries(Object.entries(typed).filter(([name, value]) => value !== entry[name]))

export function IncomeDialog({ register, entry, filter, staff, onClose }: IncomeDialogProps) {
  const today = useToday()
  const creation = useCreateIncome(register)
  const change = useUpdateIncome(register)
  const { texts, fields } = register
  const year = filter.deduction_year ?? today.slice(0, 4)
  const month = filter.period ?? (today.startsWith(year) ? monthOf(today) : `${year}-12`)
  const begins: Record<string, string> = { ...filter, day: today, month }
  const startOf = ({ name, type, start }: IncomeField) =>
    type === 'switch' ? false : (begins[name] ?? start ?? begins[type] ?? '')
  return (
    <FormDialog<TypedIncome, IncomeValues>
      title={entry ? texts.editTitle : texts.newTitle}
      schema={incomeEntry(register)}
      start={Object.fromEntries(fields.map((field) => [field.name, entry?.[field.name] ?? startOf(field)]))}
      isShared={entry !== undefined}
      action={entry ? '保存' : '创建'}
      busy={entry ? '保存中...' : '创建中...'}
      save={(typed) =>
        entry
          ? change.mutateAsync({ params: { id: entry.id }, body: { ...changesOf(entry, typed), seen: entry } })
          : creation.mutateAsync({ body: typed })
      }
      onClose={onClose}
    >
      {(form) => {
        const typed = form.watch() as IncomeValues
        const asked = fields.filter(
          ({ isFixed, isHidden, isAskedOf }) => !isHidden && !(entry && isFixed) && isAskedOf?.(typed) !== false,
        )
        return (
          <>
            {asked.map((field) => (
              <Field key={field.name} form={form} field={field} typed={typed} staff={staff} today={today} />
            ))}
            {!entry && <Preview register={register} typed={typed} month={begins.month ?? monthOf(today)} />}
          </>
        )
      }}
    </FormDialog>
  )
}

interface FieldProps {
  form: SavedForm<TypedIncome, IncomeValues>
  field: IncomeField
  typed: IncomeValues
  staff: readonly Employee[]
  today: string
}

function Field({ form, field, typed, staff, today }: FieldProps) {
  const { name, type, label, labelFor, isRequired = false, placeholder, hint, isWide, options = [] } = field
  const common = {
    control: form.control,
    name,
    label: labelFor?.(typed) ?? label,
    isRequired,
    hint,
    ...(isWide && { className: 'col-span-full' }),
  }
  switch (type) {
    case 'amount':
      return <AmountField {...common} placeholder={placeholder ?? '0.00'} />
    case 'day':
      return <DayField {...common} />
    case 'switch':
      return <SwitchField {...common} className="col-span-full" />
    case 'long':
      return <LongTextField {...common} rows={3} placeholder={placeholder} />
    case 'choice':
      return <ChoiceField {...common} options={options} />
    case 'year':
      return field.isGiven ? (
        <TextField {...common} readOnly />
      ) : (
        <ChoiceField {...common} options={recentYears(today).map((value) => ({ value, label: `${value}年` }))} />
      )
    case 'person':
      return <LaborPersonField form={form} {...common} />
    case 'month':
      return <MonthField {...common} />
    case 'employee':
      return <ChoiceField {...common} placeholder={placeholder ?? '选择员工'} options={staff.map(toOption)} />
    default:
      return (
        <TextField
          {...common}
          placeholder={placeholder}
          inputMode={type === 'number' ? 'decimal' : type === 'count' ? 'numeric' : undefined}
        />
      )
  }
}

const toOption = ({ id, name, department, status }: Employee) => ({
  value: id,
  label: [name, department, status === 'terminated' && '已离职'].filter(Boolean).join(' · '),
})

/** "30%（速扣2,000.00）" */
const rateIn = ({ withholding_rate: rate = '0', quick_deduction: quick = '0' }: Record<string, string>) =>
  `${formatPercent(Number(rate))}${toCents(quick) > 0n ? `（速扣${formatFigure(quick)}）` : ''}`

/** The tax of this entry alone, as soon as there is an amount. */
function Preview({ register, typed, month }: { register: IncomeRegister; typed: IncomeValues; month: string }) {
  const amounts = register.fields.filter(({ type }) => type === 'amount')
  const read = amounts.map(({ name }) => [name, parseAmount(String(typed[name] ?? '')) ?? 0n] as const)
  if (!register.preview || register.hasPreview?.(typed) === false) return null
  if (read.every(([, amount]) => amount <= 0n)) return null
  const entry = { ...typed, ...Object.fromEntries(read.map(([name, amount]) => [name, toDecimal(amount)])) }
  const figures = namedFigures(register, register.assess(entry, month, []))
  return (
    <dl aria-label="税费预览" className="col-span-full grid gap-1 rounded-card bg-muted p-3 text-sm">
      {register.preview.map(([label, name]) => (
        <FactLine key={label} name={label} className="font-medium">
          {name === 'withholding_rate' ? rateIn(figures) : formatAmount(figures[name] ?? '0')}
        </FactLine>
      ))}
    </dl>
  )
}
