/*
 * Shows the dialog in which a captured regulation change is written up as a draft of a calculation
 * rule. The form starts from newRuleDraft and holds texts; the schema from ruleFormFor checks them
 * and turns them into the request body, which save then posts under the change's id. The source
 * page is shown as a link and not as a field, so the operator can't type another one.
 */
import { useMemo } from 'react'
import { ExternalLink } from '#client/shell/external-link.tsx'
import { FormDialog } from '#client/shell/form-dialog.tsx'
import { ChoiceField, DayField, LongTextField, TextField } from '#client/ui/form-fields.tsx'
import type { RegulationChangeCandidate } from '#domain/legal/regulations/changes.ts'
import { isComplete, newRuleDraft, ruleFormFor, ruleTypes } from './typed-rule-draft.ts'
import { useProposeRuleFromCandidate } from './use-regulation-sources.ts'

interface RuleDraftFromCandidateDialogProps {
  /**
   * Supplies the id to post under, the page to link to, and the jurisdiction that the schema
   * writes into the rule's scope.
   */
  change: RegulationChangeCandidate
  onClose: () => void
}

export function RuleDraftFromCandidateDialog({ change, onClose }: RuleDraftFromCandidateDialogProps) {
  // The hook brings the success text and the refreshing of lists with it, so the dialog only
  // passes on the promise of mutateAsync.
  const proposing = useProposeRuleFromCandidate()
  // The schema closes over the change's jurisdiction and page, so it has to be rebuilt when the
  // change does. Memoising keeps it the same object while the operator types.
  const schema = useMemo(() => ruleFormFor(change), [change])
  // The names of the fields below must match the keys of newRuleDraft and what fieldOf returns, or
  // a message would land on no field.
  return (
    <FormDialog
      title="创建计算规则草稿"
      schema={schema}
      start={newRuleDraft}
      action="创建未发布规则草稿"
      busy="创建中…"
      isReady={isComplete}
      save={(body) => proposing.mutateAsync({ params: { id: change.id }, body })}
      onClose={onClose}
      className="max-w-3xl"
    >
      {({ control }) => (
        <>
          <p className="col-span-full min-w-0 rounded-card border bg-muted/40 p-3 text-sm">
            <span className="block text-muted-foreground text-xs">官方来源（自动绑定，不可替换）</span>
            <ExternalLink href={change.fetched_url} className="break-all text-primary hover:underline">
              {change.fetched_url}
            </ExternalLink>
          </p>
          <TextField
            control={control}
            name="rule_key"
            label="规则编号"
            placeholder="例如：vat.service.rate.6"
            hint="填写已有规则的编号，即为该规则创建新版本，匹配条件和优先级沿用原规则。"
            className="[&_input]:font-mono"
          />
          <ChoiceField control={control} name="rule_type" label="规则类型" options={ruleTypes} />
          <TextField control={control} name="name" label="规则名称" className="col-span-full" />
          <TextField control={control} name="field" label="适用条件字段" placeholder="例如：taxpayer_type" />
          <TextField control={control} name="value" label="适用条件值" placeholder="例如：small_scale" />
          <TextField control={control} name="percentage" label="税率（%）" inputMode="decimal" />
          <TextField
            control={control}
            name="base_amount"
            label="验证样例的计税基础"
            inputMode="decimal"
            hint="预期结果会按当前税率自动计算；审核时系统会重新运行并核对。"
          />
          <DayField control={control} name="effective_from" label="生效日期" />
          <DayField control={control} name="effective_to" label="失效日期" />
          <TextField control={control} name="authority_title" label="官方文件名称" />
          <TextField control={control} name="authority_reference" label="文号或具体条款" />
          <LongTextField control={control} name="change_reason" label="创建原因" rows={2} className="col-span-full" />
          <p className="col-span-full text-muted-foreground text-xs">
            这里只创建独立草稿。它不会发布法规问答，也不会立即改变任何税务计算。
          </p>
        </>
      )}
    </FormDialog>
  )
}
