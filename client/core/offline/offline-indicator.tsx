/*
 * Shows a bar at the top of the page that tells whether the service can be reached and how many
 * changes still wait here. Connection, sync status, progress and queued writes come in through
 * hooks; one function turns them into a single notice, and the component decides whether the bar
 * is visible at all. While it is, a layout effect keeps the page's top padding equal to its
 * height. Mounting the component also clears expired copies and starts a sync once user and
 * workspace are known, so it has work to do even while nothing is drawn.
 */
import { ArrowsClockwiseIcon } from '@phosphor-icons/react/ArrowsClockwise'
import { CheckCircleIcon } from '@phosphor-icons/react/CheckCircle'
import { WarningCircleIcon } from '@phosphor-icons/react/WarningCircle'
import { WifiSlashIcon } from '@phosphor-icons/react/WifiSlash'
import { type ReactNode, useEffect, useLayoutEffect, useRef, useState } from 'react'
import { Alert } from '#client/ui/alert.tsx'
import { Button } from '#client/ui/button.tsx'
import { cn } from '#client/ui/cn.ts'
import { lazyPart } from '#client/ui/lazy-part.tsx'
import { Progress } from '#client/ui/progress.tsx'
import { useAuth } from '../auth/auth-provider.tsx'
import { useWorkspace } from '../workspace/workspace-provider.tsx'
import { appOfflineStore } from './offline-store.ts'
import { appSyncManager, type SyncProgress, type SyncStatus } from './sync-manager.ts'
import { useOfflineSync, useQueuedWrites } from './use-offline-sync.ts'

const SyncLogDialog = lazyPart(async () => (await import('./sync-log-dialog.tsx')).SyncLogDialog)

interface Notice {
  tone: string
  icon: ReactNode
  title: string
  detail?: string
}

/**
 * The order of the checks is the order of precedence: being offline hides whatever the sync status
 * says, and the connected notice is what remains. Offline with 3 writes waiting, the detail
 * carries that count; with none it is left out.
 */
function noticeFor(isOnline: boolean, status: SyncStatus, waiting: number, progress?: SyncProgress): Notice {
  if (!isOnline) {
    const count = waiting > 0 ? ` (${waiting} 条待同步)` : ''
    return {
      tone: 'border-warning/50 [&>svg]:text-warning',
      icon: <WifiSlashIcon aria-hidden />,
      title: '离线模式',
      detail: `您的更改将在网络恢复后自动同步${count}，仅限新建和编辑的草稿凭证`,
    }
  }
  if (status === 'syncing') {
    // Without progress the detail is undefined and the title stands alone. With 2 of 5 writes
    // completed it ends in (2/5).
    return {
      tone: 'border-info/50 [&>svg]:text-info',
      icon: <ArrowsClockwiseIcon aria-hidden className="motion-safe:animate-spin" />,
      title: '正在同步...',
      detail: progress && `${progress.current} (${progress.completed}/${progress.total})`,
    }
  }
  if (status === 'error') {
    return {
      tone: 'border-destructive/50 [&>svg]:text-destructive',
      icon: <WarningCircleIcon aria-hidden />,
      title: '同步失败',
      detail: '部分数据同步失败，请检查网络连接后重试',
    }
  }
  return {
    tone: 'border-success/50 [&>svg]:text-success',
    icon: <CheckCircleIcon aria-hidden />,
    title: '已连接',
    detail: waiting > 0 ? `有 ${waiting} 条数据待同步` : undefined,
  }
}

/** What was left from an earlier visit goes out as soon as it is known who is here. */
function useSyncAtStart(): void {
  // The void makes the effect return undefined, since React would take a returned promise for a
  // cleanup function. A failed clearing may be ignored: an expired copy is also dropped when it is
  // read.
  useEffect(() => void appOfflineStore.clearExpiredCache().catch(() => undefined), [])
  const userId = useAuth().user?.id
  const { isLoading } = useWorkspace()
  // Runs again when the user changes or the workspace has finished loading; until both are known
  // nothing is sent.
  useEffect(() => {
    if (userId && !isLoading) void appSyncManager.syncAll()
  }, [userId, isLoading])
}

/** The page makes room, so that the bar covers neither tabs nor search. */
function useRoomAtTop(isShown: boolean) {
  const bar = useRef<HTMLDivElement>(null)
  useLayoutEffect(() => {
    const element = bar.current
    if (!isShown || !element) return
    const { style } = document.documentElement
    // The observer reports once as soon as it starts, which sets the first height, and again
    // whenever the bar's size changes, as when its text wraps.
    const observer = new ResizeObserver(() => style.setProperty('--notice-height', `${element.offsetHeight}px`))
    observer.observe(element)
    document.body.style.paddingTop = 'var(--notice-height)'
    // Runs when the bar is hidden or unmounted; otherwise the page would keep an empty strip at
    // the top.
    return () => {
      observer.disconnect()
      style.removeProperty('--notice-height')
      document.body.style.paddingTop = ''
    }
  }, [isShown])
  return bar
}

/** Tells of a lost connection and of changes that still have to reach the service; silent otherwise. */
export default function OfflineIndicator() {
  const { isOnline, syncStatus, syncProgress, syncNow } = useOfflineSync()
  const waiting = useQueuedWrites().length
  const [isLogOpen, setLogOpen] = useState(false)
  useSyncAtStart()
  // A sync with nothing queued stays unseen, although there is a notice for it.
  const isShown = !isOnline || waiting > 0 || syncStatus === 'error'
  const bar = useRoomAtTop(isShown)
  // With 2 of 5 writes done the progress below stands at 40; taking at least 1 as the total avoids
  // a division by zero.
  const isSyncing = isOnline && syncStatus === 'syncing'
  const { tone, icon, title, detail } = noticeFor(isOnline, syncStatus, waiting, syncProgress)

  // The outer element stays mounted while the bar is hidden: screen readers announce changes
  // inside an existing status region, and an open log dialog survives the bar's disappearance.
  return (
    <div ref={bar} role="status" className={cn(isShown && 'safe-edges fixed inset-x-0 top-0 z-40 bg-background pb-0')}>
      {isShown && (
        <Alert
          role="none"
          className={cn(
            'mx-auto my-1 w-[calc(100%-1rem)] max-w-3xl items-center px-3 py-1 [&>svg:first-child]:mt-0',
            tone,
          )}
        >
          {icon}
          <div className="flex min-w-0 flex-wrap items-center gap-x-3">
            <strong className="font-medium">{title}</strong>
            <span className="min-w-0 flex-1 text-muted-foreground">{detail}</span>
            {isSyncing && syncProgress && (
              <Progress
                size="xs"
                className="w-24"
                aria-label="同步进度"
                value={(syncProgress.completed / Math.max(syncProgress.total, 1)) * 100}
              />
            )}
            {isOnline && waiting > 0 && !isSyncing && (
              <Button type="button" size="sm" variant="outline" onClick={() => void syncNow()}>
                <ArrowsClockwiseIcon aria-hidden />
                立即同步
              </Button>
            )}
            <Button type="button" size="sm" variant="ghost" onClick={() => setLogOpen(true)}>
              查看日志
            </Button>
          </div>
        </Alert>
      )}
      {isLogOpen && <SyncLogDialog onClose={() => setLogOpen(false)} />}
    </div>
  )
}
