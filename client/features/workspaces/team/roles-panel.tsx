import { CopyIcon } from '@phosphor-icons/react/Copy'
import { PencilSimpleIcon } from '@phosphor-icons/react/PencilSimple'
import { PlusIcon } from '@phosphor-icons/react/Plus'
import { ProhibitIcon } from '@phosphor-icons/react/Prohibit'
import { useState } from 'react'
import { Badge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card, CardContent, CardDescription, CardHeader, CardTitle } from '#client/ui/card.tsx'
import type { WorkspaceRole } from '#domain/workspaces/members.ts'
import { RoleEditor } from './role-editor.tsx'
import { type RoleDraft, useRoleActions, useWorkspaceRoles } from './use-team.ts'

const newRole: RoleDraft = { role: null, name: '', displayName: '', description: '', codes: [] }

const copyOf = (role: WorkspaceRole, delegable: readonly string[]): RoleDraft => ({
  role: null,
  name: `copy_${role.name}`.slice(0, 50),
  displayName: `${role.display_name}副本`,
  description: role.description ?? '',
  codes: role.permissions.filter((code) => delegable.includes(code)),
})

const draftOf = (role: WorkspaceRole): RoleDraft => ({
  role,
  name: role.name,
  displayName: role.display_name,
  description: role.description ?? '',
  codes: role.permissions,
})

export function RolesPanel() {
  const { roles, delegablePermissions, capabilities } = useWorkspaceRoles()
  const { isSaving, save, deactivate } = useRoleActions()
  const [draft, setDraft] = useState<RoleDraft | null>(null)
  return (
    <Card>
      <CardHeader className="flex-row flex-wrap items-start justify-between gap-3">
        <div>
          <CardTitle>权限角色</CardTitle>
          <CardDescription>角色是权限点集合；自定义角色与系统角色使用同一权限模型</CardDescription>
        </div>
        {capabilities.can_create && (
          <Button type="button" variant="outline" onClick={() => setDraft(newRole)}>
            <PlusIcon aria-hidden />
            新建角色
          </Button>
        )}
      </CardHeader>
      <CardContent>
        <ul className="divide-y">
          {roles.map((role) => (
            <RoleRow
              key={role.id}
              role={role}
              isSaving={isSaving}
              onCopy={() => setDraft(copyOf(role, delegablePermissions))}
              onEdit={() => setDraft(draftOf(role))}
              onDeactivate={() => deactivate(role)}
            />
          ))}
        </ul>
      </CardContent>
      {draft && (
        <RoleEditor
          draft={draft}
          onChange={setDraft}
          isSaving={isSaving}
          onSave={() => save(draft, () => setDraft(null))}
          onClose={() => setDraft(null)}
        />
      )}
    </Card>
  )
}

interface RoleRowProps {
  role: WorkspaceRole
  isSaving: boolean
  onCopy: () => void
  onEdit: () => void
  onDeactivate: () => void
}

function RoleRow({ role, isSaving, onCopy, onEdit, onDeactivate }: RoleRowProps) {
  const { capabilities } = useWorkspaceRoles()
  const { display_name: name, description, permissions, is_system: isSystem, status } = role
  const isActive = status === 'active'
  const actions = [
    { title: '复制角色', Icon: CopyIcon, isOffered: capabilities.can_create, act: onCopy },
    { title: '编辑角色', Icon: PencilSimpleIcon, isOffered: !isSystem && capabilities.can_edit, act: onEdit },
    { title: '停用角色', Icon: ProhibitIcon, isOffered: !isSystem && capabilities.can_deactivate, act: onDeactivate },
  ]
  return (
    <li className="flex items-center gap-3 py-2.5">
      <div className="min-w-0 flex-1">
        <p className="flex flex-wrap items-center gap-1.5 font-medium text-body">
          {name}
          <Badge variant={isSystem ? 'secondary' : 'outline'}>{isSystem ? '系统' : '自定义'}</Badge>
          {!isActive && <Badge variant="outline">已停用</Badge>}
        </p>
        <p className="text-muted-foreground text-sm">
          {permissions.length} 个权限点{description && ` · ${description}`}
        </p>
      </div>
      {isActive &&
        actions
          .filter(({ isOffered }) => isOffered)
          .map(({ title, Icon, act }) => (
            <Button
              key={title}
              type="button"
              variant="ghost"
              size="icon-sm"
              title={title}
              aria-label={`${title} ${name}`}
              disabled={isSaving}
              onClick={act}
            >
              <Icon aria-hidden />
            </Button>
          ))}
    </li>
  )
}
