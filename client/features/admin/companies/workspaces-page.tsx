/*
 * Lists workspaces with search and paging, and lets an operator who has the permission delete one
 * for good. The row action only chooses a workspace; the dialog then names it, warns if it is the
 * operator's own, and starts the deletion. The mutation and the chosen row are both held by the
 * page, so a running deletion is still known after its dialog has been closed. Table and card
 * share the small functions that word owner, taxpayer type and accounting standard.
 */
import { type ReactNode, useState } from 'react'
import { useRead } from '#client/core/query/use-read.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { Card } from '#client/ui/card.tsx'
import { ConfirmDialog } from '#client/ui/confirm-dialog.tsx'
import { type Column, DataTable, figureColumn } from '#client/ui/data-table.tsx'
import { FilterBar, FilterSearch } from '#client/ui/filter-bar.tsx'
import { momentText } from '#client/ui/moment.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
import { CardActs, RowActs } from '#client/ui/row-acts.tsx'
import { type AdminWorkspaceRow, adminWorkspacesApi } from '#domain/admin/companies/companies.ts'
import { formatCount } from '#domain/money.ts'
import { labelIn } from '#domain/options.ts'
import { ListFoot } from '../admin-list-pagination.tsx'
import { createdColumn } from '../created-column.ts'
import { workspacesFamily } from '../families.ts'
import { useListPage } from '../use-list-page.ts'
import { OwnCompanyWarning } from './own-company-warning.tsx'
import { deletionTime, useDeleteAdminWorkspace } from './use-companies.ts'

/**
 * Shorter names than in the tenant sheet, for a narrow column and a card line that holds five
 * parts.
 */
const WorkspaceTaxpayerLabels = [
  { value: 'small_scale', label: '小规模' },
  { value: 'general', label: '一般纳税人' },
  { value: 'individual', label: '个人/个体' },
] as const
const taxpayerLabel = labelIn(WorkspaceTaxpayerLabels, '')

const AccountingStandardLabels = [
  { value: 'small_business', label: '小企业准则' },
  { value: 'enterprise', label: '企业准则' },
] as const
const standardLabel = labelIn(AccountingStandardLabels, '')

/**
 * The name goes before the address, and because of || an empty name counts as a missing one. The
 * dash stands when there is neither.
 */
const ownerOf = ({ owner_name: name, owner_email: email }: AdminWorkspaceRow) => name || email || '—'
const taxpayerOf = ({ taxpayer_type: type }: AdminWorkspaceRow) => taxpayerLabel(type)
const standardOf = ({ accounting_standard: standard }: AdminWorkspaceRow) => standardLabel(standard)

/**
 * Built once outside the component, so the table gets the same array on each render.
 */
const columns: Column<AdminWorkspaceRow>[] = [
  {
    title: '工作区',
    value: ({ name }) => name,
    show: ({ name }) => <span className="font-medium">{name}</span>,
    // The first eight characters of the id help to tell workspaces of the same name apart:
    // 12345678-abcd is shown as 12345678…
    below: ({ id }) => <span className="font-mono">{id.slice(0, 8)}…</span>,
  },
  { title: '所有者', value: ownerOf, below: ({ owner_email: email }) => email, width: 'w-58 @max-4xl:w-44' },
  { title: '纳税人', value: taxpayerOf, below: standardOf, width: 'w-28', isWideOnly: true },
  figureColumn({ title: '成员', value: ({ member_count: count }) => count, width: 'w-16' }),
  figureColumn({ title: '凭证数', value: ({ entry_count: count }) => count, width: 'w-22' }),
  createdColumn,
]

/**
 * The last line is put together from five parts, and those that come out empty are dropped before
 * the dots are set, so no two dots stand side by side. A count of zero stays, since 0 张凭证 is a
 * text and not the number 0.
 */
const WorkspaceCard = ({ workspace, actions }: { workspace: AdminWorkspaceRow; actions: ReactNode }) => (
  <div className="grid grid-cols-1 gap-1">
    <div className="flex min-h-6 items-center gap-2">
      <span className="truncate font-medium">{workspace.name}</span>
      <CardActs>{actions}</CardActs>
    </div>
    <p className="truncate text-muted-foreground text-xs">{ownerOf(workspace)}</p>
    <p className="text-muted-foreground text-xs tabular-nums">
      {[
        taxpayerOf(workspace),
        standardOf(workspace),
        `${formatCount(workspace.entry_count)} 张凭证`,
        `${formatCount(workspace.member_count)} 名成员`,
        momentText(workspace.created_at, 'day'),
      ]
        .filter(Boolean)
        .join(' · ')}
    </p>
  </div>
)

interface WorkspaceDeleteDialogProps {
  workspace: AdminWorkspaceRow
  /** Shared by the whole screen, so that nothing else can be deleted while it works. */
  removal: ReturnType<typeof useDeleteAdminWorkspace>
  /**
   * Takes the chosen row away in the page, which unmounts the dialog. It doesn't stop a deletion
   * that has begun.
   */
  onClose: () => void
}

/**
 * While a deletion runs, the button reads 删除中… and can't confirm again. The write gets the long
 * time limit of 10 * 60,000 = 600,000 milliseconds, the same as for a tenant. The count in the
 * text is that of the chosen row, as it was when the list was read.
 */
function WorkspaceDeleteDialog({ workspace, removal, onClose }: WorkspaceDeleteDialogProps) {
  return (
    <ConfirmDialog
      title={<span className="text-destructive">永久删除工作区</span>}
      action={removal.isPending ? '删除中…' : '确认永久删除'}
      isReady={!removal.isPending}
      onConfirm={() => removal.mutate({ params: { id: workspace.id }, timeoutMs: deletionTime })}
      onClose={onClose}
    >
      <div className="grid gap-2">
        <p>
          即将删除工作区 「<strong className="text-foreground">{workspace.name}</strong>」。
        </p>
        <p className="font-medium text-destructive">
          此操作不可撤销。该工作区的全部数据（账目、凭证、合同、员工等 {workspace.entry_count}{' '}
          条凭证记录）将被永久删除。
        </p>
        <OwnCompanyWarning companies={[workspace]} />
      </div>
    </ConfirmDialog>
  )
}

export default function AdminWorkspacesPage() {
  const { may } = usePermissions()
  const { page, setPage, fromStart } = useListPage()
  const [search, setSearch] = useState('')
  // The whole row is held, so the dialog keeps its name and count when the list is read anew or
  // another page is shown.
  const [chosen, setChosen] = useState<AdminWorkspaceRow | null>(null)
  // Made here and not in the dialog, so its state outlives it. If the operator closes the dialog
  // during a deletion and chooses another workspace, the new dialog also waits.
  const removal = useDeleteAdminWorkspace()
  // An empty search is left out of the query, so the first page without one asks just for its
  // page.
  const list = useRead(workspacesFamily, adminWorkspacesApi.list, { query: { page, ...(search && { search }) } })
  // Choosing opens the dialog and deletes nothing yet.
  const actions = (workspace: AdminWorkspaceRow) => (
    <RowActs of={workspace.name} others={[{ label: '删除工作区', isRemoval: true, run: () => setChosen(workspace) }]} />
  )
  // Without this permission the table gets no actions at all and the card gets false, so neither
  // offers the deletion.
  const mayRemove = may(adminWorkspacesApi.remove)
  return (
    <PageContainer className="grid grid-cols-1 gap-3">
      <FilterBar
        search={
          <FilterSearch placeholder="搜索工作区名称或所有者邮箱..." value={search} onChange={fromStart(setSearch)} />
        }
      />
      <Card>
        <DataTable
          label="工作区"
          list={{ ...list, data: list.data?.workspaces }}
          what="工作区"
          columns={columns}
          keyOf={({ id }) => id}
          {...(mayRemove && { actions })}
          actionsWidth="w-12"
          card={(workspace) => <WorkspaceCard workspace={workspace} actions={mayRemove && actions(workspace)} />}
          empty="暂无数据"
        />
        <ListFoot list={list.data} onPageChange={setPage} />
      </Card>
      {chosen && <WorkspaceDeleteDialog workspace={chosen} removal={removal} onClose={() => setChosen(null)} />}
    </PageContainer>
  )
}
