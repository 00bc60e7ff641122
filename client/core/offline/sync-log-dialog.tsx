/*
 * Shows the signed-in user's sync history in a dialog with two tabs, one for past attempts and one
 * for failures that are still noted. The content reads both lists from storage when it is mounted
 * and then works on its own copies, so later attempts appear only after the dialog has been closed
 * and opened again. Clearing the failures is the one change that can be made here; it goes to
 * storage and to the copy alike.
 */
import { CheckCircleIcon } from '@phosphor-icons/react/CheckCircle'
import { WarningIcon } from '@phosphor-icons/react/Warning'
import { XCircleIcon } from '@phosphor-icons/react/XCircle'
import { type ReactNode, useState } from 'react'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { Dialog, DialogContent, DialogDescription, DialogHeader, DialogTitle } from '#client/ui/dialog.tsx'
import { Moment } from '#client/ui/moment.tsx'
import { ScrollArea } from '#client/ui/scroll-area.tsx'
import { Tabs, TabsContent, TabsList, TabsTrigger } from '#client/ui/tabs.tsx'
import { clearSyncErrors, type SyncErrorEntry, type SyncLogEntry, syncErrors, syncLogs } from './sync-history.ts'
import { signedInUserId } from './sync-manager.ts'

/**
 * The icon is the only sign of the outcome in a row, so its label has to say it for screen
 * readers. The keys match the statuses of a log entry.
 */
const statusIcons = {
  success: <CheckCircleIcon aria-label="成功" className="size-icon text-success" />,
  failed: <XCircleIcon aria-label="失败" className="size-icon text-destructive" />,
  conflict: <WarningIcon aria-label="冲突" className="size-icon text-warning" />,
}

const Nothing = ({ children }: { children: ReactNode }) => (
  <p className="py-8 text-center text-muted-foreground text-sm">{children}</p>
)

/**
 * The height is fixed, so a long list scrolls inside the dialog instead of stretching it.
 */
const Rows = ({ children }: { children: ReactNode }) => (
  <ScrollArea className="h-80">
    <ul className="divide-y divide-border pr-3">{children}</ul>
  </ScrollArea>
)

/**
 * Type and action appear as they are stored, untranslated. The subject and the error take a full
 * line each, and only when the entry has them.
 */
const LogRow = ({ entry }: { entry: SyncLogEntry }) => (
  <li className="flex flex-wrap items-center gap-2 py-2 text-sm">
    {statusIcons[entry.status]}
    <ToneBadge>{entry.type}</ToneBadge>
    <ToneBadge>{entry.action}</ToneBadge>
    {entry.resolution && <ToneBadge>{entry.resolution} 优先</ToneBadge>}
    <Moment at={entry.timestamp} form="second" className="ml-auto text-muted-foreground text-xs" />
    {entry.subject && <p className="w-full">{entry.subject}</p>}
    {entry.error && <p className="w-full text-destructive">{entry.error}</p>}
  </li>
)

/**
 * The number is the count of failed attempts, the first included, so a record that has failed once
 * already shows 1.
 */
const ErrorRow = ({ entry }: { entry: SyncErrorEntry }) => (
  <li className="flex flex-wrap items-center gap-2 py-2 text-sm">
    <ToneBadge tone="destructive">{entry.type}</ToneBadge>
    <ToneBadge>{entry.action}</ToneBadge>
    <ToneBadge>重试 {entry.retryCount} 次</ToneBadge>
    <Moment at={entry.timestamp} form="second" className="ml-auto text-muted-foreground text-xs" />
    <p className="w-full">{entry.error}</p>
  </li>
)

/** Shows the history as it stood when the dialog was opened. */
function History() {
  const userId = signedInUserId() ?? ''
  // Passed as a function, so that storage is read on the first render only. It asks for 100, as
  // many as the log keeps, instead of the default 50; the oldest come first.
  const [logs] = useState(() => syncLogs(userId, 100))
  const [errors, setErrors] = useState(() => syncErrors(userId))
  // Both steps are needed, since the state is a copy that doesn't follow storage. The queued
  // writes themselves stay, and a record that fails again afterwards starts counting at 1.
  const clear = () => {
    clearSyncErrors(userId)
    setErrors([])
  }
  // The numbers in the tab titles come from the same copies as the rows. Log rows are keyed by the
  // entry's own id, because one record may appear there several times; failures are keyed by
  // record, of which the list holds one entry each.
  return (
    <Tabs defaultValue="logs">
      <TabsList>
        <TabsTrigger value="logs">同步历史 ({logs.length})</TabsTrigger>
        <TabsTrigger value="errors">错误记录 ({errors.length})</TabsTrigger>
      </TabsList>
      <TabsContent value="logs">
        {logs.length === 0 ? (
          <Nothing>暂无同步记录</Nothing>
        ) : (
          <Rows>
            {logs.map((entry) => (
              <LogRow key={entry.id} entry={entry} />
            ))}
          </Rows>
        )}
      </TabsContent>
      <TabsContent value="errors">
        {errors.length === 0 ? (
          <Nothing>暂无错误记录</Nothing>
        ) : (
          <>
            <Button type="button" size="sm" variant="outline" onClick={clear}>
              清除所有错误
            </Button>
            <Rows>
              {errors.map((entry) => (
                <ErrorRow key={entry.recordId} entry={entry} />
              ))}
            </Rows>
          </>
        )}
      </TabsContent>
    </Tabs>
  )
}

/** Render it while it is open. */
export const SyncLogDialog = ({ onClose }: { onClose: () => void }) => (
  <Dialog open onOpenChange={onClose}>
    <DialogContent>
      <DialogHeader>
        <DialogTitle>同步日志</DialogTitle>
        <DialogDescription>查看离线数据同步的历史记录和错误信息</DialogDescription>
      </DialogHeader>
      <History />
    </DialogContent>
  </Dialog>
)
