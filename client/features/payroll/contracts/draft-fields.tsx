/*
 * Provides the fields for drafting a labor contract in three groups: the parties and the term, the
 * work and its pay, and the optional clauses. The groups write to one shared form through its
 * control, and the current values passed beside it decide which dependent fields are drawn. The
 * pay group also looks up the minimum wage for the place entered and shows it as a hint.
 */
import type { Control } from 'react-hook-form'
import { Checkbox } from '#client/ui/checkbox.tsx'
import { AmountField, BoundField, ChoiceField, DayField, TextField } from '#client/ui/form-fields.tsx'
import { useDebouncedValue } from '#client/ui/use-debounced-value.ts'
import { formatAmount } from '#domain/money.ts'
import { optionsOf } from '#domain/options.ts'
import { LaborContractTypeLabels } from '#domain/payroll/contracts/types.ts'
import { capOf, type DraftValues } from './draft-form.ts'
import { useMinimumWage } from './labor-contracts.ts'

interface StepProps {
  control: Control<DraftValues>
  /**
   * Must be the form's current values, since the conditions read them and not the control. A
   * fixed_term contract shows its end date because of them, and a ticked clause shows its details.
   * Hiding a field here does not itself clear what was entered in it.
   */
  values: DraftValues
}

const types = optionsOf(LaborContractTypeLabels)
/**
 * One column on narrow screens and two from the sm breakpoint on; shared so that the groups line
 * up.
 */
const twoColumns = 'grid gap-x-2.5 gap-y-3 sm:grid-cols-2'

/** The two sides, and how long the contract runs. */
export const PartyFields = ({ control, values }: StepProps) => (
  <div className={twoColumns}>
    <ChoiceField control={control} name="contract_type" label="合同类型" options={types} />
    <TextField control={control} name="employer_name" label="甲方名称" />
    <TextField control={control} name="employer_credit_code" label="统一社会信用代码" />
    <TextField control={control} name="employer_legal_rep" label="法定代表人" />
    <TextField control={control} name="employer_address" label="甲方地址" className="sm:col-span-2" />
    <TextField control={control} name="employee_name" label="乙方姓名" />
    <TextField control={control} name="employee_id_card" label="身份证号" />
    <TextField control={control} name="employee_address" label="乙方地址" className="sm:col-span-2" />
    <DayField control={control} name="start_date" label="合同开始日期" />
    {values.contract_type === 'fixed_term' && <DayField control={control} name="end_date" label="合同结束日期" />}
  </div>
)

/** The work, where it is done and what is paid for it. */
export function PayFields({ control, values }: StepProps) {
  // Province and city are typed freely. Waiting until each has been still for 400 ms keeps the
  // lookup from following every keystroke.
  const [province, city] = [useDebouncedValue(values.province, 400), useDebouncedValue(values.city, 400)]
  const { data: minimum } = useMinimumWage(province, city)
  // Undefined until an answer is there, and then the salary field has no hint. A monthly wage of
  // 2000.00 reads 最低工资: ¥2,000.00, with 起 added when the answer is marked as the lowest one.
  const wage = minimum && `最低工资: ${formatAmount(minimum.monthly_wage)}${minimum.is_lowest ? ' 起' : ''}`
  // Worked out again from the current values on each render, so the hint keeps up with the edits.
  // Here it is just shown and doesn't limit what can be typed.
  const cap = capOf(values)
  // Probation is left out for project_based contracts. Its salary appears when the months are
  // above zero: an empty text converts to 0 and letters to NaN, and neither passes the comparison.
  // That salary's hint joins the minimum wage and the 80% rule with a semicolon, and while the
  // wage is unknown the filter leaves the 80% rule standing alone.
  return (
    <div className={twoColumns}>
      <TextField control={control} name="position" label="岗位名称" />
      <TextField control={control} name="work_location" label="工作地点（省市）" placeholder="如：广东省广州市" />
      <TextField control={control} name="province" label="所在省份（最低工资校验）" placeholder="如：广东省" />
      <TextField control={control} name="city" label="所在城市（可选）" placeholder="如：广州市" />
      <AmountField control={control} name="base_salary" label="基本工资（元/月）" hint={wage} />
      <AmountField control={control} name="performance_salary" label="绩效工资（元/月）" />
      <TextField control={control} name="salary_day" label="每月发薪日" inputMode="numeric" />
      {values.contract_type !== 'project_based' && (
        <>
          <TextField
            control={control}
            name="probation_months"
            label="试用期（月）"
            inputMode="numeric"
            hint={`法定上限: ${cap} 个月`}
          />
          {Number(values.probation_months) > 0 && (
            <AmountField
              control={control}
              name="probation_salary"
              label="试用期工资（元/月）"
              hint={[wage, '不低于约定工资的 80%'].filter(Boolean).join('；')}
            />
          )}
        </>
      )}
    </div>
  )
}

/** What is written only when it is ticked. */
export const ClauseFields = ({ control, values }: StepProps) => (
  <div className="grid gap-3">
    <p className="text-muted-foreground text-sm">以下为可选条款，未勾选的不写入合同。</p>
    <TickField control={control} name="has_confidentiality" label="需要保密条款" />
    <TickField control={control} name="has_non_compete" label="需要竞业限制" />
    {values.has_non_compete && (
      <div className={twoColumns}>
        <TextField
          control={control}
          name="non_compete_months"
          label="竞业限制期限（月）"
          inputMode="numeric"
          hint="上限 24 个月"
        />
        <AmountField
          control={control}
          name="non_compete_compensation"
          label="每月补偿金（元）"
          hint="建议 ≥月工资30%"
        />
      </div>
    )}
    <TickField control={control} name="has_training_bond" label="需要培训服务期条款" />
    {values.has_training_bond && (
      <div className={twoColumns}>
        <AmountField control={control} name="training_amount" label="培训金额（元）" />
        <TextField control={control} name="service_years" label="服务期（年）" inputMode="numeric" />
      </div>
    )}
  </div>
)

interface TickFieldProps {
  control: Control<DraftValues>
  /**
   * Limited to the three yes-or-no fields of the draft, so a text field can't be bound to a
   * checkbox by mistake.
   */
  name: 'has_confidentiality' | 'has_non_compete' | 'has_training_bond'
  label: string
}

/**
 * The style moves the first child of the bound field to the end, so that the box takes the narrow
 * column and the text follows it. Comparing with true keeps the stored value a boolean: an unset
 * value is drawn as unticked, and a report other than true is saved as false.
 */
const TickField = ({ control, name, label }: TickFieldProps) => (
  <BoundField
    control={control}
    name={name}
    label={label}
    className="grid-cols-[auto_1fr] items-center gap-2 [&>:first-child]:order-last"
  >
    {({ value, onChange, ...field }) => (
      <Checkbox {...field} checked={value === true} onCheckedChange={(tick) => onChange(tick === true)} />
    )}
  </BoundField>
)
