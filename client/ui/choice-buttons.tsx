import type { Option } from '#domain/options.ts'
import { Button } from './button.tsx'
import { cn } from './cn.ts'

interface ChoiceButtonsProps<Value extends string> {
  label: string
  value: Value
  options: readonly (Option<Value> & { count?: number })[]
  onChange: (value: Value) => void
  className?: string
}

/** More choices than fit into `Segments`, all in sight: they narrow or change what stands below. */
export const ChoiceButtons = <Value extends string>({
  label,
  value,
  options,
  onChange,
  className,
}: ChoiceButtonsProps<Value>) => (
  <fieldset aria-label={label} className={cn('flex min-w-0 flex-wrap gap-1.5', className)}>
    {options.map((option) => (
      <Button
        key={option.value}
        type="button"
        size="sm"
        variant={option.value === value ? 'default' : 'outline'}
        aria-pressed={option.value === value}
        onClick={() => onChange(option.value)}
      >
        {option.label}
        {!!option.count && <span className="text-xs tabular-nums">{option.count}</span>}
      </Button>
    ))}
  </fieldset>
)
