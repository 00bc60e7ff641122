import { useAccounts } from '#client/features/bookkeeping/index.ts'
import { ListState } from '#client/ui/list-state.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { useBankAccounts } from '../bank-data.ts'
import { AddBankAccountCard } from './add-bank-account-card.tsx'
import { type BankAccountActs, BankAccountCard } from './bank-account-card.tsx'

export function BankAccountCards({ onAdd, ...acts }: BankAccountActs & { onAdd: () => void }) {
  const ledgerAccounts = useAccounts().data
  return (
    <ListState
      list={useBankAccounts()}
      what="银行账户"
      failure="银行账户加载失败"
      loading={<LoadingIndicator label="正在加载银行账户" size="large" tone="muted" className="py-16" />}
    >
      {(accounts) => (
        <div className="grid grid-cols-1 gap-3">
          {accounts.map((account) => (
            <BankAccountCard
              key={account.id}
              account={account}
              isOutgrown={ledgerAccounts?.find(({ id }) => id === account.ledger_account_id)?.is_leaf === false}
              {...acts}
            />
          ))}
          <AddBankAccountCard isAlone={accounts.length === 0} onAdd={onAdd} />
        </div>
      )}
    </ListState>
  )
}
