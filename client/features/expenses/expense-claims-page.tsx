import { PlusIcon } from '@phosphor-icons/react/Plus'
import { ReceiptIcon } from '@phosphor-icons/react/Receipt'
import { useState } from 'react'
import { useLocation, useNavigate, useSearchParams } from 'react-router'
import { withParameters } from '#client/core/with-parameters.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { canStepBack } from '#client/shell/address.tsx'
import { isWholePage } from '#client/shell/pages.ts'
import { useLinkedFilter } from '#client/shell/phone/use-linked-filter.ts'
import { TabRedirect } from '#client/shell/tabs/tab-redirect.tsx'
import { BatchSelectionBar, useBatchSelection } from '#client/ui/batch-selection.tsx'
import { Card, TableBar } from '#client/ui/card.tsx'
import { DataTable } from '#client/ui/data-table.tsx'
import { FilterTabs } from '#client/ui/filter-tabs.tsx'
import { MoreBelow } from '#client/ui/more-below.tsx'
import { PageAction } from '#client/ui/page-action.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
import { type ExpenseClaim, type ExpenseClaimDetail, expenseClaimsApi } from '#domain/expenses/api.ts'
import { isToReview } from '#domain/expenses/statuses.ts'
import { BatchButtons } from './batch-buttons.tsx'
import { ExpenseClaimDetailDialog } from './claim-detail-dialog.tsx'
import { ClaimStatusFilters } from './claim-filters.ts'
import { ClaimCard, claimColumns } from './claim-table.tsx'
import { useExpenseCategories, useExpenseClaims, useFirstCategories } from './expenses.ts'
import { EditExpenseClaimDialog, NewExpenseClaimDialog } from './new-claim-dialog.tsx'

const noClaims: ExpenseClaim[] = []

/** Links name a claim, or the form for a new one, by pages of their own. */
export default function ExpenseClaims() {
  const { pathname, state } = useLocation()
  const [parameters] = useSearchParams()
  const company = useWorkspace().currentWorkspace
  const id = parameters.get('claim_id') ?? parameters.get('id')
  // Phones open this page at the addresses of their own screens, which it then has to lead back to.
  if (isWholePage(state)) return company && <ClaimList key={company.id} />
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
  const [filter, setFilter] = useLinkedFilter('status', ClaimStatusFilters, 'all')
  const list = useExpenseClaims(filter === 'all' ? {} : { status: filter })
  const categories = useExpenseCategories()
  const mayCreate = may(expenseClaimsApi.create)
  const { pathname } = useLocation()
  const navigate = useNavigate()
  const isWriting = mayCreate && (parameters.get('new') === 'claim' || pathname.endsWith('/create'))
  const isPreparing = useFirstCategories(isWriting, categories)
  const isSelectable = ({ status, applicant_id, can_decide }: ExpenseClaim) =>
    (status === 'draft' && applicant_id === userId) || (isToReview(status) && can_decide)
  const selection = useBatchSelection(list.data ?? noClaims, isSelectable)
  const claimId = parameters.get('claim_id') ?? (pathname.endsWith('/detail') ? parameters.get('id') : null)
  const [draft, setDraft] = useState<ExpenseClaimDetail | null>(null)

  const isAtList = pathname === '/expense-claims'
  const show = (changes: Record<string, string | null>) => {
    if (isAtList) setParameters(withParameters(changes), { replace: true })
    else void navigate('/expense-claims', { replace: true })
  }
  const create = () => show({ new: 'claim' })
  const open = ({ id }: ExpenseClaim) => show({ claim_id: id })
  const label = '新建报销单'
  return (
    <PageContainer className="grid grid-cols-1 gap-3 max-md:gap-2.5">
      <div className="flex min-w-0 items-center justify-between gap-3">
        <FilterTabs label="报销单状态" value={filter} options={ClaimStatusFilters} onChange={setFilter} />
        {mayCreate && <PageAction icon={PlusIcon} label={label} disabled={isPreparing} onClick={create} />}
      </div>
      <Card>
        {selection.selectableCount > 0 && (
          <TableBar>
            <BatchSelectionBar selection={selection}>
              <BatchButtons selected={selection.selectedItems} />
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
      {claimId && !draft && (
        <ExpenseClaimDetailDialog
          key={claimId}
          claimId={claimId}
          currentUserId={userId}
          onClose={() => (isAtList || !canStepBack() ? show({ claim_id: null }) : void navigate(-1))}
          onEdit={(claim) => {
            setDraft(claim)
            if (isAtList) show({ claim_id: null })
          }}
        />
      )}
      {draft && (
        <EditExpenseClaimDialog open draft={draft} onOpenChange={() => setDraft(null)} categories={categories.data} />
      )}
    </PageContainer>
  )
}
