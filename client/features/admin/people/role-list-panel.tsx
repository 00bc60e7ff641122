/*
 * Shows the console roles in a table and opens the dialogs that create, edit, view or delete one.
 * A single state value, open, says which dialog is up, so two can't be open at once; the header
 * button and the row actions set it, and close clears it. The create and edit dialogs send their
 * own writes, while deletion is confirmed here and sent through useDeleteAdminRole.
 */
import { PlusIcon } from '@phosphor-icons/react/Plus'
import { useState } from 'react'
import { newestOf } from '#client/shell/newest-of.ts'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card, CardBar } from '#client/ui/card.tsx'
import { ConfirmDialog } from '#client/ui/confirm-dialog.tsx'
import { type Column, DataTable, figureColumn } from '#client/ui/data-table.tsx'
import { RowAction } from '#client/ui/row-action.tsx'
import type { ConsoleRole } from '#domain/admin/people/roles.ts'
import { CreateRoleDialog, EditRoleDialog } from './role-dialogs.tsx'
import { useAdminRoles, useDeleteAdminRole } from './use-roles.ts'

const columns: Column<ConsoleRole>[] = [
  {
    title: '角色标识',
    value: ({ name }) => name,
    show: ({ name }) => <span className="font-mono">{name}</span>,
  },
  { title: '显示名称', value: ({ display_name: name }) => name },
  figureColumn({ title: '权限数', value: ({ permissions }) => permissions.length, width: 'w-20' }),
  {
    title: '类型',
    value: ({ is_system: isSystem }) => (isSystem ? '系统角色' : '自定义'),
    show: ({ is_system: isSystem }) =>
      isSystem ? <ToneBadge>系统角色</ToneBadge> : <ToneBadge tone="info">自定义</ToneBadge>,
    width: 'w-28',
  },
]

/**
 * 'new' has no role yet, so it stands alone as a string; the other two kinds carry the row they
 * were opened from.
 */
type Open = 'new' | { kind: 'edit' | 'remove'; role: ConsoleRole } | null

export function RoleListPanel() {
  const list = useAdminRoles()
  const removal = useDeleteAdminRole()
  const [open, setOpen] = useState<Open>(null)
  const close = () => setOpen(null)
  const actions = (role: ConsoleRole) => {
    const edit = () => setOpen({ kind: 'edit', role })
    // A system role gets this one action and no deletion. It opens under the same edit kind,
    // because EditRoleDialog itself turns to a read-only view for such a role.
    if (role.is_system) return <RowAction onClick={edit}>查看权限</RowAction>
    return (
      <>
        <RowAction isNext onClick={edit}>
          编辑
        </RowAction>
        <RowAction
          className="text-destructive hover:text-destructive"
          onClick={() => setOpen({ kind: 'remove', role })}
        >
          删除
        </RowAction>
      </>
    )
  }
  // The edit dialog gets its role through newestOf, from the current list and the clicked row. The
  // delete question keeps to the clicked row, of which it needs just the id and the display name.
  return (
    <Card>
      <CardBar title="角色列表">
        <Button type="button" size="sm" onClick={() => setOpen('new')}>
          <PlusIcon aria-hidden />
          新建角色
        </Button>
      </CardBar>
      <DataTable
        label="角色列表"
        list={{ ...list, data: list.data?.roles }}
        failure="加载角色列表失败，请刷新重试"
        columns={columns}
        keyOf={({ id }) => id}
        actions={actions}
        empty="暂无角色"
      />
      {open === 'new' && <CreateRoleDialog onClose={close} />}
      {open && open !== 'new' && open.kind === 'edit' && (
        <EditRoleDialog role={newestOf(list.data?.roles, open.role)} onClose={close} />
      )}
      {open && open !== 'new' && open.kind === 'remove' && (
        <ConfirmDialog
          title="确认删除角色"
          action="删除"
          onConfirm={() => removal.mutate({ params: { id: open.role.id } })}
          onClose={close}
        >
          即将删除角色「{open.role.display_name}」，此操作不可撤销。
        </ConfirmDialog>
      )}
    </Card>
  )
}
