import { useState } from 'react'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { type Column, DataTable } from '#client/ui/data-table.tsx'
import { RowAction } from '#client/ui/row-action.tsx'
import { StateBadge } from '#client/ui/state-badge.tsx'
import { type DataTransfer, dataTransfersApi } from '#domain/tax/data-transfers/api.ts'
import type { TransactionEvidence } from '#domain/tax/related-parties/api.ts'
import { complianceStatusLabel } from '#domain/tax/related-parties/labels.ts'
import { RecordCard } from '../record-card.tsx'
import { ExportDialog } from './export-dialog.tsx'
import { useApproveTransfer, type useDataTransfers, useReviewTransfer } from './records.ts'

const wayOf = ({ origin_jurisdiction, destination_jurisdiction }: DataTransfer) =>
  `${origin_jurisdiction} → ${destination_jurisdiction}`

const Status = ({ status }: Pick<DataTransfer, 'status'>) => <StateBadge>{complianceStatusLabel(status)}</StateBadge>

const columns: Column<DataTransfer>[] = [
  { title: '接收方', value: ({ recipient_name }) => recipient_name },
  {
    title: '流向',
    value: wayOf,
    isQuiet: true,
  },
  { title: '目的', value: ({ purpose }) => purpose, isQuiet: true, isWideOnly: true },
  {
    title: '状态',
    value: ({ status }) => complianceStatusLabel(status),
    show: Status,
  },
]

interface TransferTableProps {
  transfers: ReturnType<typeof useDataTransfers>
  evidence: readonly TransactionEvidence[]
}

/** Each member is offered the steps that the service would let them take. */
export function TransferTable({ transfers, evidence }: TransferTableProps) {
  const { may } = usePermissions()
  const reviewing = useReviewTransfer()
  const approving = useApproveTransfer()
  const [exported, setExported] = useState<DataTransfer | null>(null)
  const steps = [
    { label: '提交复核', endpoint: dataTransfersApi.review, isOpen: 'can_review', work: reviewing },
    { label: '独立批准', endpoint: dataTransfersApi.approve, isOpen: 'can_approve', work: approving },
  ] as const
  const actions = (transfer: DataTransfer) => (
    <>
      {steps
        .filter(({ endpoint, isOpen }) => may(endpoint) && transfer[isOpen])
        .map(({ label, work }) => (
          <RowAction
            isNext
            key={label}
            disabled={work.isPendingOn(transfer.id)}
            onClick={() => work.mutate({ params: { id: transfer.id }, body: {} })}
          >
            {label}
          </RowAction>
        ))}
      {may(dataTransfersApi.export) && (
        <RowAction disabled={transfer.status !== 'approved'} onClick={() => setExported(transfer)}>
          导出证据索引
        </RowAction>
      )}
    </>
  )
  return (
    <>
      <DataTable
        label="跨境传输台账"
        what="跨境传输台账"
        list={{ ...transfers, data: transfers.data?.data_transfers }}
        columns={columns}
        keyOf={({ id }) => id}
        actionsWidth="w-64"
        actions={actions}
        card={(transfer) => (
          <RecordCard
            title={transfer.recipient_name}
            aside={<Status {...transfer} />}
            facts={wayOf(transfer)}
            actions={actions(transfer)}
          />
        )}
        empty="尚未登记跨境数据传输。"
      />
      {exported && <ExportDialog transfer={exported} evidence={evidence} onClose={() => setExported(null)} />}
    </>
  )
}
