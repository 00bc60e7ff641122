import { usePermissions } from '#client/core/workspace/permissions.ts'
import { Card } from '#client/ui/card.tsx'
import { type Column, DataTable } from '#client/ui/data-table.tsx'
import { Fact } from '#client/ui/fact.tsx'
import { ListState, listed } from '#client/ui/list-state.tsx'
import { Moment } from '#client/ui/moment.tsx'
import { RowActs } from '#client/ui/row-acts.tsx'
import { Sheet, SheetContent, SheetDescription, SheetHeader, SheetTitle } from '#client/ui/sheet.tsx'
import {
  type AuditSnapshot,
  type AuditSnapshotDetail,
  type SnapshotFile,
  snapshotPartName,
} from '#domain/audit/snapshots.ts'
import { formatCount } from '#domain/money.ts'
import { useSnapshot, useSnapshotDownload } from './audit-snapshots.ts'

interface SnapshotSheetProps {
  snapshot: AuditSnapshot
  onClose: () => void
}

/** What was sealed, each part with its file, and by what an auditor knows it again. */
export const SnapshotSheet = ({ snapshot: { id, created_at, manifest_hash }, onClose }: SnapshotSheetProps) => (
  <Sheet open onOpenChange={(isOpen) => !isOpen && onClose()}>
    <SheetContent className="max-sm:w-full sm:max-w-lg">
      <SheetHeader>
        <SheetTitle>快照详情</SheetTitle>
        <SheetDescription>
          <Moment at={created_at} form="second" />
        </SheetDescription>
      </SheetHeader>
      <ListState list={useSnapshot(id)} what="审计快照" failure="无法加载快照详情">
        {(detail) => <Parts snapshot={detail} />}
      </ListState>
      <dl className="grid gap-3 text-muted-foreground">
        <Fact name="清单哈希" isCode>
          {manifest_hash}
        </Fact>
        <Fact name="快照编号" isCode>
          {id}
        </Fact>
      </dl>
    </SheetContent>
  </Sheet>
)

interface Part {
  name: string
  rows: number | undefined
  file: SnapshotFile | undefined
}

/** A table of the books and its file are one thing to people; a file without a table stands by itself. */
function partsOf({ manifest: { tables, files } }: AuditSnapshotDetail): Part[] {
  const ofTables = Object.entries(tables).map(([name, { rowCount }]) => ({
    name,
    rows: rowCount,
    file: files.find(({ fileType }) => fileType === name),
  }))
  const others = files.filter(({ fileType }) => !(fileType in tables))
  return [...ofTables, ...others.map((file) => ({ name: file.fileType, rows: undefined, file }))]
}

const countOf = ({ rows }: Part): string => (rows === undefined ? '-' : formatCount(rows))

const columns: Column<Part>[] = [
  {
    title: '内容',
    value: ({ name }) => snapshotPartName(name),
    show: ({ name, file }) => (
      <span title={file && `存储路径：${file.storageKey}\nSHA-256：${file.sha256}`}>{snapshotPartName(name)}</span>
    ),
  },
  {
    title: '条数',
    value: countOf,
    isFigure: true,
    width: 'w-24',
  },
]

function Parts({ snapshot }: { snapshot: AuditSnapshotDetail }) {
  const mayOpen = usePermissions().hasPermission('entries:view')
  const { isPendingOn, mutate } = useSnapshotDownload(snapshot.id)
  if (snapshot.status !== 'sealed') {
    const reason =
      snapshot.status === 'failed' ? '这次快照未能封存，请重新创建。' : '快照仍在制作，请稍后点击“刷新”查看。'
    return <p className="py-8 text-center text-muted-foreground text-sm">{reason}</p>
  }
  const download = ({ name, file }: Part) =>
    file &&
    mayOpen && (
      <RowActs
        of={snapshotPartName(name)}
        next={{ label: '下载', isBusy: isPendingOn(file.storageKey), run: () => mutate(file) }}
      />
    )
  return (
    <Card className="shrink-0">
      <DataTable
        label="文件清单"
        list={listed(partsOf(snapshot))}
        columns={columns}
        keyOf={({ name }, place) => `${place} ${name}`}
        empty="快照中没有文件"
        actionsWidth="w-28"
        actions={download}
        card={(part) => (
          <div className="flex items-center gap-3">
            <span className="flex-1">{snapshotPartName(part.name)}</span>
            <span className="text-muted-foreground tabular-nums">{countOf(part)}</span>
            <span className="-my-3 -mr-2">{download(part)}</span>
          </div>
        )}
        cardHeight={41}
      />
    </Card>
  )
}
