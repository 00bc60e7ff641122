import { useToday } from '#client/core/today.ts'
import { DateRangeFilter } from '#client/ui/date-range-preset-select.tsx'
import { FilterChoice } from '#client/ui/filter-bar.tsx'
import { Tabs, TabsList, TabsTrigger } from '#client/ui/tabs.tsx'
import type { VoucherStatusCounts } from '#domain/bookkeeping/api.ts'
import { type VoucherSource, VoucherSourceBadges } from '#domain/bookkeeping/vouchers.ts'
import type { DateRange } from '#domain/date-presets.ts'
import type { Option } from '#domain/options.ts'
import { type VoucherFilters, VoucherStatusTabs } from './voucher-filters.ts'

export const scopeOf = ({ startDate, endDate }: DateRange): string =>
  startDate || endDate ? `${startDate || '不限'} 至 ${endDate || '不限'}` : '全部日期（不限时间）'

interface StatusTabsProps {
  filters: VoucherFilters
  /** Before there are any, no figure stands there: 0 would be a wrong one. */
  counts: VoucherStatusCounts | undefined
}

export const StatusTabs = ({ filters, counts }: StatusTabsProps) => (
  <Tabs value={filters.tab} onValueChange={filters.chooseTab} className="min-w-0 max-w-full overflow-x-auto">
    <TabsList aria-label="凭证状态">
      {VoucherStatusTabs.filter(({ value }) => value !== 'to_post' || value === filters.tab).map(
        ({ value, label, count }) => (
          // The list below is the same for all tabs, so none of them has a panel of its own.
          <TabsTrigger
            key={value}
            value={value}
            aria-controls={undefined}
            className="gap-1 font-normal data-[state=active]:font-semibold @max-4xl:px-1.5 @max-5xl:px-2"
          >
            {label}
            {counts && (
              <span className="font-normal text-muted-foreground tabular-nums @max-4xl:text-xs">{` (${count(counts)})`}</span>
            )}
          </TabsTrigger>
        ),
      )}
    </TabsList>
  </Tabs>
)

const sources: readonly Option<VoucherFilters['source']>[] = [
  { value: 'all', label: '全部来源' },
  ...Object.entries(VoucherSourceBadges).map(([value, { label }]) => ({ value: value as VoucherSource, label })),
]

export const VoucherListFilters = ({ filters }: { filters: VoucherFilters }) => (
  <>
    <DateRangeFilter value={filters.range} today={useToday()} onChange={filters.setRange} />
    <FilterChoice
      label="凭证来源"
      className="md:min-w-30 @min-filter-names:min-w-41"
      value={filters.source}
      options={sources}
      onChange={filters.setSource}
    />
  </>
)
