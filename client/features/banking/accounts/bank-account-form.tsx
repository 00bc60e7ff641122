import { bankFamilies } from '#client/core/books.ts'
import { useWrite } from '#client/core/query/use-write.ts'
import { useBookCurrency } from '#client/core/workspace/book-currency.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { FormDialog } from '#client/shell/form-dialog.tsx'
import { AmountField, ChoiceField, DayField, LongTextField, TextField } from '#client/ui/form-fields.tsx'
import { type BankAccount, bankAccountTypeOptions } from '#domain/banking/accounts/account.ts'
import {
  type BankAccountForm,
  BankAccountFormSchema,
  longestHolder,
  longestNote,
} from '#domain/banking/accounts/account-form.ts'
import { bankAccountsApi } from '#domain/banking/accounts/api.ts'
import type { FormStart } from '#domain/inputs.ts'
import { SettlementCurrencyOptions } from '#domain/options.ts'
import { AccountReader } from './account-reader.tsx'
import { BankAccountDetails } from './bank-account-details.tsx'
import { LedgerAccountField } from './ledger-account-field.tsx'

interface BankAccountFormDialogProps {
  /** Null for a new one. */
  account: BankAccount | null
  onClose: () => void
}

/** Members who may not change an account see what it holds. */
export function BankAccountFormDialog(props: BankAccountFormDialogProps) {
  const { canReconcile } = usePermissions()
  const { account, onClose } = props
  if (canReconcile) return <AccountForm {...props} />
  return account && <BankAccountDetails account={account} onClose={onClose} />
}

const startOf = (account: BankAccount | null, currency: string): FormStart<BankAccountForm> => ({
  account_name: account?.account_name ?? '',
  bank_name: account?.bank_name ?? '',
  account_number: account?.account_number ?? '',
  account_type: account?.account_type ?? 'basic',
  currency: (account?.currency || currency) as BankAccountForm['currency'],
  ledger_account_id: account?.ledger_account_id ?? '',
  current_balance: account?.current_balance ?? '0.00',
  account_holder: account?.account_holder ?? '',
  opening_date: account?.opening_date ?? '',
  description: account?.description ?? '',
})

function AccountForm({ account, onClose }: BankAccountFormDialogProps) {
  const bookCurrency = useBookCurrency()
  const { currentWorkspace } = useWorkspace()
  const types = bankAccountTypeOptions(currentWorkspace?.jurisdiction_profile.jurisdiction)
  const action = account ? '保存银行账户' : '添加银行账户'
  const creation = useWrite(bankAccountsApi.create, { action, done: '银行账户创建成功', refreshes: bankFamilies })
  const change = useWrite(bankAccountsApi.update, { action, done: '银行账户更新成功', refreshes: bankFamilies })
  const save = (body: BankAccountForm) => {
    if (!account) return creation.mutateAsync({ body })
    // Lines may be imported meanwhile, so a balance that nobody typed isn't sent back.
    const isTyped = body.current_balance !== account.current_balance
    return change.mutateAsync({
      params: { id: account.id },
      body: { ...body, current_balance: isTyped ? body.current_balance : undefined, seen: account },
    })
  }
  return (
    <FormDialog
      title={account ? '编辑银行账户' : '添加银行账户'}
      description={account ? '修改银行账户信息' : '连接新的银行账户开始对账'}
      schema={BankAccountFormSchema}
      start={startOf(account, bookCurrency)}
      isShared={account !== null}
      save={save}
      action={account ? '保存' : '添加'}
      onClose={onClose}
    >
      {({ control, setValue, watch }) => (
        <>
          <AccountReader
            isEditing={account !== null}
            present={watch()}
            onApply={(fields) => {
              for (const [name, value] of Object.entries(fields)) {
                setValue(name as keyof BankAccountForm, value, { shouldDirty: true, shouldValidate: true })
              }
            }}
          />
          <TextField
            control={control}
            name="account_name"
            label="账户名称"
            isRequired
            placeholder="如：运营账户、结算账户"
          />
          <TextField
            control={control}
            name="bank_name"
            label="银行名称"
            isRequired
            placeholder="如：中国工商银行、招商银行"
          />
          <TextField control={control} name="account_number" label="银行账号" isRequired placeholder="请输入银行账号" />
          <ChoiceField
            control={control}
            name="account_type"
            label="账户类型"
            isRequired
            placeholder="选择账户类型"
            options={types}
          />
          <ChoiceField
            control={control}
            name="currency"
            label="账户币种"
            isRequired
            placeholder="选择账户币种"
            options={SettlementCurrencyOptions}
          />
          <AmountField
            control={control}
            name="current_balance"
            label={`当前余额（${watch('currency') || bookCurrency}）`}
            placeholder="0.00"
          />
          <LedgerAccountField control={control} edited={account} />
          <TextField
            control={control}
            name="account_holder"
            label="账户持有人（可选）"
            maxLength={longestHolder}
            placeholder="企业名称或个人姓名"
          />
          <DayField control={control} name="opening_date" label="开户日期（可选）" />
          <LongTextField
            control={control}
            name="description"
            label="备注（可选）"
            rows={3}
            maxLength={longestNote}
            placeholder="添加备注信息"
            className="col-span-full"
          />
        </>
      )}
    </FormDialog>
  )
}
