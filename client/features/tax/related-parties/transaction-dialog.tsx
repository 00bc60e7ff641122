/*
 * Registers a controlled transaction with one of the parties handed in, and saves it through
 * useAddTransaction, which also refreshes the list of transactions. FormDialog keeps the values
 * and checks them against NewControlledTransaction, while the fields bind to them by name. The
 * review note sits one level down, in pricing_basis, so its field is named by a dotted path that
 * must match the nesting in the start values.
 */
import { useBookCurrency } from '#client/core/workspace/book-currency.ts'
import { FormDialog } from '#client/shell/form-dialog.tsx'
import { AmountField, ChoiceField, DayField, LongTextField, TextField } from '#client/ui/form-fields.tsx'
import type { RelatedParty } from '#domain/tax/related-parties/api.ts'
import { NewControlledTransaction } from '#domain/tax/related-parties/inputs.ts'
import { TransactionDirections } from '#domain/tax/related-parties/labels.ts'
import { partyOptions } from './party-options.ts'
import { useAddTransaction } from './records.ts'

interface TransactionDialogProps {
  /**
   * Serves only to fill the choice of party; what is saved is the chosen party's id.
   */
  parties: readonly RelatedParty[]
  onClose: () => void
}

/**
 * The form isn't ready while related_party_id is ''. With no parties there is nothing to choose,
 * so it stays that way: a party has to be added first.
 */
export function TransactionDialog({ parties, onClose }: TransactionDialogProps) {
  // Only the form's body is passed on; the party goes along inside it, not as a parameter of the
  // path.
  const adding = useAddTransaction()
  // Merely the currency to begin with. A transaction keeps its own, so the field can be changed,
  // to three characters at most.
  const currency = useBookCurrency()
  return (
    <FormDialog
      title="登记受控交易"
      description="保留原币金额与定价依据快照，不作独立交易价格判断。"
      schema={NewControlledTransaction}
      start={{
        related_party_id: '',
        transaction_category: '',
        direction: 'outbound',
        accounting_period: '',
        transaction_currency: currency,
        transaction_amount: '',
        pricing_method: '',
        pricing_basis: { professional_review_note: '' },
      }}
      isReady={({ related_party_id }) => related_party_id !== ''}
      action="保存交易"
      save={(body) => adding.mutateAsync({ body })}
      onClose={onClose}
    >
      {({ control }) => (
        <>
          <ChoiceField
            control={control}
            name="related_party_id"
            label="关联方"
            isRequired
            placeholder="选择当前工作区关联方"
            options={partyOptions(parties)}
          />
          <TextField
            control={control}
            name="transaction_category"
            label="交易类别"
            isRequired
            placeholder="例如：管理服务"
          />
          <ChoiceField control={control} name="direction" label="方向" isRequired options={TransactionDirections} />
          <DayField control={control} name="accounting_period" label="会计期间" isRequired />
          <TextField control={control} name="transaction_currency" label="交易币种" isRequired maxLength={3} />
          <AmountField control={control} name="transaction_amount" label="原币金额" isRequired />
          <TextField
            control={control}
            name="pricing_method"
            label="定价方法（可选）"
            placeholder="例如：成本加成"
            className="col-span-full"
          />
          <LongTextField
            control={control}
            name="pricing_basis.professional_review_note"
            label="专业复核说明"
            placeholder="待专业人士复核"
            className="col-span-full"
          />
        </>
      )}
    </FormDialog>
  )
}
