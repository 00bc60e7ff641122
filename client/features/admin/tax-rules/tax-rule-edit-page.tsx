/*
 * Shows the editor for one tax rule, blank for a new rule and filled in for an existing one. The
 * id in the route decides which, and an existing rule is read first, because useRuleForm takes its
 * starting values from the rule it is given. Saving leads back to the list, and the back button
 * asks the form's own leave rather than navigating directly.
 */
import { ArrowLeftIcon } from '@phosphor-icons/react/ArrowLeft'
import { useNavigate, useParams } from 'react-router'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { Button } from '#client/ui/button.tsx'
import { Form } from '#client/ui/form.tsx'
import { ListState } from '#client/ui/list-state.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
import { type TaxRule, taxRulesApi } from '#domain/tax/rule-versions/api.ts'
import {
  CalculationFields,
  ConditionsField,
  NameFields,
  ReasonField,
  SampleFields,
  ValidityFields,
} from './rule-fields.tsx'
import { useRuleForm } from './use-rule-form.ts'
import { useTaxRule } from './use-tax-rules.ts'

/** Without a rule, a new one. */
function TaxRuleForm({ rule }: { rule?: TaxRule }) {
  const navigate = useNavigate()
  const toList = () => void navigate('/admin/tax-rules')
  const form = useRuleForm(rule, toList)
  // Without this permission the save button is left out and the fieldset disabled, so the values
  // can still be read but not typed over.
  const mayChange = usePermissions().may(taxRulesApi.update)
  return (
    <Form {...form}>
      <form noValidate onSubmit={form.submit} className="grid gap-3">
        <div className="flex items-center justify-between gap-2">
          <Button type="button" variant="ghost" onClick={() => form.leave(toList)}>
            <ArrowLeftIcon aria-hidden />
            返回
          </Button>
          {mayChange && (
            <Button type="submit" disabled={form.isSaving}>
              {form.isSaving && <LoadingIndicator label="正在保存" />}
              {form.isSaving ? '保存中...' : '保存为草稿'}
            </Button>
          )}
        </div>
        <fieldset disabled={form.isSaving || !mayChange} className="grid min-w-0 gap-3">
          <NameFields form={form} isNew={!rule} />
          <CalculationFields form={form} />
          <ConditionsField form={form} />
          <ValidityFields form={form} />
          <SampleFields form={form} />
          <ReasonField form={form} title={rule ? '变更说明' : '创建说明'} />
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
  // The path /admin/tax-rules/new may be routed without an id parameter or matched with "new" as
  // the id; both mean a blank form.
  const isNew = id === undefined || id === 'new'
  // The key mounts a new form when the id changes. Without it, typed values and the version number
  // held in useRuleForm would carry over from one rule to the next.
  return <PageContainer variant="narrow">{isNew ? <TaxRuleForm /> : <ExistingRule key={id} id={id} />}</PageContainer>
}
