import { NotePencilIcon } from '@phosphor-icons/react/NotePencil'
import { PlusIcon } from '@phosphor-icons/react/Plus'
import { SparkleIcon } from '@phosphor-icons/react/Sparkle'
import { useDeferredValue, useEffect, useEffectEvent, useId, useMemo, useRef, useState } from 'react'
import { useLocation, useNavigate } from 'react-router'
import { useEntityDeepLink } from '#client/core/entity-deep-link.ts'
import { reportError, showWarning } from '#client/core/errors/report.ts'
import { queryClient } from '#client/core/query/client.ts'
import { useToday } from '#client/core/today.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { useWorkspaceId } from '#client/core/workspace/workspace-provider.tsx'
import { hasPage } from '#client/shell/pages.ts'
import { BatchSelectionBar, useBatchSelection } from '#client/ui/batch-selection.tsx'
import { Button } from '#client/ui/button.tsx'
import { DatePicker } from '#client/ui/date-picker.tsx'
import { DateRangePresetSelect } from '#client/ui/date-range-preset-select.tsx'
import { EmptyState } from '#client/ui/empty-state.tsx'
import { ErrorState } from '#client/ui/error-state.tsx'
import { Input } from '#client/ui/input.tsx'
import { Label } from '#client/ui/label.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
import { Select, SelectContent, SelectItem, SelectTrigger, SelectValue } from '#client/ui/select.tsx'
import { TableSkeleton } from '#client/ui/skeleton.tsx'
import { Tabs, TabsList, TabsTrigger } from '#client/ui/tabs.tsx'
import { toast } from '#client/ui/toaster.tsx'
import { useIsMobile } from '#client/ui/use-is-mobile.ts'
import type { JournalEntry, VoucherStatusCounts } from '#domain/bookkeeping/api.ts'
import { VoucherSourceBadges } from '#domain/bookkeeping/vouchers.ts'
import type { DateRange } from '#domain/date-presets.ts'
import { EntryDetailDrawer } from './entry-detail-drawer.tsx'
import {
  journalEntryQuery,
  type PlainStep,
  takeStepForAll,
  useJournalEntries,
  useJournalEntryDetail,
} from './journal-entries.ts'
import { useVoucherActions } from './use-voucher-actions.ts'
import { mayTake } from './voucher-actions.ts'
import { VoucherCards } from './voucher-cards.tsx'
import { DeleteVoucherDialog, RejectVoucherDialog } from './voucher-dialogs.tsx'
import { useVoucherFilters, type VoucherFilters, VoucherStatusTabs } from './voucher-filters.ts'
import { isBatchSelectableVoucher, type RowAction } from './voucher-row.tsx'
import { VoucherTable } from './voucher-table.tsx'

export const emptyVoucherStatusCounts: VoucherStatusCounts = {
  all: 0,
  draft: 0,
  pending_review: 0,
  approved: 0,
  rejected: 0,
}
const noEntries: JournalEntry[] = []

const matching = (entries: JournalEntry[], search: string, source: VoucherFilters['source']): JournalEntry[] => {
  const wanted = search.toLowerCase()
  return entries.filter(
    ({ entry_number, description, source_type }) =>
      (source === 'all' || source_type === source) && `${entry_number}\n${description}`.toLowerCase().includes(wanted),
  )
}

/** News of a voucher leads here and names it, whether or not the list holds it. */
function useNamedVoucher(onOpen: (entry: JournalEntry) => void) {
  const { key, state } = useLocation()
  const id: unknown = state?.openEntryId
  const workspaceId = useWorkspaceId()
  const opened = useRef('')
  const open = useEffectEvent(onOpen)
  useEffect(() => {
    if (typeof id !== 'string' || opened.current === key) return
    opened.current = key
    queryClient
      .fetchQuery(journalEntryQuery(workspaceId, id))
      .then(open, (error: unknown) => reportError(error, { action: '打开凭证', entity: '凭证' }))
  }, [id, key, workspaceId])
}

export default function JournalEntryList() {
  const navigate = useNavigate()
  const permissions = usePermissions()
  const filters = useVoucherFilters()
  const { tab, range, source } = filters
  const list = useJournalEntries({
    start_date: range.startDate || undefined,
    end_date: range.endDate || undefined,
    status: tab === 'all' ? undefined : tab,
  })
  const entries = list.data?.entries ?? noEntries
  const search = useDeferredValue(filters.search)
  const shown = useMemo(() => matching(entries, search, source), [entries, search, source])
  const selection = useBatchSelection(shown, isBatchSelectableVoucher)

  const [current, setCurrent] = useState<JournalEntry | null>(null)
  const [open, setOpen] = useState<'drawer' | 'reject' | 'remove' | null>(null)
  const detail = useJournalEntryDetail(open === 'drawer' ? (current?.id ?? null) : null)
  const { linkedId, clearDeepLink } = useEntityDeepLink(list.isPlaceholderData ? undefined : entries, (entry) =>
    show('drawer', entry),
  )
  useNamedVoucher((entry) => show('drawer', entry))
  const show = (what: 'drawer' | 'reject' | 'remove', entry: JournalEntry) => {
    setCurrent(entry)
    setOpen(what)
  }
  const close = () => {
    setOpen(null)
    if (linkedId) clearDeepLink()
  }
  const actions = useVoucherActions()
  const Vouchers = useIsMobile() ? VoucherCards : VoucherTable
  const closeAfter = (work: Promise<boolean>): Promise<boolean> =>
    work.then((isDone) => {
      if (isDone) close()
      return isDone
    })

  const act = (action: RowAction, entry: JournalEntry) => {
    if (action === 'view' || action === 'edit') show('drawer', entry)
    else if (action === 'reject' || action === 'remove') show(action, entry)
    else void actions.take(action, entry)
  }
  const reject = async (entry: JournalEntry, reason: string): Promise<boolean> => {
    if (reason.trim()) return closeAfter(actions.reject(entry, reason))
    showWarning('请输入拒绝原因')
    return false
  }
  const create = () => void navigate('/journal-entries/new')
  const askAgent = hasPage('/agent') ? () => void navigate('/agent') : undefined
  const entry = detail.data?.id === current?.id ? (detail.data ?? null) : current

  return (
    <PageContainer className="grid grid-cols-1 gap-4">
      <div className="flex flex-wrap items-center justify-between gap-3">
        <StatusTabs filters={filters} counts={list.data?.status_counts ?? emptyVoucherStatusCounts} />
        <div className="flex gap-2">
          {askAgent && (
            <Button type="button" variant="outline" disabled={!permissions.canEdit} onClick={askAgent}>
              <SparkleIcon aria-hidden />
              AI 生成
            </Button>
          )}
          <Button type="button" disabled={!permissions.canEdit} onClick={create}>
            <PlusIcon aria-hidden />
            新建凭证
          </Button>
        </div>
      </div>
      <p className="text-muted-foreground text-sm">以下数量与列表均按当前筛选范围统计：{scopeOf(range)}</p>
      <FilterPanel filters={filters} />
      <BatchSelectionBar
        selectedCount={selection.selectedCount}
        totalCount={selection.selectableCount}
        allSelected={selection.allSelected}
        someSelected={selection.someSelected}
        onToggleAll={selection.toggleAll}
        onClear={selection.clear}
      >
        <BatchButtons selected={selection.selectedItems} onDone={selection.clear} />
      </BatchSelectionBar>
      {list.isPending && <TableSkeleton rows={8} columns={6} />}
      {list.isError && <ErrorState message={`加载失败：${list.error.message}`} onRetry={() => void list.refetch()} />}
      {list.data && shown.length === 0 && (
        <EmptyState
          icon={NotePencilIcon}
          title="还没有凭证"
          description={`可以手工录入第一张凭证${askAgent ? '，也可以让 AI 根据业务描述生成草稿' : ''}。`}
          action={{ label: '新建第一张凭证', onClick: create }}
          secondaryAction={askAgent && { label: '使用 AI 记账', onClick: askAgent }}
        />
      )}
      {shown.length > 0 && <Vouchers entries={shown} selection={selection} pending={actions.pending} onAction={act} />}

      <EntryDetailDrawer
        entry={entry}
        open={open === 'drawer'}
        onOpenChange={(next) => !next && close()}
        {...(entry && {
          canSubmitForReview: mayTake('submit', permissions, entry),
          canApprove: mayTake('approve', permissions, entry),
          canReject: mayTake('reject', permissions, entry),
          canPost: mayTake('post', permissions, entry),
          canEdit: mayTake('edit', permissions, entry),
          canDelete: mayTake('remove', permissions, entry),
          onSubmitForReview: () => void closeAfter(actions.take('submit', entry)),
          onApprove: () => void closeAfter(actions.take('approve', entry)),
          onPost: () => void closeAfter(actions.take('post', entry)),
          onReject: (reason) => reject(entry, reason),
          onDelete: () => closeAfter(actions.remove(entry)),
          onSaveEdit: (edit) => closeAfter(actions.update(edit)),
        })}
        isSubmittingForReview={actions.pending.has('submit')}
        isApproving={actions.pending.has('approve')}
        isPosting={actions.pending.has('post')}
        isRejecting={actions.pending.has('reject')}
        isDeleting={actions.pending.has('remove')}
        isUpdating={actions.pending.has('edit')}
      />
      {current && (
        <>
          <DeleteVoucherDialog
            open={open === 'remove'}
            onClose={close}
            isPending={actions.pending.has('remove')}
            entryNumber={current.entry_number}
            onConfirm={() => void closeAfter(actions.remove(current))}
          />
          <RejectVoucherDialog
            open={open === 'reject'}
            onClose={close}
            isPending={actions.pending.has('reject')}
            description="请输入拒绝原因，将通知凭证创建者进行修改。"
            onConfirm={(reason) => void reject(current, reason)}
          />
        </>
      )}
    </PageContainer>
  )
}

const scopeOf = ({ startDate, endDate }: DateRange): string =>
  startDate || endDate ? `${startDate || '不限'} 至 ${endDate || '不限'}` : '全部日期（不限时间）'

const StatusTabs = ({ filters, counts }: { filters: VoucherFilters; counts: VoucherStatusCounts }) => (
  <Tabs value={filters.tab} onValueChange={filters.chooseTab} className="min-w-0 max-w-full">
    <TabsList aria-label="凭证状态">
      {VoucherStatusTabs.map(({ value, label, count }) => (
        <TabsTrigger key={value} value={value}>
          {label} ({count(counts)})
        </TabsTrigger>
      ))}
    </TabsList>
  </Tabs>
)

function FilterPanel({ filters }: { filters: VoucherFilters }) {
  const id = useId()
  const { range, setRange } = filters
  return (
    <div className="grid grid-cols-2 items-end gap-3 md:grid-cols-[minmax(12rem,2fr)_repeat(4,minmax(8.5rem,1fr))]">
      <div className="grid gap-1.5 max-md:col-span-2">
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

const batches: { step: Exclude<PlainStep, 'unpost'>; word: string }[] = [
  { step: 'submit', word: '提交审核' },
  { step: 'approve', word: '审核' },
  { step: 'post', word: '过账' },
]

function BatchButtons({ selected, onDone }: { selected: JournalEntry[]; onDone: () => void }) {
  const permissions = usePermissions()
  const [isRunning, setRunning] = useState(false)
  const run = async (step: PlainStep, word: string, entries: JournalEntry[]) => {
    setRunning(true)
    const succeeded = await takeStepForAll(step, entries)
    setRunning(false)
    onDone()
    const failed = entries.length - succeeded
    if (failed === 0) toast(`批量${word}完成：${succeeded} 条`, { variant: 'success' })
    else toast(`批量${word}完成：成功 ${succeeded} 条，失败 ${failed} 条`, { variant: 'warning' })
  }
  return batches.map(({ step, word }) => {
    const entries = selected.filter((entry) => mayTake(step, permissions, entry))
    return (
      <Button
        key={step}
        type="button"
        size="sm"
        variant="outline"
        disabled={isRunning || entries.length === 0}
        onClick={() => void run(step, word, entries)}
      >
        批量{word} ({entries.length})
      </Button>
    )
  })
}
