/*
 * Builds the dialog in which a knowledge entry is written, new or existing: whether `entry` is
 * given decides the title, the button and the request. `typedEntryOf` turns the entry into
 * starting values, `FormDialog` works on them with the `EntryForm` schema, and `save` passes the
 * result to the create or the update mutation. The fields share one `control` and are bound to it
 * by name, so their names have to match the schema.
 */
import { FormDialog } from '#client/shell/form-dialog.tsx'
import { ChoiceField, DayField, LongTextField, TextField } from '#client/ui/form-fields.tsx'
import type { ComplianceKbItem } from '#domain/legal/knowledge/entry.ts'
import { ApplicabilityFacets, KnowledgeCategoryLabels } from '#domain/legal/knowledge/labels.ts'
import { optionsOf } from '#domain/options.ts'
import { PlaceField } from './place-field.tsx'
import { EntryForm, facets, forAll, typedEntryOf } from './typed-entry.ts'
import { useCreateComplianceKbItem, useUpdateComplianceKbItem } from './use-compliance-kb.ts'

const categories = optionsOf(KnowledgeCategoryLabels)
/**
 * `forAll` stands first and means no restriction by this facet. It is a value of the form and not
 * one of the facet's own, so it has to be added by hand. The type argument widens the values to
 * `string`, which lets one function serve facets with different sets of values.
 */
const facetOptions = (facet: (typeof facets)[number]) => [
  { value: forAll, label: '全部适用' },
  ...optionsOf<string>(ApplicabilityFacets[facet].values),
]

interface ComplianceKbEditorDialogProps {
  /** Without one, a new entry. */
  entry?: ComplianceKbItem | undefined
  onClose: () => void
}

/**
 * An update sends `entry.version` beside the typed fields, which ties the change to the state that
 * was opened; a new entry has none to send. `isReady` trims before it compares, so a question made
 * of blanks keeps the save button disabled. `save` returns the promise of `mutateAsync`, which
 * gives the form dialog an outcome to wait for.
 */
export function ComplianceKbEditorDialog({ entry, onClose }: ComplianceKbEditorDialogProps) {
  // Both hooks run in either mode, since React needs the same hooks in the same order at every
  // render; the choice between them is left to `save`.
  const [create, update] = [useCreateComplianceKbItem(), useUpdateComplianceKbItem()]
  return (
    <FormDialog
      title={entry ? '编辑问答条目' : '新增问答条目'}
      schema={EntryForm}
      start={typedEntryOf(entry)}
      isShared
      action={entry ? '保存草稿修改' : '创建草稿'}
      busy="保存中..."
      isReady={({ question, answer }) => question.trim() !== '' && answer.trim() !== ''}
      save={(body) =>
        entry
          ? update.mutateAsync({ params: { id: entry.id }, body: { ...body, version: entry.version } })
          : create.mutateAsync({ body })
      }
      onClose={onClose}
      className="max-w-3xl"
    >
      {({ control }) => (
        <>
          <ChoiceField control={control} name="category" label="分类 *" options={categories} />
          <TextField control={control} name="sort_order" label="排序权重" inputMode="numeric" placeholder="100" />
          <TextField
            control={control}
            name="question"
            label="问题 *"
            placeholder="例：试用期最长可以约定多久？"
            className="col-span-full"
          />
          <LongTextField
            control={control}
            name="answer"
            label="答案 *"
            rows={6}
            placeholder="请填写详细解答..."
            className="col-span-full"
          />
          <TextField
            control={control}
            name="legal_basis"
            label="法律依据"
            placeholder="例：《劳动合同法》第十九条"
            className="col-span-full"
          />
          <TextField
            control={control}
            name="authority_reference"
            label="权威来源链接 *"
            type="url"
            placeholder="https://www.gov.cn/zhengce/"
            className="col-span-full"
          />
          <DayField control={control} name="effective_date" label="生效日期 *" />
          <DayField control={control} name="last_reviewed_at" label="本次复核日期 *" />
          <PlaceField control={control} />
          <fieldset className="col-span-full grid min-w-0 gap-3 rounded-card border p-3 sm:grid-cols-2">
            <legend className="px-1 font-medium text-sm">企业适用范围</legend>
            <p className="col-span-full text-muted-foreground text-xs">
              仅在法规确实限定企业类型时选择；保持“全部适用”不会限制召回。
            </p>
            {facets.map((facet) => (
              <ChoiceField
                key={facet}
                control={control}
                name={`applicability.${facet}`}
                label={ApplicabilityFacets[facet].label}
                options={facetOptions(facet)}
              />
            ))}
          </fieldset>
          <TextField
            control={control}
            name="tags"
            label="标签（逗号分隔）"
            placeholder="例：试用期, 合同, 劳动法"
            className="col-span-full"
          />
          <p className="col-span-full text-muted-foreground text-xs">
            保存后为草稿；需独立审核后才能发布。任何内容或来源修改都会自动撤回发布并要求重新审核。
          </p>
        </>
      )}
    </FormDialog>
  )
}
