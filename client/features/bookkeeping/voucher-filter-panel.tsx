import { useId } from 'react'
import { useToday } from '#client/core/today.ts'
import { DatePicker } from '#client/ui/date-picker.tsx'
import { DateRangePresetSelect } from '#client/ui/date-range-preset-select.tsx'
import { Input } from '#client/ui/input.tsx'
import { Label } from '#client/ui/label.tsx'
import { Select, SelectContent, SelectItem, SelectTrigger, SelectValue } from '#client/ui/select.tsx'
import { Tabs, TabsList, TabsTrigger } from '#client/ui/tabs.tsx'
import type { VoucherStatusCounts } from '#domain/bookkeeping/api.ts'
import { VoucherSourceBadges } from '#domain/bookkeeping/vouchers.ts'
import type { DateRange } from '#domain/date-presets.ts'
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

export function FilterPanel({ filters }: { filters: VoucherFilters }) {
  const id = useId()
  const { range, setRange } = filters
  return (
    <div className="grid grid-cols-2 items-end gap-3 lg:grid-cols-[minmax(8rem,2fr)_repeat(4,minmax(8.25rem,1fr))]">
      <div className="grid gap-1.5 max-lg:col-span-2">
        <Label htmlFor={`${id}search`}>搜索</Label>
        <Input
          id={`${id}search`}
          type="search"
          placeholder="搜索凭证号/摘要"
          value={filters.search}
          onChange={(event) => filters.setSearch(event.target.value)}
        />
      </div>
      <div className="grid gap-1.5">
        <Label htmlFor={`${id}start`}>开始日期</Label>
        <DatePicker
          id={`${id}start`}
          value={range.startDate}
          onChange={(event) => setRange({ ...range, startDate: event.target.value })}
        />
      </div>
      <div className="grid gap-1.5">
        <Label htmlFor={`${id}end`}>结束日期</Label>
        <DatePicker
          id={`${id}end`}
          value={range.endDate}
          onChange={(event) => setRange({ ...range, endDate: event.target.value })}
        />
      </div>
      <DateRangePresetSelect {...range} today={useToday()} onChange={setRange} />
      <div className="grid gap-1.5">
        <Label htmlFor={`${id}source`}>凭证来源</Label>
        <Select value={filters.source} onValueChange={(value) => filters.setSource(value as VoucherFilters['source'])}>
          <SelectTrigger id={`${id}source`}>
            <SelectValue />
          </SelectTrigger>
          <SelectContent>
            <SelectItem value="all">全部来源</SelectItem>
            {Object.entries(VoucherSourceBadges).map(([value, { label }]) => (
              <SelectItem key={value} value={value}>
                {label}
              </SelectItem>
            ))}
          </SelectContent>
        </Select>
      </div>
    </div>
  )
}
