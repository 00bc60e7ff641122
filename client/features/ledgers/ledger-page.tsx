import { type ReactNode, useState } from 'react'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { DateRangeFilter } from '#client/ui/date-range-preset-select.tsx'
import { FilterBar, FilterChoice } from '#client/ui/filter-bar.tsx'
import { lazyPart } from '#client/ui/lazy-part.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
import { Tabs, TabsContent, TabsList, TabsTrigger } from '#client/ui/tabs.tsx'
import { journalEntries } from '#domain/bookkeeping/api.ts'
import type { DateRange } from '#domain/date-presets.ts'
import { type ReportAccountType, ReportAccountTypes } from '#domain/ledgers/api.ts'
import type { Option } from '#domain/options.ts'
import { OpeningNotice } from '../bookkeeping/index.ts'
import { AccountBalances } from './account-balances.tsx'
import { AccountTypeLabels } from './account-types.ts'
import { DetailLedger } from './detail-ledger.tsx'
import { GeneralLedger } from './general-ledger.tsx'
import { useLedgerAddress, useLedgerDays } from './ledger-address.ts'
import { useFinancePeek } from './peek.ts'

const EntryPeekDrawer = lazyPart(async () => (await import('./entry-peek-drawer.tsx')).EntryPeekDrawer)

const types: readonly Option<ReportAccountType | 'all'>[] = [
  { value: 'all', label: '全部类型' },
  ...ReportAccountTypes.map((value) => ({ value, label: AccountTypeLabels[value] })),
]

interface ViewProps {
  days: DateRange
  accountType: ReportAccountType | 'all'
  accountId: string
  onAccountSelect: (accountId: string) => void
  onOpenEntry: ((entryId: string) => void) | undefined
}

const views: { id: string; label: string; show: (props: ViewProps) => ReactNode }[] = [
  { id: 'balance', label: '科目余额表', show: (props) => <AccountBalances {...props} /> },
  { id: 'general-ledger', label: '总分类账', show: (props) => <GeneralLedger {...props} /> },
  {
    id: 'detail',
    label: '明细账查询',
    show: ({ onAccountSelect, ...props }) => <DetailLedger {...props} onAccountChange={onAccountSelect} />,
  },
]
const tabs = views.map(({ id }) => id)

/** The posted books through several views, all over the same days. */
export default function LedgerPage() {
  const { tab, openTab, accountId, openAccount } = useLedgerAddress(tabs)
  const { today, days, choose } = useLedgerDays()
  const [accountType, setAccountType] = useState<ReportAccountType | 'all'>('all')
  const { peek, openPeek, closePeek } = useFinancePeek()
  const maySeeVouchers = usePermissions().may(journalEntries.one)
  const onOpenEntry = maySeeVouchers ? (id: string) => openPeek({ kind: 'entry', id }) : undefined

  return (
    <PageContainer className="grid grid-cols-1 gap-3">
      <FilterBar>
        <DateRangeFilter value={days} today={today} onChange={choose} />
        {tab === 'balance' && (
          <FilterChoice
            label="科目类型"
            className="md:min-w-41"
            value={accountType}
            options={types}
            onChange={setAccountType}
          />
        )}
      </FilterBar>
      <OpeningNotice />
      <Tabs value={tab} onValueChange={openTab}>
        <TabsList aria-label="账簿">
          {views.map(({ id, label }) => (
            <TabsTrigger key={id} value={id}>
              {label}
            </TabsTrigger>
          ))}
        </TabsList>
        <TabsContent value={tab}>
          {views
            .find(({ id }) => id === tab)
            ?.show({ days, accountType, accountId, onAccountSelect: openAccount, onOpenEntry })}
        </TabsContent>
      </Tabs>
      {peek?.kind === 'entry' && <EntryPeekDrawer entryId={peek.id} onClose={closePeek} />}
    </PageContainer>
  )
}
