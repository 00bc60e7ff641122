import { showWarning } from '#client/core/errors/report.ts'
import { downloadBlob } from '#client/core/files/download.ts'
import { useRead } from '#client/core/query/use-read.ts'
import { useWork, useWrite } from '#client/core/query/use-write.ts'
import { call } from '#client/core/request/call.ts'
import { type AuditSnapshotDetail, auditSnapshotsApi, type SnapshotFile } from '#domain/audit/snapshots.ts'

const family = 'audit_snapshots'
const minute = 60_000

export const useSnapshots = () => useRead(family, auditSnapshotsApi.list, {}, { staleTime: 0 })

export const useSnapshot = (id: string | undefined) =>
  useRead(family, auditSnapshotsApi.one, { params: { id: id ?? '' } }, { enabled: id !== undefined, staleTime: 0 })

export const useSnapshotCreation = (onDone: (snapshot: AuditSnapshotDetail) => void) =>
  useWrite(auditSnapshotsApi.create, {
    action: '创建快照',
    refreshes: [family],
    done: ({ status }) => (status === 'sealed' ? '审计快照已封存' : undefined),
    onDone: (snapshot) => {
      onDone(snapshot)
      if (snapshot.status === 'processing') showWarning('账簿较大，快照仍在后台制作，请稍后点击“刷新”查看')
    },
  })

const nameOfFile = ({ storageKey }: SnapshotFile): string => storageKey.split('/').at(-1) ?? storageKey

export const useSnapshotDownload = (id: string) =>
  useWork(
    async (file: SnapshotFile) => {
      const name = nameOfFile(file)
      const answer = await call(auditSnapshotsApi.file, { params: { id, name }, timeoutMs: 10 * minute })
      downloadBlob(await answer.blob(), name)
    },
    { action: '下载快照文件', recordOf: ({ storageKey }) => storageKey },
  )
