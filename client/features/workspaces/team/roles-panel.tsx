import { CopyIcon } from '@phosphor-icons/react/Copy'
import { PencilSimpleIcon } from '@phosphor-icons/react/PencilSimple'
import { PlusIcon } from '@phosphor-icons/react/Plus'
import { ProhibitIcon } from '@phosphor-icons/react/Prohibit'
import { useState } from 'react'
import { newestOf } from '#client/shell/newest-of.ts'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card, CardBar } from '#client/ui/card.tsx'
import { type Column, DataTable } from '#client/ui/data-table.tsx'
import { listed } from '#client/ui/list-state.tsx'
import type { WorkspaceRole } from '#domain/workspaces/members.ts'
import { RoleEditor } from './role-editor.tsx'
import { type RoleDraft, useDeactivateRole, useWorkspaceRoles } from './use-team.ts'

const newRole: RoleDraft = { role: null, name: '', display_name: '', description: '', codes: [] }

const copyOf = (role: WorkspaceRole, delegable: readonly string[]): RoleDraft => ({
  role: null,
  name: `copy_${role.name}`.slice(0, 50),
  display_name: `${role.display_name}副本`,
  description: role.description ?? '',
  codes: role.permissions.filter((code) => delegable.includes(code)),
})

const draftOf = (role: WorkspaceRole): RoleDraft => ({
  role,
  name: role.name,
  display_name: role.display_name,
  description: role.description ?? '',
  codes: role.permissions,
})

const columns: Column<WorkspaceRole>[] = [
  {
    title: '角色',
    value: ({ display_name }) => display_name,
    show: ({ display_name, is_system, status }) => (
      <span className="flex flex-wrap items-center gap-1.5">
        {display_name}
        {is_system ? (
          <span className="text-muted-foreground text-xs">系统</span>
        ) : (
          <ToneBadge tone="info">自定义</ToneBadge>
        )}
        {status !== 'active' && <ToneBadge>已停用</ToneBadge>}
      </span>
    ),
  },
  { title: '权限', value: ({ permissions }) => `${permissions.length} 个权限点`, isQuiet: true, width: 'w-32' },
  { title: '说明', value: ({ description }) => description ?? '', isQuiet: true },
]

export function RolesPanel() {
  const { roles, delegablePermissions, capabilities } = useWorkspaceRoles()
  const deactivation = useDeactivateRole()
  const [draft, setDraft] = useState<RoleDraft | null>(null)
  const actions = (role: WorkspaceRole) => {
    const isOwn = !role.is_system
    const offered = [
      {
        title: '复制角色',
        Icon: CopyIcon,
        isOffered: capabilities.can_create,
        act: () => setDraft(copyOf(role, delegablePermissions)),
      },
      {
        title: '编辑角色',
        Icon: PencilSimpleIcon,
        isOffered: isOwn && capabilities.can_edit,
        act: () => setDraft(draftOf(role)),
      },
      {
        title: '停用角色',
        Icon: ProhibitIcon,
        isOffered: isOwn && capabilities.can_deactivate,
        act: () => deactivation.mutate({ params: { id: role.id }, query: { expected_version: role.version } }),
      },
    ]
    if (role.status !== 'active') return null
    return offered
      .filter(({ isOffered }) => isOffered)
      .map(({ title, Icon, act }) => (
        <Button
          key={title}
          type="button"
          variant="ghost"
          size="icon-sm"
          title={title}
          aria-label={`${title} ${role.display_name}`}
          disabled={deactivation.isPendingOn(role.id)}
          onClick={act}
        >
          <Icon aria-hidden />
        </Button>
      ))
  }
  return (
    <Card>
      <CardBar title="权限角色" note="角色是权限点集合；自定义角色与系统角色使用同一权限模型">
        {capabilities.can_create && (
          <Button type="button" size="sm" variant="outline" onClick={() => setDraft(newRole)}>
            <PlusIcon aria-hidden />
            新建角色
          </Button>
        )}
      </CardBar>
      <DataTable
        label="权限角色"
        list={listed(roles)}
        columns={columns}
        keyOf={({ id }) => id}
        actions={actions}
        empty="暂无角色"
      />
      {draft && (
        <RoleEditor draft={draft.role ? draftOf(newestOf(roles, draft.role)) : draft} onClose={() => setDraft(null)} />
      )}
    </Card>
  )
}
