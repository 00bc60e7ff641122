/*
 * Provides the cards of the tax rule form, from name and calculation to conditions, validity,
 * sample and reason. Each takes the same form state and binds its inputs to it by name, so the
 * cards hold no values themselves and can be arranged freely by the page. A name here has to match
 * the form's shape exactly, dotted paths included. Numbers are bound to text inputs and read with
 * numberIn where one is needed for display.
 */
import type { ReactNode } from 'react'
import { Controller, useWatch } from 'react-hook-form'
import { Card, CardBar } from '#client/ui/card.tsx'
import { FormControl, FormField, FormItem, FormMessage } from '#client/ui/form.tsx'
import { ChoiceField, DayField, LongTextField, TextField } from '#client/ui/form-fields.tsx'
import { Textarea } from '#client/ui/textarea.tsx'
import { optionsOf } from '#domain/options.ts'
import { taxOfRule } from '#domain/tax/facts.ts'
import {
  formatTaxRuleCalculation,
  numberIn,
  TaxRuleCalculationLabels,
  TaxRuleTypeLabels,
} from '#domain/tax/rule-versions/labels.ts'
import { ConditionFields } from './condition-fields.tsx'
import type { RuleFormState } from './use-rule-form.ts'

const types = optionsOf(TaxRuleTypeLabels)
const calculations = optionsOf(TaxRuleCalculationLabels)

/**
 * All parts must be given the same form, or what is typed in one card would be missing from the
 * values of the others.
 */
interface PartProps {
  form: RuleFormState
}

/**
 * From sm upwards the grid has six columns and each child takes three, so two fields share a row.
 * Fields that want another width need the exclamation mark in their class to win over this rule:
 * the sample's three figures take two columns each.
 */
const Part = ({ title, note, children }: { title: string; note?: string; children: ReactNode }) => (
  <Card>
    <CardBar title={title} note={note} />
    <div className="grid gap-4 p-card sm:grid-cols-6 sm:*:col-span-3">{children}</div>
  </Card>
)

/** No return and no calculator reads rules of some kinds yet, which an editor should know before relying on them. */
const typeHint = (type: string | undefined, isNew: boolean): string =>
  [
    type && taxOfRule(type) === 'surtax' && '系统暂不按此类规则计税，发布后仅供查阅。',
    !isNew && '规则类型创建后不可修改',
  ]
    .filter(Boolean)
    .join('')

/** Key and type stay what they were when the rule was made. */
export const NameFields = ({ form: { control }, isNew }: PartProps & { isNew: boolean }) => (
  <Part title="基本信息">
    {isNew && (
      <TextField
        control={control}
        name="rule_key"
        label="规则编号"
        className="col-span-full! [&_input]:font-mono"
        placeholder="例如：vat.small-scale.rate.1"
        hint="用于长期追溯，创建后不再改变。格式为三段以上的小写英文编号。"
      />
    )}
    <ChoiceField
      control={control}
      name="rule_type"
      label="规则类型"
      options={types}
      disabled={!isNew}
      hint={typeHint(useWatch({ control, name: 'rule_type' }), isNew)}
    />
    <TextField control={control} name="priority" label="优先级" inputMode="numeric" hint="数字越大优先级越高" />
    <TextField
      control={control}
      name="name"
      label="规则名称"
      className="col-span-full!"
      placeholder="例: 小规模纳税人增值税 1%"
    />
    <LongTextField
      control={control}
      name="description"
      label="描述"
      rows={3}
      className="col-span-full!"
      placeholder="详细说明此规则适用场景"
    />
  </Part>
)

/**
 * One field named calculation.rate serves two types: it is an amount for fixed and a decimal rate
 * for percentage. Only formula uses the other field.
 */
export function CalculationFields({ form: { control, setValue, watch } }: PartProps) {
  // Watching the group redraws this card on each keystroke, which keeps both the choice of input
  // and the rate hint current.
  const { type, rate } = watch('calculation')
  // An empty or unreadable text becomes NaN, not 0, so that no rate is claimed before one is
  // typed.
  const typedRate = numberIn(rate) ?? Number.NaN
  // This is worked out even for NaN or for another type; the hint below shows it only for a
  // percentage with a readable number. It helps to catch a 6 typed where 0.06 was meant.
  const shownRate = formatTaxRuleCalculation({ type: 'percentage', rate: typedRate })
  return (
    <Part title="计算方式" note="定义规则被命中后如何计算税额">
      <ChoiceField
        control={control}
        name="calculation.type"
        label="计算类型"
        options={calculations}
        onChosen={() => {
          // Both texts are emptied when a type is chosen, because a leftover would change its
          // meaning: 0.05 typed as a rate of 5% would turn into a fixed amount of 0.05. A formula
          // likewise doesn't linger unseen behind another type.
          setValue('calculation.rate', '')
          setValue('calculation.formula', '')
        }}
      />
      {type === 'formula' ? (
        <TextField
          control={control}
          name="calculation.formula"
          label="公式 (支持 +-*/()、数字与 amount)"
          className="[&_input]:font-mono"
          placeholder="例如：(amount * 0.05) + 100"
          hint="出于安全考虑,公式仅允许数字、基本运算符和 amount(计税基础)。"
        />
      ) : (
        <TextField
          control={control}
          name="calculation.rate"
          label={type === 'fixed' ? '金额' : '税率 (小数,如 0.01 表示 1%)'}
          inputMode="decimal"
          hint={type === 'percentage' && !Number.isNaN(typedRate) && `当前税率: ${shownRate}`}
        />
      )}
    </Part>
  )
}

/**
 * The conditions are bound as one value, since ConditionFields hands back the whole list. Messages
 * are read from the row itself, so a check has to report at conditions and the place; one reported
 * deeper, at a row's field for instance, wouldn't be shown.
 */
export const ConditionsField = ({ form: { control, formState } }: PartProps) => (
  <Controller
    control={control}
    name="conditions"
    render={({ field }) => (
      <ConditionFields
        value={field.value}
        onChange={field.onChange}
        errorOf={(place) => formState.errors.conditions?.[place]?.message}
      />
    )}
  />
)

/** From when until when it holds, and by which law. */
export const ValidityFields = ({ form: { control } }: PartProps) => (
  <>
    <Part title="适用期间" note="保存后仅生成草稿；审核、验证和发布完成后，系统才会按这里的日期自动选择规则。">
      <DayField control={control} name="effective_from" label="生效日期" />
      <DayField control={control} name="effective_to" label="失效日期 (可选)" />
    </Part>
    <Part title="权威依据" note="计算规则必须能追溯到官方文件和具体条款。">
      <TextField control={control} name="authority_title" label="文件名称" placeholder="例如 中华人民共和国增值税法" />
      <TextField control={control} name="authority_reference" label="文号或条款" placeholder="例如 第十条第一项" />
      <TextField
        control={control}
        name="authority_url"
        label="官方网页"
        type="url"
        className="col-span-full!"
        placeholder="请输入完整网址"
      />
    </Part>
  </>
)

/**
 * The inputs are bound to place 0, so this card edits the first sample alone. The expected result
 * is typed by hand here, unlike in the draft made from a regulation change, where it is
 * calculated.
 */
export const SampleFields = ({ form: { control } }: PartProps) => (
  <Part title="发布前验证样例" note="审核时系统会实际运行这个样例；结果不一致时禁止批准和发布。">
    <TextField control={control} name="deterministic_fixtures.0.name" label="样例名称" className="col-span-full!" />
    <TextField
      control={control}
      name="deterministic_fixtures.0.base_amount"
      label="计税基础"
      inputMode="decimal"
      className="sm:col-span-2!"
    />
    <TextField
      control={control}
      name="deterministic_fixtures.0.expected_amount"
      label="预期结果"
      inputMode="decimal"
      className="sm:col-span-2!"
    />
    <TextField
      control={control}
      name="deterministic_fixtures.0.tolerance"
      label="允许误差"
      inputMode="decimal"
      className="sm:col-span-2!"
    />
  </Part>
)

/**
 * The card's title is also the textarea's aria-label, as no visible label is drawn. The caller
 * chooses it, so the same field can ask for the reason of different actions.
 */
export const ReasonField = ({ form: { control }, title }: PartProps & { title: string }) => (
  <Part title={title} note="说明依据与目的，会永久写入版本审计记录。">
    <FormField
      control={control}
      name="change_reason"
      render={({ field }) => (
        <FormItem className="col-span-full!">
          <FormControl>
            <Textarea
              rows={2}
              aria-label={title}
              placeholder="例如：根据财政部公告调整税率，并补充边界验证样例"
              {...field}
            />
          </FormControl>
          <FormMessage />
        </FormItem>
      )}
    />
  </Part>
)
