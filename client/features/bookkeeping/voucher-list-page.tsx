import { NotePencilIcon } from '@phosphor-icons/react/NotePencil'
import { PlusIcon } from '@phosphor-icons/react/Plus'
import { SparkleIcon } from '@phosphor-icons/react/Sparkle'
import { useMemo, useRef, useState } from 'react'
import { useLocation, useNavigate } from 'react-router'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { hasPage } from '#client/shell/pages.ts'
import { BatchSelectionBar, useBatchSelection } from '#client/ui/batch-selection.tsx'
import { Card, TableBar } from '#client/ui/card.tsx'
import { cn } from '#client/ui/cn.ts'
import { EmptyState } from '#client/ui/empty-state.tsx'
import { FilterBar, FilterSearch } from '#client/ui/filter-bar.tsx'
import { ListState } from '#client/ui/list-state.tsx'
import { MoreBelow } from '#client/ui/more-below.tsx'
import { PageAction } from '#client/ui/page-action.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
import { useHasCards } from '#client/ui/page-place.tsx'
import { TableSkeleton } from '#client/ui/skeleton.tsx'
import { useDebouncedValue } from '#client/ui/use-debounced-value.ts'
import type { JournalEntry } from '#domain/bookkeeping/api.ts'
import { DeleteVoucherDialog } from './delete-voucher-dialog.tsx'
import { useLinkedVoucher } from './linked-voucher.ts'
import { useTakenOn } from './taken-on.ts'
import { useVoucherActions } from './use-voucher-actions.ts'
import { mayTake } from './voucher-actions.ts'
import { VoucherCards } from './voucher-cards.tsx'
import { StatusTabs, scopeOf, VoucherListFilters } from './voucher-filter-panel.tsx'
import { useVoucherFilters, type VoucherFilters } from './voucher-filters.ts'
import { useVoucherCounts, useVoucherPages } from './voucher-pages.ts'
import { BatchButtons, EditVoucherDialog, EntryDetailDrawer, RejectVoucherDialog } from './voucher-parts.ts'
import { isBatchSelectableVoucher, type VoucherAct } from './voucher-row.tsx'
import { VoucherTable } from './voucher-table.tsx'
import { useJournalEntryDetail, type VoucherEdit } from './vouchers.ts'
import { useWaitingVouchers, WaitingVouchers } from './waiting-vouchers.tsx'

const noEntries: JournalEntry[] = []

/** What stands open over the list, for one voucher. */
type Opened = 'drawer' | 'edit' | 'reject' | 'remove'

/** A company with many vouchers may still have none that fits. */
const whyEmpty = ({ search, source, tab, range }: VoucherFilters): string => {
  if (search || source !== 'all' || tab !== 'all') return '没有符合当前搜索和筛选条件的凭证。'
  return range.startDate || range.endDate ? `${scopeOf(range)} 没有凭证。` : ''
}

export default function JournalEntryList() {
  const navigate = useNavigate()
  const { state } = useLocation()
  const permissions = usePermissions()
  const filters = useVoucherFilters()
  const { tab, range, source } = filters
  const days = { start_date: range.startDate || undefined, end_date: range.endDate || undefined }
  const counts = useVoucherCounts(days)
  const wanted = {
    ...days,
    status: tab === 'all' ? undefined : tab,
    source_type: source === 'all' ? undefined : source,
    search: useDebouncedValue(filters.search).trim() || undefined,
  }
  const list = useVoucherPages(wanted)
  const waiting = useWaitingVouchers()
  // What is being changed stands above the list until the service has it.
  const changing = waiting.map(({ entryId }) => entryId).join()
  const taken = useTakenOn(list.data ?? noEntries, JSON.stringify(wanted))
  const entries = taken.shown
  const shown = useMemo(() => entries.filter(({ id }) => !changing.includes(id)), [entries, changing])
  const selection = useBatchSelection(shown, isBatchSelectableVoucher)
  taken.keepOnly(selection.selectedIds)

  const createButton = useRef<HTMLButtonElement>(null)
  const isLinked = useRef(false)
  const [current, setCurrent] = useState<JournalEntry | null>(null)
  const [open, setOpen] = useState<Opened | null>(null)
  const detail = useJournalEntryDetail(open === 'drawer' || open === 'edit' ? (current?.id ?? null) : null)
  const show = (what: Opened, entry: JournalEntry) => {
    setCurrent(entry)
    setOpen(what)
  }
  useLinkedVoucher(open === 'drawer', (entry) => {
    isLinked.current = true
    if (state?.isSaved) filters.reveal(entry)
    show('drawer', entry)
  })
  const close = () => setOpen(null)
  const actions = useVoucherActions()
  const closeAfter = (work: Promise<boolean>): void => void work.then((isDone) => isDone && close())

  const act = (action: VoucherAct, entry: JournalEntry) => {
    if (action === 'view') show('drawer', entry)
    else if (action === 'edit' || action === 'reject' || action === 'remove') show(action, entry)
    else void actions.take(action, entry)
  }
  const update = async (edit: VoucherEdit) => {
    const isDone = await actions.update(edit)
    if (isDone) {
      filters.revealDay(edit.content.date)
      close()
    }
    return isDone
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
  const hasCards = useHasCards()
  const Vouchers = hasCards ? VoucherCards : VoucherTable
  const buttons = (
    <>
      {askAgent && (
        <PageAction
          icon={SparkleIcon}
          label="AI 生成"
          variant="outline"
          disabled={!permissions.canEdit}
          onClick={askAgent}
        />
      )}
      <PageAction
        ref={createButton}
        icon={PlusIcon}
        label="新建凭证"
        disabled={!permissions.canEdit}
        onClick={create}
      />
    </>
  )

  const scope = (
    <p className="text-muted-foreground text-xs tabular-nums">以下数量与列表均按当前筛选范围统计：{scopeOf(range)}</p>
  )

  return (
    <PageContainer className="grid grid-cols-1 gap-3 max-md:gap-2.5">
      <div className="@container flex min-w-0 items-center justify-between gap-3">
        <StatusTabs filters={filters} counts={counts.data} />
        {!hasCards && <div className="flex shrink-0 gap-2">{buttons}</div>}
      </div>
      <FilterBar
        className="max-md:order-first"
        search={<FilterSearch placeholder="搜索凭证号/摘要" value={filters.search} onChange={filters.setSearch} />}
        actions={hasCards && buttons}
      >
        <VoucherListFilters filters={filters} />
      </FilterBar>
      <WaitingVouchers vouchers={waiting} />
      {hasCards && scope}
      <Card>
        <TableBar>
          {!hasCards && (
            // At the end of a narrow line, where the buttons take its place: so ticking a row moves nothing.
            <div
              className={cn(
                'flex items-center gap-3 @max-5xl:order-last',
                selection.selectedCount > 0 && '@max-5xl:hidden',
              )}
            >
              {scope}
              {selection.selectableCount > 0 && (
                <span aria-hidden className="h-3.5 w-px shrink-0 bg-border @max-5xl:hidden" />
              )}
            </div>
          )}
          <BatchSelectionBar selection={selection}>
            <BatchButtons selected={selection.selectedItems} onTaken={taken.take} />
          </BatchSelectionBar>
        </TableBar>
        <ListState list={list} what="凭证" loading={<ListPlaceholder />}>
          {() =>
            shown.length > 0 ? (
              <>
                <Vouchers
                  entries={shown}
                  selection={selection}
                  isBusy={actions.isBusy}
                  onAction={act}
                  onRowsShown={list.showRows}
                />
                {list.hasMore && (
                  <MoreBelow key={shown.length} what="凭证" hasFailed={list.hasFailedBelow} onReach={list.loadMore} />
                )}
              </>
            ) : (
              waiting.length === 0 && (
                <EmptyState
                  variant="bare"
                  icon={NotePencilIcon}
                  title="还没有凭证"
                  description={
                    permissions.canEdit
                      ? `${whyEmpty(filters)}可以手工录入第一张凭证${askAgent ? '，也可以让 AI 根据业务描述生成草稿' : ''}。`
                      : whyEmpty(filters)
                  }
                  action={permissions.canEdit ? { label: '新建第一张凭证', onClick: create } : undefined}
                  secondaryAction={askAgent && { label: '使用 AI 记账', onClick: askAgent }}
                />
              )
            )
          }
        </ListState>
      </Card>

      {entry && (
        <EntryDetailDrawer
          entry={entry}
          open={open === 'drawer'}
          onOpenChange={(next) => !next && close()}
          onCloseAutoFocus={offerNext}
          canSubmitForReview={mayTake('submit', permissions, entry)}
          canApprove={mayTake('approve', permissions, entry)}
          canReject={mayTake('reject', permissions, entry)}
          canPost={mayTake('post', permissions, entry)}
          canEdit={mayTake('edit', permissions, entry)}
          canDelete={mayTake('remove', permissions, entry)}
          canUnpost={mayTake('unpost', permissions, entry)}
          canReverse={mayTake('reverse', permissions, entry)}
          onSubmitForReview={() => closeAfter(actions.take('submit', entry))}
          onApprove={() => closeAfter(actions.take('approve', entry))}
          onPost={() => closeAfter(actions.take('post', entry))}
          onReject={(reason) => actions.reject(entry, reason).then(close)}
          onDelete={() => actions.remove(entry).then(close)}
          onUnpost={() => closeAfter(actions.take('unpost', entry))}
          onReverse={() => closeAfter(actions.take('reverse', entry))}
          onSaveEdit={update}
          isBusy={actions.isBusy(entry.id)}
          isUpdating={actions.isUpdating}
        />
      )}
      {entry && open === 'edit' && (
        <EditVoucherDialog entry={entry} isSaving={actions.isUpdating} onSave={update} onClose={close} />
      )}
      {current && open === 'remove' && (
        <DeleteVoucherDialog
          entryNumber={current.entry_number}
          onConfirm={() => actions.remove(current)}
          onClose={close}
        />
      )}
      {current && open === 'reject' && (
        <RejectVoucherDialog
          description="请输入拒绝原因，将通知凭证创建者进行修改。"
          onConfirm={(reason) => actions.reject(current, reason)}
          onClose={close}
        />
      )}
    </PageContainer>
  )
}

const ListPlaceholder = () => (
  <div className="p-3">
    <TableSkeleton rows={8} columns={6} />
  </div>
)
