/*
 * Renders the fields that one deduction type needs and keeps the monthly amount in step with them.
 * The form belongs to the dialog; the controls here are bound to `details` and monthly_amount
 * inside it. When a choice that decides the amount is made, `follow` asks fixedAmount and writes
 * the answer into the form. A read-only amount can't be typed, so it comes either from there or
 * from the values the dialog started with.
 */
import type { z } from 'zod'
import type { SavedForm } from '#client/shell/use-saved-form.ts'
import { AmountField, ChoiceField, DayField, SwitchField, TextField } from '#client/ui/form-fields.tsx'
import {
  CityTiers,
  type DeductionDetails,
  EducationStages,
  FurtherEducation,
  PatientRelations,
  ShareRatios,
} from '#domain/payroll/deductions/details.ts'
import type { TypedDeduction } from '#domain/payroll/deductions/inputs.ts'
import { fixedAmount } from '#domain/payroll/deductions/rules.ts'
import type { DeductionType } from '#domain/payroll/deductions/types.ts'

interface DetailFieldsProps {
  type: DeductionType
  /**
   * The first type is what the fields hold, the second what the schema makes of it when it parses.
   */
  form: SavedForm<z.input<typeof TypedDeduction>, z.output<typeof TypedDeduction>>
}

/** What each type wants to know. The amount follows from it, wherever the law leaves no choice. */
export function DeductionDetailFields({ type, form }: DetailFieldsProps) {
  const { control } = form
  // Gets only the detail that was just chosen, because each type that calls it has a single detail
  // that decides its amount. Should a second one ever count, the others must be passed along.
  const follow = (details: DeductionDetails) => {
    // Without a fixed amount, the figure already in the form stays.
    const amount = fixedAmount(type, details)
    // setValue doesn't mark a field as changed unless told to. It is checked at once only after a
    // first submit, so an old error goes away and a form not yet sent isn't flagged early.
    if (amount)
      form.setValue('monthly_amount', amount, { shouldDirty: true, shouldValidate: form.formState.isSubmitted })
  }
  const amount = <AmountField control={control} name="monthly_amount" label="每月扣除金额" readOnly />
  // Choices hold texts, so '100' becomes 100 before fixedAmount sees it. Both types for children
  // share this field.
  const ratio = (
    <ChoiceField
      control={control}
      name="details.share_ratio"
      label="扣除比例"
      options={ShareRatios}
      onChosen={(ratio) => follow({ share_ratio: Number(ratio) })}
    />
  )
  // The dialog gives this component the type as its key, so another type mounts new inputs instead
  // of reusing those of the former one.
  switch (type) {
    case 'infant_care':
      return (
        <>
          <TextField control={control} name="details.infant_name" label="婴幼儿姓名" placeholder="请输入婴幼儿姓名" />
          <DayField control={control} name="details.birth_date" label="出生日期" />
          {ratio}
          {amount}
        </>
      )
    // The stage of education is only recorded; the ratio alone moves the amount.
    case 'children_education':
      return (
        <>
          <TextField control={control} name="details.child_name" label="子女姓名" placeholder="请输入子女姓名" />
          <ChoiceField
            control={control}
            name="details.education_stage"
            label="教育阶段"
            placeholder="选择教育阶段"
            options={EducationStages}
          />
          {ratio}
          {amount}
        </>
      )
    // The amount follows the kind of education, and the name of a certificate is asked only for
    // that kind. The cast merely tells the type checker which values to expect, so
    // FurtherEducation must offer no others.
    case 'continuing_education':
      return (
        <>
          <ChoiceField
            control={control}
            name="details.edu_type"
            label="教育类型"
            placeholder="选择教育类型"
            options={FurtherEducation}
            onChosen={(chosen) => follow({ edu_type: chosen as 'degree' | 'certificate' })}
          />
          {form.watch('details.edu_type') === 'certificate' && (
            <TextField control={control} name="details.cert_name" label="证书名称" placeholder="如：注册会计师" />
          )}
          {amount}
        </>
      )
    // Has neither `amount` nor `follow`: the user gives a yearly figure in details.annual_amount,
    // and monthly_amount keeps what the dialog put there, though no field shows it.
    case 'serious_illness':
      return (
        <>
          <TextField
            control={control}
            name="details.patient_name"
            label="患者姓名"
            placeholder="本人或配偶、未成年子女"
          />
          <ChoiceField
            control={control}
            name="details.relationship"
            label="与纳税人关系"
            placeholder="选择关系"
            options={PatientRelations}
          />
          <AmountField
            control={control}
            name="details.annual_amount"
            label="年度医疗支出（超15000元部分）"
            placeholder="最高80000元"
            hint="大病医疗仅在年度汇算清缴时扣除，月度预扣预缴不计入。"
            className="col-span-full"
          />
        </>
      )
    // No field here moves the amount. It is the standard one set when the type was chosen, or the
    // saved one when editing.
    case 'housing_loan':
      return (
        <>
          <TextField control={control} name="details.bank_name" label="贷款银行" placeholder="如：中国工商银行" />
          <TextField control={control} name="details.loan_contract_no" label="贷款合同编号" />
          <DayField control={control} name="details.first_repayment_date" label="首次还款日期" />
          {amount}
        </>
      )
    // The tier decides the amount, not the name of the city, so changing the city alone leaves the
    // figure as it is.
    case 'housing_rent':
      return (
        <>
          <TextField control={control} name="details.city" label="租房城市" placeholder="如：上海" />
          <ChoiceField
            control={control}
            name="details.city_tier"
            label="城市等级"
            placeholder="选择城市等级"
            options={CityTiers}
            onChosen={(tier) => follow({ city_tier: Number(tier) })}
          />
          <DayField control={control} name="details.lease_start" label="租赁起始日期" />
          <DayField control={control} name="details.lease_end" label="租赁结束日期" />
          {amount}
        </>
      )
    // Both branches are bound to the same monthly_amount. For an only child it is read-only and
    // set by `follow`; otherwise the user enters a share of at most 1500, starting from whatever
    // figure stands there when the switch is turned.
    case 'elderly_support':
      return (
        <>
          <TextField
            control={control}
            name="details.parent_name"
            label="被赡养人姓名"
            placeholder="年满60岁的父母"
            className="col-span-full"
          />
          <SwitchField
            control={control}
            name="details.is_only_child"
            label="独生子女"
            onSwitched={(is_only_child) => follow({ is_only_child })}
          />
          {form.watch('details.is_only_child') ? (
            amount
          ) : (
            <AmountField
              control={control}
              name="monthly_amount"
              label="每月分摊金额（不超过1500元）"
              placeholder="最高1500"
            />
          )}
        </>
      )
  }
}
