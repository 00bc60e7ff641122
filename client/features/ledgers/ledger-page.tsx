import { type ReactNode, useState } from 'react'
import { DateRangeFilter } from '#client/ui/date-range-preset-select.tsx'
import { FilterBar, FilterChoice } from '#client/ui/filter-bar.tsx'
import { listed } from '#client/ui/list-state.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
import { Tabs, TabsContent, TabsList, TabsTrigger } from '#client/ui/tabs.tsx'
import { type ReportAccountType, ReportAccountTypes } from '#domain/ledgers/api.ts'
import type { Option } from '#domain/options.ts'
import { pageNameFor } from '#domain/pages.ts'
import { OpeningNotice } from '../bookkeeping/index.ts'
import { AccountBalances } from './account-balances.tsx'
import { AccountTypeLabels } from './account-types.ts'
import { AuxiliaryLedger } from './auxiliary-ledger.tsx'
import { BankJournal } from './bank-journal.tsx'
import { CashJournal } from './cash-journal.tsx'
import { CustomLedgerContextEntry } from './custom/context-entry.tsx'
import { DetailLedger } from './detail-ledger.tsx'
import { GeneralLedger } from './general-ledger.tsx'
import { useLedgerAddress, useLedgerDays } from './ledger-address.ts'
import { MultiColumnLedger } from './multi-column-ledger.tsx'
import { usePeeks } from './peeks.tsx'
import type { ReportProps } from './report-parts.tsx'
import { TrialBalance } from './trial-balance.tsx'

const types: readonly Option<ReportAccountType | 'all'>[] = [
  { value: 'all', label: '全部类型' },
  ...ReportAccountTypes.map((value) => ({ value, label: AccountTypeLabels[value] })),
]

interface ViewProps extends ReportProps {
  accountType: ReportAccountType | 'all'
  accountId: string
  onAccountSelect: (accountId: string) => void
}

/** Some have a page of their own; the two longest names are cut, so that all tabs stand in one line at 1024. */
const views: { id: string; label: string; show: (props: ViewProps) => ReactNode }[] = [
  { id: 'balance', label: '科目余额表', show: (props) => <AccountBalances {...props} /> },
  { id: 'general-ledger', label: '总分类账', show: (props) => <GeneralLedger {...props} /> },
  {
    id: 'detail',
    label: '明细账查询',
    show: ({ onAccountSelect, ...props }) => <DetailLedger {...props} onAccountChange={onAccountSelect} />,
  },
  { id: 'cash-journal', label: pageNameFor('/cash-journal'), show: (props) => <CashJournal {...props} /> },
  { id: 'bank-journal', label: pageNameFor('/bank-journal'), show: (props) => <BankJournal {...props} /> },
  { id: 'trial-balance', label: pageNameFor('/trial-balance'), show: ({ days }) => <TrialBalance days={days} /> },
  { id: 'multi-column', label: '多栏式', show: ({ days }) => <MultiColumnLedger days={days} /> },
  { id: 'auxiliary', label: '辅助核算', show: (props) => <AuxiliaryLedger {...props} /> },
]
const tabs = views.map(({ id }) => id)

/** The posted books through several views, all over the same days. */
export default function LedgerPage() {
  const { tab, openTab, accountId, openAccount } = useLedgerAddress(tabs)
  const { today, days, choose } = useLedgerDays()
  const [accountType, setAccountType] = useState<ReportAccountType | 'all'>('all')
  const { onOpenEntry, drawer } = usePeeks(listed(days))

  return (
    <PageContainer className="grid grid-cols-1 gap-3">
      <FilterBar actions={<CustomLedgerContextEntry {...days} />}>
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
      {drawer}
    </PageContainer>
  )
}
