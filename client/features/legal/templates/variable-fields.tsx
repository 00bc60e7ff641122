/*
 * Draws one form field for each variable of a contract template and reports edits and focus by
 * variable name. The values belong to the parent: an edit goes up through the change callback and
 * returns as a prop. Errors from the service are compared with the faults found in the current
 * values, so a message goes away as soon as its field is put right. The kind of input follows from
 * the variable's type, its options and the way the template's text uses it.
 */
import { useEffect, useRef } from 'react'
import { AmountInput } from '#client/ui/amount-input.tsx'
import { Choice } from '#client/ui/choice.tsx'
import { cn } from '#client/ui/cn.ts'
import { DayInput } from '#client/ui/day-input.tsx'
import { Field } from '#client/ui/field.tsx'
import { Input } from '#client/ui/input.tsx'
import { Switch } from '#client/ui/switch.tsx'
import { faultsIn } from '#domain/legal/templates/compose.ts'
import type { ContractTemplate, ContractTemplateVariable, ContractValues } from '#domain/legal/templates/template.ts'
import { useYuanLabel } from '../papers/mainland-law-note.tsx'

interface VariableFieldsProps {
  template: ContractTemplate
  values: ContractValues
  /** What the service found wrong; each text holds the label of its field. */
  errors: readonly string[]
  /**
   * Switches send a boolean and the other inputs send text, so a number also arrives as the string
   * that was typed.
   */
  onChange: (name: string, value: string | boolean) => void
  /** The field that has the focus, so that the paper can show its place. */
  onFocus: (name: string | undefined) => void
}

/**
 * Focus events bubble to the fieldset, which looks up the nearest wrapper with a data-variable
 * attribute. Moving from one field to the next first reports undefined and then the new name.
 * Without that attribute on the wrappers the parent would get undefined for a focused field.
 */
export function VariableFields({ template, values, errors, onChange, onFocus }: VariableFieldsProps) {
  const inYuan = useYuanLabel()
  const fields = useRef<HTMLFieldSetElement>(null)
  // After new errors arrive, focus moves to the first invalid control in document order. The
  // effect runs once the marks are in the DOM and depends on the array's identity: the parent has
  // to keep the same array between renders, or focus would jump while the user types.
  useEffect(() => {
    if (errors.length > 0) fields.current?.querySelector<HTMLElement>('[aria-invalid=true]')?.focus()
  }, [errors])
  // What was corrected meanwhile isn't wrong any more.
  const faults = faultsIn(template, values)
  // The texts are compared as whole strings, so the service and the local check must word a fault
  // alike. With two errors, filling in one field removes its message and leaves the other;
  // emptying that field again brings its message back.
  const standing = errors.filter((error) => faults.includes(error))
  return (
    <fieldset
      ref={fields}
      className="grid min-w-0 gap-3"
      onFocus={({ target }) => onFocus(target.closest<HTMLElement>('[data-variable]')?.dataset.variable)}
      onBlur={() => onFocus(undefined)}
    >
      <legend className="mb-2.5 text-muted-foreground text-xs">填写合同参数，标 * 的为必填项</legend>
      <div className="grid grid-cols-2 gap-x-2.5 gap-y-3">
        {template.variables.map((variable) => (
          <div
            key={variable.name}
            data-variable={variable.name}
            className={cn(variable.type === 'text' && !variable.options && 'col-span-2')}
          >
            <Field label={inYuan(variable.label)} isRequired={variable.required} {...errorOf(variable, standing)}>
              <VariableInput
                variable={variable}
                isMoney={template.content.includes(`{{${variable.name}:amount}}`)}
                value={values[variable.name]}
                onChange={(value) => onChange(variable.name, value)}
              />
            </Field>
          </div>
        ))}
      </div>
    </fieldset>
  )
}

/**
 * The first text that contains the variable's plain label is used, not the label as adapted for
 * the currency on screen. Without a match the result is an empty object, so spreading it adds no
 * error prop.
 */
function errorOf({ label }: ContractTemplateVariable, errors: readonly string[]): { error?: string } {
  const error = errors.find((text) => text.includes(label))
  return error ? { error } : {}
}

interface VariableInputProps {
  variable: ContractTemplateVariable
  /**
   * Decided by the template's text and not by the variable's type: a variable named price counts
   * as money when the content holds {{price:amount}}.
   */
  isMoney: boolean
  value: ContractValues[string] | undefined
  onChange: (value: string | boolean) => void
}

/**
 * Props beyond the four named ones are passed on to the control in each branch, so that attributes
 * given to this component reach the element the user works with.
 */
function VariableInput({ variable, isMoney, value, onChange, ...field }: VariableInputProps) {
  const { label, type, options, description = `请输入${label}` } = variable
  // Keeps the text inputs controlled: undefined becomes an empty string, the number 12 becomes
  // "12", and a boolean is not shown as text.
  const text = typeof value === 'boolean' ? '' : String(value ?? '')
  // The order of the cases matters. A boolean becomes a switch even if it has options, and a
  // missing value reads as 否.
  if (type === 'boolean')
    return (
      <span className="flex h-control items-center gap-2 text-sm">
        <Switch checked={value === true} onCheckedChange={onChange} {...field} />
        {value === true ? '是' : '否'}
      </span>
    )
  // Options win over the date and money inputs, so a money variable with fixed options stays a
  // choice.
  if (options)
    return (
      <Choice
        value={text}
        options={options.map((one) => ({ value: one, label: one }))}
        onChange={onChange}
        {...field}
      />
    )
  if (type === 'date') return <DayInput value={text} onChange={onChange} {...field} />
  if (isMoney) return <AmountInput placeholder={description} value={text} onChange={onChange} {...field} />
  return (
    <Input
      inputMode={type === 'number' ? 'decimal' : undefined}
      autoComplete="off"
      placeholder={description}
      value={text}
      onChange={({ target }) => onChange(target.value)}
      {...field}
    />
  )
}
