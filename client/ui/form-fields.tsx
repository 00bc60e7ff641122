import type { ComponentProps, ReactElement } from 'react'
import type { Control, ControllerRenderProps, FieldPath, FieldValues } from 'react-hook-form'
import { labelIn, type Option } from '#domain/options.ts'
import { AmountInput } from './amount-input.tsx'
import { Choice } from './choice.tsx'
import { cn } from './cn.ts'
import { DayInput } from './day-input.tsx'
import type { FieldTexts } from './field.tsx'
import { FormControl, FormDescription, FormField, FormItem, FormLabel, FormMessage, FormTheirs } from './form.tsx'
import { Input } from './input.tsx'
import { MonthInput } from './month-input.tsx'
import { Switch } from './switch.tsx'
import { Textarea } from './textarea.tsx'

/** Where a field belongs in its form, and what is written around its control. */
interface Bound<Values extends FieldValues, Sent> extends FieldTexts {
  control: Control<Values, unknown, Sent>
  name: FieldPath<Values>
}

type Binding = ControllerRenderProps<FieldValues, string>

interface BoundFieldProps<Values extends FieldValues, Sent> extends Bound<Values, Sent> {
  /** Where a value isn't what people read. */
  textOf?: (value: string) => string
  /** Draws the control, as a single element that takes an id and what assistive technology needs. */
  children: (field: Binding) => ReactElement
}

/** Any control of a form under its name, with its hint and what is wrong with it. */
export const BoundField = <Values extends FieldValues, Sent>({
  control,
  name,
  hint,
  className,
  textOf,
  children,
  ...texts
}: BoundFieldProps<Values, Sent>) => (
  <FormField
    control={control}
    name={name}
    render={({ field }) => (
      <FormItem className={className}>
        <FormLabel {...texts} />
        {/* What only some kinds of a record have isn't there before it is typed. */}
        <FormControl>{children({ ...field, value: field.value ?? '' } as unknown as Binding)}</FormControl>
        <FormMessage />
        <FormTheirs value={field.value} textOf={textOf} />
        {hint && <FormDescription>{hint}</FormDescription>}
      </FormItem>
    )}
  />
)

/** What is said of the field apart from what its control takes. */
const parted = <Values extends FieldValues, Sent, Rest extends object>({
  control,
  name,
  label,
  isRequired,
  isOptional,
  hint,
  help,
  className,
  ...rest
}: Bound<Values, Sent> & Rest) => ({
  field: { control, name, label, isRequired, isOptional, hint, help, className },
  rest,
})

type Without<Props> = Omit<Props, 'name' | 'className' | 'value' | 'onChange' | 'defaultValue' | 'ref'>

export function TextField<V extends FieldValues, S>(props: Bound<V, S> & Without<ComponentProps<typeof Input>>) {
  const { field, rest } = parted(props)
  return <BoundField {...field}>{(bound) => <Input autoComplete="off" {...rest} {...bound} />}</BoundField>
}

export function LongTextField<V extends FieldValues, S>(props: Bound<V, S> & Without<ComponentProps<typeof Textarea>>) {
  const { field, rest } = parted(props)
  return <BoundField {...field}>{(bound) => <Textarea {...rest} {...bound} />}</BoundField>
}

export function AmountField<V extends FieldValues, S>(
  props: Bound<V, S> & Without<ComponentProps<typeof AmountInput>>,
) {
  const { field, rest } = parted(props)
  return <BoundField {...field}>{(bound) => <AmountInput {...rest} {...bound} />}</BoundField>
}

export function DayField<V extends FieldValues, S>(props: Bound<V, S> & Without<ComponentProps<typeof DayInput>>) {
  const { field, rest } = parted(props)
  return <BoundField {...field}>{(bound) => <DayInput {...rest} {...bound} />}</BoundField>
}

export const MonthField = <V extends FieldValues, S>(props: Bound<V, S>) => (
  <BoundField {...props}>
    {(bound) => <MonthInput placeholder="例如 2026-03" className="w-full max-md:w-full" {...bound} />}
  </BoundField>
)

interface Choosing {
  options: readonly Option[]
  placeholder?: string
  disabled?: boolean
  /** What else a choice changes. */
  onChosen?: (value: string) => void
}

export function ChoiceField<V extends FieldValues, S>(props: Bound<V, S> & Choosing) {
  const { field, rest } = parted(props)
  const { onChosen, ...choice } = rest as Choosing
  return (
    <BoundField {...field} textOf={labelIn(choice.options, '')}>
      {({ onChange, ...bound }) => (
        <Choice
          {...choice}
          {...bound}
          onChange={(value) => {
            onChange(value)
            onChosen?.(value)
          }}
        />
      )}
    </BoundField>
  )
}

interface SwitchProps<V extends FieldValues, S> extends Bound<V, S> {
  disabled?: boolean
  /** What else it changes. */
  onSwitched?: (isOn: boolean) => void
}

const besideItsName =
  'grid-cols-[1fr_auto] items-center gap-x-4 [&>:not(:nth-child(2))]:col-start-1 [&>:nth-child(2)]:row-span-2 [&>:nth-child(2)]:row-start-1 [&>:nth-child(2)]:col-start-2'

/** For a setting that is on or off: the switch stands at the right of its name and hint. */
export function SwitchField<V extends FieldValues, S>({
  className,
  disabled,
  onSwitched,
  ...props
}: SwitchProps<V, S>) {
  return (
    <BoundField {...props} className={cn(besideItsName, className)}>
      {({ value, onChange, ...bound }) => (
        <Switch
          {...bound}
          disabled={disabled}
          checked={value === true}
          onCheckedChange={(isOn) => {
            onChange(isOn)
            onSwitched?.(isOn)
          }}
        />
      )}
    </BoundField>
  )
}
