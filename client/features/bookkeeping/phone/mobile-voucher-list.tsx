/*
 * Shows the voucher list and the open voucher as one phone page, for both the list's and the
 * detail's address. `useOpenVoucher` reads from the address which voucher is open, and moves links
 * that name one at the list's address over to the detail address. In the list, status, month and
 * search become the query of `useVoucherPages`; its entries pass a filter for vouchers still being
 * changed before `VoucherRows` draws them, and the rows report their visible range back to
 * `list.showRows`.
 */
import { PlusIcon } from '@phosphor-icons/react/Plus'
import { useEffect, useMemo, useState } from 'react'
import { Link, useLocation, useNavigate, useSearchParams } from 'react-router'
import { refresh } from '#client/core/cache/client.ts'
import { useBookCurrency } from '#client/core/workspace/book-currency.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { PagedCard } from '#client/shell/phone/paged-card.tsx'
import { useLinkedFilter, useLinkedMonth } from '#client/shell/phone/use-linked-filter.ts'
import { useVisit } from '#client/shell/phone/use-visit.ts'
import { Button } from '#client/ui/button.tsx'
import { FilterSearch } from '#client/ui/filter-bar.tsx'
import { FilterTabs } from '#client/ui/filter-tabs.tsx'
import { ListBesideDetail } from '#client/ui/list-beside-detail.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
import { useDebouncedValue } from '#client/ui/use-debounced-value.ts'
import { journalEntriesApi } from '#domain/bookkeeping/api.ts'
import { type Day, lastOfMonth, monthOf } from '#domain/dates.ts'
import { formatAmount, formatCount, sumOf, toCents } from '#domain/money.ts'
import { useVoucherPages } from '../voucher-pages.ts'
import { useWaitingVouchers, WaitingVouchers } from '../waiting-vouchers.tsx'
import { MobileVoucherDetail } from './mobile-voucher-detail.tsx'
import { MonthSwitcher } from './month-switcher.tsx'
import { VoucherRows } from './voucher-rows.tsx'
import { VoucherStatusFilters } from './voucher-states.ts'

/** News and older links name a voucher at the list's address, which has no way back from it. */
function useOpenVoucher(): string | undefined {
  const { pathname, state } = useLocation()
  const [parameters] = useSearchParams()
  const navigate = useNavigate()
  // The address wins over the navigation state. That state is untyped and may hold anything, hence
  // the check for a string below.
  const linked: unknown = parameters.get('id') ?? state?.openEntryId
  const id = typeof linked === 'string' ? linked : undefined
  const isAtList = pathname === '/journal-entries'
  // Acts only at the list's address. The navigation changes the path, so `isAtList` turns false
  // and the effect doesn't repeat itself.
  useEffect(() => {
    if (!id || !isAtList) return
    // Somebody has changed it, which a copy read before wouldn't show.
    void refresh(['journal-entry'])
    // `replace` removes the linking address from the history; with it still there, going back
    // would lead straight to the voucher again.
    void navigate(`/journal-entries/detail?id=${encodeURIComponent(id)}`, { replace: true })
  }, [id, isAtList, navigate])
  // `undefined` means that no voucher is open, and is returned only at the list's address. The
  // detail address yields a string even without an id, so the page still shows its detail side.
  return id ?? (isAtList ? undefined : '')
}

/** The list and its open voucher: one page, so that the list keeps its place. */
export default function MobileVoucherPage() {
  const openId = useOpenVoucher()
  // A changed visit remounts list and detail together, which drops local state such as the typed
  // search.
  const visit = useVisit(openId !== undefined)
  // The detail is keyed by voucher, so an open dialog or edit never carries over to the next one.
  return (
    <ListBesideDetail
      key={visit}
      list={<MobileVoucherList openId={openId} />}
      detail={openId !== undefined && <MobileVoucherDetail key={openId} id={openId} />}
      hint={['选择左侧的凭证查看详情', '可在此查看分录明细、关联证据与关联发票']}
    />
  )
}

function MobileVoucherList({ openId }: { openId: string | undefined }) {
  const mayCreate = usePermissions().may(journalEntriesApi.create)
  // Status and month may come from a link, as in `?status=to_post`; the typed search is local to
  // this list.
  const [status, setStatus] = useLinkedFilter('status', VoucherStatusFilters, 'all')
  const [month, setMonth] = useLinkedMonth()
  const firstDay: Day = month && `${month}-01`
  const [typed, setTyped] = useState('')
  // The field follows each key at once, while the query waits for a pause. Text of spaces alone
  // counts as no search.
  const search = useDebouncedValue(typed).trim()
  // A filter that isn't set is left out of the query instead of being sent empty. The month
  // `2026-02` gives `2026-02-01` as `start_date` and the last day of that month as `end_date`.
  const list = useVoucherPages({
    ...(month && { start_date: firstDay, end_date: lastOfMonth(firstDay) }),
    ...(status !== 'all' && { status }),
    ...(search && { search }),
  })
  const waiting = useWaitingVouchers()
  // What is being changed stands above the list until the service has it.
  const changing = waiting.map(({ entryId }) => entryId).join()
  // The ids are joined into a string because strings compare by content: `shown` keeps its array
  // while neither the list nor the ids change. While the list loads it stays undefined, which is
  // not the same as empty.
  const shown = useMemo(() => list.data?.filter(({ id }) => !changing.includes(id)), [list.data, changing])
  // The card gets the filtered `shown`, but `Totals` the whole `list`, so a voucher that is
  // waiting above still counts in the totals.
  return (
    <PageContainer className="grid max-w-xl grid-cols-1 content-start gap-2.5 sideways:max-w-none sideways:grid-cols-2">
      <div className="flex min-w-0 items-center gap-2 sideways:order-1">
        <FilterSearch placeholder="搜索凭证号或摘要" value={typed} onChange={setTyped} />
        {mayCreate && (
          <Button asChild>
            <Link to="/journal-entries/new">
              <PlusIcon aria-hidden />
              新建
            </Link>
          </Button>
        )}
      </div>
      <FilterTabs isStrip label="凭证状态" value={status} options={VoucherStatusFilters} onChange={setStatus} />
      <div className="grid grid-cols-1 gap-2.5 empty:hidden sideways:order-2 sideways:col-span-full">
        {waiting.length > 0 && <WaitingVouchers vouchers={waiting} />}
      </div>
      <PagedCard
        list={{ ...list, data: shown }}
        what="凭证"
        empty="暂无凭证记录"
        className="sideways:order-3 sideways:col-span-full"
        head={
          <div className="border-b sideways:flex sideways:items-center">
            <MonthSwitcher month={firstDay || undefined} onChange={(day) => setMonth(day ? monthOf(day) : '')} />
            <Totals list={list} isSearch={search !== ''} />
          </div>
        }
      >
        {(entries) => <VoucherRows entries={entries} openId={openId} onRowsShown={list.showRows} />}
      </PagedCard>
    </PageContainer>
  )
}

interface TotalsProps {
  list: ReturnType<typeof useVoucherPages>
  isSearch: boolean
}

/** The service counts and adds up all vouchers of a month and status; among them a search finds what is listed here. */
function Totals({ list: { data = [], totals, hasMore }, isSearch }: TotalsProps) {
  const currency = useBookCurrency()
  // A search adds up the listed entries in whole cents, so no rounding creeps in; otherwise the
  // service's own sum is taken.
  const sum = (side: 'total_debit' | 'total_credit') =>
    isSearch ? sumOf(data.map((entry) => toCents(entry[side]))) : totals?.[side]
  // With more pages to come the listed entries are only a part, and their sum would pass for the
  // whole. Both sides then stay undefined and aren't shown.
  const [debit, credit] = isSearch && hasMore ? [] : [sum('total_debit'), sum('total_credit')]
  // The count of a search is shown even when incomplete, marked with a plus: one entry listed and
  // more to come reads `1+`. Nothing appears until the service's totals are there, even for a
  // search.
  const count = isSearch ? data.length : totals?.count
  return (
    <p className="flex min-h-8 flex-1 flex-wrap items-center gap-x-3 border-t bg-sidebar px-3 text-muted-foreground text-xs tabular-nums sideways:min-h-11 sideways:border-t-0">
      {totals && count !== undefined && (
        <span className="mr-auto">
          共 {formatCount(count)}
          {isSearch && hasMore && '+'} 条
        </span>
      )}
      {totals && debit !== undefined && <span>借 {formatAmount(debit, currency)}</span>}
      {totals && credit !== undefined && <span>贷 {formatAmount(credit, currency)}</span>}
    </p>
  )
}
