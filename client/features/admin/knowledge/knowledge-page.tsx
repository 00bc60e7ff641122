/*
 * Lists the compliance knowledge entries with search, filters and pages, a sheet to read one, and
 * dialogs to edit or delete it. The typed text, the chosen filters and the page flow into one list
 * query, whose rows feed the table, the cards, the counts and the open sheet. `useActsOn` derives
 * the acts from the state of an entry, and both the row menu and the sheet take them from there,
 * so the two offer the same steps.
 */
import { PlusIcon } from '@phosphor-icons/react/Plus'
import { type ReactNode, useState } from 'react'
import { useSearchParams } from 'react-router'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { newestOf } from '#client/shell/newest-of.ts'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Card, CardBar } from '#client/ui/card.tsx'
import { ConfirmDialog } from '#client/ui/confirm-dialog.tsx'
import { type Column, DataTable, figureColumn } from '#client/ui/data-table.tsx'
import { FilterBar, FilterChoice, FilterSearch } from '#client/ui/filter-bar.tsx'
import { PageAction } from '#client/ui/page-action.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
import { CardActs, type RowAct, RowActs } from '#client/ui/row-acts.tsx'
import { useDebouncedValue } from '#client/ui/use-debounced-value.ts'
import { complianceKbApi } from '#domain/legal/knowledge/api.ts'
import type { ComplianceKbItem } from '#domain/legal/knowledge/entry.ts'
import {
  indexStatusLabel,
  KnowledgeCategoryLabels,
  KnowledgeQueueLabels,
  KnowledgeStatusLabels,
  LegacyGovernance,
  retrievalExclusionLabel,
} from '#domain/legal/knowledge/labels.ts'
import { complianceCategoryLabel } from '#domain/legal/questions/catalogues.ts'
import { optionsOf } from '#domain/options.ts'
import { AdminListPagination } from '../admin-list-pagination.tsx'
import { ComplianceKbEditorDialog } from './entry-dialog.tsx'
import { EntryState, stateOf } from './entry-notes.tsx'
import { EntrySheet } from './entry-sheet.tsx'
import { ComplianceQualityPanel } from './quality-panel.tsx'
import {
  isBeingIndexed,
  useComplianceKbList,
  useDeleteComplianceKbItem,
  usePublishComplianceKbItem,
  useQueueComplianceKbIndexing,
  useReviewComplianceKbItem,
  useUpdateComplianceKbItem,
} from './use-compliance-kb.ts'

/**
 * Marks a filter as not set. It stays within the page: a filter with this value is left out of the
 * request.
 */
const all = 'all'
/**
 * The keys double as the names of the query parameters, so renaming one changes the request.
 */
const choices = {
  category: { label: '分类', options: [{ value: all, label: '全部' }, ...optionsOf(KnowledgeCategoryLabels)] },
  review_status: {
    label: '审核状态',
    options: [{ value: all, label: '全部状态' }, ...optionsOf(KnowledgeStatusLabels)],
  },
  queue: { label: '治理项', options: [{ value: all, label: '全部治理项' }, ...optionsOf(KnowledgeQueueLabels)] },
  legacy_status: { label: '历史证据', options: [{ value: all, label: '全部历史证据' }, ...LegacyGovernance] },
} as const
type Filter = keyof typeof choices
/**
 * `Object.keys` is typed as `string[]`; the cast holds because `choices` is a literal with no
 * other keys.
 */
const filters = Object.keys(choices) as Filter[]
/**
 * The `Record` type makes the compiler ask for a starting value as soon as a filter is added to
 * `choices`.
 */
const unfiltered: Record<Filter, string> = { category: all, review_status: all, queue: all, legacy_status: all }

/** What nearly every entry is needs no words. */
const isFindable = ({ is_vectorized: isReady, vectorization_status: status }: ComplianceKbItem) =>
  isReady && status !== 'failed'

/**
 * The line below a question is the answer up to the first line that starts with `|`, where a
 * Markdown table begins. An answer of one sentence followed by a table leaves the sentence; one
 * that starts with a table leaves an empty string.
 */
const columns: Column<ComplianceKbItem>[] = [
  {
    title: '问题',
    value: ({ question }) => question,
    show: ({ question }) => <span className="font-medium">{question}</span>,
    // A table says nothing on one line.
    below: ({ answer }) => answer.split(/^\|/m)[0],
  },
  {
    title: '分类',
    value: ({ category }) => complianceCategoryLabel(category),
    show: ({ category }) => <ToneBadge>{complianceCategoryLabel(category)}</ToneBadge>,
    width: 'w-24',
  },
  {
    title: '法律依据',
    value: ({ legal_basis: basis }) => basis || '—',
    isQuiet: true,
    width: 'w-56',
    isWideOnly: true,
  },
  figureColumn({ title: '排序', value: ({ sort_order: order }) => order, width: 'w-16', isWideOnly: true }),
  {
    title: '状态',
    value: stateOf,
    show: (entry) => <EntryState entry={entry} />,
    // An exclusion reason goes first, as it tells why the entry serves no answers. Without one,
    // the index status shows while the entry is not vectorized or its status is `failed`. A
    // findable entry gives `false`, hence no second line.
    below: (entry) =>
      retrievalExclusionLabel(entry.retrieval_exclusion_reason) || (!isFindable(entry) && indexStatusLabel(entry)),
    width: 'w-52',
  },
]

/**
 * Empty parts are filtered out before the join, so an entry without a legal basis shows its
 * category with no dangling dot.
 */
const EntryCard = ({ entry, actions }: { entry: ComplianceKbItem; actions: ReactNode }) => (
  <div className="grid grid-cols-1 gap-1">
    <div className="flex items-start gap-2">
      <span className="min-w-0 flex-1 font-medium">{entry.question}</span>
      <CardActs>{actions}</CardActs>
    </div>
    <span className="flex flex-wrap items-center gap-2 text-muted-foreground text-xs">
      <EntryState entry={entry} />
      {[complianceCategoryLabel(entry.category), entry.legal_basis].filter(Boolean).join(' · ')}
    </span>
  </div>
)

/**
 * Editing and deleting need a dialog first, so these two go back to the page, while the other acts
 * write at once.
 */
interface Asking {
  edit: (entry: ComplianceKbItem) => void
  remove: (entry: ComplianceKbItem) => void
}

/** What may be done with an entry by the state in which it is. */
function useActsOn({ edit, remove }: Asking) {
  const { may } = usePermissions()
  const [review, publish] = [useReviewComplianceKbItem(), usePublishComplianceKbItem()]
  const [update, index] = [useUpdateComplianceKbItem(), useQueueComplianceKbIndexing()]
  // The hooks above run once per call of `useActsOn`; this function can then be called for any
  // number of rows, where a hook could not. `isPendingOn(id)` keeps the busy mark on the entry
  // that is being written.
  return (entry: ComplianceKbItem): { next: RowAct | false; others: (RowAct | false)[] } => {
    // The right to update governs all the acts here, deletion and publication included. Without it
    // the result keeps its shape but is empty, so callers need no case of their own.
    if (!may(complianceKbApi.update)) return { next: false, others: [] }
    const { id, version, is_published: isPublished, review_status: status } = entry
    // A review or a publication carries the version that was on screen, which ties the decision to
    // the text that was read. Withdrawing and indexing send no version.
    const seen = { params: { id }, body: { version } }
    const step = (label: string, write: typeof review | typeof publish): RowAct => ({
      label,
      run: () => write.mutate(seen),
      isBusy: write.isPendingOn(id),
    })
    // A draft gets 审核, a reviewed entry 发布, and a published one no next step. Indexing is offered
    // when there is no exclusion reason, so a published entry that is overdue for review can be
    // withdrawn but not indexed again.
    return {
      next: !isPublished && (status === 'reviewed' ? step('发布', publish) : step('审核', review)),
      others: [
        isPublished && {
          label: '撤回',
          run: () => update.mutate({ params: { id }, body: { is_published: false } }),
          isBusy: update.isPendingOn(id),
        },
        !entry.retrieval_exclusion_reason && {
          label: '重新建立索引',
          run: () => index.mutate({ params: { id } }),
          isDisabled: isBeingIndexed(entry),
          isBusy: index.isPendingOn(id),
        },
        { label: '编辑', run: () => edit(entry) },
        { label: '删除', run: () => remove(entry), isRemoval: true },
      ],
    }
  }
}

export default function AdminComplianceKBPage() {
  const { may } = usePermissions()
  const [address] = useSearchParams()
  // The `q` of the address is read as the starting value at mount; what is typed later is not
  // written back to the address.
  const [typed, setTyped] = useState(address.get('q') ?? '')
  const search = useDebouncedValue(typed)
  // The page is kept with the search in which it was turned. With page 3 turned for 试用, a
  // debounced change to 合同 makes the two differ, and `page` is 1 in that same render, so page 3 of
  // the new search is never asked for. Going back to 试用 before turning another page restores page
  // 3.
  const [turned, setTurned] = useState({ page: 1, search })
  // Another search begins at its first page, and not a moment earlier.
  const page = turned.search === search ? turned.page : 1
  const setPage = (next: number) => setTurned({ page: next, search })
  const [chosen, setChosen] = useState(unfiltered)
  // One state covers three cases: an entry to edit, `'new'` for an empty form, and null for no
  // dialog.
  const [edited, setEdited] = useState<ComplianceKbItem | 'new' | null>(null)
  const [removed, setRemoved] = useState<ComplianceKbItem | null>(null)
  const [openId, setOpenId] = useState<string | null>(null)
  const removal = useDeleteComplianceKbItem()
  const actsOn = useActsOn({ edit: setEdited, remove: setRemoved })
  // Unset filters and an empty search are left out, so the untouched page asks for `page: 1` and
  // `page_size: 20` alone.
  const list = useComplianceKbList({
    ...Object.fromEntries(filters.filter((name) => chosen[name] !== all).map((name) => [name, chosen[name]])),
    ...(search && { q: search }),
    page,
    page_size: 20,
  })
  const { data } = list
  // Counts the loaded page and not the total. Of 20 rows with 12 free of an exclusion reason, the
  // bar shows 12 usable and 8 to be worked on, and marks the latter as open.
  const usable = data?.items.filter((entry) => !entry.retrieval_exclusion_reason).length ?? 0
  // The entry is looked up by id in the current rows, so after a write the sheet shows its new
  // state and acts. Once the entry has left the rows, by deletion or another page, nothing is
  // found and the sheet goes away.
  const open = data?.items.find(({ id }) => id === openId)
  const actions = (entry: ComplianceKbItem) => <RowActs of={entry.question} {...actsOn(entry)} />
  return (
    <PageContainer className="grid grid-cols-1 gap-3">
      <FilterBar
        search={<FilterSearch placeholder="搜索问题/答案..." value={typed} onChange={setTyped} />}
        actions={
          may(complianceKbApi.create) && (
            <PageAction icon={PlusIcon} label="新增条目" onClick={() => setEdited('new')} />
          )
        }
      >
        {filters.map((name) => (
          <FilterChoice
            key={name}
            label={choices[name].label}
            options={choices[name].options}
            value={chosen[name]}
            onChange={(value: string) => {
              setChosen({ ...chosen, [name]: value })
              // The filters are not part of what `turned` compares, so the page has to be reset
              // here; otherwise a narrower list could be asked for a page past its end.
              setPage(1)
            }}
          />
        ))}
      </FilterBar>
      <Card>
        {data && (
          <CardBar
            facts={[
              { name: '总条目', value: data.pagination.total },
              { name: '本页可用于问答', value: usable },
              { name: '本页待治理', value: data.items.length - usable, isOpen: usable < data.items.length },
            ]}
          />
        )}
        <DataTable
          label="合规知识"
          list={{ ...list, data: data?.items }}
          what="合规知识"
          columns={columns}
          keyOf={({ id }) => id}
          onOpen={({ id }) => setOpenId(id)}
          actions={actions}
          actionsWidth="w-24"
          card={(entry) => <EntryCard entry={entry} actions={actions(entry)} />}
          empty="暂无条目，点击右上角「新增条目」开始录入"
        />
        {data && <AdminListPagination pagination={data.pagination} unit="条" onPageChange={setPage} />}
      </Card>
      <ComplianceQualityPanel />
      {open && <EntrySheet entry={open} {...actsOn(open)} onClose={() => setOpenId(null)} />}
      {edited && (
        <ComplianceKbEditorDialog
          entry={edited === 'new' ? undefined : newestOf(data?.items, edited)}
          onClose={() => setEdited(null)}
        />
      )}
      {removed && (
        <ConfirmDialog
          title="确认删除？"
          action="删除"
          onConfirm={() => removal.mutateAsync({ params: { id: removed.id } })}
          onClose={() => setRemoved(null)}
        >
          删除后无法恢复，该条问答将从知识库中移除。
        </ConfirmDialog>
      )}
    </PageContainer>
  )
}
