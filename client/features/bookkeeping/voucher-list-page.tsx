import { NotePencilIcon } from '@phosphor-icons/react/NotePencil'
import { PlusIcon } from '@phosphor-icons/react/Plus'
import { SparkleIcon } from '@phosphor-icons/react/Sparkle'
import { useDeferredValue, useMemo, useRef, useState } from 'react'
import { useNavigate } from 'react-router'
import { showWarning } from '#client/core/errors/report.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { hasPage } from '#client/shell/pages.ts'
import { BatchSelectionBar, useBatchSelection } from '#client/ui/batch-selection.tsx'
import { Button } from '#client/ui/button.tsx'
import { EmptyState } from '#client/ui/empty-state.tsx'
import { ErrorState } from '#client/ui/error-state.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
import { TableSkeleton } from '#client/ui/skeleton.tsx'
import { useIsMobile } from '#client/ui/use-is-mobile.ts'
import type { JournalEntry, VoucherStatusCounts } from '#domain/bookkeeping/api.ts'
import { BatchButtons } from './batch-buttons.tsx'
import { EntryDetailDrawer } from './entry-detail-drawer.tsx'
import { useJournalEntries, useJournalEntryDetail } from './journal-entries.ts'
import { useLinkedVoucher } from './linked-voucher.ts'
import { useVoucherActions } from './use-voucher-actions.ts'
import { mayTake } from './voucher-actions.ts'
import { VoucherCards } from './voucher-cards.tsx'
import { DeleteVoucherDialog, RejectVoucherDialog } from './voucher-dialogs.tsx'
import { FilterPanel, StatusTabs, scopeOf } from './voucher-filter-panel.tsx'
import { useVoucherFilters, type VoucherFilters } from './voucher-filters.ts'
import { isBatchSelectableVoucher, type RowAction } from './voucher-row.tsx'
import { VoucherTable } from './voucher-table.tsx'
import { useWaitingVouchers, WaitingVouchers } from './waiting-vouchers.tsx'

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

/** A company with many vouchers may still have none that fits. */
const whyEmpty = ({ search, source, tab, range }: VoucherFilters): string => {
  if (search || source !== 'all' || tab !== 'all') return '没有符合当前搜索和筛选条件的凭证。'
  return range.startDate || range.endDate ? `${scopeOf(range)} 没有凭证。` : ''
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
  const waiting = useWaitingVouchers()
  // What is being changed stands above the list until the service has it.
  const changing = waiting.map(({ entryId }) => entryId).join()
  const shown = useMemo(
    () => matching(entries, search, source).filter(({ id }) => !changing.includes(id)),
    [entries, search, source, changing],
  )
  const selection = useBatchSelection(shown, isBatchSelectableVoucher)

  const createButton = useRef<HTMLButtonElement>(null)
  const isLinked = useRef(false)
  const [current, setCurrent] = useState<JournalEntry | null>(null)
  const [open, setOpen] = useState<'drawer' | 'reject' | 'remove' | null>(null)
  const detail = useJournalEntryDetail(open === 'drawer' ? (current?.id ?? null) : null)
  useLinkedVoucher(open === 'drawer', (entry) => {
    isLinked.current = true
    show('drawer', entry)
  })
  const show = (what: 'drawer' | 'reject' | 'remove', entry: JournalEntry) => {
    setCurrent(entry)
    setOpen(what)
  }
  const close = () => setOpen(null)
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
  /** A voucher that has just been saved opens by itself. Whoever closes it goes on with the next one by pressing Enter. */
  const offerNext = (event: Event) => {
    if (!isLinked.current) return
    isLinked.current = false
    event.preventDefault()
    createButton.current?.focus()
  }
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
          <Button ref={createButton} type="button" disabled={!permissions.canEdit} onClick={create}>
            <PlusIcon aria-hidden />
            新建凭证
          </Button>
        </div>
      </div>
      <p className="text-muted-foreground text-sm">以下数量与列表均按当前筛选范围统计：{scopeOf(range)}</p>
      <FilterPanel filters={filters} />
      <WaitingVouchers vouchers={waiting} />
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
      {list.data && shown.length + waiting.length === 0 && (
        <EmptyState
          icon={NotePencilIcon}
          title="还没有凭证"
          description={`${whyEmpty(filters)}可以手工录入第一张凭证${askAgent ? '，也可以让 AI 根据业务描述生成草稿' : ''}。`}
          action={{ label: '新建第一张凭证', onClick: create }}
          secondaryAction={askAgent && { label: '使用 AI 记账', onClick: askAgent }}
        />
      )}
      {shown.length > 0 && <Vouchers entries={shown} selection={selection} pending={actions.pending} onAction={act} />}

      <EntryDetailDrawer
        entry={entry}
        open={open === 'drawer'}
        onOpenChange={(next) => !next && close()}
        onCloseAutoFocus={offerNext}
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
