/*
 * Lists the workspace's accounts by account type and narrows them as somebody types. The accounts
 * are loaded through useAccounts and the search runs over them in the browser, so typing sends no
 * request. The filtered list is then split among the groups, and a group left without accounts
 * disappears.
 */
import { useState } from 'react'
import { Badge } from '#client/ui/badge.tsx'
import { Card, CardContent, CardHeader, CardTitle } from '#client/ui/card.tsx'
import { ErrorState } from '#client/ui/error-state.tsx'
import { Input } from '#client/ui/input.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
import { TableSkeleton } from '#client/ui/skeleton.tsx'
import { AccountTypes } from '#domain/bookkeeping/accounts.ts'
import type { Account } from '#domain/bookkeeping/api.ts'
import { useAccounts } from './accounts.ts'

export default function AccountsPage() {
  const accounts = useAccounts()
  const [search, setSearch] = useState('')
  // An empty search, or one of blanks alone, becomes '' and matches every account, because each
  // string includes the empty one.
  const wanted = search.trim().toLowerCase()
  // Code and name are searched as one line, so for code 1001 and name Cash, '100', 'cash' and
  // '1001 ca' all find it. Until data arrives the list is empty.
  const shown = (accounts.data ?? []).filter(({ code, name }) => `${code} ${name}`.toLowerCase().includes(wanted))

  // The note about no matches waits for data, so it does not show during the first load. It also
  // appears when the workspace has no accounts at all.
  return (
    <PageContainer className="grid gap-4">
      <Input
        type="search"
        aria-label="搜索科目"
        placeholder="搜索科目编码或名称..."
        className="max-w-sm"
        value={search}
        onChange={(event) => setSearch(event.target.value)}
      />
      {accounts.isPending && <TableSkeleton columns={2} rows={8} />}
      {accounts.isError && <ErrorState error={accounts.error} onRetry={() => void accounts.refetch()} />}
      {accounts.data && shown.length === 0 && (
        <p className="py-8 text-center text-muted-foreground">没有找到匹配的科目</p>
      )}
      <div className="grid items-start gap-4 lg:grid-cols-2">
        {AccountTypes.map(({ value, label }) => (
          <AccountGroup
            key={value}
            label={label}
            accounts={shown.filter((account) => account.account_type === value)}
          />
        ))}
      </div>
    </PageContainer>
  )
}

/**
 * Gets accounts that are already filtered, so the badge counts the matches and not the whole type.
 */
function AccountGroup({ label, accounts }: { label: string; accounts: Account[] }) {
  if (accounts.length === 0) return null
  return (
    <Card>
      <CardHeader className="flex-row items-center justify-between">
        <CardTitle>{label}</CardTitle>
        <Badge variant="secondary">{accounts.length} 个科目</Badge>
      </CardHeader>
      <CardContent>
        <ul>
          {accounts.map((account) => (
            <li key={account.id} className="flex items-center gap-3 border-t py-1.5 text-sm">
              <span className="w-16 shrink-0 text-muted-foreground tabular-nums">{account.code}</span>
              <span className="flex-1 truncate">{account.name}</span>
              <span className="text-muted-foreground text-xs">
                {account.balance_direction === 'debit' ? '借方' : '贷方'}
              </span>
            </li>
          ))}
        </ul>
      </CardContent>
    </Card>
  )
}
