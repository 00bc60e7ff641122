import { ToneBadge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { Fact } from '#client/ui/fact.tsx'
import { Sheet, SheetContent, SheetDescription, SheetFooter, SheetHeader, SheetTitle } from '#client/ui/sheet.tsx'
import { labelOfType } from '#domain/bookkeeping/accounts.ts'
import type { Account } from '#domain/bookkeeping/api.ts'
import { balanceDirectionLabel } from './account-tree.tsx'

interface AccountDetailsProps {
  account: Account | null
  onClose: () => void
  onEdit: (() => void) | undefined
  onRemove: (() => void) | undefined
}

export const AccountDetails = ({ account, onClose, onEdit, onRemove }: AccountDetailsProps) => (
  <Sheet open={account !== null} onOpenChange={(next) => !next && onClose()}>
    <SheetContent className="max-sm:w-full">
      <SheetHeader>
        <SheetTitle>科目详情</SheetTitle>
        <SheetDescription>
          {account?.code} - {account?.name}
        </SheetDescription>
      </SheetHeader>
      {account && (
        <dl className="grid gap-4">
          <Fact name="科目代码">{account.code}</Fact>
          <Fact name="科目名称">{account.name}</Fact>
          <Fact name="科目类型">
            {labelOfType(account.account_type)} <span className="text-muted-foreground">{account.account_type}</span>
          </Fact>
          <Fact name="余额方向">{balanceDirectionLabel(account.balance_direction)}</Fact>
          <Fact name="是否末级">{account.is_leaf ? '是' : '否'}</Fact>
          <Fact name="状态">
            <ToneBadge tone={account.is_active ? 'success' : 'neutral'}>
              {account.is_active ? '启用' : '停用'}
            </ToneBadge>
          </Fact>
          {account.parent_id && (
            <Fact name="上级科目ID">
              {account.code.split('.').slice(0, -1).join('.')}{' '}
              <span className="text-muted-foreground">{account.parent_id}</span>
            </Fact>
          )}
          {account.description && <Fact name="说明">{account.description}</Fact>}
        </dl>
      )}
      <SheetFooter>
        {onRemove && (
          <Button type="button" variant="outline" className="text-destructive" onClick={onRemove}>
            删除
          </Button>
        )}
        {onEdit && (
          <Button type="button" onClick={onEdit}>
            编辑
          </Button>
        )}
      </SheetFooter>
    </SheetContent>
  </Sheet>
)
