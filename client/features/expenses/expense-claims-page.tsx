import { PlusIcon } from '@phosphor-icons/react/Plus'
import { ReceiptIcon } from '@phosphor-icons/react/Receipt'
import { useState } from 'react'
import { useLocation, useSearchParams } from 'react-router'
import { withParameters } from '#client/core/with-parameters.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { TabRedirect } from '#client/shell/tabs/tab-redirect.tsx'
import { BatchSelectionBar, useBatchSelection } from '#client/ui/batch-selection.tsx'
import { Card, TableBar } from '#client/ui/card.tsx'
import { DataTable } from '#client/ui/data-table.tsx'
import { MoreBelow } from '#client/ui/more-below.tsx'
import { PageAction } from '#client/ui/page-action.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
import { Tabs, TabsList, TabsTrigger } from '#client/ui/tabs.tsx'
import { type ExpenseClaim, type ExpenseClaimDetail, expenseClaimsApi } from '#domain/expenses/api.ts'
import { ExpenseClaimStatusCatalogue, isToReview } from '#domain/expenses/statuses.ts'
import { BatchButtons } from './batch-buttons.tsx'
import { ExpenseClaimDetailDialog } from './claim-detail-dialog.tsx'
import { ClaimCard, claimColumns } from './claim-table.tsx'
import { useExpenseCategories, useExpenseClaims, useFirstCategories } from './expenses.ts'
import { NewExpenseClaimDialog } from './new-claim-dialog.tsx'

const tabs = ['draft', 'submitted', 'approved', 'rejected', 'reimbursed'] as const
type StatusFilter = 'all' | (typeof tabs)[number]

const noClaims: ExpenseClaim[] = []

/** Links name a claim, or the form for a new one, by pages of their own. */
export default function ExpenseClaims() {
  const { pathname } = useLocation()
  const [parameters] = useSearchParams()
  const company = useWorkspace().currentWorkspace
  const id = parameters.get('claim_id') ?? parameters.get('id')
  if (pathname.endsWith('/create')) return <TabRedirect to="/expense-claims?new=claim" />
  if (pathname.endsWith('/detail')) {
    return <TabRedirect to={id ? `/expense-claims?claim_id=${encodeURIComponent(id)}` : '/expense-claims'} />
  }
  return company && <ClaimList key={company.id} />
}

function ClaimList() {
  const [parameters, setParameters] = useSearchParams()
  const { may } = usePermissions()
  const userId = useWorkspace().currentMember?.user_id
  const [filter, setFilter] = useState<StatusFilter>('all')
  const list = useExpenseClaims(filter === 'all' ? {} : { status: filter })
  const categories = useExpenseCategories()
  const mayCreate = may(expenseClaimsApi.create)
  const isWriting = mayCreate && parameters.get('new') === 'claim'
  const isPreparing = useFirstCategories(isWriting, categories)
  const isSelectable = ({ status, applicant_id, can_decide }: ExpenseClaim) =>
    (status === 'draft' && applicant_id === userId) || (isToReview(status) && can_decide)
  const selection = useBatchSelection(list.data ?? noClaims, isSelectable)
  const claimId = parameters.get('claim_id')
  const [draft, setDraft] = useState<ExpenseClaimDetail | null>(null)

  const show = (changes: Record<string, string | null>) => setParameters(withParameters(changes), { replace: true })
  const create = () => show({ new: 'claim' })
  const open = ({ id }: ExpenseClaim) => show({ claim_id: id })
  const label = '新建报销单'
  return (
    <PageContainer className="grid grid-cols-1 gap-3 max-md:gap-2.5">
      <div className="flex min-w-0 items-center justify-between gap-3">
        <Tabs value={filter} onValueChange={(chosen) => setFilter(chosen as StatusFilter)} className="min-w-0">
          <TabsList aria-label="报销单状态" className="flex-nowrap">
            {(['all', ...tabs] as const).map((status) => (
              // They narrow one list, so none of them has a panel of its own.
              <TabsTrigger key={status} value={status} aria-controls={undefined}>
                {status === 'all' ? '全部' : ExpenseClaimStatusCatalogue[status].label}
              </TabsTrigger>
            ))}
          </TabsList>
        </Tabs>
        {mayCreate && <PageAction icon={PlusIcon} label={label} disabled={isPreparing} onClick={create} />}
      </div>
      <Card>
        {selection.selectableCount > 0 && (
          <TableBar>
            <BatchSelectionBar selection={selection}>
              <BatchButtons selected={selection.selectedItems} onDone={selection.clear} />
            </BatchSelectionBar>
          </TableBar>
        )}
        <DataTable
          label="报销单"
          what="报销单"
          list={list}
          columns={claimColumns}
          keyOf={({ id }) => id}
          selection={{
            rows: selection,
            labelOf: ({ claim_number }) => `选择报销单 ${claim_number}`,
            isSelectable,
          }}
          onOpen={open}
          cardHeight={66}
          card={(claim) => <ClaimCard claim={claim} onOpen={() => open(claim)} />}
          empty={{
            icon: ReceiptIcon,
            title: '暂无报销单',
            description: '提交费用报销单，审批通过后自动生成记账凭证',
            action: mayCreate ? { label, onClick: create } : undefined,
          }}
        />
        {list.hasMore && (
          <MoreBelow
            key={`${list.data?.length} ${list.isReading}`}
            what="报销单"
            hasFailed={list.hasFailedBelow}
            onReach={list.loadMore}
          />
        )}
      </Card>
      <NewExpenseClaimDialog
        open={isWriting && !isPreparing}
        onOpenChange={(open) => show({ new: open ? 'claim' : null })}
        categories={categories.data}
      />
      {claimId && (
        <ExpenseClaimDetailDialog
          key={claimId}
          claimId={claimId}
          currentUserId={userId}
          onClose={() => show({ claim_id: null })}
          onEdit={(claim) => {
            setDraft(claim)
            show({ claim_id: null })
          }}
        />
      )}
      {draft && (
        <NewExpenseClaimDialog open draft={draft} onOpenChange={() => setDraft(null)} categories={categories.data} />
      )}
    </PageContainer>
  )
}
