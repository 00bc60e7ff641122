import { useState } from 'react'
import { z } from 'zod'
import { FormDialog } from '#client/shell/form-dialog.tsx'
import { Button } from '#client/ui/button.tsx'
import { ChoiceField, LongTextField, TextField } from '#client/ui/form-fields.tsx'
import { MaxBulkInvitations, NewInvitation } from '#domain/workspaces/members.ts'
import { useInvite, useInviteMany, useWorkspaceRoles } from './use-team.ts'

const { email, role_id } = NewInvitation.shape

/** People paste what they have: a column, a line with commas of either width, the list of another mail. */
/** Pasted lists often name somebody twice. */
function addressesIn(text: string): string[] {
  const addresses = text.split(/[\s,，;；、]+/).filter(Boolean)
  return [...new Map(addresses.map((address) => [address.toLowerCase(), address])).values()]
}

const One = z.object({ typed: z.string().trim().pipe(email), role_id })
const Many = z.object({
  typed: z
    .string()
    .refine((text) => addressesIn(text).length <= MaxBulkInvitations, `最多支持一次邀请 ${MaxBulkInvitations} 个邮箱`),
  role_id,
})

export interface InvitationDraft {
  isBulk: boolean
  typed: string
  role_id: string
}

interface InviteDialogProps {
  /** As “取消” kept it. */
  draft: InvitationDraft | null
  onClose: (kept: InvitationDraft | null) => void
}

export function InviteDialog({ draft, onClose }: InviteDialogProps) {
  const { assignableRoles } = useWorkspaceRoles()
  const invite = useInvite()
  const inviteMany = useInviteMany()
  const [isBulk, setBulk] = useState(draft?.isBulk ?? false)
  const standard = assignableRoles.find(({ name }) => name === 'member') ?? assignableRoles[0]
  const isOffered = assignableRoles.some(({ id }) => id === draft?.role_id)
  const start = { typed: '', role_id: standard?.id ?? '' }
  return (
    <FormDialog
      title="邀请成员"
      description="输入对方的邮箱地址，系统将发送邀请邮件。对方点击邮件中的链接后即可加入工作区。"
      schema={isBulk ? Many : One}
      start={start}
      draft={draft ? { typed: draft.typed, role_id: isOffered ? draft.role_id : start.role_id } : undefined}
      save={async ({ typed, role_id }, form) => {
        if (!isBulk) return invite.mutateAsync({ body: { email: typed, role_id } })
        const { results } = await inviteMany.mutateAsync({ body: { emails: addressesIn(typed), role_id } })
        const refused = results.filter(({ ok }) => !ok).map((result) => result.email)
        if (refused.length === 0) return
        form.setValue('typed', refused.join('\n'))
        throw new Error('some addresses are left to correct')
      }}
      action={isBulk ? '批量发送邀请' : '发送邀请邮件'}
      isReady={({ typed, role_id }) => typed.trim() !== '' && role_id !== ''}
      onClose={() => onClose(null)}
      onKeep={(typed) => onClose({ ...typed, isBulk })}
    >
      {({ control, setValue }) => (
        <>
          {isBulk ? (
            <LongTextField
              control={control}
              name="typed"
              label="邮箱地址"
              rows={4}
              placeholder={'请输入多个同事邮箱，每行一个\n例如：wangfang@example.com'}
              hint={`每行或逗号分隔一个邮箱，最多 ${MaxBulkInvitations} 个`}
              className="col-span-full"
            />
          ) : (
            <TextField
              control={control}
              name="typed"
              label="邮箱地址"
              type="email"
              placeholder="请输入同事邮箱"
              className="col-span-full"
            />
          )}
          <Button
            type="button"
            variant="link"
            size="sm"
            className="col-span-full justify-self-start px-0"
            onClick={() => {
              setBulk(!isBulk)
              setValue('typed', '')
            }}
          >
            {isBulk ? '切换为单个邀请' : '批量邀请多人'}
          </Button>
          <ChoiceField
            control={control}
            name="role_id"
            label="角色"
            options={assignableRoles.map(({ id, display_name }) => ({ value: id, label: display_name }))}
            hint="可选择当前工作区的系统角色或自定义角色，最终权限由服务端权限点决定。"
            className="col-span-full"
          />
        </>
      )}
    </FormDialog>
  )
}
