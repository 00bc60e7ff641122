/*
 * Lists tenants with search, status filter and paging, and lets an operator with the right
 * permission suspend, activate or delete them singly or as a batch. Row buttons, batch buttons and
 * the detail sheet don't act at once: they store what is asked, the question dialog shows it, and
 * its confirmation starts the write. A single action is told by the write itself, while a batch
 * leaves an outcome that stands above the table. Selection, open sheet and pending question are
 * separate states, so a question can lie over an open sheet.
 */
import { useState } from 'react'
import { useRead } from '#client/core/query/use-read.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { Alert, AlertDescription } from '#client/ui/alert.tsx'
import { BatchSelectionBar, useBatchSelection } from '#client/ui/batch-selection.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card, TableBar } from '#client/ui/card.tsx'
import { DataTable } from '#client/ui/data-table.tsx'
import { FilterBar, FilterChoice, FilterSearch } from '#client/ui/filter-bar.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
import { RowActs } from '#client/ui/row-acts.tsx'
import { type AdminTenantRow, tenantsApi } from '#domain/admin/companies/companies.ts'
import { ListFoot } from '../admin-list-pagination.tsx'
import { tenantsFamily } from '../families.ts'
import { useListPage } from '../use-list-page.ts'
import { TenantDetailSheet } from './tenant-detail-sheet.tsx'
import { type AskedOfTenants, TenantQuestion } from './tenant-question.tsx'
import { TenantCard, tenantColumns } from './tenant-rows.tsx'
import { type TenantAction, TenantActionLabels, useTenantActions } from './use-companies.ts'
import { type TenantBatchOutcome, useTenantBatch } from './use-tenant-batch.ts'

/**
 * The value all belongs to this page alone and is taken out before the query is sent.
 */
const statuses = [
  { value: 'all', label: '全部状态' },
  { value: 'active', label: '正常' },
  { value: 'suspended', label: '已停用' },
] as const
type Status = (typeof statuses)[number]['value']

/**
 * One failure is enough for the red form. Two successes and one failure read 2 成功 / 1 失败, followed
 * by the failed tenant's name and its message; several reasons are joined by a semicolon.
 */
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

/**
 * The order here is the order of the buttons, and the second entry is the button's variant.
 */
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
  // Null means that no question is open. The tenants are held as they were handed over, so the
  // confirmation acts on those the dialog has named or counted.
  const [asked, setAsked] = useState<AskedOfTenants | null>(null)
  // The id is enough, as the sheet reads the tenant itself.
  const [openId, setOpenId] = useState<string | null>(null)
  // An empty search and the status all are left out of the query. Page 2 without a search,
  // filtered by suspended, asks for { page: 2, status: 'suspended' }.
  const list = useRead(tenantsFamily, tenantsApi.list, {
    query: { page, ...(search && { search }), ...(status !== 'all' && { status }) },
  })
  const tenants = list.data?.tenants ?? []
  const selection = useBatchSelection(tenants)
  // The selection is cleared once the batch has gone through, even if some tenants failed. Those
  // have to be ticked again for another try.
  const batch = useTenantBatch(selection.clear)
  // For single actions, which tell their own success or failure. The batch has its own instance
  // that stays quiet.
  const act = useTenantActions({ isTold: true })
  // The permission to suspend also decides whether activation, deletion and the selection are
  // offered, the same test as in the detail sheet.
  const mayManage = may(tenantsApi.suspend)

  const askOne = (type: TenantAction, tenant: AdminTenantRow) => setAsked({ type, tenants: [tenant], isBatch: false })
  // The sheet of a deleted tenant has nothing left to show. The open id is read when the deletion
  // ends, not when it began: if the operator has meanwhile gone from A to B, deleting A leaves B
  // open.
  const closeIfGone = (type: TenantAction, id: string) => {
    if (type === 'delete') setOpenId((open) => (open === id ? null : open))
  }
  // The flag decides and not the number of tenants, so a batch of one still leaves an outcome
  // above the table.
  const confirm = ({ type, tenants: chosen, isBatch }: AskedOfTenants) => {
    const [tenant] = chosen
    if (isBatch) void batch.runTenantBatch(type, chosen)
    else if (tenant) {
      // The rejection is swallowed because the write has been given its own way of telling a
      // failure; without the second handler it would surface as an unhandled rejection. The sheet
      // stays open then.
      act(type, tenant.id).then(
        () => closeIfGone(type, tenant.id),
        () => undefined,
      )
    }
  }
  // A suspended tenant gets activation as its next step, and an active one gets suspension among
  // the others. Deletion is offered in both states.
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
          columns={tenantColumns}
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
      {asked && <TenantQuestion asked={asked} onConfirm={() => confirm(asked)} onClose={() => setAsked(null)} />}
    </PageContainer>
  )
}
