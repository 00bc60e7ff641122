import { ArrowLeftIcon } from '@phosphor-icons/react/ArrowLeft'
import { type FormEvent, type ReactNode, useEffect, useRef } from 'react'
import { Controller } from 'react-hook-form'
import { useNavigate, useParams } from 'react-router'
import type { z } from 'zod'
import { showWarning } from '#client/core/errors/report.ts'
import { ApiError } from '#client/core/request/api-error.ts'
import { useToday } from '#client/core/today.ts'
import { useSavedForm } from '#client/shell/use-saved-form.ts'
import { Button } from '#client/ui/button.tsx'
import { Card, CardBar } from '#client/ui/card.tsx'
import { Form, FormControl, FormField, FormItem, FormMessage } from '#client/ui/form.tsx'
import { ChoiceField, DayField, LongTextField, TextField } from '#client/ui/form-fields.tsx'
import { ListState } from '#client/ui/list-state.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
import { Textarea } from '#client/ui/textarea.tsx'
import { optionsOf } from '#domain/options.ts'
import type { TaxRule } from '#domain/tax/rule-versions/api.ts'
import {
  formatTaxRuleCalculation,
  TaxRuleCalculationLabels,
  TaxRuleTypeLabels,
} from '#domain/tax/rule-versions/labels.ts'
import { ConditionFields } from './condition-fields.tsx'
import { firstMissing, newRule, RuleForm, typedRuleOf } from './typed-rule.ts'
import { useCreateTaxRule, useTaxRule, useUpdateTaxRule } from './use-tax-rules.ts'

const types = optionsOf(TaxRuleTypeLabels)
const calculations = optionsOf(TaxRuleCalculationLabels)
const list = '/admin/tax-rules'

const Part = ({ title, note, children }: { title: string; note?: string; children: ReactNode }) => (
  <Card>
    <CardBar title={title} note={note} />
    <div className="grid gap-4 p-card sm:grid-cols-6 sm:*:col-span-3">{children}</div>
  </Card>
)

/** Without a rule, a new one. */
function TaxRuleForm({ rule }: { rule?: TaxRule }) {
  const navigate = useNavigate()
  const today = useToday()
  const [create, update] = [useCreateTaxRule(), useUpdateTaxRule()]
  const start = rule ? typedRuleOf(rule, today) : newRule(today)
  const newest = rule?.version_number
  const seen = useRef(newest)
  const saveVersion = (id: string, body: z.output<typeof RuleForm>) =>
    update.mutateAsync({ params: { id }, body: { ...body, version_number: seen.current } }).catch((error: unknown) => {
      // The refusal has told of it: who saves again means it.
      if (error instanceof ApiError && typeof error.data?.version_number === 'number')
        seen.current = error.data.version_number
      throw error
    })
  const form = useSavedForm({
    schema: RuleForm,
    start,
    save: (body) => (rule ? saveVersion(rule.id, body) : create.mutateAsync({ body })),
    onSaved: () => void navigate(list),
  })
  const { control, formState, reset, setFocus, setValue, watch } = form
  const { isDirty, errors } = formState

  // What a colleague has saved meanwhile comes in only where nobody has typed.
  // biome-ignore lint/correctness/useExhaustiveDependencies: only another version is a reason
  useEffect(() => {
    if (isDirty) return
    seen.current = newest
    reset(start)
  }, [newest])

  function submit(event: FormEvent) {
    const missing = firstMissing(form.getValues())
    if (!missing) return form.submit(event)
    event.preventDefault()
    const [name, text] = missing
    showWarning(text)
    setFocus(name)
  }
  const { type, rate } = watch('calculation')
  const shownRate = formatTaxRuleCalculation({ type: 'percentage', rate: Number(rate) || 0 })
  const reason = rule ? '变更说明' : '创建说明'
  return (
    <Form {...form}>
      <form noValidate onSubmit={submit} className="grid gap-3">
        <div className="flex items-center justify-between gap-2">
          <Button type="button" variant="ghost" onClick={() => form.leave(() => void navigate(list))}>
            <ArrowLeftIcon aria-hidden />
            返回
          </Button>
          <Button type="submit" disabled={form.isSaving}>
            {form.isSaving && <LoadingIndicator label="正在保存" />}
            {form.isSaving ? '保存中...' : '保存为草稿'}
          </Button>
        </div>
        <fieldset disabled={form.isSaving} className="grid min-w-0 gap-3">
          <Part title="基本信息">
            {!rule && (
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
              disabled={rule !== undefined}
              hint={rule && '规则类型创建后不可修改'}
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
          <Part title="计算方式" note="定义规则被命中后如何计算税额">
            <ChoiceField
              control={control}
              name="calculation.type"
              label="计算类型"
              options={calculations}
              onChosen={() => {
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
                hint={type === 'percentage' && rate.trim() && `当前税率: ${shownRate}`}
              />
            )}
          </Part>
          <Controller
            control={control}
            name="conditions"
            render={({ field }) => (
              <ConditionFields
                value={field.value}
                onChange={field.onChange}
                errorOf={(place) => errors.conditions?.[place]?.message}
              />
            )}
          />
          <Part title="适用期间" note="保存后仅生成草稿；审核、验证和发布完成后，系统才会按这里的日期自动选择规则。">
            <DayField control={control} name="effective_from" label="生效日期" />
            <DayField control={control} name="effective_to" label="失效日期 (可选)" />
          </Part>
          <Part title="权威依据" note="计算规则必须能追溯到官方文件和具体条款。">
            <TextField
              control={control}
              name="authority_title"
              label="文件名称"
              placeholder="例如 中华人民共和国增值税法"
            />
            <TextField
              control={control}
              name="authority_reference"
              label="文号或条款"
              placeholder="例如 第十条第一项"
            />
            <TextField
              control={control}
              name="authority_url"
              label="官方网页"
              type="url"
              className="col-span-full!"
              placeholder="请输入完整网址"
            />
          </Part>
          <Part title="发布前验证样例" note="审核时系统会实际运行这个样例；结果不一致时禁止批准和发布。">
            <TextField
              control={control}
              name="deterministic_fixtures.0.name"
              label="样例名称"
              className="col-span-full!"
            />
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
          <Part title={reason} note="说明依据与目的，会永久写入版本审计记录。">
            <FormField
              control={control}
              name="change_reason"
              render={({ field }) => (
                <FormItem className="col-span-full!">
                  <FormControl>
                    <Textarea
                      rows={2}
                      aria-label={reason}
                      placeholder="例如：根据财政部公告调整税率，并补充边界验证样例"
                      {...field}
                    />
                  </FormControl>
                  <FormMessage />
                </FormItem>
              )}
            />
          </Part>
        </fieldset>
      </form>
      {form.question}
    </Form>
  )
}

function ExistingRule({ id }: { id: string }) {
  return (
    <ListState list={useTaxRule(id)} what="税务规则" loading={<LoadingIndicator size="large" className="h-64" />}>
      {(rule) => <TaxRuleForm rule={rule} />}
    </ListState>
  )
}

export default function TaxRuleEditPage() {
  const { id } = useParams()
  const isNew = id === undefined || id === 'new'
  return <PageContainer variant="narrow">{isNew ? <TaxRuleForm /> : <ExistingRule key={id} id={id} />}</PageContainer>
}
