import { FormDialog } from '#client/shell/form-dialog.tsx'
import { ChoiceField, TextField } from '#client/ui/form-fields.tsx'
import type { RelatedParty } from '#domain/tax/related-parties/api.ts'
import { InvitationForm, notListed } from '#domain/tax/related-parties/inputs.ts'
import { partyOptions } from './party-options.ts'
import { useAcceptInvitation } from './records.ts'

interface AcceptInvitationDialogProps {
  parties: readonly RelatedParty[]
  onClose: () => void
}

/** The token doesn't tell who sent it, and balances must never be compared with another company's. */
export function AcceptInvitationDialog({ parties, onClose }: AcceptInvitationDialogProps) {
  const accepting = useAcceptInvitation()
  return (
    <FormDialog
      title="接受一次性关联邀请"
      description="只粘贴对方通过受控渠道提供的令牌；系统不会显示对方工作区。"
      schema={InvitationForm}
      start={{ token: '', related_party_id: parties.length > 0 ? '' : notListed }}
      action="接受邀请"
      save={({ token, related_party_id }) =>
        accepting.mutateAsync({ params: { token }, body: related_party_id === notListed ? {} : { related_party_id } })
      }
      onClose={onClose}
    >
      {({ control }) => (
        <>
          <TextField control={control} name="token" label="一次性令牌" isRequired className="col-span-full" />
          {parties.length > 0 && (
            <ChoiceField
              control={control}
              name="related_party_id"
              label="发出邀请的关联方"
              isRequired
              placeholder="选择关联方"
              options={[...partyOptions(parties), { value: notListed, label: '不在列表中，首次对账时再选择' }]}
              className="col-span-full"
            />
          )}
        </>
      )}
    </FormDialog>
  )
}
