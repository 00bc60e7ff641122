/*
 * Shows the form for a new filing and sends what was entered to the service. The form library
 * holds the values, and the achievement type is kept a second time in component state because the
 * dialog's title needs it outside the form's render function. Type and tax treatment decide which
 * further fields appear.
 */
import { useState } from 'react'
import { useToday } from '#client/core/today.ts'
import { FormDialog } from '#client/shell/form-dialog.tsx'
import { AmountField, ChoiceField, DayField, LongTextField, TextField } from '#client/ui/form-fields.tsx'
import { lastFour } from '#domain/id-number.ts'
import { labelIn } from '#domain/options.ts'
import {
  type AchievementType,
  AchievementTypes,
  NewTechAchievementFiling,
  TaxTreatments,
} from '#domain/payroll/achievements/inputs.ts'
import type { Employee } from '#domain/payroll/staff/api.ts'
import { useCreateTechAchievementFiling } from './achievements.ts'

interface NewFilingDialogProps {
  /**
   * The type shown in the list behind the dialog. It is the starting value, and the user can still
   * pick another.
   */
  type: AchievementType
  /**
   * May be empty while the staff are loading, and then there is nobody to pick. The last four
   * characters of the identity number stand after the name to tell namesakes apart, or 无身份证 where
   * there is no number.
   */
  staff: readonly Employee[]
  onClose: () => void
}

/**
 * Takes over value and label alone, so other properties of the types don't reach the choice field.
 */
const typeOptions = AchievementTypes.map(({ value, label }) => ({ value, label }))

export function NewFilingDialog({ type: startingType, staff, onClose }: NewFilingDialogProps) {
  // Fills in the filing date at the start; the user may change it.
  const today = useToday()
  const creation = useCreateTechAchievementFiling()
  // Has to follow the form's own achievement_type. Both begin with the same type, and the choice
  // field calls the setter when another is chosen. If they drifted apart, the title and the amount
  // field would belong to a different type than the one being saved.
  const [type, setType] = useState<string>(startingType)
  // An investment_deferral asks for the valuation, a cash_reward asks for the reward, and other
  // types ask for no amount. The tax treatment starts as deferred, so the deferral period is
  // visible at first and disappears when another treatment is picked. Amounts and period start as
  // empty strings because they are typed as text. Saving returns the mutation's promise, so the
  // dialog can tell success from failure.
  return (
    <FormDialog
      title={`新增${labelIn(AchievementTypes, '')(type)}备案`}
      schema={NewTechAchievementFiling}
      start={{
        employee_id: '',
        achievement_type: startingType,
        achievement_name: '',
        filing_date: today,
        valuation_amount: '',
        cash_reward_amount: '',
        deferral_period: '',
        tax_treatment: 'deferred',
        remark: '',
      }}
      action="创建"
      busy="创建中..."
      save={(body) => creation.mutateAsync({ body })}
      onClose={onClose}
    >
      {({ control, watch }) => (
        <>
          <ChoiceField
            control={control}
            name="employee_id"
            label="员工"
            isRequired
            placeholder="选择员工"
            options={staff.map(({ id, name, id_card_no }) => ({
              value: id,
              label: `${name} (${id_card_no ? lastFour(id_card_no) : '无身份证'})`,
            }))}
          />
          <ChoiceField
            control={control}
            name="achievement_type"
            label="备案类型"
            options={typeOptions}
            onChosen={setType}
          />
          <TextField
            control={control}
            name="achievement_name"
            label="成果名称"
            isRequired
            placeholder="例如：XX技术专利、XX软件著作权"
            className="col-span-full"
          />
          <DayField control={control} name="filing_date" label="备案日期" isRequired />
          {type === 'investment_deferral' && (
            <AmountField
              control={control}
              name="valuation_amount"
              label="评估金额 (元)"
              isRequired
              placeholder="0.00"
            />
          )}
          {type === 'cash_reward' && (
            <AmountField
              control={control}
              name="cash_reward_amount"
              label="奖励金额 (元)"
              isRequired
              placeholder="0.00"
            />
          )}
          <ChoiceField control={control} name="tax_treatment" label="税务处理" options={TaxTreatments} />
          {watch('tax_treatment') === 'deferred' && (
            <TextField
              control={control}
              name="deferral_period"
              label="递延期限 (月)"
              inputMode="numeric"
              placeholder="例如：36"
            />
          )}
          <LongTextField
            control={control}
            name="remark"
            label="备注"
            rows={3}
            placeholder="备案说明、政策依据等"
            className="col-span-full"
          />
        </>
      )}
    </FormDialog>
  )
}
