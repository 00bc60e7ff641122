import type { SavedForm } from '#client/shell/use-saved-form.ts'
import { OptionalChoice } from '#client/ui/choice.tsx'
import { BoundField } from '#client/ui/form-fields.tsx'
import { lastFour } from '#domain/id-number.ts'
import type { TypedIncome } from '#domain/payroll/registers/inputs.ts'
import type { IncomeValues } from '#domain/payroll/registers/register.ts'
import { useLaborPersons } from './persons.ts'

interface LaborPersonFieldProps {
  form: SavedForm<TypedIncome, IncomeValues>
  label: string
  className?: string
}

/** Whoever is chosen fills in name and number; what the directory doesn't know stays as it was typed. */
export function LaborPersonField({ form, label, className }: LaborPersonFieldProps) {
  const persons = useLaborPersons().data?.records ?? []
  const choose = (id: string | null) => {
    const person = persons.find((one) => one.id === id)
    const last = persons.find((one) => one.id === form.getValues('labor_person_id'))
    form.setValue('labor_person_id', id ?? '', { shouldDirty: true })
    if (person) form.setValue('payee_name', person.name, { shouldDirty: true })
    // What was typed stays, but nobody gets the number of whoever was chosen before.
    const isOfLast = last?.id_card_no && last.id_card_no === form.getValues('id_card_no')
    if (person && (person.id_card_no || isOfLast))
      form.setValue('id_card_no', person.id_card_no ?? '', { shouldDirty: true })
  }
  return (
    <BoundField control={form.control} name="labor_person_id" label={label} className={className}>
      {({ value, onChange: _, ...bound }) => (
        <OptionalChoice
          {...bound}
          value={String(value ?? '')}
          placeholder="手工填写"
          options={persons.map(({ id, name, id_card_no: number }) => ({
            value: id,
            label: [name, number && lastFour(number)].filter(Boolean).join(' · '),
          }))}
          onChange={choose}
        />
      )}
    </BoundField>
  )
}
