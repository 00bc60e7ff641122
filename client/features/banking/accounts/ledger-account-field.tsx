import { useEffect, useEffectEvent, useState } from 'react'
import type { Control } from 'react-hook-form'
import { useNavigate } from 'react-router'
import { CreateAccountDialog, useAccounts } from '#client/features/bookkeeping/index.ts'
import { Button } from '#client/ui/button.tsx'
import { ChoiceField } from '#client/ui/form-fields.tsx'
import { RefreshIcon } from '#client/ui/refresh-icon.tsx'
import { type BankAccount, isBankLedgerAccount } from '#domain/banking/accounts/account.ts'
import type { BankAccountForm } from '#domain/banking/accounts/account-form.ts'
import type { Account } from '#domain/bookkeeping/api.ts'
import { AccountCodes } from '#domain/bookkeeping/chart-roles.ts'
import { useBankAccounts } from '../bank-data.ts'

interface LedgerAccountFieldProps<Sent> {
  control: Control<BankAccountForm, unknown, Sent>
  /** The account that is being edited. */
  edited: BankAccount | null
}

const none: Account[] = []
const titleOf = ({ code, name }: Account) => `${code} ${name}`

/** Each bank account has a leaf below 1002 to itself, which can be opened right here. */
export function LedgerAccountField<Sent>({ control, edited }: LedgerAccountFieldProps<Sent>) {
  const list = useAccounts()
  const refetch = useEffectEvent(() => void list.refetch())
  useEffect(() => refetch(), [])
  const accounts = list.data ?? none
  const others = useBankAccounts().data?.filter(({ id }) => id !== edited?.id)
  const taken = new Set(others?.map((other) => other.ledger_account_id))
  const free = accounts.filter((account) => account.is_active && isBankLedgerAccount(account) && !taken.has(account.id))
  const outgrown = accounts.find(({ id, is_leaf }) => id === edited?.ledger_account_id && !is_leaf)
  return (
    <div className="col-span-full grid gap-2">
      <ChoiceField
        control={control}
        name="ledger_account_id"
        label="对应银行存款科目"
        isRequired
        placeholder="选择 1002 明细科目"
        options={[...(outgrown ? [outgrown] : []), ...free].map((account) => ({
          value: account.id,
          label: titleOf(account),
        }))}
        help={
          <Button
            type="button"
            variant="ghost"
            size="sm"
            disabled={list.isFetching}
            onClick={() => void list.refetch()}
          >
            <RefreshIcon isBusy={list.isFetching} />
            {list.isFetching ? '刷新中…' : '刷新科目'}
          </Button>
        }
        hint="用于把该银行账户与现有总账科目一一对应，余额调节表只计算这个科目的已过账分录。"
      />
      {outgrown && (
        <p className="text-sm text-warning">
          “{titleOf(outgrown)}”已有下级科目，不能再记账。请改选该账户自己的明细科目，原科目上的余额仍计入本账户。
        </p>
      )}
      {list.data && free.length === 0 && <NothingFree accounts={accounts} />}
    </div>
  )
}

function NothingFree({ accounts }: { accounts: readonly Account[] }) {
  const navigate = useNavigate()
  const [isCreating, setCreating] = useState(false)
  const deposits = accounts.find(({ code }) => code === AccountCodes.bank)
  return (
    <div className="grid justify-items-start gap-2 rounded-card border border-dashed p-3 text-sm">
      <p className="font-medium">暂无可关联的科目</p>
      <p className="text-muted-foreground">
        银行账户必须一一对应「1002 银行存款」下的末级明细科目（例如 1002.01 甲银行基本户）。
        {deposits
          ? '在这里直接新建一枚，建好后立刻出现在这个下拉里，已填内容不受影响。'
          : '本工作区还没有「1002 银行存款」科目，先到「科目管理」建出该科目再回来。'}
      </p>
      <Button
        type="button"
        variant="outline"
        onClick={() => (deposits ? setCreating(true) : void navigate('/accounts'))}
      >
        {deposits ? '新建明细科目' : '去科目管理新建'}
      </Button>
      {isCreating && deposits && (
        <CreateAccountDialog accounts={accounts} parentAccount={deposits} onClose={() => setCreating(false)} />
      )}
    </div>
  )
}
