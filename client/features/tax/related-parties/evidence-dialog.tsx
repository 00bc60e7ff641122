/*
 * Links a record that already exists in the workspace to one controlled transaction as evidence.
 * The chosen type decides which records RecordChoice lists; the id picked there goes into the form
 * as source_id, and saving sends the form through useLinkEvidence under the transaction's id. The
 * form holds the id alone, while the search text and the label on show live in RecordChoice.
 */
import { useState } from 'react'
import { FormDialog } from '#client/shell/form-dialog.tsx'
import { hasPage } from '#client/shell/pages.ts'
import { BoundField, ChoiceField, DayField } from '#client/ui/form-fields.tsx'
import { SearchChoice } from '#client/ui/search-choice.tsx'
import type { ControlledTransaction } from '#domain/tax/related-parties/api.ts'
import { NewEvidence } from '#domain/tax/related-parties/inputs.ts'
import { type EvidenceType, EvidenceTypes, mostEvidenceRecords } from '#domain/tax/related-parties/labels.ts'
import { useEvidenceRecords, useLinkEvidence } from './records.ts'

const start = { source_type: 'stored_upload', source_id: '', retention_until: '' } as const

interface EvidenceDialogProps {
  transaction: ControlledTransaction
  onClose: () => void
}

export function EvidenceDialog({ transaction, onClose }: EvidenceDialogProps) {
  const linking = useLinkEvidence()
  // Contract versions are offered only where hasPage('/legal') holds; the other types are offered
  // regardless.
  const options = EvidenceTypes.filter(({ value }) => value !== 'contract_version' || hasPage('/legal'))
  return (
    <FormDialog
      title="关联已有证据"
      description="选择当前工作区中已有的记录。系统会再次核验归属，并冻结安全摘要；不会复制文件。"
      schema={NewEvidence}
      start={start}
      action="关联并冻结摘要"
      save={(body) => linking.mutateAsync({ params: { id: transaction.id }, body })}
      onClose={onClose}
    >
      {({ control, watch, setValue }) => (
        <>
          <ChoiceField
            control={control}
            name="source_type"
            label="证据类型"
            isRequired
            options={options}
            onChosen={() => setValue('source_id', '')}
          />
          <DayField control={control} name="retention_until" label="留存至" isRequired />
          <BoundField control={control} name="source_id" label="记录" isRequired className="col-span-full">
            {(bound) => <RecordChoice key={watch('source_type')} type={watch('source_type')} {...bound} />}
          </BoundField>
        </>
      )}
    </FormDialog>
  )
}

interface RecordChoiceProps {
  type: EvidenceType
  value: string
  onChange: (id: string) => void
}

/**
 * Mounted anew for each type through its key, so the search text and the label of the former type
 * are dropped. The form's id is outside this state, which is why choosing a type also sets
 * source_id to ''.
 */
function RecordChoice({ type, value, onChange, ...field }: RecordChoiceProps) {
  const [search, setSearch] = useState('')
  // The label is kept beside the id because a later search can bring a list without the chosen
  // record. It counts only while its id still equals the form's value.
  const [chosen, setChosen] = useState<{ value: string; label: string }>()
  const list = useEvidenceRecords(type, search)
  const records = list.data?.records.map(({ id, label }) => ({ value: id, label }))
  const what = EvidenceTypes.find((one) => one.value === type)?.label ?? '记录'
  return (
    <SearchChoice
      {...field}
      what={what}
      none={`选择${what}`}
      value={chosen?.value === value ? chosen : undefined}
      list={{ ...list, data: records }}
      onSearch={setSearch}
      onChange={(id) => {
        // Looks the label up in the records now listed. A cleared choice finds none, and the form
        // then gets '' rather than undefined.
        setChosen(records?.find((record) => record.value === id))
        onChange(id ?? '')
      }}
      empty={`没有找到${what}，或您无权查看。`}
      note={
        records?.length === mostEvidenceRecords &&
        `仅列出最近的 ${mostEvidenceRecords} 条，请输入名称、编号或日期查找。`
      }
    />
  )
}
