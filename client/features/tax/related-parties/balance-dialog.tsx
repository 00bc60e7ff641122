import { useBookCurrency } from '#client/core/workspace/book-currency.ts'
import { FormDialog } from '#client/shell/form-dialog.tsx'
import { AmountField, ChoiceField, DayField, TextField } from '#client/ui/form-fields.tsx'
import { ChosenId } from '#domain/bookkeeping/inputs.ts'
import type { RelatedParty } from '#domain/tax/related-parties/api.ts'
import { NewBalanceStatement } from '#domain/tax/related-parties/inputs.ts'
import { partyOptions } from './party-options.ts'
import { useSubmitBalance } from './records.ts'

const Form = NewBalanceStatement.extend({ related_party_id: ChosenId })

interface BalanceDialogProps {
  parties: readonly RelatedParty[]
  /** Of an accepted invitation that belongs to no party yet. */
  openLinkId: string | null
  onClose: () => void
}

export function BalanceDialog({ parties, openLinkId, onClose }: BalanceDialogProps) {
  const submitting = useSubmitBalance()
  const currency = useBookCurrency()
  const linkOf = (id: string) => parties.find((party) => party.id === id)?.link_id ?? openLinkId ?? ''
  const known = ['', openLinkId, ...parties.map(({ link_id }) => link_id)]
  return (
    <FormDialog
      title="提交关联方对账摘要"
      description="仅比较双方已同意的余额摘要；不会创建或修改会计凭证。"
      schema={Form}
      start={{
        related_party_id: '',
        invitation_id: openLinkId ?? '',
        statement_period: '',
        currency,
        closing_amount: '',
        statement_fingerprint: '',
      }}
      isReady={({ related_party_id }) => related_party_id !== ''}
      action="提交并比较"
      save={({ related_party_id: id, ...body }) => submitting.mutateAsync({ params: { id }, body })}
      onClose={onClose}
    >
      {({ control, getValues, setValue }) => (
        <>
          <ChoiceField
            control={control}
            name="related_party_id"
            label="当前主体关联方"
            isRequired
            placeholder="选择关联方"
            options={partyOptions(parties)}
            // A number that somebody typed stays.
            onChosen={(id) => known.includes(getValues('invitation_id')) && setValue('invitation_id', linkOf(id))}
            className="col-span-full"
          />
          <TextField
            control={control}
            name="invitation_id"
            label="关联邀请编号"
            isRequired
            hint="双方互认后自动填入"
            className="col-span-full"
          />
          <DayField control={control} name="statement_period" label="报表日" isRequired />
          <TextField control={control} name="currency" label="币种" isRequired maxLength={3} />
          <AmountField
            control={control}
            name="closing_amount"
            label="期末余额（绝对额）"
            isRequired
            className="col-span-full"
          />
          <TextField
            control={control}
            name="statement_fingerprint"
            label="摘要指纹"
            isRequired
            placeholder="至少 16 位的双方约定摘要标识"
            className="col-span-full"
          />
        </>
      )}
    </FormDialog>
  )
}
