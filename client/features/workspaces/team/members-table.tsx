import { CrownSimpleIcon } from '@phosphor-icons/react/CrownSimple'
import { UserMinusIcon } from '@phosphor-icons/react/UserMinus'
import { useAuth } from '#client/core/auth/auth-provider.tsx'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { Avatar, AvatarFallback, AvatarImage } from '#client/ui/avatar.tsx'
import { type Tone, ToneBadge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { Choice } from '#client/ui/choice.tsx'
import { DataTable, type EmptyRows } from '#client/ui/data-table.tsx'
import type { Asked } from '#client/ui/list-state.tsx'
import { roleLabel } from '#domain/role-label.ts'
import type { WorkspaceMemberListItem } from '#domain/workspaces/members.ts'
import { useAssignRole, useWorkspaceRoles } from './use-team.ts'

const tones: Readonly<Record<string, Tone>> = { owner: 'primary', admin: 'info' }

const nameOf = ({ display_name, email }: WorkspaceMemberListItem): string => display_name || email || '未知用户'

const Person = ({ member, isMe }: { member: WorkspaceMemberListItem; isMe: boolean }) => (
  <span className="flex min-w-0 items-center gap-3 py-1">
    <Avatar className="size-8">
      {member.avatar_url && <AvatarImage src={member.avatar_url} alt={member.display_name ?? ''} loading="lazy" />}
      <AvatarFallback>{(member.display_name || member.email || '?').charAt(0).toUpperCase()}</AvatarFallback>
    </Avatar>
    <span className="grid min-w-0">
      <span className="truncate">
        {nameOf(member)}
        {isMe && <span className="ml-1 text-muted-foreground">(我)</span>}
      </span>
      {member.display_name && member.email && (
        <span className="truncate text-muted-foreground text-xs">{member.email}</span>
      )}
    </span>
  </span>
)

interface MembersTableProps {
  list: Asked<readonly WorkspaceMemberListItem[]>
  onRemove: (member: WorkspaceMemberListItem) => void
  onTransfer: (member: WorkspaceMemberListItem) => void
  empty: EmptyRows | false
}

export function MembersTable({ list, onRemove, onTransfer, empty }: MembersTableProps) {
  const { user } = useAuth()
  const { canTransferWorkspace } = usePermissions()
  const { capabilities, assignableRoles } = useWorkspaceRoles()
  const assignment = useAssignRole()
  const isMe = ({ user_id }: WorkspaceMemberListItem) => user_id === user?.id
  const isOther = (member: WorkspaceMemberListItem) => !isMe(member) && member.role !== 'owner'

  const role = (member: WorkspaceMemberListItem) => {
    const label = roleLabel(member.role, member.role_display_name)
    if (!capabilities.can_assign || assignableRoles.length === 0 || !isOther(member))
      return <ToneBadge tone={tones[member.role] ?? 'neutral'}>{label}</ToneBadge>
    return (
      <Choice
        label={`${nameOf(member)} 的角色`}
        className="w-40"
        value={member.role_id}
        placeholder={label}
        disabled={assignment.isPendingOn(member.user_id)}
        options={assignableRoles.map(({ id, display_name }) => ({ value: id, label: display_name }))}
        onChange={(role_id) => assignment.mutate({ params: { user_id: member.user_id }, body: { role_id } })}
      />
    )
  }
  const actions = (member: WorkspaceMemberListItem) => (
    <>
      {canTransferWorkspace && isOther(member) && (
        <Button
          type="button"
          variant="ghost"
          size="icon-sm"
          title="转移工作区所有权"
          aria-label={`转移工作区所有权给 ${nameOf(member)}`}
          onClick={() => onTransfer(member)}
        >
          <CrownSimpleIcon aria-hidden />
        </Button>
      )}
      {capabilities.can_remove && !isMe(member) && (
        <Button
          type="button"
          variant="ghost"
          size="icon-sm"
          title="移除成员"
          aria-label={`移除 ${nameOf(member)}`}
          onClick={() => onRemove(member)}
        >
          <UserMinusIcon aria-hidden className="text-destructive" />
        </Button>
      )}
    </>
  )
  return (
    <DataTable
      label="团队成员"
      list={list}
      what="团队成员"
      failure="无法加载团队成员"
      columns={[
        { title: '成员', value: nameOf, show: (member) => <Person member={member} isMe={isMe(member)} /> },
        { title: '角色', value: ({ role }) => role, show: role, width: 'w-48' },
      ]}
      keyOf={({ id }) => id}
      actions={actions}
      empty={empty}
    />
  )
}
