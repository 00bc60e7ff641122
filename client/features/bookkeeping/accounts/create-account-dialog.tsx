import { InfoIcon } from '@phosphor-icons/react/Info'
import { z } from 'zod'
import { FormDialog } from '#client/shell/form-dialog.tsx'
import { Alert, AlertDescription } from '#client/ui/alert.tsx'
import { ChoiceField, LongTextField, TextField } from '#client/ui/form-fields.tsx'
import { nextChildAccountCode } from '#domain/bookkeeping/account-tree.ts'
import {
  type AccountType,
  AccountTypeCodePrefixes,
  AccountTypes,
  accountCodeMatchesType,
  BalanceDirections,
  DefaultBalanceDirections,
  isValidAccountCode,
} from '#domain/bookkeeping/accounts.ts'
import type { Account } from '#domain/bookkeeping/api.ts'
import { NewAccount } from '#domain/bookkeeping/inputs.ts'
import type { FormStart } from '#domain/inputs.ts'
import { useCreateAccount } from './accounts.ts'

const noParent = 'none'

const NewAccountForm = NewAccount.extend({
  code: z
    .string()
    .min(4, '科目编码至少4位')
    .max(20, '科目编码最多20位')
    .refine((code) => isValidAccountCode(code) && code === code.trim(), '编码格式: 4位数字 或 父编码.序号 (如1002.01)'),
  parent_id: z.string().transform((id) => (id === noParent ? undefined : id)),
}).superRefine(({ code, account_type: type }, context) => {
  if (accountCodeMatchesType(code, type)) return
  const prefix = AccountTypeCodePrefixes[type].join('或')
  const message = `编码前缀与科目类型不匹配。${type}类科目应以${prefix}开头`
  context.addIssue({ code: 'custom', path: ['code'], message })
})

const typeOptions = AccountTypes.map(({ value, label }) => ({
  value,
  label: `${label} (${AccountTypeCodePrefixes[value][0]}xxx)`,
}))

function startWith(parent: Account | null, accounts: readonly Account[]): FormStart<z.input<typeof NewAccountForm>> {
  const common = { name: '', description: '' }
  if (!parent) return { ...common, code: '', account_type: 'asset', balance_direction: 'debit', parent_id: noParent }
  const { id: parent_id, account_type, balance_direction } = parent
  return { ...common, code: nextChildAccountCode(parent, accounts), account_type, balance_direction, parent_id }
}

interface CreateAccountDialogProps {
  accounts: readonly Account[]
  parentAccount?: Account | null
  onClose: () => void
}

export function CreateAccountDialog({ accounts, parentAccount = null, onClose }: CreateAccountDialogProps) {
  const creation = useCreateAccount()
  const isBelow = parentAccount !== null
  return (
    <FormDialog
      title="创建会计科目"
      description={isBelow ? `在"${parentAccount.code} ${parentAccount.name}"下创建子科目` : '创建新的会计科目'}
      schema={NewAccountForm}
      start={startWith(parentAccount, accounts)}
      save={(body) => creation.mutateAsync({ body })}
      action="创建科目"
      onClose={onClose}
    >
      {({ control, setValue, watch }) => {
        const type = watch('account_type')
        const parents = accounts.filter(
          (account) => account.account_type === type && account.is_active && !account.is_leaf,
        )
        const parentCode = watch('code').trim().split('.').slice(0, -1).join('.')
        const first = accounts.find(({ code, is_leaf }) => is_leaf && code === parentCode)
        return (
          <>
            <TextField
              control={control}
              name="code"
              label="科目编码"
              isRequired
              placeholder="1001"
              hint="4-10位数字，以1-6开头"
            />
            <TextField control={control} name="name" label="科目名称" isRequired placeholder="库存现金" />
            <ChoiceField
              control={control}
              name="account_type"
              label="科目类型"
              isRequired
              placeholder="选择类型"
              options={typeOptions}
              disabled={isBelow}
              onChosen={(chosen) => {
                setValue('balance_direction', DefaultBalanceDirections[chosen as AccountType])
                setValue('parent_id', noParent)
              }}
            />
            <ChoiceField
              control={control}
              name="balance_direction"
              label="余额方向"
              isRequired
              placeholder="选择方向"
              options={BalanceDirections}
              disabled={isBelow}
            />
            {!isBelow && parents.length > 0 && (
              <ChoiceField
                control={control}
                name="parent_id"
                label="上级科目（可选）"
                placeholder="选择上级科目"
                hint="选择上级科目后，当前科目将成为其子科目"
                className="col-span-full"
                options={[
                  { value: noParent, label: '无上级科目（一级科目）' },
                  ...parents.map(({ id, code, name }) => ({ value: id, label: `${code} ${name}` })),
                ]}
              />
            )}
            {first && (
              <Alert className="col-span-full">
                <InfoIcon aria-hidden />
                <AlertDescription>
                  这是 {first.code} {first.name} 的第一个下级科目：{first.code}{' '}
                  已有的分录、期初余额和绑定的银行账户都会转入它，以后请记入下级科目。{first.code}{' '}
                  的合计和已结账期间的数字不变。
                </AlertDescription>
              </Alert>
            )}
            <LongTextField
              control={control}
              name="description"
              label="科目说明（可选）"
              rows={3}
              placeholder="描述该科目的用途和说明..."
              className="col-span-full"
            />
          </>
        )
      }}
    </FormDialog>
  )
}
