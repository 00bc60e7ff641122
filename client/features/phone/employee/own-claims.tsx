/*
 * Shows a person their own expense claims on the phone, each row leading to its claim. OwnClaims
 * checks the permission, reads the claims and hands them to OwnList, which cuts the list to length
 * and calls back for a ClaimRow for each claim it shows. Whether the list is unfolded, and what
 * leads to the rest, is the caller's to decide and is passed through untouched.
 */
import { PlusIcon } from '@phosphor-icons/react/Plus'
import { Link } from 'react-router'
import { useRead } from '#client/core/query/use-read.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { Button } from '#client/ui/button.tsx'
import { Moment } from '#client/ui/moment.tsx'
import { StateBadge } from '#client/ui/state-badge.tsx'
import { addressOfClaim } from '#domain/expenses/address.ts'
import { type ExpenseClaim, expenseClaimsApi } from '#domain/expenses/api.ts'
import { formatClaimAmount } from '#domain/expenses/claim.ts'
import { ExpenseClaimStatusLabels } from '#domain/expenses/statuses.ts'
import { OwnList, type WayToAll } from './own-list.tsx'

interface OwnClaimsProps {
  isUnfolded: boolean
  toAll: WayToAll
}

export function OwnClaims(place: OwnClaimsProps) {
  const { may } = usePermissions()
  const isOpen = may(expenseClaimsApi.list)
  // The permission goes into `enabled`, and the early return stands below this line, because hooks
  // must run in the same order on each render. Returning before the read would change that order
  // as soon as the permission changes.
  const list = useRead('expense-claims', expenseClaimsApi.list, { query: { own: 'true' } }, { enabled: isOpen })
  if (!isOpen) return null
  // The spread keeps the state of the read and swaps only its data for the bare array, which stays
  // undefined until the claims are there.
  return (
    <OwnList
      {...place}
      title="最近报销"
      what="报销单"
      list={{ ...list, data: list.data?.claims }}
      empty={<span className="text-base text-foreground">暂无报销记录</span>}
      aside={
        may(expenseClaimsApi.create) && (
          <Button asChild>
            <Link to="/expense-claims/create">
              <PlusIcon aria-hidden />
              新建报销
            </Link>
          </Button>
        )
      }
    >
      {(claim) => <ClaimRow key={claim.id} claim={claim} />}
    </OwnList>
  )
}

const ClaimRow = ({ claim }: { claim: ExpenseClaim }) => (
  <li>
    <Link
      to={addressOfClaim(claim.id)}
      className="focus-ring flex min-h-15 items-center gap-3 px-3 py-2 -outline-offset-2 active:bg-accent"
    >
      <span className="min-w-0 flex-1">
        <span className="block truncate text-base">{claim.title}</span>
        <Moment at={claim.created_at} form="dayOfYear" className="block text-muted-foreground text-xs tabular-nums" />
      </span>
      <span className="grid justify-items-end gap-0.5">
        <span className="font-medium text-base tabular-nums">
          {formatClaimAmount(claim.total_amount, claim.currency)}
        </span>
        <StateBadge>{ExpenseClaimStatusLabels[claim.status]}</StateBadge>
      </span>
    </Link>
  </li>
)
