/*
 * Turns a captured change into an unpublished knowledge draft by way of a form. The fields start
 * from what the change suggests, Typed checks and reshapes what was entered, and the conversion
 * sends the result under the change's id. The captured text stays in view above the fields, for
 * reading only. The handed-off changes serve a single field, the choice of a published entry to be
 * replaced.
 */
import { z } from 'zod'
import { FormDialog } from '#client/shell/form-dialog.tsx'
import { ChoiceField, DayField, LongTextField, TextField } from '#client/ui/form-fields.tsx'
import { DraftCategoryLabels } from '#domain/legal/knowledge/labels.ts'
import {
  draftCategoryOf,
  KnowledgeFromChange,
  type RegulationChangeCandidate,
} from '#domain/legal/regulations/changes.ts'
import { optionsOf } from '#domain/options.ts'
import { useConvertRegulationCandidate } from './use-regulation-sources.ts'

/**
 * Stands for replacing nothing, since that option needs a value of its own in the form. The start
 * values, the options and Typed all use it, and Typed removes it before anything is sent.
 */
const none = 'none'
const categories = optionsOf(DraftCategoryLabels)

/**
 * Adapts KnowledgeFromChange to the form. unwrap takes the outer wrapper off
 * supersedes_kb_item_id, so that the field accepts either an id or 'none'. The transform then
 * turns the choice back into what the request takes: 'none' leaves the key out of the body
 * altogether, while an id is passed on unchanged.
 */
const Typed = KnowledgeFromChange.extend({
  supersedes_kb_item_id: KnowledgeFromChange.shape.supersedes_kb_item_id.unwrap().or(z.literal(none)),
}).transform(({ supersedes_kb_item_id: replaced, ...draft }) => ({
  ...draft,
  ...(replaced !== none && { supersedes_kb_item_id: replaced }),
}))

/** Published entries from the same source, which a newer text may replace. */
const replaceable = (change: RegulationChangeCandidate, handedOff: readonly RegulationChangeCandidate[]) =>
  handedOff.flatMap(({ source_slug, compliance_kb_item_id: value, kb_is_published, kb_question }) =>
    source_slug === change.source_slug && value && kb_is_published ? [{ value, label: kb_question ?? value }] : [],
  )

interface KnowledgeDraftFromCandidateDialogProps {
  change: RegulationChangeCandidate
  /**
   * Searched for entries that can be replaced. Of three changes, one from another source, one
   * unpublished and one published from the same source, only the last becomes an option, labelled
   * with its question or, lacking that, with its id. If nothing matches, 'none' remains the sole
   * choice.
   */
  handedOff: readonly RegulationChangeCandidate[]
  onClose: () => void
}

export function KnowledgeDraftFromCandidateDialog({
  change,
  handedOff,
  onClose,
}: KnowledgeDraftFromCandidateDialogProps) {
  const converting = useConvertRegulationCandidate()
  // isReady trims the question and the answer for its test alone, so blanks don't count as an
  // answer, yet the text itself isn't altered there. save returns the promise of mutateAsync and
  // not the void of mutate, which lets the dialog wait for the result and notice a failure. The
  // empty effective_date and legal_basis don't hold up isReady.
  return (
    <FormDialog
      title="整理法规知识草稿"
      schema={Typed}
      start={{
        category: draftCategoryOf(change.coverage_categories),
        effective_date: '',
        question: change.suggested_question,
        answer: change.suggested_answer,
        legal_basis: '',
        tags: [],
        supersedes_kb_item_id: none,
      }}
      action="创建未发布草稿"
      busy="创建中…"
      isReady={({ question, answer }) => question.trim() !== '' && answer.trim() !== ''}
      save={(body) => converting.mutateAsync({ params: { id: change.id }, body })}
      onClose={onClose}
      className="max-w-3xl"
    >
      {({ control }) => (
        <>
          <section aria-label="捕获原文（只读）" className="col-span-full min-w-0">
            <h3 className="mb-1.5 font-medium text-sm">捕获原文（只读）</h3>
            <p className="max-h-32 overflow-y-auto whitespace-pre-wrap break-words rounded-card border bg-muted/40 p-3 text-xs leading-relaxed">
              {change.body_preview}
            </p>
          </section>
          <ChoiceField control={control} name="category" label="知识分类" options={categories} />
          <DayField control={control} name="effective_date" label="生效日期" />
          <TextField
            control={control}
            name="question"
            label="问题"
            placeholder="用用户会提出的方式描述问题"
            className="col-span-full"
          />
          <LongTextField
            control={control}
            name="answer"
            label="人工整理的答案"
            rows={6}
            placeholder="根据原文整理，创建后仍需独立审核"
            className="col-span-full"
          />
          <TextField
            control={control}
            name="legal_basis"
            label="法律依据"
            placeholder="例：《增值税法》第十条（待审核确认）"
            className="col-span-full"
          />
          <ChoiceField
            control={control}
            name="supersedes_kb_item_id"
            label="替代已发布版本"
            options={[{ value: none, label: '不替代，作为新的独立知识条目' }, ...replaceable(change, handedOff)]}
            hint="只有明确选择旧版本时，新版本发布才会归档该条目；同一官方网站的其他法规不受影响。"
            className="col-span-full"
          />
          <p className="col-span-full text-muted-foreground text-xs">
            权威来源和适用地区由已捕获快照自动带入。创建结果始终是未发布草稿。
          </p>
        </>
      )}
    </FormDialog>
  )
}
