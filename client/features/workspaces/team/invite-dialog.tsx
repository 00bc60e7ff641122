import { type FormEvent, useId, useState } from 'react'
import { showWarning } from '#client/core/errors/report.ts'
import { Button } from '#client/ui/button.tsx'
import { Choice } from '#client/ui/choice.tsx'
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '#client/ui/dialog.tsx'
import { Input } from '#client/ui/input.tsx'
import { Label } from '#client/ui/label.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { Textarea } from '#client/ui/textarea.tsx'
import { MaxBulkInvitations } from '#domain/workspaces/members.ts'
import { useInvitationActions, useWorkspaceRoles } from './use-team.ts'

const addressesIn = (text: string): string[] =>
  text
    .split(/[\r\n,]+/)
    .map((address) => address.trim())
    .filter(Boolean)

interface InviteDialogProps {
  open: boolean
  onOpenChange: (open: boolean) => void
}

export function InviteDialog({ open, onOpenChange }: InviteDialogProps) {
  const id = useId()
  const { assignableRoles } = useWorkspaceRoles()
  const { invite, inviteMany } = useInvitationActions()
  const [isBulk, setBulk] = useState(false)
  const [typed, setTyped] = useState('')
  const [picked, setPicked] = useState<string | null>(null)
  const isOffered = assignableRoles.some((role) => role.id === picked)
  const standard = assignableRoles.find(({ name }) => name === 'member') ?? assignableRoles[0]
  const role_id = (isOffered && picked) || standard?.id
  const isSending = invite.isPending || inviteMany.isPending

  const clear = () => {
    setTyped('')
    setPicked(null)
  }
  /** The dialog's own ways out forget what was typed; “取消” keeps it for the next time. */
  const dismiss = () => {
    clear()
    setBulk(false)
    onOpenChange(false)
  }
  const onSuccess = () => {
    clear()
    onOpenChange(false)
  }
  const send = (event: FormEvent) => {
    event.preventDefault()
    if (!role_id || isSending) return
    if (!isBulk) return typed.trim() && invite.mutate({ email: typed.trim(), role_id }, { onSuccess })
    const emails = addressesIn(typed)
    if (emails.length > MaxBulkInvitations) return showWarning(`最多支持一次邀请 ${MaxBulkInvitations} 个邮箱`)
    if (emails.length > 0) inviteMany.mutate({ emails, role_id }, { onSuccess })
  }
  return (
    <Dialog open={open} onOpenChange={(isOpen) => !isOpen && dismiss()}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>邀请成员</DialogTitle>
          <DialogDescription>
            输入对方的邮箱地址，系统将发送邀请邮件。对方点击邮件中的链接后即可加入工作区。
          </DialogDescription>
        </DialogHeader>
        <form onSubmit={send} className="grid gap-4">
          <div className="grid gap-1.5">
            <div className="flex items-center justify-between gap-2">
              <Label htmlFor={`${id}email`}>邮箱地址</Label>
              <Button
                type="button"
                variant="link"
                size="sm"
                className="px-0"
                onClick={() => {
                  setBulk(!isBulk)
                  setTyped('')
                }}
              >
                {isBulk ? '切换为单个邀请' : '批量邀请多人'}
              </Button>
            </div>
            {isBulk ? (
              <>
                <Textarea
                  id={`${id}email`}
                  rows={4}
                  disabled={isSending}
                  placeholder={'请输入多个同事邮箱，每行一个\n例如：wangfang@example.com'}
                  value={typed}
                  onChange={({ target }) => setTyped(target.value)}
                />
                <p className="text-muted-foreground text-xs">每行或逗号分隔一个邮箱，最多 {MaxBulkInvitations} 个</p>
              </>
            ) : (
              <Input
                id={`${id}email`}
                type="email"
                autoFocus
                autoComplete="off"
                disabled={isSending}
                placeholder="请输入同事邮箱"
                value={typed}
                onChange={({ target }) => setTyped(target.value)}
              />
            )}
          </div>
          <div className="grid gap-1.5">
            <Label htmlFor={`${id}role`}>角色</Label>
            <Choice
              id={`${id}role`}
              disabled={isSending}
              value={role_id}
              options={assignableRoles.map((role) => ({ value: role.id, label: role.display_name }))}
              onChange={setPicked}
            />
            <p className="text-muted-foreground text-xs">
              可选择当前工作区的系统角色或自定义角色，最终权限由服务端权限点决定。
            </p>
          </div>
          <DialogFooter>
            <Button type="button" variant="outline" disabled={isSending} onClick={() => onOpenChange(false)}>
              取消
            </Button>
            <Button type="submit" disabled={!typed.trim() || !role_id || isSending}>
              {isSending && <LoadingIndicator label="正在发送" />}
              {isBulk ? '批量发送邀请' : '发送邀请邮件'}
            </Button>
          </DialogFooter>
        </form>
      </DialogContent>
    </Dialog>
  )
}
