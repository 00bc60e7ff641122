import { type ReactNode, useState } from 'react'
import { useRead } from '#client/core/query/use-read.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { Alert, AlertDescription } from '#client/ui/alert.tsx'
import { ToneBadge } from '#client/ui/badge.tsx'
import { BatchSelectionBar, useBatchSelection } from '#client/ui/batch-selection.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card, TableBar } from '#client/ui/card.tsx'
import { ConfirmDialog } from '#client/ui/confirm-dialog.tsx'
import { type Column, DataTable, figureColumn } from '#client/ui/data-table.tsx'
import { FilterBar, FilterChoice, FilterSearch } from '#client/ui/filter-bar.tsx'
import { momentText } from '#client/ui/moment.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
import { RowName } from '#client/ui/row-action.tsx'
import { CardActs, RowActs } from '#client/ui/row-acts.tsx'
import { type AdminTenantRow, tenantsApi } from '#domain/admin/companies/companies.ts'
import { formatCount } from '#domain/money.ts'
import { ListFoot } from '../admin-list-pagination.tsx'
import { useListPage } from '../use-list-page.ts'
import { OwnCompanyWarning } from './own-company-warning.tsx'
import { TenantDetailSheet } from './tenant-detail-sheet.tsx'
import { type TenantAction, TenantActionLabels, tenantsFamily, useTenantActions } from './use-companies.ts'
import { type TenantBatchOutcome, useTenantBatch } from './use-tenant-batch.ts'

const statuses = [
  { value: 'all', label: '全部状态' },
  { value: 'active', label: '正常' },
  { value: 'suspended', label: '已停用' },
] as const
type Status = (typeof statuses)[number]['value']

const codeOf = ({ tax_number: number, unified_social_credit_code: code }: AdminTenantRow) => number || code || '—'
const legalNameOf = ({ name, legal_name: legalName }: AdminTenantRow) => (legalName === name ? null : legalName)

const columns: Column<AdminTenantRow>[] = [
  {
    title: '名称',
    value: ({ name }) => name,
    show: ({ name }) => <span className="font-medium">{name}</span>,
    below: legalNameOf,
  },
  { title: '税号', value: codeOf, isQuiet: true, width: 'w-46', isWideOnly: true },
  {
    title: '所有者',
    value: ({ owner_email: email }) => email ?? '—',
    isQuiet: true,
    width: 'w-58 @max-4xl:w-44',
  },
  figureColumn({ title: '成员', value: ({ member_count: count }) => count, width: 'w-16' }),
  figureColumn({ title: '凭证数', value: ({ entry_count: count }) => count, width: 'w-22' }),
  {
    title: '状态',
    value: ({ is_suspended: isSuspended }) => (isSuspended ? '已停用' : '正常'),
    show: ({ is_suspended: isSuspended }) =>
      isSuspended ? (
        <ToneBadge tone="destructive">已停用</ToneBadge>
      ) : (
        <span className="text-muted-foreground">正常</span>
      ),
    width: 'w-20',
  },
  {
    title: '创建时间',
    value: ({ created_at: at }) => momentText(at, 'plainDay'),
    isQuiet: true,
    width: 'w-28',
    isWideOnly: true,
  },
]

const TenantCard = ({
  tenant,
  onOpen,
  actions,
}: {
  tenant: AdminTenantRow
  onOpen: () => void
  actions: ReactNode
}) => (
  <div className="grid grid-cols-1 gap-1">
    <div className="flex min-h-6 items-center gap-2">
      <RowName className="min-w-0 truncate font-medium" onClick={onOpen}>
        {tenant.name}
      </RowName>
      {tenant.is_suspended && (
        <ToneBadge tone="destructive" className="shrink-0">
          已停用
        </ToneBadge>
      )}
      <CardActs>{actions}</CardActs>
    </div>
    <p className="truncate text-muted-foreground text-xs">{tenant.owner_email ?? '—'}</p>
    <p className="text-muted-foreground text-xs tabular-nums">
      {formatCount(tenant.entry_count)} 张凭证 · {formatCount(tenant.member_count)} 名成员 ·{' '}
      {momentText(tenant.created_at, 'plainDay')}
    </p>
  </div>
)

function BatchOutcome({ outcome: { type, succeededCount, failures } }: { outcome: TenantBatchOutcome }) {
  const what = `批量${TenantActionLabels[type]}`
  const reasons = failures.map(({ tenant, message }) => `${tenant.name}：${message}`).join('；')
  return failures.length === 0 ? (
    <Alert role="status" className="border-success/40 text-success">
      <AlertDescription>
        {what}完成：{succeededCount} 成功
      </AlertDescription>
    </Alert>
  ) : (
    <Alert role="status" variant="destructive">
      <AlertDescription>
        {what}部分失败：{succeededCount} 成功 / {failures.length} 失败：{reasons}
      </AlertDescription>
    </Alert>
  )
}

interface Asked {
  type: TenantAction
  tenants: readonly AdminTenantRow[]
  isBatch: boolean
}

function questionOf({ type, tenants, isBatch }: Asked): string {
  if (isBatch && type === 'delete') {
    return `此操作不可撤销，将删除 ${tenants.length} 个租户。只有无凭证的工作区才能删除。`
  }
  if (isBatch) return `将对 ${tenants.length} 个租户执行${TenantActionLabels[type]}操作。`
  const name = `"${tenants[0]?.name}"`
  if (type === 'suspend') return `停用后，${name} 的所有成员将无法访问。`
  if (type === 'activate') return `确认恢复 ${name} 的访问权限？`
  return '此操作不可撤销。只有无凭证的工作区才能删除。'
}

const batchActions = [
  ['suspend', 'outline'],
  ['activate', 'default'],
  ['delete', 'destructive'],
] as const

export default function TenantsPage() {
  const { may } = usePermissions()
  const { page, setPage, fromStart } = useListPage()
  const [search, setSearch] = useState('')
  const [status, setStatus] = useState<Status>('all')
  const [asked, setAsked] = useState<Asked | null>(null)
  const [openId, setOpenId] = useState<string | null>(null)
  const list = useRead(tenantsFamily, tenantsApi.list, {
    query: { page, ...(search && { search }), ...(status !== 'all' && { status }) },
  })
  const tenants = list.data?.tenants ?? []
  const selection = useBatchSelection(tenants)
  const batch = useTenantBatch(selection.clear)
  const act = useTenantActions({ isTold: true })
  const mayManage = may(tenantsApi.suspend)

  const askOne = (type: TenantAction, tenant: AdminTenantRow) => setAsked({ type, tenants: [tenant], isBatch: false })
  const closeIfGone = (type: TenantAction, id: string) => {
    if (type === 'delete') setOpenId((open) => (open === id ? null : open))
  }
  const confirm = ({ type, tenants: chosen, isBatch }: Asked) => {
    const [tenant] = chosen
    if (isBatch) void batch.run(type, chosen)
    else if (tenant) {
      act(type, tenant.id).then(
        () => closeIfGone(type, tenant.id),
        () => undefined,
      )
    }
  }
  const actions = (tenant: AdminTenantRow) => (
    <RowActs
      of={tenant.name}
      next={tenant.is_suspended && { label: '启用', run: () => askOne('activate', tenant) }}
      others={[
        !tenant.is_suspended && { label: '停用', run: () => askOne('suspend', tenant) },
        { label: '删除', isRemoval: true, run: () => askOne('delete', tenant) },
      ]}
    />
  )
  return (
    <PageContainer className="grid grid-cols-1 gap-3">
      <FilterBar search={<FilterSearch placeholder="搜索名称..." value={search} onChange={fromStart(setSearch)} />}>
        <FilterChoice label="状态" value={status} options={statuses} onChange={fromStart(setStatus)} />
      </FilterBar>
      <div aria-live="polite" className="empty:hidden">
        {batch.outcome && <BatchOutcome outcome={batch.outcome} />}
      </div>
      <Card>
        {mayManage && tenants.length > 0 && (
          <TableBar>
            <BatchSelectionBar selection={selection}>
              {batchActions.map(([type, variant]) => (
                <Button
                  key={type}
                  type="button"
                  variant={variant}
                  disabled={batch.isRunning}
                  onClick={() => setAsked({ type, tenants: selection.selectedItems, isBatch: true })}
                >
                  批量{TenantActionLabels[type]} ({selection.selectedCount})
                </Button>
              ))}
            </BatchSelectionBar>
          </TableBar>
        )}
        <DataTable
          label="租户"
          list={{ ...list, data: list.data?.tenants }}
          what="租户"
          columns={columns}
          keyOf={({ id }) => id}
          {...(mayManage && {
            selection: { rows: selection, labelOf: ({ name }: AdminTenantRow) => `选择 ${name}` },
            actions,
          })}
          actionsWidth="w-24"
          onOpen={({ id }) => setOpenId(id)}
          card={(tenant) => (
            <TenantCard tenant={tenant} onOpen={() => setOpenId(tenant.id)} actions={mayManage && actions(tenant)} />
          )}
          empty="暂无数据"
        />
        <ListFoot list={list.data} onPageChange={setPage} />
      </Card>
      {openId && <TenantDetailSheet id={openId} onAct={askOne} onClose={() => setOpenId(null)} />}
      {asked && (
        <ConfirmDialog
          title={`确认${asked.isBatch ? '批量' : ''}${TenantActionLabels[asked.type]}`}
          action="确认"
          variant={asked.type === 'activate' ? 'default' : 'destructive'}
          onConfirm={() => confirm(asked)}
          onClose={() => setAsked(null)}
        >
          {/* Of all that is asked for here only this can't be taken back. */}
          {asked.type === 'delete' && (
            <strong className="mb-1 block text-foreground">{asked.tenants.map(({ name }) => name).join('、')}</strong>
          )}
          {questionOf(asked)}
          {asked.type !== 'activate' && <OwnCompanyWarning companies={asked.tenants} />}
        </ConfirmDialog>
      )}
    </PageContainer>
  )
}
