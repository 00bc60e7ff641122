/*
 * Lists expense claims on a phone by status, with a way to start a new one. The chosen filter
 * becomes the query of the list, PagedCard receives that list with the texts for an empty or
 * failed one, and each row links to the detail page by the claim's id. One permission check
 * governs both the button above the list and the link in the empty state.
 */
import { CaretRightIcon } from '@phosphor-icons/react/CaretRight'
import { PlusIcon } from '@phosphor-icons/react/Plus'
import { Link } from 'react-router'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { PagedCard } from '#client/shell/phone/paged-card.tsx'
import { useLinkedFilter } from '#client/shell/phone/use-linked-filter.ts'
import { useVisit } from '#client/shell/phone/use-visit.ts'
import { Button } from '#client/ui/button.tsx'
import { FilterTabs } from '#client/ui/filter-tabs.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
import { StateBadge } from '#client/ui/state-badge.tsx'
import { type ExpenseClaim, expenseClaimsApi } from '#domain/expenses/api.ts'
import { ExpenseClaimStatusLabels } from '#domain/expenses/statuses.ts'
import { ClaimStatusFilters } from '../claim-filters.ts'
import { useExpenseClaims } from '../expenses.ts'
import { ClaimAmount } from './claim-amount.tsx'

const form = '/expense-claims/create'

export default function MobileExpenseClaimPage() {
  // A changed key makes React drop the list with all its component state and mount a new one, so
  // the value from useVisit decides how long that state lives.
  return <MobileExpenseClaimList key={useVisit()} />
}

function MobileExpenseClaimList() {
  const mayCreate = usePermissions().may(expenseClaimsApi.create)
  const [status, setStatus] = useLinkedFilter('status', ClaimStatusFilters, 'all')
  // The choice all is no status, so it turns into an empty query. Any other choice is passed on as
  // it is: submitted gives { status: 'submitted' }.
  const list = useExpenseClaims(status === 'all' ? {} : { status })
  return (
    <PageContainer className="grid max-w-xl grid-cols-1 gap-2.5">
      <FilterTabs isStrip label="报销状态" value={status} options={ClaimStatusFilters} onChange={setStatus} />
      {mayCreate && (
        <Button asChild>
          <Link to={form}>
            <PlusIcon aria-hidden />
            新建报销
          </Link>
        </Button>
      )}
      <PagedCard
        list={list}
        what="报销单"
        failure="加载失败，请重试"
        empty={
          <>
            暂无报销记录
            {mayCreate && (
              <Button asChild variant="link">
                <Link to={form}>点击新建报销</Link>
              </Button>
            )}
          </>
        }
      >
        {(claims) => (
          <ul className="divide-y">
            {claims.map((claim) => (
              <li key={claim.id}>
                <ClaimRow claim={claim} />
              </li>
            ))}
          </ul>
        )}
      </PagedCard>
    </PageContainer>
  )
}

/**
 * The aria-label replaces the row's content as the name of the link, so a screen reader announces
 * title and applicant, such as 上海出差，未知申请人, without the amount, number or state. The id is encoded
 * because it goes into a query string.
 */
function ClaimRow({ claim }: { claim: ExpenseClaim }) {
  const { id, claim_number, title, description, status, total_amount, currency } = claim
  // Empty strings are passed over as well as null, so neither the row nor its label is left
  // without an applicant.
  const applicant = claim.applicant_name || claim.applicant_email || '未知申请人'
  return (
    <Link
      to={`/expense-claims/detail?id=${encodeURIComponent(id)}`}
      aria-label={`${title}，${applicant}`}
      className="focus-ring flex items-center gap-2 py-2.5 pr-2 pl-3 -outline-offset-2 active:bg-accent"
    >
      <span className="grid min-w-0 flex-1 grid-cols-1 gap-0.5">
        <span className="flex items-baseline gap-2 text-base">
          <span className="min-w-0 flex-1 truncate font-medium">{title}</span>
          <ClaimAmount value={total_amount} currency={currency} className="font-medium" />
        </span>
        <span className="flex items-center gap-2 text-muted-foreground text-sm">
          <span className="min-w-0 truncate text-foreground">{applicant}</span>
          <span className="min-w-0 flex-1 truncate text-xs tabular-nums">{claim_number}</span>
          <StateBadge>{ExpenseClaimStatusLabels[status]}</StateBadge>
        </span>
        {description && <span className="truncate text-muted-foreground text-sm">{description}</span>}
      </span>
      <CaretRightIcon aria-hidden className="size-4 shrink-0 text-muted-foreground" />
    </Link>
  )
}
