import { CrownSimpleIcon } from '@phosphor-icons/react/CrownSimple'
import { UserMinusIcon } from '@phosphor-icons/react/UserMinus'
import { useAuth } from '#client/core/auth/auth-provider.tsx'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { Avatar, AvatarFallback, AvatarImage } from '#client/ui/avatar.tsx'
import { Badge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { Choice } from '#client/ui/choice.tsx'
import { roleLabel, type WorkspaceMemberListItem } from '#domain/workspaces/members.ts'
import { useMemberActions, useWorkspaceRoles } from './use-team.ts'

const tones: Readonly<Record<string, 'default' | 'secondary'>> = { owner: 'default', admin: 'secondary' }

const MemberAvatar = ({ avatar_url, display_name, email }: WorkspaceMemberListItem) => (
  <Avatar className="size-9">
    {avatar_url && <AvatarImage src={avatar_url} alt={display_name ?? ''} loading="lazy" />}
    <AvatarFallback>{(display_name || email || '?').charAt(0).toUpperCase()}</AvatarFallback>
  </Avatar>
)

interface MemberRowProps {
  member: WorkspaceMemberListItem
  onRemove: () => void
  onTransfer: () => void
}

export function MemberRow({ member, onRemove, onTransfer }: MemberRowProps) {
  const { user } = useAuth()
  const { canTransferWorkspace } = usePermissions()
  const { capabilities, assignableRoles } = useWorkspaceRoles()
  const { updateRole } = useMemberActions()
  const { display_name: name, email, user_id: userId, role, role_id: roleId, role_display_name } = member
  const isMe = userId === user?.id
  const isOwner = role === 'owner'
  const shownName = name || email || '未知用户'
  return (
    <li className="flex flex-wrap items-center gap-x-3 gap-y-2 py-2.5">
      <MemberAvatar {...member} />
      <div className="min-w-0 flex-1 basis-40">
        <p className="truncate font-medium text-body">
          {shownName}
          {isMe && <span className="ml-1 font-normal text-muted-foreground">(我)</span>}
        </p>
        {name && email && <p className="truncate text-muted-foreground text-sm">{email}</p>}
      </div>
      {capabilities.can_assign && assignableRoles.length > 0 && !isMe && !isOwner ? (
        <div className="w-36">
          <Choice
            label={`${shownName} 的角色`}
            value={roleId}
            placeholder={roleLabel(role, role_display_name)}
            options={assignableRoles.map(({ id, display_name: label }) => ({ value: id, label }))}
            onChange={(chosen) => updateRole.mutate({ userId, roleId: chosen })}
          />
        </div>
      ) : (
        <Badge variant={tones[role] ?? 'outline'}>{roleLabel(role, role_display_name)}</Badge>
      )}
      {canTransferWorkspace && !isMe && !isOwner && (
        <Button
          type="button"
          variant="ghost"
          size="icon"
          title="转移工作区所有权"
          aria-label={`转移工作区所有权给 ${shownName}`}
          onClick={onTransfer}
        >
          <CrownSimpleIcon aria-hidden />
        </Button>
      )}
      {capabilities.can_remove && !isMe && (
        <Button
          type="button"
          variant="ghost"
          size="icon"
          title="移除成员"
          aria-label={`移除 ${shownName}`}
          onClick={onRemove}
        >
          <UserMinusIcon aria-hidden className="text-destructive" />
        </Button>
      )}
    </li>
  )
}
