import { FormDialog } from '#client/shell/form-dialog.tsx'
import { TextField } from '#client/ui/form-fields.tsx'
import { LinkToken } from '#domain/tax/related-parties/inputs.ts'
import { useAcceptInvitation } from './records.ts'

export function AcceptInvitationDialog({ onClose }: { onClose: () => void }) {
  const accepting = useAcceptInvitation()
  return (
    <FormDialog
      title="接受一次性关联邀请"
      description="只粘贴对方通过受控渠道提供的令牌；系统不会显示对方工作区。"
      schema={LinkToken}
      start={{ token: '' }}
      action="接受邀请"
      save={(params) => accepting.mutateAsync({ params, body: {} })}
      onClose={onClose}
    >
      {({ control }) => (
        <TextField control={control} name="token" label="一次性令牌" isRequired className="col-span-full" />
      )}
    </FormDialog>
  )
}
