/*
 * Draws one control for each field it is given and hands the parsed answers to its owner. What is
 * typed is held as raw text by field name and becomes values at submit, through parseSlotValue,
 * while SlotInput picks the control from the field's type and reports every change as a string.
 * The form sends nothing itself: onSubmit decides where the values go.
 */
import { type FormEvent, useState } from 'react'
import { Button } from '#client/ui/button.tsx'
import { Card, CardBar } from '#client/ui/card.tsx'
import { DayInput } from '#client/ui/day-input.tsx'
import { NamedChoice, NamedInput } from '#client/ui/named-control.tsx'
import { Textarea } from '#client/ui/textarea.tsx'
import { type BookkeepingSlotField, parseSlotValue } from '#domain/agent/drafts/slots.ts'

export type SlotValues = Readonly<Record<string, string | number>>

interface BookkeepingSlotFormProps {
  fields: readonly BookkeepingSlotField[]
  prompt: string
  onSubmit: (values: SlotValues) => void
  /** An answer is on its way. */
  isBusy?: boolean
}

/** What the assistant still asks for, as fields. */
export function BookkeepingSlotForm({ fields, prompt, onSubmit, isBusy = false }: BookkeepingSlotFormProps) {
  // Keyed by field name, so a field without an entry reads as empty text. Submitting doesn't clear
  // it, which keeps the answers on screen while the next reply is on its way. The hook has to
  // stand above the early return, since hooks must run in the same order at every render.
  const [typed, setTyped] = useState<Readonly<Record<string, string>>>({})
  if (fields.length === 0) return null
  const submit = (event: FormEvent) => {
    event.preventDefault()
    // A field whose text gives no value is left out instead of stopping the form, so a partly
    // filled form can go out. The test is against undefined, which lets a parsed 0 through.
    const values = fields.flatMap((field) => {
      const value = parseSlotValue(field, typed[field.name] ?? '')
      return value === undefined ? [] : [[field.name, value] as const]
    })
    // Without a single value there is no answer to send. The busy check repeats what the disabled
    // fieldset does, for a submit that doesn't come from its button.
    if (values.length > 0 && !isBusy) onSubmit(Object.fromEntries(values))
  }
  return (
    <Card className="@container">
      <form aria-label="补充记账信息" noValidate onSubmit={submit}>
        <CardBar title={<span className="text-sm">补充记账信息</span>} className="min-h-10 py-1" />
        <fieldset disabled={isBusy} className="grid min-w-0 gap-2.5 p-3">
          <p className="text-muted-foreground text-sm">
            {prompt || '这些信息已经是明确字段，可以直接填表；你也可以继续在下方用自然语言告诉 AI。'}
          </p>
          <div className="grid gap-2 @min-lg:grid-cols-2">
            {fields.map((field) => (
              <SlotInput
                key={field.name}
                field={field}
                value={typed[field.name] ?? ''}
                onChange={(value) => setTyped((before) => ({ ...before, [field.name]: value }))}
              />
            ))}
          </div>
          <div className="flex flex-wrap items-center justify-end gap-3">
            <span className="text-muted-foreground text-xs">表单提交只补充这些字段，不会直接写入凭证。</span>
            <Button type="submit" size="sm">
              提交并继续
            </Button>
          </div>
        </fieldset>
      </form>
    </Card>
  )
}

interface SlotInputProps {
  field: BookkeepingSlotField
  value: string
  onChange: (value: string) => void
}

function SlotInput({ field: { type, label, placeholder, options = [] }, value, onChange }: SlotInputProps) {
  if (type === 'select') {
    return <NamedChoice label={label} value={value} options={options} placeholder={placeholder} onChange={onChange} />
  }
  if (type === 'date') return <DayInput caption={label} label={label} value={value} onChange={onChange} />
  if (type === 'textarea') {
    // There is no visible caption here, so the placeholder carries the label as well as the hint.
    return (
      <Textarea
        aria-label={label}
        rows={2}
        className="@min-lg:col-span-2"
        placeholder={placeholder ? `${label}，${placeholder}` : label}
        value={value}
        onChange={({ target }) => onChange(target.value)}
      />
    )
  }
  // Other types fall through to a text field. For numbers, step "any" admits decimals such as
  // 12.5; the form is noValidate, so min doesn't hold a submit back.
  return (
    <NamedInput
      label={label}
      placeholder={placeholder}
      value={value}
      onChange={({ target }) => onChange(target.value)}
      {...(type === 'number' && { type: 'number', min: 0, step: 'any' })}
    />
  )
}
