/*
 * Shows the return as it is to be changed: a table of fields, the resulting change in tax, and the
 * working paper behind it. The table and the dialog read the same mappings, so a row and its
 * details agree; the row pressed is the only state kept here. The tax change isn't summed from the
 * rows in this code but taken from the submission disclosure built from the task.
 */
import { useState } from 'react'
import { AttachmentLink } from '#client/core/attachments/attachment-link.tsx'
import { ToneBadge } from '#client/ui/badge.tsx'
import { type Column, DataTable } from '#client/ui/data-table.tsx'
import { Dialog, DialogContent, DialogHeader, DialogTitle } from '#client/ui/dialog.tsx'
import { Fact } from '#client/ui/fact.tsx'
import { listed } from '#client/ui/list-state.tsx'
import { buildSubmissionDisclosure } from '#domain/tax/corrections/disclosure.ts'
import type { TaxCorrectionFieldMapping, TaxCorrectionTask } from '#domain/tax/corrections/task.ts'
import { formatTaxAmount } from './amounts.ts'
import { Note } from './parts.tsx'

type Mapping = TaxCorrectionFieldMapping

/**
 * Builds a money column from one getter, so the plain value and the shown one can't drift apart:
 * −20 gives "-20.00" and "-¥20.00".
 */
const amount = (title: string, width: string, of: (mapping: Mapping) => number): Column<Mapping> => ({
  title,
  value: (mapping) => of(mapping).toFixed(2),
  show: (mapping) => formatTaxAmount(of(mapping)),
  isAmount: true,
  width,
})

const columns: Column<Mapping>[] = [
  {
    title: '门户字段',
    // The value is the field's name alone; the form beside it is only drawn, and the source goes
    // on a second line, which is why the heading names both.
    value: ({ field }) => field,
    show: ({ field, form }) => (
      <>
        {field} <span className="ml-1 font-normal text-muted-foreground text-xs">{form}</span>
      </>
    ),
    heading: '门户字段 · 来源/公式',
    below: ({ source }) => source,
  },
  amount('门户原值', 'w-30', (mapping) => mapping.original_value),
  amount('拟更正值', 'w-30', (mapping) => mapping.proposed_value),
  amount('差额', 'w-26', ({ difference }) => difference),
]

/** Every figure of the return that changes, and at the foot the tax that people sign. */
export function FieldMappings({ task }: { task: TaxCorrectionTask }) {
  // Holds the mapping itself, not its key: if the task is read again meanwhile, the open dialog
  // keeps the figures it was opened with.
  const [opened, setOpened] = useState<Mapping | null>(null)
  const { field_mappings: mappings, workbook_source: source } = task
  // Rows are keyed by form and field together, because a field's name alone could occur on two
  // forms. The pair has to be unique within the list.
  return (
    <>
      <DataTable
        label="申报字段"
        list={listed(mappings)}
        columns={columns}
        keyOf={({ form, field }) => `${form} ${field}`}
        onOpen={setOpened}
        empty="底稿中没有申报字段。"
      />
      <TaxChange task={task} />
      <div className="grid gap-1 border-t px-table-cell-x py-2">
        <Note>门户原值、拟更正值、来源、证据与用户确认始终对应同一份当前底稿。</Note>
        {source && (
          <p className="break-all text-muted-foreground text-xs">
            <AttachmentLink href={source.file_url} target="_blank" className="text-primary hover:underline">
              打开唯一最新版底稿
            </AttachmentLink>
            <span className="ml-3">当前散列：{source.sha256}</span>
          </p>
        )}
      </div>
      {opened && <MappingDetails mapping={opened} onClose={() => setOpened(null)} />}
    </>
  )
}

function TaxChange({ task }: { task: TaxCorrectionTask }) {
  // Undefined when there is no disclosure to build, or no tax change in it; the line is then left
  // out. A change of 0 is a real answer and is shown.
  const change = buildSubmissionDisclosure(task)?.tax_change
  if (change === undefined) return null
  // The sign decides the wording: 1000.25 is tax still to be paid, −200 can be refunded or offset,
  // and 0 asks for nothing.
  const meaning = change > 0 ? '需补缴' : change < 0 ? '可退抵' : '无需补缴'
  return (
    <p className="flex items-baseline gap-3 border-t border-t-input bg-sidebar px-table-cell-x py-2 font-semibold text-sm">
      税额变化
      <span className="ml-auto tabular-nums">{formatTaxAmount(change)}</span>
      <span className="font-normal text-muted-foreground text-xs">{meaning}</span>
    </p>
  )
}

/**
 * Mounted only while a mapping is opened, so `open` is constant and any change the dialog reports
 * means closing. The screenshot badge and link need both pictures; with just one of them only the
 * evidence status is shown.
 */
const MappingDetails = ({ mapping, onClose }: { mapping: Mapping; onClose: () => void }) => (
  <Dialog open onOpenChange={onClose}>
    <DialogContent aria-describedby={undefined}>
      <DialogHeader>
        <DialogTitle>{mapping.field}</DialogTitle>
      </DialogHeader>
      <dl className="grid grid-cols-2 gap-3">
        <Fact name="申报/报表">{mapping.form}</Fact>
        <Fact name="来源/公式">{mapping.source}</Fact>
        <Fact name="门户原值">{formatTaxAmount(mapping.original_value)}</Fact>
        <Fact name="拟更正值">{formatTaxAmount(mapping.proposed_value)}</Fact>
        <Fact name="差额">{formatTaxAmount(mapping.difference)}</Fact>
        <Fact name="用户确认">{mapping.user_confirmation_status}</Fact>
        <Fact name="门户状态">
          <ToneBadge>{mapping.portal_status}</ToneBadge>
        </Fact>
        <Fact name="证据">
          <span className="flex flex-wrap items-center gap-2">
            <ToneBadge>{mapping.evidence_status}</ToneBadge>
            {mapping.before_screenshot && mapping.after_screenshot && (
              <>
                <ToneBadge tone="success">截图已关联</ToneBadge>
                <AttachmentLink
                  href={mapping.after_screenshot}
                  target="_blank"
                  className="text-primary text-xs hover:underline"
                >
                  前后截图
                </AttachmentLink>
              </>
            )}
          </span>
        </Fact>
        <Fact name="说明" isWide missing="—">
          {mapping.note}
        </Fact>
      </dl>
    </DialogContent>
  </Dialog>
)
