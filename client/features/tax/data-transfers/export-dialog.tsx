import { useId } from 'react'
import { FormDialog } from '#client/shell/form-dialog.tsx'
import { Checkbox } from '#client/ui/checkbox.tsx'
import { TextField } from '#client/ui/form-fields.tsx'
import type { DataTransfer } from '#domain/tax/data-transfers/api.ts'
import { TransferExport } from '#domain/tax/data-transfers/inputs.ts'
import type { TransactionEvidence } from '#domain/tax/related-parties/api.ts'
import { useExportIndex } from './records.ts'

interface ExportDialogProps {
  transfer: DataTransfer
  evidence: readonly TransactionEvidence[]
  onClose: () => void
}

export function ExportDialog({ transfer, evidence, onClose }: ExportDialogProps) {
  const exporting = useExportIndex()
  return (
    <FormDialog
      title="导出证据索引"
      description="仅生成可核验的标识、哈希和留存日期索引，不包含附件、签名下载链接或个人文件。"
      schema={TransferExport}
      start={{ export_purpose: '', export_destination: '', evidence_link_ids: [] }}
      action="生成索引"
      save={(body) => exporting.mutateAsync({ params: { id: transfer.id }, body })}
      onClose={onClose}
    >
      {({ control, watch, setValue }) => (
        <>
          <TextField control={control} name="export_purpose" label="导出目的" isRequired />
          <TextField control={control} name="export_destination" label="接收方" isRequired />
          <EvidenceChoice
            evidence={evidence}
            chosen={watch('evidence_link_ids')}
            onChoose={(ids) => setValue('evidence_link_ids', ids, { shouldDirty: true })}
          />
        </>
      )}
    </FormDialog>
  )
}

interface EvidenceChoiceProps {
  evidence: readonly TransactionEvidence[]
  /** In the order in which they were ticked, which is the order of the index. */
  chosen: string[]
  onChoose: (ids: string[]) => void
}

function EvidenceChoice({ evidence, chosen, onChoose }: EvidenceChoiceProps) {
  const name = useId()
  const tick = (id: string, isOn: boolean) =>
    onChoose([...chosen.filter((other) => other !== id), ...(isOn ? [id] : [])])
  return (
    <section aria-labelledby={name} className="col-span-full grid min-w-0 gap-1.5">
      <h3 id={name} className="font-medium text-sm">
        纳入的证据索引
      </h3>
      {evidence.length === 0 ? (
        <p className="text-muted-foreground text-sm">尚无已关联证据；可以生成不含证据条目的台账摘要。</p>
      ) : (
        <ul className="max-h-60 divide-y overflow-y-auto rounded-card border">
          {evidence.map(({ id, source_type, retention_until, content_sha256 }) => (
            <li key={id}>
              <label htmlFor={id} className="flex cursor-pointer items-start gap-2.5 px-3 py-2 hover:bg-accent/50">
                <Checkbox
                  id={id}
                  className="mt-0.5"
                  checked={chosen.includes(id)}
                  onCheckedChange={(isOn) => tick(id, isOn === true)}
                />
                <span className="grid min-w-0 text-sm">
                  <span>
                    {source_type} · 留存至 {retention_until}
                  </span>
                  <span className="truncate font-mono text-muted-foreground text-xs">SHA-256 {content_sha256}</span>
                </span>
              </label>
            </li>
          ))}
        </ul>
      )}
    </section>
  )
}
