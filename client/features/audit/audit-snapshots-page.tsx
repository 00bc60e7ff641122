import { ArrowClockwiseIcon } from '@phosphor-icons/react/ArrowClockwise'
import { FingerprintIcon } from '@phosphor-icons/react/Fingerprint'
import { StackPlusIcon } from '@phosphor-icons/react/StackPlus'
import { useState } from 'react'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { useWorkspaceId } from '#client/core/workspace/workspace-provider.tsx'
import { useAccountingPeriods } from '#client/features/period/index.ts'
import { Card, CardBar } from '#client/ui/card.tsx'
import { type Column, DataTable } from '#client/ui/data-table.tsx'
import { momentText } from '#client/ui/moment.tsx'
import { PageActions } from '#client/ui/page-actions.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
import { StateBadge } from '#client/ui/state-badge.tsx'
import { type AuditSnapshot, auditSnapshotsApi, snapshotStatusLabel } from '#domain/audit/snapshots.ts'
import type { AccountingPeriod } from '#domain/period/api.ts'
import { periodName } from '#domain/period/periods.ts'
import { useSnapshotCreation, useSnapshots } from './audit-snapshots.ts'
import { SnapshotSheet } from './snapshot-sheet.tsx'

const Status = ({ status }: Pick<AuditSnapshot, 'status'>) => <StateBadge>{snapshotStatusLabel(status)}</StateBadge>

const columnsWith = (periods: readonly AccountingPeriod[]): Column<AuditSnapshot>[] => [
  { title: '创建时间', value: ({ created_at }) => momentText(created_at, 'time') },
  {
    title: '会计期间',
    value: ({ period_id }) => {
      const period = periods.find(({ id }) => id === period_id)
      return period ? periodName(period) : '—'
    },
  },
  {
    title: '状态',
    value: ({ status }) => snapshotStatusLabel(status),
    show: ({ status }) => <Status status={status} />,
    width: 'w-32',
  },
]

export default function AuditSnapshotsPage() {
  const { may } = usePermissions()
  const list = useSnapshots()
  const periods = useAccountingPeriods(useWorkspaceId())
  const [open, setOpen] = useState<AuditSnapshot>()
  const creation = useSnapshotCreation(setOpen)
  return (
    <PageContainer>
      <Card>
        <CardBar
          title="快照列表"
          note={<span title="按创建时间倒序展示当前工作区的审计快照。">只读审计证据与导出清单</span>}
        >
          <PageActions
            actions={[
              { label: '刷新', icon: ArrowClockwiseIcon, isBusy: list.isFetching, run: () => void list.refetch() },
            ]}
            main={
              may(auditSnapshotsApi.create) && {
                label: creation.isPending ? '正在封存…' : '创建快照',
                icon: StackPlusIcon,
                isBusy: creation.isPending,
                run: () => creation.mutate({ body: {}, timeoutMs: 30_000 }),
              }
            }
          />
        </CardBar>
        <DataTable
          label="快照列表"
          list={list}
          what="审计快照"
          failure="无法加载审计快照"
          columns={columnsWith(periods.data ?? [])}
          keyOf={({ id }) => id}
          onOpen={setOpen}
          empty={{
            icon: FingerprintIcon,
            title: '暂无快照',
            description: '快照把账簿在某一时刻的内容封存为只读文件，可随时核对是否被改动。',
          }}
        />
      </Card>
      {open && <SnapshotSheet snapshot={open} onClose={() => setOpen(undefined)} />}
    </PageContainer>
  )
}
