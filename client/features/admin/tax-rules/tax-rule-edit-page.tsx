import { ArrowLeftIcon } from '@phosphor-icons/react/ArrowLeft'
import { type FormEvent, useEffect } from 'react'
import { useNavigate, useParams } from 'react-router'
import { showWarning } from '#client/core/errors/report.ts'
import { useToday } from '#client/core/today.ts'
import { useSavedForm } from '#client/shell/use-saved-form.ts'
import { Button } from '#client/ui/button.tsx'
import { Form } from '#client/ui/form.tsx'
import { ListState } from '#client/ui/list-state.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
import type { TaxRule } from '#domain/tax/rule-versions/api.ts'
import { RuleFields } from './rule-fields.tsx'
import { firstMissing, newRule, RuleForm, typedRuleOf } from './typed-rule.ts'
import { useCreateTaxRule, useTaxRule, useUpdateTaxRule } from './use-tax-rules.ts'

const list = '/admin/tax-rules'

/** Without a rule, a new one. */
function TaxRuleForm({ rule }: { rule?: TaxRule }) {
  const navigate = useNavigate()
  const today = useToday()
  const [create, update] = [useCreateTaxRule(), useUpdateTaxRule()]
  const start = rule ? typedRuleOf(rule, today) : newRule(today)
  const form = useSavedForm({
    schema: RuleForm,
    start,
    save: (body) => (rule ? update.mutateAsync({ params: { id: rule.id }, body }) : create.mutateAsync({ body })),
    onSaved: () => void navigate(list),
  })
  const { formState, reset, setFocus } = form
  const { isDirty } = formState

  // What a colleague has saved meanwhile comes in only where nobody has typed.
  const newest = rule?.version_number
  // biome-ignore lint/correctness/useExhaustiveDependencies: only another version is a reason
  useEffect(() => {
    if (!isDirty) reset(start)
  }, [newest])

  function submit(event: FormEvent) {
    const missing = firstMissing(form.getValues())
    if (!missing) return form.submit(event)
    event.preventDefault()
    const [name, text] = missing
    showWarning(text)
    setFocus(name)
  }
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
          <RuleFields form={form} isNew={!rule} />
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
