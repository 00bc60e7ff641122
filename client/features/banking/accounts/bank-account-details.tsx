import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { Fact } from '#client/ui/fact.tsx'
import { Sheet, SheetContent, SheetHeader, SheetTitle } from '#client/ui/sheet.tsx'
import { type BankAccount, bankAccountTypeOptions } from '#domain/banking/accounts/account.ts'
import { labelIn } from '#domain/options.ts'
import { formatAccountAmount } from '../bank-data.ts'

export function BankAccountDetails({ account, onClose }: { account: BankAccount; onClose: () => void }) {
  const { currentWorkspace } = useWorkspace()
  const types = bankAccountTypeOptions(currentWorkspace?.jurisdiction_profile.jurisdiction)
  return (
    <Sheet open onOpenChange={onClose}>
      <SheetContent className="max-sm:w-full" aria-describedby={undefined}>
        <SheetHeader>
          <SheetTitle>{account.account_name}</SheetTitle>
        </SheetHeader>
        <dl className="grid grid-cols-2 gap-x-4 gap-y-3">
          <Fact name="银行名称">{account.bank_name}</Fact>
          <Fact name="银行账号">{account.account_number}</Fact>
          <Fact name="账户类型">{labelIn(types, '')(account.account_type)}</Fact>
          <Fact name="账户币种">{account.currency}</Fact>
          <Fact name="当前余额">{formatAccountAmount(account.current_balance, account.currency)}</Fact>
          <Fact name="企业账面余额">{formatAccountAmount(account.book_balance, account.currency)}</Fact>
          <Fact name="账户持有人">{account.account_holder || '未填写'}</Fact>
          <Fact name="开户日期">{account.opening_date || '未填写'}</Fact>
          <Fact name="备注" isWide>
            {account.description || '未填写'}
          </Fact>
        </dl>
      </SheetContent>
    </Sheet>
  )
}
