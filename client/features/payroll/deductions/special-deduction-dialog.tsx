import { useToday } from '#client/core/today.ts'
import { FormDialog } from '#client/shell/form-dialog.tsx'
import { AmountField, ChoiceField, DayField, TextField } from '#client/ui/form-fields.tsx'
import type { SpecialDeduction } from '#domain/payroll/deductions/api.ts'
import { TypedSpecialDeduction } from '#domain/payroll/deductions/inputs.ts'
import { SpecialDeductionTypeLabels, SpecialDeductionTypes } from '#domain/payroll/deductions/types.ts'
import { useCreateSpecialDeduction, useUpdateSpecialDeduction } from './deductions.ts'

const typeOptions = SpecialDeductionTypes.map((value) => ({ value, label: SpecialDeductionTypeLabels[value] }))

interface SpecialDeductionDialogProps {
  employeeId: string
  /** None for a new one. */
  deduction: SpecialDeduction | undefined
  onClose: () => void
}

export function SpecialDeductionDialog({ employeeId, deduction, onClose }: SpecialDeductionDialogProps) {
  const today = useToday()
  const creation = useCreateSpecialDeduction()
  const change = useUpdateSpecialDeduction()
  return (
    <FormDialog
      title={deduction ? '编辑扣除项' : '新增扣除项'}
      schema={TypedSpecialDeduction}
      start={{
        deduction_type: deduction?.deduction_type ?? 'child_education',
        monthly_amount: deduction?.monthly_amount ?? '',
        annual_limit: deduction?.annual_limit ?? '',
        start_date: deduction?.start_date ?? today,
        end_date: deduction?.end_date ?? '',
        remark: deduction?.remark ?? '',
      }}
      isShared={deduction !== undefined}
      action={deduction ? '更新' : '创建'}
      save={({ deduction_type, ...body }) =>
        deduction
          ? change.mutateAsync({ params: { id: deduction.id }, body: { ...body, seen: deduction } })
          : creation.mutateAsync({ body: { ...body, deduction_type, employee_id: employeeId } })
      }
      onClose={onClose}
    >
      {({ control, watch, setValue }) => (
        <>
          {!deduction && (
            <ChoiceField
              control={control}
              name="deduction_type"
              label="扣除类型"
              isRequired
              options={typeOptions}
              className="col-span-full"
              onChosen={(type) => type !== 'medical' && setValue('annual_limit', '')}
            />
          )}
          <AmountField control={control} name="monthly_amount" label="月度金额" isRequired placeholder="0.00" />
          {watch('deduction_type') === 'medical' && (
            <AmountField control={control} name="annual_limit" label="年度限额（大病医疗）" placeholder="0.00" />
          )}
          <DayField control={control} name="start_date" label="开始日期" isRequired className="col-start-1" />
          <DayField control={control} name="end_date" label="结束日期（可选）" />
          <TextField control={control} name="remark" label="备注" placeholder="可选" className="col-span-full" />
        </>
      )}
    </FormDialog>
  )
}
