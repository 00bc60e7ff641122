import type { ReactNode } from 'react'
import { FormDialog } from '#client/shell/form-dialog.tsx'
import { ToneBadge } from '#client/ui/badge.tsx'
import { LongTextField, SwitchField, TextField } from '#client/ui/form-fields.tsx'
import { labelOfType } from '#domain/bookkeeping/accounts.ts'
import type { Account } from '#domain/bookkeeping/api.ts'
import { AccountChanges } from '#domain/bookkeeping/inputs.ts'
import { balanceDirectionLabel } from './account-tree.tsx'
import { useUpdateAccount } from './accounts.ts'

export function EditAccountDialog({ account, onClose }: { account: Account; onClose: () => void }) {
  const update = useUpdateAccount()
  const { id, name, description, is_active } = account
  return (
    <FormDialog
      title={<>编辑会计科目 {account.is_system && <ToneBadge>系统科目</ToneBadge>}</>}
      description={`科目编码: ${account.code}`}
      schema={AccountChanges}
      start={{ name, description: description ?? '', is_active }}
      isShared
      save={(body) => update.mutateAsync({ params: { id }, body: { ...body, seen: account } })}
      action="保存更改"
      onClose={onClose}
    >
      {({ control }) => (
        <>
          <TextField
            control={control}
            name="name"
            label="科目名称"
            isRequired
            placeholder="库存现金"
            className="col-span-full"
          />
          <LongTextField
            control={control}
            name="description"
            label="科目说明（可选）"
            rows={4}
            placeholder="描述该科目的用途和说明..."
            className="col-span-full"
          />
          <SwitchField
            control={control}
            name="is_active"
            label="启用科目"
            hint="停用后该科目将不可用于记账"
            className="col-span-full"
          />
          <dl className="col-span-full grid grid-cols-2 gap-2 rounded-card bg-muted/50 p-3 text-sm">
            <Fact name="科目类型:">{labelOfType(account.account_type)}</Fact>
            <Fact name="余额方向:">{balanceDirectionLabel(account.balance_direction)}</Fact>
            <Fact name="科目层级:">第 {account.level} 级</Fact>
            {account.is_leaf && (
              <Fact name="末级科目:">
                <ToneBadge>可用于记账</ToneBadge>
              </Fact>
            )}
          </dl>
          {account.is_system && <p className="col-span-full text-sm text-warning">系统预置科目，部分字段不可修改</p>}
        </>
      )}
    </FormDialog>
  )
}

const Fact = ({ name, children }: { name: string; children: ReactNode }) => (
  <div className="flex items-center gap-1.5">
    <dt className="text-muted-foreground">{name}</dt>
    <dd>{children}</dd>
  </div>
)
