import { ArrowClockwiseIcon } from '@phosphor-icons/react/ArrowClockwise'
import { DownloadSimpleIcon } from '@phosphor-icons/react/DownloadSimple'
import { FingerprintIcon } from '@phosphor-icons/react/Fingerprint'
import { StackPlusIcon } from '@phosphor-icons/react/StackPlus'
import { useState } from 'react'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { useWorkspaceId } from '#client/core/workspace/workspace-provider.tsx'
import { useAccountingPeriods } from '#client/features/period/index.ts'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Card, CardBar } from '#client/ui/card.tsx'
import { type Column, DataTable } from '#client/ui/data-table.tsx'
import { EmptyState } from '#client/ui/empty-state.tsx'
import { FilterBar } from '#client/ui/filter-bar.tsx'
import { ListState } from '#client/ui/list-state.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { momentText } from '#client/ui/moment.tsx'
import { PageAction } from '#client/ui/page-action.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
import {
  type AuditSnapshot,
  type AuditSnapshotDetail,
  auditSnapshotsApi,
  type SnapshotFile,
  snapshotPartName,
  snapshotStatusLabel,
} from '#domain/audit/snapshots.ts'
import { formatCount } from '#domain/money.ts'
import type { AccountingPeriod } from '#domain/period/api.ts'
import { periodName } from '#domain/period/periods.ts'
import { useSnapshot, useSnapshotCreation, useSnapshotDownload, useSnapshots } from './audit-snapshots.ts'

const Status = ({ status }: Pick<AuditSnapshot, 'status'>) => (
  <ToneBadge tone={status === 'sealed' ? 'primary' : 'neutral'}>{snapshotStatusLabel(status)}</ToneBadge>
)

const columnsWith = (periods: readonly AccountingPeriod[]): Column<AuditSnapshot>[] => [
  {
    title: '状态',
    value: ({ status }) => snapshotStatusLabel(status),
    show: ({ status }) => <Status status={status} />,
    width: 'w-28',
  },
  { title: '创建时间', value: ({ created_at }) => momentText(created_at, 'plainTime'), width: 'w-48' },
  {
    title: '清单哈希',
    value: ({ manifest_hash }) => (manifest_hash ? `${manifest_hash.slice(0, 12)}…` : '—'),
    show: ({ manifest_hash }) => (
      <span className="font-mono text-xs" title={manifest_hash}>
        {manifest_hash ? `${manifest_hash.slice(0, 12)}…` : '—'}
      </span>
    ),
  },
  {
    title: '会计期间',
    value: ({ period_id }) => {
      const period = periods.find(({ id }) => id === period_id)
      return period ? periodName(period) : (period_id ?? '—')
    },
  },
]

export default function AuditSnapshotsPage() {
  const { may } = usePermissions()
  const list = useSnapshots()
  const periods = useAccountingPeriods(useWorkspaceId())
  const [chosen, setChosen] = useState<string>()
  // The newest is shown first, and stays when newer ones come.
  const [newest] = list.data ?? []
  if (chosen === undefined && newest) setChosen(newest.id)
  const snapshot = useSnapshot(chosen)
  const creation = useSnapshotCreation(({ id }) => setChosen(id))
  return (
    <PageContainer className="grid grid-cols-1 gap-3">
      <FilterBar
        search={<p className="min-w-0 flex-1 text-muted-foreground text-sm">只读审计证据与导出清单</p>}
        actions={
          <>
            <PageAction
              icon={ArrowClockwiseIcon}
              label="刷新"
              variant="outline"
              disabled={list.isFetching}
              onClick={() => void Promise.all([list.refetch(), chosen && snapshot.refetch()])}
            />
            {may(auditSnapshotsApi.create) && (
              <PageAction
                icon={StackPlusIcon}
                label={creation.isPending ? '正在封存…' : '创建快照'}
                disabled={creation.isPending}
                onClick={() => creation.mutate({ body: {}, timeoutMs: 30_000 })}
              />
            )}
          </>
        }
      />
      <Card>
        <CardBar title="快照列表" note="按创建时间倒序展示当前工作区的审计快照。" />
        <DataTable
          label="快照列表"
          list={list}
          what="审计快照"
          failure="无法加载审计快照"
          columns={columnsWith(periods.data ?? [])}
          keyOf={({ id }) => id}
          onOpen={({ id }) => setChosen(id)}
          empty={
            <EmptyState
              variant="bare"
              icon={FingerprintIcon}
              title="暂无快照"
              description="快照把账簿在某一时刻的内容封存为只读文件，可随时核对是否被改动。"
            />
          }
        />
      </Card>
      {chosen && (
        <Card>
          <CardBar title="快照详情" note={chosen} />
          <ListState list={snapshot} what="审计快照" failure="无法加载快照详情">
            {(detail) => <Detail key={detail.id} snapshot={detail} />}
          </ListState>
        </Card>
      )}
    </PageContainer>
  )
}

function Detail({ snapshot: { id, status, manifest } }: { snapshot: AuditSnapshotDetail }) {
  if (status !== 'sealed') {
    const reason = status === 'failed' ? '这次快照未能封存，请重新创建。' : '快照仍在制作，请稍后点击“刷新”查看。'
    return <p className="px-card py-8 text-center text-muted-foreground text-sm">{reason}</p>
  }
  return (
    <div className="@container grid gap-4 p-card">
      <dl className="grid @2xl:grid-cols-4 @4xl:grid-cols-6 grid-cols-2 gap-2">
        {Object.entries(manifest.tables).map(([name, { rowCount }]) => (
          <div key={name} className="rounded-card border px-3 py-2">
            <dt className="text-muted-foreground text-xs">{snapshotPartName(name)}</dt>
            <dd className="font-semibold text-lg tabular-nums">{formatCount(rowCount)}</dd>
          </div>
        ))}
      </dl>
      <section className="grid gap-2">
        <h3 className="font-medium text-sm">文件清单</h3>
        <Files id={id} files={manifest.files} />
      </section>
    </div>
  )
}

function Files({ id, files }: { id: string; files: readonly SnapshotFile[] }) {
  const mayOpen = usePermissions().hasPermission('entries:view')
  const download = useSnapshotDownload(id)
  return (
    <ul className="grid @3xl:grid-cols-2 gap-2 text-sm">
      {files.map((file) => {
        const { fileType, storageKey, sha256 } = file
        return (
          <li key={storageKey} className="min-w-0 rounded-card border px-3 py-2" title={`SHA-256：${sha256}`}>
            <p className="font-medium">{snapshotPartName(fileType)}</p>
            {mayOpen ? (
              <button
                type="button"
                className="focus-ring flex max-w-full items-center gap-1 rounded-sm text-primary text-xs hover:underline max-md:min-h-11"
                disabled={download.isPendingOn(storageKey)}
                onClick={() => download.mutate(file)}
              >
                <span className="truncate">{pathOf(file)}</span>
                {download.isPendingOn(storageKey) ? (
                  <LoadingIndicator label="正在下载" />
                ) : (
                  <DownloadSimpleIcon aria-hidden className="shrink-0" />
                )}
              </button>
            ) : (
              <p className="truncate text-muted-foreground text-xs">{pathOf(file)}</p>
            )}
          </li>
        )
      })}
    </ul>
  )
}

const pathOf = ({ storageKey }: SnapshotFile) => (
  <>
    存储路径：<span className="font-mono">{storageKey}</span>
  </>
)
