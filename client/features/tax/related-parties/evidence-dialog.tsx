import { FormDialog } from '#client/shell/form-dialog.tsx'
import { hasPage } from '#client/shell/pages.ts'
import { ChoiceField, DayField, TextField } from '#client/ui/form-fields.tsx'
import type { ControlledTransaction } from '#domain/tax/related-parties/api.ts'
import { NewEvidence } from '#domain/tax/related-parties/inputs.ts'
import { type EvidenceType, EvidenceTypes } from '#domain/tax/related-parties/labels.ts'
import { useLinkEvidence } from './records.ts'

/** By what people know a record of each kind. */
const hints: Record<EvidenceType, string> = {
  contract_version: '填写合同版本的编号',
  bank_transaction: '填写银行流水的参考号',
  vat_invoice: '填写发票号码',
  journal_entry: '填写凭证号，例如 记-202612-0001',
  stored_upload: '打开附件，复制浏览器地址栏中的地址',
}

const start = { source_type: 'stored_upload', source_id: '', retention_until: '' } as const

interface EvidenceDialogProps {
  transaction: ControlledTransaction
  onClose: () => void
}

export function EvidenceDialog({ transaction, onClose }: EvidenceDialogProps) {
  const linking = useLinkEvidence()
  const options = EvidenceTypes.filter(({ value }) => value !== 'contract_version' || hasPage('/legal'))
  return (
    <FormDialog
      title="关联已有证据"
      description="输入当前工作区中已有记录的编号。系统会再次核验归属，并冻结安全摘要；不会复制文件。"
      schema={NewEvidence}
      start={start}
      action="关联并冻结摘要"
      save={(body) => linking.mutateAsync({ params: { id: transaction.id }, body })}
      onClose={onClose}
    >
      {({ control, watch }) => (
        <>
          <ChoiceField control={control} name="source_type" label="证据类型" isRequired options={options} />
          <DayField control={control} name="retention_until" label="留存至" isRequired />
          <TextField
            control={control}
            name="source_id"
            label="记录编号"
            isRequired
            hint={hints[watch('source_type')]}
            className="col-span-full"
          />
        </>
      )}
    </FormDialog>
  )
}
