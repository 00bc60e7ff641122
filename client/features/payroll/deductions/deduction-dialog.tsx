/*
 * Adds or changes a tax deduction of an employee in one form. With a `deduction` the form starts
 * from its values and saves an update, without one it starts blank and creates. The type rules the
 * rest: choosing another writes a fresh set of values into the form and mounts the detail fields
 * anew.
 */
import { useToday } from '#client/core/today.ts'
import { FormDialog } from '#client/shell/form-dialog.tsx'
import { ChoiceField, DayField } from '#client/ui/form-fields.tsx'
import type { EmployeeTaxDeduction } from '#domain/payroll/deductions/api.ts'
import { TypedDeduction } from '#domain/payroll/deductions/inputs.ts'
import { DeductionPolicyNotes, deductionStandardAmounts } from '#domain/payroll/deductions/rules.ts'
import { type DeductionType, DeductionTypes, EmployeeTaxDeductionTypeLabels } from '#domain/payroll/deductions/types.ts'
import { DeductionDetailFields } from './deduction-detail-fields.tsx'
import { useCreateEmployeeTaxDeduction, useUpdateEmployeeTaxDeduction } from './deductions.ts'

const typeOptions = DeductionTypes.map((value) => ({ value, label: EmployeeTaxDeductionTypeLabels[value] }))

/**
 * The types whose details include a share ratio, which a blank form has to preset.
 */
const isOfChild = (type: DeductionType) => type === 'children_education' || type === 'infant_care'

/**
 * The ratio starts at '100', a text like the other choices, beside the standard amount of the
 * type. An empty end_date means that the deduction goes on.
 */
const blank = (type: DeductionType, today: string) => ({
  deduction_type: type,
  monthly_amount: deductionStandardAmounts[type],
  details: isOfChild(type) ? { share_ratio: '100' } : {},
  start_date: today,
  end_date: '',
})

/** Choices hold texts. */
const filled = ({ details, ...deduction }: EmployeeTaxDeduction) => ({
  deduction_type: deduction.deduction_type,
  monthly_amount: deduction.monthly_amount,
  details: {
    ...details,
    ...(details.share_ratio && { share_ratio: String(details.share_ratio) }),
    ...(details.city_tier && { city_tier: String(details.city_tier) }),
  },
  start_date: deduction.start_date,
  end_date: deduction.end_date ?? '',
})

interface DeductionDialogProps {
  /**
   * Used only when creating; an update goes by the id of the deduction.
   */
  employeeId: string
  /** None for a new one. */
  deduction: EmployeeTaxDeduction | undefined
  onClose: () => void
}

export function DeductionDialog({ employeeId, deduction, onClose }: DeductionDialogProps) {
  const today = useToday()
  // Hooks can't be called under a condition, so both are set up and `save` picks one.
  const creation = useCreateEmployeeTaxDeduction()
  const change = useUpdateEmployeeTaxDeduction()
  // An update also sends the record this dialog was given as `seen`, so the server can compare it
  // with what it holds. A new deduction opens on children_education.
  return (
    <FormDialog
      title={deduction ? '编辑扣除项' : '添加专项附加扣除'}
      description="请根据实际情况填写扣除信息，系统将自动验证金额是否符合政策标准。"
      schema={TypedDeduction}
      start={deduction ? filled(deduction) : blank('children_education', today)}
      isShared={deduction !== undefined}
      action={deduction ? '保存修改' : '添加'}
      save={(body) =>
        deduction
          ? change.mutateAsync({ params: { id: deduction.id }, body: { ...body, seen: deduction } })
          : creation.mutateAsync({ body: { ...body, employee_id: employeeId } })
      }
      onClose={onClose}
    >
      {(form) => {
        const type = form.watch('deduction_type')
        // Errors of the former type go first, then each value is overwritten, the days included: a
        // start date already entered returns to today. `details` is replaced as a whole, so a
        // child's name isn't carried into a housing loan.
        const beginAfresh = (chosen: string) => {
          form.clearErrors()
          // The names differ in type, so the casts only satisfy the type checker; at run time each
          // name gets its own value.
          for (const [name, value] of Object.entries(blank(chosen as DeductionType, today)))
            form.setValue(name as 'details', value as object, { shouldDirty: true })
        }
        // The start date matters for a certificate: from 1 January all twelve months count, and
        // 3600 a year is 300 for each.
        return (
          <>
            <ChoiceField
              control={form.control}
              name="deduction_type"
              label="扣除类型"
              options={typeOptions}
              hint={DeductionPolicyNotes[type]}
              className="col-span-full"
              onChosen={beginAfresh}
            />
            <DeductionDetailFields key={type} type={type} form={form} />
            <DayField
              control={form.control}
              name="start_date"
              label="起始日期"
              className="sm:col-start-1"
              hint={
                form.watch('details.edu_type') === 'certificate'
                  ? '填写取得证书当年的1月1日，可扣满全年3600元'
                  : undefined
              }
            />
            <DayField control={form.control} name="end_date" label="结束日期（可选）" hint="留空表示持续有效" />
          </>
        )
      }}
    </FormDialog>
  )
}
