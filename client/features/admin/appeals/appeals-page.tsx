/*
 * Lets an operator filter the appeals of all workspaces, begin work on one, and open the dialog
 * that decides it. Status, priority and page form the query; its answer feeds the table, the
 * cards, the counts on the tabs and the list foot. Beginning is a direct write from the row, while
 * deciding only puts the appeal into state, which brings up the dialog until it closes.
 */
import { type ReactNode, useState } from 'react'
import { type Tone, ToneBadge } from '#client/ui/badge.tsx'
import { Card } from '#client/ui/card.tsx'
import { type Column, DataTable } from '#client/ui/data-table.tsx'
import { FilterChoice } from '#client/ui/filter-bar.tsx'
import { FilterTabs } from '#client/ui/filter-tabs.tsx'
import { momentText } from '#client/ui/moment.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
import { CardActs, RowActs } from '#client/ui/row-acts.tsx'
import { StateBadge } from '#client/ui/state-badge.tsx'
import { TabsBar } from '#client/ui/tabs.tsx'
import {
  type AppealCounts,
  type AppealPriority,
  AppealPriorityLabels,
  type AppealStatus,
  AppealStatuses,
  AppealStatusLabels,
  appealCategoryLabel,
  isAppealOpen,
  type QueuedAppeal,
} from '#domain/governance/appeals.ts'
import { optionsOf } from '#domain/options.ts'
import { ListFoot } from '../admin-list-pagination.tsx'
import { useListPage } from '../use-list-page.ts'
import { ResolveAppealDialog } from './resolve-appeal-dialog.tsx'
import { useAppealQueue, useChangeAppealStatus } from './use-appeal-queue.ts'

type All<Value> = Value | 'all'

const priorities = [{ value: 'all', label: '全部' }, ...optionsOf(AppealPriorityLabels)] as const

/**
 * A priority without an entry here gets no tone and is drawn as plain muted text.
 */
const AppealPriorityBadges: Partial<Record<AppealPriority, Tone>> = { urgent: 'destructive', high: 'warning' }

/** Only what still waits asks for attention. */
function Priority({ appeal }: { appeal: QueuedAppeal }) {
  // Both conditions must hold for a coloured badge: an urgent appeal that is open gets the
  // destructive tone, while the same appeal once decided falls back to plain text.
  const tone = isAppealOpen(appeal) ? AppealPriorityBadges[appeal.priority] : undefined
  const label = AppealPriorityLabels[appeal.priority]
  return tone ? (
    <ToneBadge tone={tone}>{label}</ToneBadge>
  ) : (
    <span className="px-badge-x text-muted-foreground text-xs">{label}</span>
  )
}

const filedAt = ({ created_at: at }: QueuedAppeal) => momentText(at, 'time')

/**
 * Where a column has both, value gives the plain text and show the drawn form, so the two must be
 * kept telling the same thing.
 */
const columns: Column<QueuedAppeal>[] = [
  { title: '标题', value: ({ subject }) => subject },
  {
    title: '类型',
    value: ({ appeal_type: type }) => appealCategoryLabel(type),
    isQuiet: true,
    width: 'w-34',
    isWideOnly: true,
  },
  { title: '工作区', value: ({ workspace_name: name }) => name, isQuiet: true, width: 'w-40', isWideOnly: true },
  {
    title: '用户',
    // Without a name, or with an empty one, the email moves up to the main line, and nothing
    // stands below it, so it isn't shown twice.
    value: ({ user_name: name, user_email: email }) => name || email,
    below: ({ user_name: name, user_email: email }) => (name ? email : undefined),
    width: 'w-40',
    isWideOnly: true,
  },
  {
    title: '状态',
    value: ({ status }) => AppealStatusLabels[status],
    show: ({ status }) => <StateBadge>{AppealStatusLabels[status]}</StateBadge>,
    width: 'w-20',
  },
  {
    title: '优先级',
    value: ({ priority }) => AppealPriorityLabels[priority],
    show: (appeal) => <Priority appeal={appeal} />,
    width: 'w-18',
  },
  { title: '提交时间', value: filedAt, isQuiet: true, width: 'w-36' },
]

/**
 * Empty parts are dropped before the joining, so a missing workspace leaves no stray dot. The
 * actions come from the caller, which builds them with the same function as for the table rows.
 */
const AppealCard = ({ appeal, actions }: { appeal: QueuedAppeal; actions: ReactNode }) => (
  <div className="grid grid-cols-1 gap-1">
    <span className="line-clamp-2 font-medium">{appeal.subject}</span>
    <span className="truncate text-muted-foreground text-xs">
      {[appealCategoryLabel(appeal.appeal_type), appeal.workspace_name, appeal.user_name || appeal.user_email]
        .filter(Boolean)
        .join(' · ')}
    </span>
    <div className="flex min-h-6 items-center gap-2 text-muted-foreground text-xs tabular-nums">
      <StateBadge>{AppealStatusLabels[appeal.status]}</StateBadge>
      <Priority appeal={appeal} />
      {filedAt(appeal)}
      <CardActs>{actions}</CardActs>
    </div>
  </div>
)

/**
 * The total is summed from the counts by status, not taken from the list: 1, 1, 7 and 0 give 9.
 * Until the first answer arrives, each count is undefined rather than zero.
 */
const statusesWith = (counts: AppealCounts | undefined) => [
  {
    value: 'all' as const,
    label: '全部',
    count: counts && Object.values(counts).reduce((sum, count) => sum + count, 0),
  },
  ...AppealStatuses.map((value) => ({ value, label: AppealStatusLabels[value], count: counts?.[value] })),
]

export default function AdminAppealsPage() {
  const [status, setStatus] = useState<All<AppealStatus>>('all')
  const [priority, setPriority] = useState<All<AppealPriority>>('all')
  const { page, setPage, fromStart } = useListPage()
  // Holds the whole appeal and not its id, so the open dialog keeps its subject and details even
  // when a new read no longer contains that row.
  const [handled, setHandled] = useState<QueuedAppeal | null>(null)
  const change = useChangeAppealStatus()
  // The value “all” exists only on the screen. Spreading false adds nothing, so with a status of
  // pending and any priority on page 1 the query is just page 1 and pending.
  const list = useAppealQueue({
    page,
    ...(status !== 'all' && { status }),
    ...(priority !== 'all' && { priority }),
  })
  const { data } = list
  const begin = (id: string) => change.mutate({ params: { id }, body: { status: 'investigating' } })
  // The next step depends on the status: an appeal under investigation can only be decided, while
  // another open one offers to begin first and keeps deciding among the other actions. So
  // beginning isn't a condition for an answer.
  const actions = (appeal: QueuedAppeal) => {
    if (!isAppealOpen(appeal)) return null
    const { id, subject } = appeal
    const resolve = { label: '处理', run: () => setHandled(appeal) }
    if (appeal.status === 'investigating') return <RowActs of={subject} next={resolve} others={[]} />
    // Pending is asked for by id, since one mutation serves all rows and only the row concerned
    // should look busy.
    const start = { label: '开始处理', run: () => begin(id), isBusy: change.isPendingOn(id) }
    return <RowActs of={subject} next={start} others={[resolve]} />
  }
  return (
    <PageContainer className="grid grid-cols-1 gap-3">
      <TabsBar className="max-md:flex-wrap">
        <FilterTabs label="状态" value={status} options={statusesWith(data?.counts)} onChange={fromStart(setStatus)} />
        <FilterChoice
          label="优先级"
          // It stands alone, and “全部” wouldn't say of what.
          nameClassName=""
          value={priority}
          options={priorities}
          onChange={fromStart(setPriority)}
        />
      </TabsBar>
      <Card>
        <DataTable
          label="申诉列表"
          list={{ ...list, data: data?.appeals }}
          what="申诉"
          columns={columns}
          keyOf={({ id }) => id}
          actions={actions}
          actionsWidth="w-28"
          card={(appeal) => <AppealCard appeal={appeal} actions={actions(appeal)} />}
          empty="暂无申诉记录"
        />
        <ListFoot list={data} unit="条申诉" onPageChange={setPage} />
      </Card>
      {handled && <ResolveAppealDialog appeal={handled} onClose={() => setHandled(null)} />}
    </PageContainer>
  )
}
