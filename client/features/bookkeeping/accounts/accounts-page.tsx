import { ListDashesIcon } from '@phosphor-icons/react/ListDashes'
import { MagnifyingGlassIcon } from '@phosphor-icons/react/MagnifyingGlass'
import { PlusIcon } from '@phosphor-icons/react/Plus'
import { useState } from 'react'
import { useEntityDeepLink } from '#client/core/entity-deep-link.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { newestOf } from '#client/shell/newest-of.ts'
import { Button } from '#client/ui/button.tsx'
import { Card, CardBar } from '#client/ui/card.tsx'
import { ConfirmDialog } from '#client/ui/confirm-dialog.tsx'
import { EmptyState } from '#client/ui/empty-state.tsx'
import { FilterBar, FilterChoice, FilterSearch } from '#client/ui/filter-bar.tsx'
import { ListState } from '#client/ui/list-state.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { PageAction } from '#client/ui/page-action.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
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
  const chart = useAccounts().data ?? accounts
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
  const close = () => setOpen(null)
  const isOnlyChild = ({ parent_id: parentId }: Account) =>
    parentId !== null && chart.filter((account) => account.parent_id === parentId).length === 1

  return (
    <PageContainer className="grid grid-cols-1 gap-3">
      <FilterBar
        search={
          <FilterSearch aria-label="搜索科目" placeholder="搜索科目编码或名称..." value={search} onChange={setSearch} />
        }
        actions={<PageAction icon={PlusIcon} label="创建科目" disabled={!canEdit} onClick={() => create(null)} />}
      >
        <FilterChoice
          label="科目类型"
          className="md:min-w-41"
          value={type}
          onChange={setType}
          options={[{ value: 'all', label: '全部类型' }, ...AccountTypes]}
        />
        <FilterChoice
          label="状态"
          className="md:min-w-34"
          value={status}
          onChange={setStatus}
          options={[
            { value: 'all', label: '全部状态' },
            { value: 'active', label: '启用中' },
            { value: 'inactive', label: '已停用' },
          ]}
        />
      </FilterBar>
      <Card>
        <CardBar
          title="科目列表"
          note={settled && `搜索结果: ${accounts.length} 个`}
          facts={counts.map(({ label, of }) => ({ name: label, value: list.data?.filter(of).length ?? '—' }))}
        />
        <ListState
          list={list}
          what="会计科目"
          failure="会计科目加载失败"
          loading={<LoadingIndicator size="large" tone="muted" className="py-16" />}
        >
          {(accounts) =>
            accounts.length > 0 ? (
              <AccountTree
                accounts={accounts}
                selectedAccountId={selected?.id ?? null}
                onAccountClick={select}
                {...(canEdit && { onAddChildClick: create })}
              />
            ) : isFiltered ? (
              <EmptyState variant="bare" icon={MagnifyingGlassIcon} title="没有找到匹配的科目" />
            ) : (
              <NoAccounts canEdit={canEdit} onCreate={() => create(null)} />
            )
          }
        </ListState>
      </Card>

      <AccountDetails
        account={open === 'details' && selected ? newestOf(chart, selected) : null}
        onClose={() => {
          close()
          clearDeepLink()
        }}
        onEdit={canEdit ? () => setOpen('edit') : undefined}
        onRemove={canDelete ? () => setOpen('remove') : undefined}
      />
      {open === 'create' && <CreateAccountDialog accounts={chart} parentAccount={parent} onClose={close} />}
      {open === 'edit' && selected && <EditAccountDialog account={newestOf(chart, selected)} onClose={close} />}
      {open === 'remove' && selected && (
        <ConfirmDialog
          title="确认删除科目？"
          action="确认删除"
          onConfirm={async () => {
            await removal.mutateAsync({ params: { id: selected.id } })
            setSelected(null)
          }}
          onClose={close}
        >
          您确定要删除科目"{selected.code} {selected.name}"吗？
          {isOnlyChild(selected) && '它是唯一的下级科目，其分录和余额将并回上级科目。'}
          <br />
          <strong className="text-destructive">此操作无法撤销！</strong>
        </ConfirmDialog>
      )}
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
        <Button type="button" disabled={!canEdit || initialization.isPending} onClick={() => initialization.mutate({})}>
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
