/*
 * Shows the accounts grouped by type, with a search above them, and leads from each to its detail
 * ledger. The typed text narrows the accounts first; what is left is grouped, and each group is
 * cut to its first fifty before it is drawn. An address that already names an account skips the
 * list and goes straight to the ledger.
 */
import { CaretRightIcon } from '@phosphor-icons/react/CaretRight'
import { useState } from 'react'
import { Link, Navigate, useSearchParams } from 'react-router'
import { PhonePage } from '#client/shell/phone/phone-page.tsx'
import { useVisit } from '#client/shell/phone/use-visit.ts'
import { Card } from '#client/ui/card.tsx'
import { FilterSearch } from '#client/ui/filter-bar.tsx'
import { ListState } from '#client/ui/list-state.tsx'
import { labelOfType } from '#domain/bookkeeping/accounts.ts'
import type { Account } from '#domain/bookkeeping/api.ts'
import { accountsFor } from '#domain/bookkeeping/find-accounts.ts'
import { groupBy } from '#domain/groups.ts'
import { useAccounts } from '../accounts/accounts.ts'

/** As many as a thumb would still scroll through; the search finds the others. */
const shownOfEach = 50

/**
 * The id is encoded because it sits inside a query: `a&b` becomes `a%26b` and can't start another
 * parameter.
 */
const ledgerOf = (id: string) => `/ledger?tab=detail&accountId=${encodeURIComponent(id)}`

/** The chart of accounts; each leads to its ledger. */
export default function MobileAccountSearch() {
  // `replace` keeps this address out of the history; otherwise going back from the ledger would
  // land here and be sent forward again.
  const asked = useSearchParams()[0].get('id')
  // As the key, a new visit value mounts a fresh `AccountSearch`, whose search starts empty.
  const visit = useVisit()
  return asked ? <Navigate replace to={ledgerOf(asked)} /> : <AccountSearch key={visit} />
}

/**
 * The cut comes after the search, so of 120 matching accounts of one type 50 appear, and a
 * narrower search brings up the rest. Accounts without a type are gathered under one fallback
 * heading.
 */
function AccountSearch() {
  const [search, setSearch] = useState('')
  return (
    <PhonePage>
      <FilterSearch className="w-full" placeholder="搜索科目编码或名称" value={search} onChange={setSearch} />
      <ListState
        list={useAccounts()}
        what="科目"
        loading={<p className="py-6 text-center text-muted-foreground text-sm">加载中...</p>}
      >
        {(accounts) =>
          [...groupBy(accountsFor(accounts, search), ({ account_type }) => account_type || '其他')].map(
            ([type, group]) => <AccountGroup key={type} type={type} accounts={group.slice(0, shownOfEach)} />,
          )
        }
      </ListState>
    </PhonePage>
  )
}

/**
 * A type without a label is shown as it stands, which also covers the fallback heading.
 */
const AccountGroup = ({ type, accounts }: { type: string; accounts: readonly Account[] }) => (
  <section className="grid grid-cols-1 gap-1.5">
    <h2 className="px-1 text-muted-foreground text-sm">{labelOfType(type) || type}</h2>
    <Card>
      <ul className="divide-y">
        {accounts.map(({ id, code, name }) => (
          <li key={id}>
            <Link
              to={ledgerOf(id)}
              aria-label={`${code} ${name}`}
              className="focus-ring flex min-h-14 items-center gap-2 py-2 pr-2 pl-3 -outline-offset-2 active:bg-accent"
            >
              <span className="min-w-0 flex-1">
                <span className="block truncate text-base leading-5">{name}</span>
                <span className="block text-muted-foreground text-xs tabular-nums">{code}</span>
              </span>
              <CaretRightIcon aria-hidden className="size-4 shrink-0 text-muted-foreground" />
            </Link>
          </li>
        ))}
      </ul>
    </Card>
  </section>
)
