import { Toggle } from '#client/ui/toggle.tsx'
import { AlertDayChoices } from '#domain/legal/contracts/catalogues.ts'
import { toggledAlertDays } from '#domain/legal/contracts/form.ts'

interface AlertDayChipsProps {
  value: readonly number[]
  onChange: (days: number[]) => void
}

/** How many days before a contract's end people hear of it. */
export const AlertDayChips = ({ value, onChange }: AlertDayChipsProps) => (
  // biome-ignore lint/a11y/useSemanticElements: a fieldset would be a second form field around them
  <div role="group" aria-label="到期提醒" className="flex flex-wrap gap-1.5">
    {AlertDayChoices.map((days) => (
      <Toggle
        key={days}
        variant="outline"
        size="sm"
        pressed={value.includes(days)}
        className="data-[state=on]:border-primary/40 data-[state=on]:bg-primary/8 data-[state=on]:text-primary"
        onPressedChange={() => onChange(toggledAlertDays(value, days))}
      >
        提前 {days} 天
      </Toggle>
    ))}
  </div>
)
