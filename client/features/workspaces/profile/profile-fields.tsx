import { type ReactNode, useId } from 'react'
import { Choice, OptionalChoice } from '#client/ui/choice.tsx'
import { DayInput } from '#client/ui/day-input.tsx'
import { Field } from '#client/ui/field.tsx'
import { Input } from '#client/ui/input.tsx'
import { Textarea } from '#client/ui/textarea.tsx'
import type { Option } from '#domain/options.ts'
import type { Workspace } from '#domain/workspaces/record.ts'
import { FieldHelp, type FieldHelpContent } from '../fields/field-help.tsx'
import type { ProfileSection } from './use-profile-editing.ts'

type FieldOf<Type> = {
  [Name in keyof Workspace]: Type extends Workspace[Name] ? Name : never
}[keyof Workspace]

interface ProfileFieldProps {
  section: ProfileSection
  label: string
  isRequired?: boolean
  isOptional?: boolean
  help?: FieldHelpContent
  className?: string
  /** Stands below the control. */
  children?: ReactNode
}

interface FrameProps extends Omit<ProfileFieldProps, 'section'> {
  id: string
  control: ReactNode
}

const Frame = ({ id, control, help, children, ...props }: FrameProps) => (
  <Field {...props} htmlFor={id} help={help && <FieldHelp label={props.label} {...help} />}>
    {control}
    {children}
  </Field>
)

interface TextProps extends ProfileFieldProps {
  field: FieldOf<string>
  placeholder?: string
  type?: 'text' | 'email'
  maxLength?: number
  isLong?: boolean
  /** What the field takes of a typed or pasted text. */
  format?: (text: string) => string
}

export function ProfileText({
  section,
  field,
  placeholder,
  type,
  maxLength,
  isLong,
  format = String,
  ...frame
}: TextProps) {
  const id = useId()
  const control = {
    id,
    placeholder: section.isEditing ? placeholder : '—',
    maxLength,
    disabled: section.isLocked,
    value: String(section.shown[field] ?? ''),
    onChange: ({ target }: { target: { value: string } }) => section.change({ [field]: format(target.value) }),
  }
  return <Frame id={id} {...frame} control={isLong ? <Textarea {...control} /> : <Input type={type} {...control} />} />
}

interface NumberProps extends ProfileFieldProps {
  field: FieldOf<number>
  placeholder?: string
  isWhole?: boolean
}

export function ProfileNumber({ section, field, placeholder, isWhole = false, ...frame }: NumberProps) {
  const id = useId()
  const read = (text: string) => {
    if (text === '') return null
    return isWhole ? Math.trunc(Number(text)) : Number(text)
  }
  return (
    <Frame
      id={id}
      {...frame}
      control={
        <Input
          id={id}
          type="number"
          min={0}
          step={isWhole ? 1 : 0.01}
          placeholder={section.isEditing ? placeholder : '—'}
          disabled={section.isLocked}
          value={String(section.shown[field] ?? '')}
          onChange={({ target }) => section.change({ [field]: read(target.value) })}
        />
      }
    />
  )
}

export function ProfileDay({ section, field, ...frame }: ProfileFieldProps & { field: FieldOf<string> }) {
  const id = useId()
  return (
    <Frame
      id={id}
      {...frame}
      control={
        <DayInput
          id={id}
          disabled={section.isLocked}
          placeholder={section.isEditing ? undefined : '—'}
          value={String(section.shown[field] ?? '')}
          onChange={(day) => section.change({ [field]: day || null })}
        />
      }
    />
  )
}

interface ChoiceProps extends ProfileFieldProps {
  field: FieldOf<string>
  options: readonly Option[]
  placeholder?: string
  /** Shown, but not stored, until something is chosen. */
  standard?: string
  /** The choice can be taken back. */
  isClearable?: boolean
}

export function ProfileChoice({
  section,
  field,
  options,
  placeholder,
  standard,
  isClearable = false,
  ...frame
}: ChoiceProps) {
  const id = useId()
  const canClear = isClearable && section.isEditing
  const control = {
    id,
    options,
    placeholder: isClearable && !canClear ? '—' : placeholder,
    disabled: section.isLocked,
    value: String(section.shown[field] ?? standard ?? ''),
    onChange: (value: string | null) => section.change({ [field]: value }),
  }
  return <Frame id={id} {...frame} control={canClear ? <OptionalChoice {...control} /> : <Choice {...control} />} />
}
