import { useEffect, useRef, useState } from 'react'
import { useSearchParams } from 'react-router'
import { useToday } from '#client/core/today.ts'
import { withParameters } from '#client/core/with-parameters.ts'
import type { JournalEntry, VoucherStatusCounts } from '#domain/bookkeeping/api.ts'
import type { VoucherSource } from '#domain/bookkeeping/vouchers.ts'
import { OpenWork } from '#domain/counts.ts'
import type { DateRange } from '#domain/date-presets.ts'
import { type Day, firstOfMonth, lastOfMonth, readMonth } from '#domain/dates.ts'

export const VoucherStatusTabs = [
  { value: 'all', label: '全部', count: (counts: VoucherStatusCounts) => counts.all },
  { value: 'pending', label: '待处理', count: OpenWork.vouchers },
  { value: 'draft', label: '草稿', count: (counts: VoucherStatusCounts) => counts.draft },
  { value: 'pending_review', label: '待审核', count: (counts: VoucherStatusCounts) => counts.pending_review },
  { value: 'approved', label: '已审核 / 已过账', count: (counts: VoucherStatusCounts) => counts.approved },
  { value: 'rejected', label: '已拒绝', count: (counts: VoucherStatusCounts) => counts.rejected },
  /** Part of another tab, so it only stands there while a link leads to it. */
  { value: 'to_post', label: '待过账', count: (counts: VoucherStatusCounts) => counts.to_post },
] as const
export type StatusTab = (typeof VoucherStatusTabs)[number]['value']

export function parseStatusParam(status: string | null): StatusTab | undefined {
  const first = status?.split(',')[0]?.trim()
  const wanted = first === 'posted' ? 'approved' : first
  return VoucherStatusTabs.find(({ value }) => value !== 'all' && value === wanted)?.value
}

/** What a link asks for; the phone's list names a whole month. */
function linkedDays(parameters: URLSearchParams): DateRange {
  const month = readMonth(parameters.get('month') ?? '')
  if (month) return { startDate: `${month}-01`, endDate: lastOfMonth(`${month}-01`) }
  return { startDate: parameters.get('start_date') ?? '', endDate: parameters.get('end_date') ?? '' }
}

/** The address names the status and, when a link brought them, the days; everything else is the page's own. */
export function useVoucherFilters() {
  const [parameters, setParameters] = useSearchParams()
  const today = useToday()
  const status = parameters.get('status')
  const linked = linkedDays(parameters)
  const isLinked = linked.startDate !== '' || linked.endDate !== ''

  const [tab, setTab] = useState<StatusTab>(parseStatusParam(status) ?? 'all')
  const [chosen, setRange] = useState<DateRange | null>(isLinked || status ? linked : null)
  // Until somebody chooses days, the list moves on with the calendar.
  const range = chosen ?? { startDate: firstOfMonth(today), endDate: today }
  const [source, setSource] = useState<VoucherSource | 'all'>('all')
  const [search, setSearch] = useState('')

  const seen = useRef(`${status} ${linked.startDate} ${linked.endDate}`)
  useEffect(() => {
    const present = `${status} ${linked.startDate} ${linked.endDate}`
    if (present === seen.current) return
    seen.current = present
    if (!status && !parameters.has('month')) return
    setTab((tab) => parseStatusParam(status) ?? tab)
    setRange({ startDate: linked.startDate, endDate: linked.endDate })
  }, [status, linked.startDate, linked.endDate, parameters])

  const chooseTab = (value: string) => {
    const chosen = VoucherStatusTabs.find((one) => one.value === value)?.value ?? 'all'
    setTab(chosen)
    setParameters(withParameters({ status: chosen === 'all' ? null : chosen }), { replace: true })
  }
  /** Widens the days until they hold that of a voucher that was saved. */
  const revealDay = (day: Day) => {
    const { startDate, endDate } = range
    const [isEarlier, isLater] = [startDate !== '' && day < startDate, endDate !== '' && day > endDate]
    if (isEarlier || isLater) setRange({ startDate: isEarlier ? day : startDate, endDate: isLater ? day : endDate })
  }
  /** Leaves whatever would keep a new voucher out of the list. */
  const reveal = ({ entry_date, status, source_type }: JournalEntry) => {
    revealDay(entry_date)
    if (tab !== status && !(tab === 'pending' && status === 'draft')) setTab('all')
    if (source !== source_type) setSource('all')
    setSearch('')
  }
  return { tab, chooseTab, range, setRange, source, setSource, search, setSearch, revealDay, reveal }
}
export type VoucherFilters = ReturnType<typeof useVoucherFilters>
