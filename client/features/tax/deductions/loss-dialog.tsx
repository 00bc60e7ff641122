import { z } from 'zod'
import { useToday } from '#client/core/today.ts'
import { FormDialog } from '#client/shell/form-dialog.tsx'
import { AmountField, ChoiceField, TextField } from '#client/ui/form-fields.tsx'
import { yearOf } from '#domain/dates.ts'
import { NewTaxLoss } from '#domain/tax/deductions/inputs.ts'
import { LossTerms } from '#domain/tax/deductions/losses.ts'
import { useCreateTaxLossCarryforward } from './deductions.ts'

/** People choose a term, so that the year of expiry follows the year of the loss. */
const TypedLoss = NewTaxLoss.omit({ expiry_year: true }).extend({ term: z.coerce.number<string>() })

const termsFrom = (lossYear: unknown) => {
  const year = Number(lossYear)
  return LossTerms.map(({ years, of }) => ({
    value: String(years),
    label: year > 1900 ? `${year + years} (${of})` : of,
  }))
}

export function LossDialog({ onClose }: { onClose: () => void }) {
  const thisYear = yearOf(useToday())
  const creation = useCreateTaxLossCarryforward()
  return (
    <FormDialog
      title="新增亏损记录"
      description="记录企业年度亏损，用于未来年度抵扣"
      schema={TypedLoss}
      start={{ loss_year: String(thisYear - 1), original_amount: '', term: '5', notes: '' }}
      action="创建"
      save={({ term, ...loss }) => creation.mutateAsync({ body: { ...loss, expiry_year: loss.loss_year + term } })}
      onClose={onClose}
    >
      {({ control, watch }) => (
        <>
          <TextField control={control} name="loss_year" label="亏损年度" isRequired inputMode="numeric" maxLength={4} />
          <AmountField control={control} name="original_amount" label="亏损金额（元）" isRequired />
          <ChoiceField
            control={control}
            name="term"
            label="到期年度"
            isRequired
            options={termsFrom(watch('loss_year'))}
            className="col-span-full"
          />
          <TextField control={control} name="notes" label="备注" placeholder="可选" className="col-span-full" />
        </>
      )}
    </FormDialog>
  )
}
