/*
 * Lists the administrators with the roles they hold, and lets the operator assign a role or take
 * one away. A click on the cross of a role badge puts the person and the role into state; that
 * pair opens the confirmation, and confirming sends the ids of both to the revoke hook. The rows
 * come from the useAdminRoleUsers read, so a change shows up in the table once that read is
 * refreshed.
 */
import { PlusIcon } from '@phosphor-icons/react/Plus'
import { XIcon } from '@phosphor-icons/react/X'
import { useState } from 'react'
import { Avatar, AvatarFallback, AvatarImage } from '#client/ui/avatar.tsx'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card, CardBar } from '#client/ui/card.tsx'
import { ConfirmDialog } from '#client/ui/confirm-dialog.tsx'
import { ControlButton } from '#client/ui/control.tsx'
import { DataTable } from '#client/ui/data-table.tsx'
import type { RoleHolder } from '#domain/admin/people/roles.ts'
import { AssignRoleDialog } from './assign-role-dialog.tsx'
import { useAdminRoleUsers, useRevokeAdminRole } from './use-roles.ts'

/**
 * Taken from RoleHolder, so the type follows the domain's own description of a held role.
 */
type HeldRole = RoleHolder['roles'][number]

/**
 * Without a picture the avatar shows the first letter of the email in upper case. The second line
 * is left out when there is no name.
 */
const Person = ({ person: { email, name, avatar_url: picture } }: { person: RoleHolder }) => (
  <span className="flex min-w-0 items-center gap-2.5 py-0.5">
    <Avatar size="sm">
      {picture && <AvatarImage src={picture} alt="" loading="lazy" />}
      <AvatarFallback>{email.charAt(0).toUpperCase()}</AvatarFallback>
    </Avatar>
    <span className="grid min-w-0">
      <span className="truncate">{email}</span>
      {name && <span className="truncate text-muted-foreground text-xs">{name}</span>}
    </span>
  </span>
)

interface HeldRolesProps {
  person: RoleHolder
  onRevoke: (role: HeldRole) => void
}

/**
 * A super-administrator's badges carry no cross, so nothing can be revoked from such a row.
 */
const HeldRoles = ({ person: { roles, is_super_admin: isSuper }, onRevoke }: HeldRolesProps) => (
  <span className="flex flex-wrap gap-1.5">
    {roles.length === 0 && <span className="text-muted-foreground">无角色</span>}
    {roles.map((role) => (
      <ToneBadge key={role.role_id} className="gap-1">
        {role.display_name}
        {!isSuper && (
          <ControlButton
            type="button"
            aria-label={`撤销角色 ${role.display_name}`}
            className="-mr-1 rounded-sm p-0.5 hover:text-destructive"
            onClick={() => onRevoke(role)}
          >
            <XIcon aria-hidden className="size-3" />
          </ControlButton>
        )}
      </ToneBadge>
    ))}
  </span>
)

export function AdminUserRolesPanel() {
  const list = useAdminRoleUsers()
  const revocation = useRevokeAdminRole()
  const [isAssigning, setAssigning] = useState(false)
  // Revoking needs both halves, since a role_id alone doesn't say whose role is meant when several
  // people hold the same one. Null means that no confirmation is open.
  const [revoked, setRevoked] = useState<{ person: RoleHolder; role: HeldRole } | null>(null)
  return (
    <Card>
      <CardBar title="管理员用户">
        <Button type="button" size="sm" onClick={() => setAssigning(true)}>
          <PlusIcon aria-hidden />
          分配角色
        </Button>
      </CardBar>
      <DataTable
        label="管理员用户"
        list={{ ...list, data: list.data?.admin_users }}
        failure="加载管理员用户失败，请刷新重试"
        columns={[
          { title: '用户', value: ({ email }) => email, show: (person) => <Person person={person} /> },
          {
            title: '已分配角色',
            // The cell as plain text, beside the badges drawn by show. Two roles give their names
            // joined by 、, and no roles give an empty string, where the drawn cell says 无角色.
            value: ({ roles }) => roles.map(({ display_name: name }) => name).join('、'),
            show: (person) => <HeldRoles person={person} onRevoke={(role) => setRevoked({ person, role })} />,
          },
          {
            title: '超管',
            // Empty for anyone who isn't a super-administrator, whose drawn cell is blank too.
            value: ({ is_super_admin: isSuper }) => (isSuper ? '超级管理员' : ''),
            show: ({ is_super_admin: isSuper }) => isSuper && <ToneBadge tone="primary">超级管理员</ToneBadge>,
          },
        ]}
        keyOf={({ id }) => id}
        empty="暂无管理员用户"
      />
      {isAssigning && <AssignRoleDialog onClose={() => setAssigning(false)} />}
      {revoked && (
        <ConfirmDialog
          title="确认撤销角色"
          action="撤销"
          onConfirm={() => revocation.mutate({ params: { user_id: revoked.person.id, role_id: revoked.role.role_id } })}
          onClose={() => setRevoked(null)}
        >
          即将撤销该用户的「{revoked.role.display_name}」角色，此操作不可撤销。
        </ConfirmDialog>
      )}
    </Card>
  )
}
