import { RadioGroup as RadioGroupPrimitive } from 'radix-ui'
import type { Option } from '#domain/options.ts'
import { cn } from './cn.ts'

const tones = {
  primary: 'data-[state=checked]:bg-primary/8 data-[state=checked]:text-primary',
  info: 'data-[state=checked]:bg-info/10 data-[state=checked]:text-info',
  warning: 'data-[state=checked]:bg-warning/10 data-[state=checked]:text-warning',
  destructive: 'data-[state=checked]:bg-destructive/10 data-[state=checked]:text-destructive',
}

interface Segment<Value extends string> extends Option<Value> {
  /** A second line. */
  note?: string
  /** Of the segment while it is chosen. */
  tone?: keyof typeof tones
}

interface SegmentsProps<Value extends string> {
  label: string
  value: Value
  options: readonly Segment<Value>[]
  onChange: (value: Value) => void
  className?: string
  id?: string
}

/** Two to four choices that all deserve to be seen, in one frame. */
export const Segments = <Value extends string>({
  label,
  value,
  options,
  onChange,
  className,
  ...props
}: SegmentsProps<Value>) => (
  <RadioGroupPrimitive.Root
    aria-label={label}
    value={value}
    onValueChange={(chosen) => onChange(chosen as Value)}
    {...props}
    className={cn('flex min-h-control rounded-control-web border border-input bg-background', className)}
  >
    {options.map(({ value: own, label: name, note, tone = 'primary' }) => (
      <RadioGroupPrimitive.Item
        key={own}
        value={own}
        aria-label={note ? `${name}：${note}` : undefined}
        className={cn(
          'focus-ring relative min-w-0 flex-1 border-input/60 border-r px-1.5 text-sm transition-colors duration-micro',
          'first:rounded-l-[inherit] last:rounded-r-[inherit] last:border-r-0 hover:bg-accent',
          'data-[state=checked]:font-medium',
          tones[tone],
        )}
      >
        {name}
        {note && <span className="block font-normal text-muted-foreground text-xs">{note}</span>}
      </RadioGroupPrimitive.Item>
    ))}
  </RadioGroupPrimitive.Root>
)
