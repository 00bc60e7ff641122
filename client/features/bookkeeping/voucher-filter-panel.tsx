import { useId } from 'react'
import { useToday } from '#client/core/today.ts'
import { Choice } from '#client/ui/choice.tsx'
import { DatePicker } from '#client/ui/date-picker.tsx'
import { DateRangePresetSelect } from '#client/ui/date-range-preset-select.tsx'
import { Field } from '#client/ui/field.tsx'
import { SearchInput } from '#client/ui/search-input.tsx'
import { Tabs, TabsList, TabsTrigger } from '#client/ui/tabs.tsx'
import type { VoucherStatusCounts } from '#domain/bookkeeping/api.ts'
import { type VoucherSource, VoucherSourceBadges } from '#domain/bookkeeping/vouchers.ts'
import type { DateRange } from '#domain/date-presets.ts'
import type { Option } from '#domain/options.ts'
import { type VoucherFilters, VoucherStatusTabs } from './voucher-filters.ts'

export const scopeOf = ({ startDate, endDate }: DateRange): string =>
  startDate || endDate ? `${startDate || '不限'} 至 ${endDate || '不限'}` : '全部日期（不限时间）'

export const StatusTabs = ({ filters, counts }: { filters: VoucherFilters; counts: VoucherStatusCounts }) => (
  <Tabs value={filters.tab} onValueChange={filters.chooseTab} className="min-w-0 max-w-full">
    <TabsList aria-label="凭证状态">
      {VoucherStatusTabs.map(({ value, label, count }) => (
        // The list below is the same for all tabs, so none of them has a panel of its own.
        <TabsTrigger key={value} value={value} aria-controls={undefined}>
          {label} ({count(counts)})
        </TabsTrigger>
      ))}
    </TabsList>
  </Tabs>
)

const sources: readonly Option<VoucherFilters['source']>[] = [
  { value: 'all', label: '全部来源' },
  ...Object.entries(VoucherSourceBadges).map(([value, { label }]) => ({ value: value as VoucherSource, label })),
]

export function FilterPanel({ filters }: { filters: VoucherFilters }) {
  const id = useId()
  const { range, setRange } = filters
  return (
    <div className="grid grid-cols-2 items-end gap-3 lg:grid-cols-[minmax(8rem,2fr)_repeat(4,minmax(8.25rem,1fr))]">
      <Field label="搜索" htmlFor={`${id}search`} className="max-lg:col-span-2">
        <SearchInput
          id={`${id}search`}
          placeholder="搜索凭证号/摘要"
          value={filters.search}
          onChange={filters.setSearch}
        />
      </Field>
      <Field label="开始日期" htmlFor={`${id}start`}>
        <DatePicker
          id={`${id}start`}
          value={range.startDate}
          onChange={(event) => setRange({ ...range, startDate: event.target.value })}
        />
      </Field>
      <Field label="结束日期" htmlFor={`${id}end`}>
        <DatePicker
          id={`${id}end`}
          value={range.endDate}
          onChange={(event) => setRange({ ...range, endDate: event.target.value })}
        />
      </Field>
      <DateRangePresetSelect {...range} today={useToday()} onChange={setRange} />
      <Field label="凭证来源" htmlFor={`${id}source`}>
        <Choice id={`${id}source`} value={filters.source} options={sources} onChange={filters.setSource} />
      </Field>
    </div>
  )
}
