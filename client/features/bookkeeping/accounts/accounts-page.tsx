import { ListDashesIcon } from '@phosphor-icons/react/ListDashes'
import { PlusIcon } from '@phosphor-icons/react/Plus'
import { useState } from 'react'
import { useEntityDeepLink } from '#client/core/entity-deep-link.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import {
  AlertDialog,
  AlertDialogCancel,
  AlertDialogContent,
  AlertDialogDescription,
  AlertDialogFooter,
  AlertDialogHeader,
  AlertDialogTitle,
} from '#client/ui/alert-dialog.tsx'
import { Badge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card, CardHeader, CardTitle } from '#client/ui/card.tsx'
import { Choice } from '#client/ui/choice.tsx'
import { ErrorState } from '#client/ui/error-state.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
import { SearchInput } from '#client/ui/search-input.tsx'
import { useDebouncedValue } from '#client/ui/use-debounced-value.ts'
import { type AccountType, AccountTypes } from '#domain/bookkeeping/accounts.ts'
import type { Account } from '#domain/bookkeeping/api.ts'
import { AccountDetails } from './account-details.tsx'
import { AccountTree } from './account-tree.tsx'
import { useAccounts, useDeleteAccount, useInitializeDefaultAccounts } from './accounts.ts'
import { CreateAccountDialog } from './create-account-dialog.tsx'
import { EditAccountDialog } from './edit-account-dialog.tsx'

const counts: { label: string; of: (account: Account) => boolean }[] = [
  { label: '总科目数', of: () => true },
  { label: '启用中', of: ({ is_active }) => is_active },
  { label: '已停用', of: ({ is_active }) => !is_active },
  { label: '系统科目', of: ({ is_system }) => is_system },
  { label: '自定义', of: ({ is_system }) => !is_system },
]

const none: Account[] = []

export default function Accounts() {
  const { canEdit, canDelete } = usePermissions()
  const [search, setSearch] = useState('')
  const [type, setType] = useState<AccountType | 'all'>('all')
  const [status, setStatus] = useState('all')
  const settled = useDebouncedValue(search).trim()
  const list = useAccounts({
    search: settled || undefined,
    account_type: type === 'all' ? undefined : type,
    is_active: status === 'all' ? undefined : status === 'active' ? 'true' : 'false',
  })
  const accounts = list.data ?? none
  const isFiltered = settled !== '' || type !== 'all' || status !== 'all'

  const [selected, setSelected] = useState<Account | null>(null)
  const [parent, setParent] = useState<Account | null>(null)
  const [open, setOpen] = useState<'details' | 'create' | 'edit' | 'remove' | null>(null)
  const removal = useDeleteAccount()
  const select = (account: Account) => {
    setSelected(account)
    setOpen('details')
  }
  const { clearDeepLink } = useEntityDeepLink(list.data, select)
  const create = (below: Account | null) => {
    setParent(below)
    setSelected(null)
    setOpen('create')
  }
  const closeIf = (next: boolean) => !next && setOpen(null)
  const remove = () =>
    selected &&
    removal.mutate(selected.id, {
      onSuccess: () => {
        setSelected(null)
        setOpen(null)
      },
    })

  return (
    <PageContainer className="grid grid-cols-1 gap-4">
      <div className="grid grid-cols-2 gap-3 sm:grid-cols-3 lg:grid-cols-5">
        {counts.map(({ label, of }) => (
          <Card key={label} className="px-4 py-3">
            <p className="text-muted-foreground text-xs">{label}</p>
            <p className="font-semibold text-xl tabular-nums">{list.data?.filter(of).length ?? '—'}</p>
          </Card>
        ))}
      </div>
      <div className="grid grid-cols-2 gap-3 lg:grid-cols-[minmax(12rem,1fr)_10rem_10rem_auto]">
        <SearchInput
          aria-label="搜索科目"
          placeholder="搜索科目编码或名称..."
          className="max-lg:col-span-2"
          value={search}
          onChange={setSearch}
        />
        <Choice
          label="科目类型"
          value={type}
          onChange={setType}
          options={[{ value: 'all', label: '全部类型' }, ...AccountTypes]}
        />
        <Choice
          label="状态"
          value={status}
          onChange={setStatus}
          options={[
            { value: 'all', label: '全部状态' },
            { value: 'active', label: '启用中' },
            { value: 'inactive', label: '已停用' },
          ]}
        />
        <Button type="button" className="max-lg:col-span-2" disabled={!canEdit} onClick={() => create(null)}>
          <PlusIcon aria-hidden />
          创建科目
        </Button>
      </div>
      {list.isError ? (
        <ErrorState title="会计科目加载失败" error={list.error} onRetry={() => void list.refetch()} />
      ) : (
        <Card>
          <CardHeader className="flex-row items-center gap-2 border-b py-3">
            <CardTitle>科目列表</CardTitle>
            {settled && <Badge variant="secondary">搜索结果: {accounts.length} 个</Badge>}
          </CardHeader>
          {list.isPending && <LoadingIndicator size="large" tone="muted" className="py-16" />}
          {accounts.length > 0 && (
            <AccountTree
              accounts={accounts}
              selectedAccountId={selected?.id ?? null}
              onAccountClick={select}
              {...(canEdit && { onAddChildClick: create })}
            />
          )}
          {list.data?.length === 0 &&
            (isFiltered ? (
              <p className="py-16 text-center text-muted-foreground">没有找到匹配的科目</p>
            ) : (
              <NoAccounts canEdit={canEdit} onCreate={() => create(null)} />
            ))}
        </Card>
      )}

      <AccountDetails
        account={open === 'details' ? selected : null}
        onClose={() => {
          setOpen(null)
          clearDeepLink()
        }}
        onEdit={canEdit ? () => setOpen('edit') : undefined}
        onRemove={canDelete ? () => setOpen('remove') : undefined}
      />
      <CreateAccountDialog open={open === 'create'} onOpenChange={closeIf} accounts={accounts} parentAccount={parent} />
      <EditAccountDialog open={open === 'edit'} onOpenChange={closeIf} account={selected} />
      <AlertDialog open={open === 'remove'} onOpenChange={closeIf}>
        <AlertDialogContent>
          <AlertDialogHeader>
            <AlertDialogTitle>确认删除科目？</AlertDialogTitle>
            <AlertDialogDescription>
              您确定要删除科目"{selected?.code} {selected?.name}"吗？
              <br />
              <strong className="text-destructive">此操作无法撤销！</strong>
            </AlertDialogDescription>
          </AlertDialogHeader>
          <AlertDialogFooter>
            <AlertDialogCancel disabled={removal.isPending}>取消</AlertDialogCancel>
            <Button type="button" variant="destructive" disabled={removal.isPending} onClick={remove}>
              {removal.isPending && <LoadingIndicator label="正在删除" />}
              确认删除
            </Button>
          </AlertDialogFooter>
        </AlertDialogContent>
      </AlertDialog>
    </PageContainer>
  )
}

function NoAccounts({ canEdit, onCreate }: { canEdit: boolean; onCreate: () => void }) {
  const initialization = useInitializeDefaultAccounts()
  return (
    <div className="grid justify-items-center gap-4 py-16 text-center">
      <ListDashesIcon aria-hidden weight="duotone" className="size-10 text-muted-foreground" />
      <p className="font-medium">暂无会计科目</p>
      <div className="flex flex-wrap justify-center gap-2">
        <Button type="button" disabled={!canEdit || initialization.isPending} onClick={() => initialization.mutate()}>
          {initialization.isPending && <LoadingIndicator label="正在初始化" />}
          初始化默认科目 (65个)
        </Button>
        <Button type="button" variant="outline" disabled={!canEdit} onClick={onCreate}>
          手动创建科目
        </Button>
      </div>
    </div>
  )
}
