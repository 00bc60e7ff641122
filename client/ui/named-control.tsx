import type { ComponentProps, ReactNode } from 'react'
import type { Option } from '#domain/options.ts'
import { cn } from './cn.ts'
import { ignoreKeysWhileComposing } from './composing.ts'
import { Select, SelectOptions, SelectTrigger, SelectValue } from './select.tsx'

/** A field's name inside its frame, where no line above it can be spared. The control says it too, for all who listen. */
export const NameInside = ({ className, children }: { className?: string | undefined; children: ReactNode }) => (
  <span aria-hidden className={cn('shrink-0 text-muted-foreground text-xs', className)}>
    {children}
  </span>
)

/** The frame of a field that holds more than its control. */
export const sharedFrame = cn(
  'field-frame relative flex h-control w-full min-w-0 items-center gap-2 rounded-control-web bg-background px-control-x',
  'text-control focus-within:outline-ring has-[[aria-invalid=true]]:border-destructive',
  'has-[[aria-invalid=true]]:focus-within:outline-destructive has-disabled:opacity-50',
)

export const NamedInput = ({ label, className, onKeyDown, ...props }: ComponentProps<'input'> & { label: string }) => (
  <label className={cn(sharedFrame, className)}>
    <NameInside>{label}</NameInside>
    <input
      aria-label={label}
      autoComplete="off"
      className="h-full w-0 min-w-0 flex-1 bg-transparent outline-none placeholder:text-muted-foreground"
      onKeyDown={ignoreKeysWhileComposing(onKeyDown)}
      {...props}
    />
  </label>
)

export interface NamedChoiceProps<Value extends string> {
  label: string
  /** What stands before the value, where the whole name is long. */
  short?: string
  value: Value
  options: readonly Option<Value>[]
  onChange: (value: Value) => void
  placeholder?: string
  className?: string
  nameClassName?: string
}

export const NamedChoice = <Value extends string>({
  label,
  short = label,
  value,
  options,
  onChange,
  placeholder = '请选择',
  className,
  nameClassName,
}: NamedChoiceProps<Value>) => (
  <Select value={value} onValueChange={(chosen) => onChange(chosen as Value)}>
    <SelectTrigger aria-label={label} className={className}>
      <div className="flex min-w-0 items-center gap-2">
        <NameInside className={nameClassName}>{short}</NameInside>
        <SelectValue placeholder={placeholder} />
      </div>
    </SelectTrigger>
    <SelectOptions options={options} />
  </Select>
)
