/*
 * Draws one field of the company form from its name alone. Fact looks up the specification in the
 * form's context, lays its own props over it and binds the value through react-hook-form.
 * FactControl then picks the widget and turns what the user enters into the value the form stores,
 * with null standing for nothing entered unless the specification says otherwise. While the form
 * is read, an empty field can drop out of the layout and be named in the list of missing ones.
 */
import type { ReactNode } from 'react'
import { type ControllerRenderProps, useFormContext, useWatch } from 'react-hook-form'
import { Choice, OptionalChoice } from '#client/ui/choice.tsx'
import { cn } from '#client/ui/cn.ts'
import { DayInput } from '#client/ui/day-input.tsx'
import type { FieldTexts } from '#client/ui/field.tsx'
import { BoundField } from '#client/ui/form-fields.tsx'
import { Input } from '#client/ui/input.tsx'
import { Textarea } from '#client/ui/textarea.tsx'
import type { FactName, FactSpec } from './company-facts.ts'
import { useCompanyForm } from './company-form.tsx'
import { FieldHelp } from './field-help.tsx'
import { useIsLeftOut } from './known-facts.tsx'

interface FactProps extends Partial<FactSpec>, Pick<FieldTexts, 'isRequired' | 'isOptional' | 'hint'> {
  name: FactName
  /** Settled here, whatever the form's mode. */
  isFixed?: boolean
  /** The browser stops a submission without it. */
  required?: boolean
  /** What else it changes. */
  onChanged?: (value: string | null) => void
  className?: string
  /** Stands below the control. */
  children?: ReactNode
}

/** One field of a company's profile. What is said here counts instead of what `companyFacts` says. */
export function Fact({
  name,
  isRequired,
  isOptional,
  hint,
  isFixed = false,
  required,
  onChanged,
  className,
  children,
  ...own
}: FactProps) {
  const { control } = useFormContext()
  const { facts, isReading, isLocked, isExplained } = useCompanyForm()
  // Later spreads win, even with undefined: a prop passed as undefined would wipe out the entry
  // from the form's facts. Callers with an optional override must leave the prop out, as
  // CreditCode does with its placeholder.
  const spec: FactSpec = { ...facts[name], ...own }
  const { label, help } = spec
  const value: unknown = useWatch({ control, name })
  // Zero and false count as filled in; null, undefined and an empty string do not. A field with a
  // standard is never missing, since that standard is shown in its place.
  const isMissing = isReading && !isFixed && spec.standard === undefined && (value ?? '') === ''
  // Hooks must stay above this return, or their number would change between renders. The value is
  // still watched while the field is left out, so it comes back once it is filled. Children vanish
  // with it.
  if (useIsLeftOut(label, isMissing)) return null
  const field = (
    <BoundField
      control={control}
      name={name}
      label={label}
      isRequired={isRequired}
      isOptional={isOptional}
      hint={hint}
      help={isExplained && help && <FieldHelp label={label} {...help} />}
      className={cn('min-w-0', !children && className)}
    >
      {({ onChange, ...bound }) => (
        <FactControl
          {...bound}
          required={required}
          isFixed={isFixed}
          disabled={isFixed || isLocked}
          spec={spec}
          isReading={isReading}
          onChange={(value) => {
            // The form takes the value first, so onChanged runs after the change and can itself
            // set other fields without being overwritten by this one.
            onChange(value)
            onChanged?.(value as string | null)
          }}
        />
      )}
    </BoundField>
  )
  // With children, className moves from the field to the wrapper, so that a column span covers
  // both.
  if (!children) return field
  return (
    <div className={cn('grid min-w-0 content-start gap-1.5', className)}>
      {field}
      {children}
    </div>
  )
}

interface FactControlProps extends Pick<ControllerRenderProps, 'name' | 'onBlur' | 'ref'> {
  spec: FactSpec
  isReading: boolean
  isFixed: boolean
  disabled: boolean
  required: boolean | undefined
  value: unknown
  onChange: (value: unknown) => void
}

/**
 * The capitalising hint steers on-screen keyboards and does not alter the text; upper case in the
 * stored value has to come from the format function.
 */
const asCode = {
  autoCapitalize: 'characters',
  spellCheck: false,
  className: 'font-mono placeholder:font-sans',
}

function FactControl({ spec, isReading, isFixed, required, value, onChange, ...props }: FactControlProps) {
  const { control, options = [], standard, stored, format = String, emptied = null } = spec
  // Null and undefined fall back to the standard, but an empty string does not. The standard is
  // shown here without being written to the form.
  const text = String(value ?? standard ?? '')
  const placeholder = isReading ? '—' : spec.placeholder
  // Shared props for the text-like inputs; take turns the raw text into the value to store.
  const typed = (take: (text: string) => unknown) => ({
    ...props,
    placeholder,
    value: text,
    onChange: ({ target }: { target: { value: string } }) => onChange(take(target.value)),
  })
  switch (control) {
    case 'choice':
    case 'optional-choice': {
      const isOptional = control === 'optional-choice'
      const choice = {
        ...props,
        options,
        value: stored ? stored.read(value as never) : text,
        placeholder: spec.placeholder ?? (isOptional ? placeholder : undefined),
      }
      const choose = (chosen: string) => onChange(stored ? stored.write(chosen) : chosen)
      // An optional choice that is being read and has no placeholder of its own is drawn as a
      // plain Choice showing a dash.
      return isOptional && (!isReading || spec.placeholder) ? (
        <OptionalChoice {...choice} onChange={onChange} />
      ) : (
        <Choice {...choice} onChange={choose} />
      )
    }
    case 'day':
      // A cleared day is stored as null, not as an empty string.
      return <DayInput {...props} placeholder={placeholder} value={text} onChange={(day) => onChange(day || null)} />
    case 'amount':
      // The empty check comes first because Number('') is 0: '12.5' stores 12.5, a cleared input
      // stores null, and '0' stores 0.
      return <Input type="number" min={0} step={0.01} {...typed((figures) => (figures ? Number(figures) : null))} />
    case 'count':
      // Fractions are cut off, not rounded: '12.7' stores 12.
      return <Input type="number" min={0} {...typed((figures) => (figures ? Math.trunc(Number(figures)) : null))} />
    case 'long-text':
      return <Textarea {...typed((words) => format(words) || emptied)} />
    default:
      return (
        <Input
          autoComplete="off"
          type={spec.type}
          inputMode={spec.inputMode}
          maxLength={spec.maxLength}
          readOnly={isFixed}
          required={required}
          {...(control === 'code' && asCode)}
          {...typed((words) => format(words) || emptied)}
        />
      )
  }
}
