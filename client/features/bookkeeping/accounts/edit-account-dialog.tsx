import { zodResolver } from '@hookform/resolvers/zod'
import { useForm } from 'react-hook-form'
import { z } from 'zod'
import { Badge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '#client/ui/dialog.tsx'
import { Form, FormControl, FormDescription, FormField, FormItem, FormLabel } from '#client/ui/form.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { Switch } from '#client/ui/switch.tsx'
import { labelOfType } from '#domain/bookkeeping/accounts.ts'
import { type Account, AccountName } from '#domain/bookkeeping/api.ts'
import { AccountDescriptionField, AccountNameField } from './account-fields.tsx'
import { balanceDirectionLabel } from './account-tree.tsx'
import { useUpdateAccount } from './accounts.ts'

const AccountChanges = z.object({
  name: AccountName,
  description: z.string().max(500, '科目说明最多500个字符'),
  is_active: z.boolean(),
})

interface EditAccountDialogProps {
  open: boolean
  onOpenChange: (open: boolean) => void
  account: Account | null
}

export const EditAccountDialog = ({ open, onOpenChange, account }: EditAccountDialogProps) => (
  <Dialog open={open && account !== null} onOpenChange={onOpenChange}>
    <DialogContent>
      <DialogHeader>
        <DialogTitle className="flex flex-wrap items-center gap-2">
          编辑会计科目 {account?.is_system && <Badge variant="secondary">系统科目</Badge>}
        </DialogTitle>
        <DialogDescription>科目编码: {account?.code}</DialogDescription>
      </DialogHeader>
      {account && <EditAccountForm account={account} onClose={() => onOpenChange(false)} />}
    </DialogContent>
  </Dialog>
)

function EditAccountForm({ account, onClose }: { account: Account; onClose: () => void }) {
  const update = useUpdateAccount()
  const form = useForm<z.infer<typeof AccountChanges>>({
    resolver: zodResolver(AccountChanges),
    defaultValues: { name: account.name, description: account.description ?? '', is_active: account.is_active },
  })
  const submit = form.handleSubmit((updates) =>
    update.mutate({ accountId: account.id, updates }, { onSuccess: onClose }),
  )
  const isBusy = update.isPending
  return (
    <Form {...form}>
      <form onSubmit={submit} noValidate>
        <fieldset disabled={isBusy} className="grid gap-4">
          <AccountNameField />
          <AccountDescriptionField rows={4} />
          <FormField
            control={form.control}
            name="is_active"
            render={({ field }) => (
              <FormItem className="grid-cols-[1fr_auto] items-center gap-x-4">
                <div>
                  <FormLabel>启用科目</FormLabel>
                  <FormDescription>停用后该科目将不可用于记账</FormDescription>
                </div>
                <FormControl>
                  <Switch checked={field.value} onCheckedChange={field.onChange} />
                </FormControl>
              </FormItem>
            )}
          />
          <dl className="grid grid-cols-2 gap-2 rounded-card bg-muted/50 p-3 text-sm">
            <Fact name="科目类型:">{labelOfType(account.account_type)}</Fact>
            <Fact name="余额方向:">{balanceDirectionLabel(account.balance_direction)}</Fact>
            <Fact name="科目层级:">第 {account.level} 级</Fact>
            {account.is_leaf && (
              <Fact name="末级科目:">
                <Badge variant="secondary">可用于记账</Badge>
              </Fact>
            )}
          </dl>
          {account.is_system && <p className="text-sm text-warning">系统预置科目，部分字段不可修改</p>}
        </fieldset>
        <DialogFooter className="mt-4">
          <Button type="button" variant="outline" disabled={isBusy} onClick={onClose}>
            取消
          </Button>
          <Button type="submit" disabled={isBusy}>
            {isBusy && <LoadingIndicator label="正在保存" />}
            保存更改
          </Button>
        </DialogFooter>
      </form>
    </Form>
  )
}

const Fact = ({ name, children }: { name: string; children: React.ReactNode }) => (
  <div className="flex items-center gap-1.5">
    <dt className="text-muted-foreground">{name}</dt>
    <dd>{children}</dd>
  </div>
)
