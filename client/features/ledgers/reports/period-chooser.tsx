/*
 * Lets the user pick an accounting period by its name and status. The choice is held by the
 * caller, which gets the id of the chosen period through `onChange`.
 */
import { useToday } from '#client/core/today.ts'
import { Select, SelectContent, SelectOptions, SelectTrigger, SelectValue } from '#client/ui/select.tsx'
import { reportPeriodStatus } from '#domain/ledgers/report-periods.ts'
import type { AccountingPeriod } from '#domain/period/api.ts'
import { PeriodStatusNames, periodName } from '#domain/period/periods.ts'

interface PeriodChooserProps {
  periods: readonly AccountingPeriod[]
  value: string
  onChange: (id: string) => void
  isSmallScale: boolean
}

export function PeriodChooser({ periods, value, onChange, isSmallScale }: PeriodChooserProps) {
  const today = useToday()
  // The status is worked out against today's date, so a label can change from one day to the next
  // while the period stays the same.
  const options = periods.map((period) => ({
    value: period.id,
    label: `${periodName(period)} (${PeriodStatusNames[reportPeriodStatus(period, today)]})`,
  }))
  // `isSmallScale` filters nothing here; it only adds the reason for an empty list. The caller has
  // to pass the periods that may be chosen.
  return (
    <Select value={value} onValueChange={onChange}>
      <SelectTrigger aria-label="会计期间" className="md:w-56">
        <SelectValue placeholder="选择会计期间" />
      </SelectTrigger>
      {options.length > 0 ? (
        <SelectOptions options={options} />
      ) : (
        <SelectContent>
          <div className="px-3 py-2 text-muted-foreground text-sm">
            <p>暂无可用期间</p>
            {isSmallScale && <p className="text-xs">小规模纳税人仅显示季度和年度期间</p>}
          </div>
        </SelectContent>
      )}
    </Select>
  )
}
