/*
 * Describes how a tenant looks in the list, once as table columns and once as a card. Both draw on
 * the same row, so a change such as the wording of the suspended state has to be made in both.
 * Neither decides what the operator may do: the card gets its actions ready-made from the page.
 */
import type { ReactNode } from 'react'
import { type Column, figureColumn } from '#client/ui/data-table.tsx'
import { momentText } from '#client/ui/moment.tsx'
import { RowName } from '#client/ui/row-action.tsx'
import { CardActs } from '#client/ui/row-acts.tsx'
import { StateBadge } from '#client/ui/state-badge.tsx'
import type { AdminTenantRow } from '#domain/admin/companies/companies.ts'
import { formatCount } from '#domain/money.ts'
import { createdColumn } from '../created-column.ts'

/**
 * The tax number goes before the credit code, and the dash stands when both are missing. Because
 * of ||, an empty tax number gives way to the code as well.
 */
const codeOf = ({ tax_number: number, unified_social_credit_code: code }: AdminTenantRow) => number || code || '—'
/**
 * Null when it equals the name, so the same text doesn't stand twice in one cell.
 */
const legalNameOf = ({ name, legal_name: legalName }: AdminTenantRow) => (legalName === name ? null : legalName)

export const tenantColumns: Column<AdminTenantRow>[] = [
  {
    title: '名称',
    value: ({ name }) => name,
    show: ({ name }) => <span className="font-medium">{name}</span>,
    below: legalNameOf,
  },
  { title: '税号', value: codeOf, isQuiet: true, width: 'w-46', isWideOnly: true },
  {
    title: '所有者',
    // Only null and undefined become a dash here, as ?? lets an empty text through, unlike codeOf.
    value: ({ owner_email: email }) => email ?? '—',
    isQuiet: true,
    width: 'w-51 @max-4xl:w-44',
  },
  figureColumn({ title: '成员', value: ({ member_count: count }) => count, width: 'w-16' }),
  figureColumn({ title: '凭证数', value: ({ entry_count: count }) => count, width: 'w-22' }),
  {
    title: '状态',
    // The state as plain text; show draws the same two words, so they have to be changed together.
    value: ({ is_suspended: isSuspended }) => (isSuspended ? '已停用' : '正常'),
    show: ({ is_suspended: isSuspended }) =>
      isSuspended ? <StateBadge>已停用</StateBadge> : <span className="text-muted-foreground">正常</span>,
    width: 'w-20',
  },
  createdColumn,
]

export const TenantCard = ({
  tenant,
  onOpen,
  actions,
}: {
  tenant: AdminTenantRow
  onOpen: () => void
  /**
   * The page passes false for an operator who may not manage tenants, which React draws as
   * nothing.
   */
  actions: ReactNode
}) => (
  <div className="grid grid-cols-1 gap-1">
    <div className="flex min-h-6 items-center gap-2">
      <RowName className="min-w-0 truncate font-medium" onClick={onOpen}>
        {tenant.name}
      </RowName>
      {tenant.is_suspended && <StateBadge>已停用</StateBadge>}
      <CardActs>{actions}</CardActs>
    </div>
    <p className="truncate text-muted-foreground text-xs">{tenant.owner_email ?? '—'}</p>
    <p className="text-muted-foreground text-xs tabular-nums">
      {formatCount(tenant.entry_count)} 张凭证 · {formatCount(tenant.member_count)} 名成员 ·{' '}
      {momentText(tenant.created_at, 'day')}
    </p>
  </div>
)
