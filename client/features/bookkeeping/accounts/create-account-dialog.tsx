import { zodResolver } from '@hookform/resolvers/zod'
import { useForm } from 'react-hook-form'
import { z } from 'zod'
import { Button } from '#client/ui/button.tsx'
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '#client/ui/dialog.tsx'
import { Form, FormControl, FormDescription, FormField, FormItem, FormLabel, FormMessage } from '#client/ui/form.tsx'
import { Input } from '#client/ui/input.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { Select, SelectContent, SelectItem, SelectTrigger, SelectValue } from '#client/ui/select.tsx'
import { nextChildAccountCode } from '#domain/bookkeeping/account-tree.ts'
import {
  AccountTypeCodePrefixes,
  AccountTypes,
  accountCodeMatchesType,
  BalanceDirections,
  DefaultBalanceDirections,
  isValidAccountCode,
} from '#domain/bookkeeping/accounts.ts'
import { type Account, AccountName } from '#domain/bookkeeping/api.ts'
import { valuesOf } from '#domain/options.ts'
import { AccountDescriptionField, AccountNameField } from './account-fields.tsx'
import { useCreateAccount } from './accounts.ts'

const NewAccountForm = z
  .object({
    code: z
      .string()
      .min(4, '科目编码至少4位')
      .max(20, '科目编码最多20位')
      .refine(
        (code) => isValidAccountCode(code) && code === code.trim(),
        '编码格式: 4位数字 或 父编码.序号 (如1002.01)',
      ),
    name: AccountName,
    account_type: z.enum(valuesOf(AccountTypes)),
    balance_direction: z.enum(valuesOf(BalanceDirections)),
    parent_id: z.string(),
    description: z.string().max(500, '科目说明最多500个字符'),
  })
  .superRefine(({ code, account_type: type }, context) => {
    if (accountCodeMatchesType(code, type)) return
    const prefix = AccountTypeCodePrefixes[type].join('或')
    const message = `编码前缀与科目类型不匹配。${type}类科目应以${prefix}开头`
    context.addIssue({ code: 'custom', path: ['code'], message })
  })
type NewAccountForm = z.infer<typeof NewAccountForm>

const noParent = 'none'

interface CreateAccountDialogProps {
  open: boolean
  onOpenChange: (open: boolean) => void
  accounts?: readonly Account[]
  parentAccount?: Account | null
}

export const CreateAccountDialog = ({ open, onOpenChange, accounts = [], parentAccount }: CreateAccountDialogProps) => (
  <Dialog open={open} onOpenChange={onOpenChange}>
    <DialogContent>
      <DialogHeader>
        <DialogTitle>创建会计科目</DialogTitle>
        <DialogDescription>
          {parentAccount ? `在"${parentAccount.code} ${parentAccount.name}"下创建子科目` : '创建新的会计科目'}
        </DialogDescription>
      </DialogHeader>
      <CreateAccountForm accounts={accounts} parentAccount={parentAccount} onClose={() => onOpenChange(false)} />
    </DialogContent>
  </Dialog>
)

function startWith(parent: Account | null | undefined, accounts: readonly Account[]): NewAccountForm {
  const common = { name: '', description: '' }
  if (!parent) return { ...common, code: '', account_type: 'asset', balance_direction: 'debit', parent_id: '' }
  const { id: parent_id, account_type, balance_direction } = parent
  return { ...common, code: nextChildAccountCode(parent, accounts), account_type, balance_direction, parent_id }
}

interface CreateAccountFormProps extends Pick<CreateAccountDialogProps, 'parentAccount'> {
  accounts: readonly Account[]
  onClose: () => void
}

function CreateAccountForm({ accounts, parentAccount, onClose }: CreateAccountFormProps) {
  const creation = useCreateAccount()
  const form = useForm<NewAccountForm>({
    resolver: zodResolver(NewAccountForm),
    defaultValues: startWith(parentAccount, accounts),
  })
  const type = form.watch('account_type')
  const candidates = accounts.filter(
    (account) => account.account_type === type && account.is_active && !account.is_leaf,
  )
  const submit = form.handleSubmit(({ parent_id, ...account }) =>
    creation.mutate({ ...account, parent_id: parent_id || undefined }, { onSuccess: onClose }),
  )
  const isBusy = creation.isPending
  return (
    <Form {...form}>
      <form onSubmit={submit} noValidate>
        <fieldset disabled={isBusy} className="grid gap-4 sm:grid-cols-2">
          <FormField
            control={form.control}
            name="code"
            render={({ field }) => (
              <FormItem>
                <FormLabel>科目编码 *</FormLabel>
                <FormControl>
                  <Input className="font-mono" placeholder="1001" autoComplete="off" {...field} />
                </FormControl>
                <FormDescription>4-10位数字，以1-6开头</FormDescription>
                <FormMessage />
              </FormItem>
            )}
          />
          <AccountNameField />
          <FormField
            control={form.control}
            name="account_type"
            render={({ field }) => (
              <FormItem>
                <FormLabel>科目类型 *</FormLabel>
                <Select
                  value={field.value}
                  disabled={!!parentAccount || isBusy}
                  onValueChange={(value: NewAccountForm['account_type']) => {
                    field.onChange(value)
                    form.setValue('balance_direction', DefaultBalanceDirections[value])
                    form.setValue('parent_id', '')
                  }}
                >
                  <FormControl>
                    <SelectTrigger>
                      <SelectValue placeholder="选择类型" />
                    </SelectTrigger>
                  </FormControl>
                  <SelectContent>
                    {AccountTypes.map(({ value, label }) => (
                      <SelectItem key={value} value={value}>
                        {label} ({AccountTypeCodePrefixes[value][0]}xxx)
                      </SelectItem>
                    ))}
                  </SelectContent>
                </Select>
                <FormMessage />
              </FormItem>
            )}
          />
          <FormField
            control={form.control}
            name="balance_direction"
            render={({ field }) => (
              <FormItem>
                <FormLabel>余额方向 *</FormLabel>
                <Select value={field.value} disabled={!!parentAccount || isBusy} onValueChange={field.onChange}>
                  <FormControl>
                    <SelectTrigger>
                      <SelectValue placeholder="选择方向" />
                    </SelectTrigger>
                  </FormControl>
                  <SelectContent>
                    {BalanceDirections.map(({ value, label }) => (
                      <SelectItem key={value} value={value}>
                        {label}
                      </SelectItem>
                    ))}
                  </SelectContent>
                </Select>
                <FormMessage />
              </FormItem>
            )}
          />
          {!parentAccount && candidates.length > 0 && (
            <FormField
              control={form.control}
              name="parent_id"
              render={({ field }) => (
                <FormItem className="col-span-full">
                  <FormLabel>上级科目（可选）</FormLabel>
                  <Select
                    value={field.value || noParent}
                    onValueChange={(value) => field.onChange(value === noParent ? '' : value)}
                  >
                    <FormControl>
                      <SelectTrigger>
                        <SelectValue placeholder="选择上级科目" />
                      </SelectTrigger>
                    </FormControl>
                    <SelectContent>
                      <SelectItem value={noParent}>无上级科目（一级科目）</SelectItem>
                      {candidates.map((account) => (
                        <SelectItem key={account.id} value={account.id}>
                          {account.code} {account.name}
                        </SelectItem>
                      ))}
                    </SelectContent>
                  </Select>
                  <FormDescription>选择上级科目后，当前科目将成为其子科目</FormDescription>
                </FormItem>
              )}
            />
          )}
          <AccountDescriptionField rows={3} />
        </fieldset>
        <DialogFooter className="mt-4">
          <Button type="button" variant="outline" disabled={isBusy} onClick={onClose}>
            取消
          </Button>
          <Button type="submit" disabled={isBusy}>
            {isBusy && <LoadingIndicator label="正在创建" />}
            创建科目
          </Button>
        </DialogFooter>
      </form>
    </Form>
  )
}
