import { useState } from 'react'
import { useLocation } from 'react-router'
import { useEntityDeepLink } from '#client/core/entity-deep-link.ts'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { BusinessViewNotice } from '#client/features/workspaces/index.ts'
import { newestOf } from '#client/shell/newest-of.ts'
import { lazyPart } from '#client/ui/lazy-part.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
import { Tabs, TabsBar, TabsContent, TabsList, TabsTrigger } from '#client/ui/tabs.tsx'
import type { BankAccount } from '#domain/banking/accounts/account.ts'
import { resolveBusinessViewContext } from '#domain/workspaces/business-view.ts'
import type { Workspace } from '#domain/workspaces/record.ts'
import { BankAccountCards } from './accounts/bank-account-cards.tsx'
import { RemoveBankAccountDialog } from './accounts/remove-bank-account-dialog.tsx'
import { useBankAccounts } from './bank-data.ts'
import { namesLines } from './lines/linked-lines.ts'
import { TransactionList } from './lines/transaction-list.tsx'
import type { ManualMatchDialogProps } from './matching/manual-match-dialog.tsx'
import { useAutoMatch } from './matching/match-data.ts'
import { ReconciliationHistory } from './reconciliation/reconciliation-history.tsx'
import { ReconciliationToolbar } from './reconciliation-toolbar.tsx'

const BankAccountFormDialog = lazyPart(
  async () => (await import('./accounts/bank-account-form.tsx')).BankAccountFormDialog,
)
const ImportDialog = lazyPart(async () => (await import('./lines/import-dialog.tsx')).ImportDialog)
const ManualMatchDialog = lazyPart(async () => (await import('./matching/manual-match-dialog.tsx')).ManualMatchDialog)
const InvoiceBankMatchingWizard = lazyPart(
  async () => (await import('./settlement/invoice-bank-matching-wizard.tsx')).InvoiceBankMatchingWizard,
)
const CreateReconciliationDialog = lazyPart(
  async () => (await import('./reconciliation/create-reconciliation-dialog.tsx')).CreateReconciliationDialog,
)
const ReconciliationDetailSheet = lazyPart(
  async () => (await import('./reconciliation/reconciliation-detail-sheet.tsx')).ReconciliationDetailSheet,
)

const tabs = { accounts: '银行账户', transactions: '待匹配流水', history: '对账历史' } as const
type Tab = keyof typeof tabs
const isTab = (name: string): name is Tab => name in tabs

/** What stands open over the page, one at a time. */
type Opened =
  | { what: 'account'; account: BankAccount | null }
  | { what: 'removal'; account: BankAccount }
  | { what: 'import'; account?: BankAccount }
  | { what: 'statement' }
  | { what: 'record'; id: string }

/** The company's bank accounts, and the way from their statements to the proof that books and bank agree. */
export default function ReconciliationPage() {
  const company = useWorkspace().currentWorkspace
  return company && <Reconciliation key={company.id} company={company} />
}

function Reconciliation({ company }: { company: Workspace }) {
  const [tab, setTab, parameters] = useLinkedTab()
  const [opened, setOpened] = useState<Opened | null>(null)
  const close = () => setOpened(null)
  const [matching, setMatching] = useState<Pick<ManualMatchDialogProps, 'open' | 'bankAccountId' | 'transactionId'>>()
  const { autoMatch } = useAutoMatch()
  /** Null until it is first opened; from then on it keeps what was typed. */
  const [isMatchingInvoices, setMatchingInvoices] = useState<boolean | null>(null)
  const openAccount = (account: BankAccount | null) => setOpened({ what: 'account', account })
  const accounts = useBankAccounts().data
  const [firstAccount] = accounts ?? []
  const { clearDeepLink } = useEntityDeepLink(
    accounts,
    (account) => {
      setTab('accounts')
      openAccount(account)
      clearDeepLink()
    },
    'bankAccountId',
  )
  const { jurisdiction, functional_currency } = company.jurisdiction_profile
  const context = resolveBusinessViewContext(parameters.get('context'), {
    jurisdiction,
    functionalCurrency: functional_currency,
    capabilityProfile: company.capability_profile,
  })
  return (
    <PageContainer className="grid grid-cols-1 gap-3">
      <BusinessViewNotice context={context} />
      <Tabs value={tab} onValueChange={(name) => isTab(name) && setTab(name)}>
        <TabsBar>
          <TabsList aria-label="银行对账">
            {Object.entries(tabs).map(([name, label]) => (
              <TabsTrigger key={name} value={name}>
                {label}
              </TabsTrigger>
            ))}
          </TabsList>
          <ReconciliationToolbar
            onImport={() => setOpened({ what: 'import' })}
            {...(jurisdiction === 'CN' && { onMatchInvoices: () => setMatchingInvoices(true) })}
            onMatch={firstAccount && (() => setMatching({ open: true, bankAccountId: firstAccount.id }))}
            onCreateStatement={() => setOpened({ what: 'statement' })}
          />
        </TabsBar>
        <TabsContent value="accounts">
          <BankAccountCards
            onAdd={() => openAccount(null)}
            onMatch={({ id }) => autoMatch({ bankAccountId: id })}
            onSync={(account) => setOpened({ what: 'import', account })}
            onOpen={openAccount}
            onRemove={(account) => setOpened({ what: 'removal', account })}
          />
        </TabsContent>
        <TabsContent value="transactions">
          <TransactionList
            onMatch={(line) => setMatching({ open: true, bankAccountId: line.bank_account_id, transactionId: line.id })}
          />
        </TabsContent>
        <TabsContent value="history">
          <ReconciliationHistory onViewDetails={(id) => setOpened({ what: 'record', id })} />
        </TabsContent>
      </Tabs>
      {opened?.what === 'account' && (
        <BankAccountFormDialog account={opened.account && newestOf(accounts, opened.account)} onClose={close} />
      )}
      {opened?.what === 'import' && <ImportDialog accountId={opened.account?.id} onClose={close} />}
      {opened?.what === 'removal' && <RemoveBankAccountDialog account={opened.account} onClose={close} />}
      {opened?.what === 'statement' && <CreateReconciliationDialog onClose={close} />}
      {opened?.what === 'record' && <ReconciliationDetailSheet id={opened.id} onClose={close} />}
      {matching && <ManualMatchDialog {...matching} onOpenChange={(open) => setMatching({ ...matching, open })} />}
      {isMatchingInvoices !== null && (
        <InvoiceBankMatchingWizard open={isMatchingInvoices} onOpenChange={setMatchingInvoices} />
      )}
    </PageContainer>
  )
}

/** A link opens the tab that it names, or that of the lines that it is about; what is chosen by hand stays out of the address. */
function useLinkedTab() {
  const { search, key } = useLocation()
  const parameters = new URLSearchParams(search)
  const named = parameters.get('tab') ?? (namesLines(parameters) ? 'transactions' : '')
  const [{ tab, followed }, setState] = useState<{ tab: Tab; followed: string }>({ tab: 'accounts', followed: '' })
  if (key !== followed) setState({ tab: isTab(named) ? named : tab, followed: key })
  return [tab, (tab: Tab) => setState({ tab, followed: key }), parameters] as const
}
