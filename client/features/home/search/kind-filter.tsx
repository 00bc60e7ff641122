import { cn } from '#client/ui/cn.ts'
import type { Option } from '#domain/options.ts'

interface KindFilterProps {
  label: string
  value: string
  options: readonly Option[]
  onChange: (value: string) => void
}

/** Looks like tabs, and is a row of buttons of which one is pressed: they narrow one list and show no other page. */
export const KindFilter = ({ label, value, options, onChange }: KindFilterProps) => (
  <fieldset
    aria-label={label}
    className="flex min-h-tabs-list-compact w-fit min-w-0 max-w-full flex-wrap rounded-tabs-list bg-muted p-tabs-list-inset text-muted-foreground"
  >
    {options.map((option) => (
      <button
        key={option.value}
        type="button"
        aria-pressed={option.value === value}
        className={cn(
          'focus-ring -outline-offset-2 min-h-tabs-trigger-compact shrink-0 rounded-tabs-trigger px-tabs-trigger-x font-medium text-sm',
          'transition-colors duration-micro hover:text-foreground aria-pressed:bg-background aria-pressed:text-foreground',
          'aria-pressed:shadow-sm dark:aria-pressed:bg-secondary',
        )}
        onClick={() => onChange(option.value)}
      >
        {option.label}
      </button>
    ))}
  </fieldset>
)
