/*
 * Brings the offline queue to React screens: which writes wait, how a run is going, and ways to
 * queue a write or start a run. `useQueuedWrites` reads the store through a query, while
 * `useOfflineSync` follows the sync manager and invalidates that query whenever the manager
 * reports, so the list keeps up with a run. Conflicts arrive through the sync log and become
 * notices.
 */
import { useQuery, useQueryClient } from '@tanstack/react-query'
import { useCallback, useEffect, useLayoutEffect, useState, useSyncExternalStore } from 'react'
import { toast } from '#client/ui/toaster.tsx'
import { useAuth } from '../auth/auth-provider.tsx'
import { invalidateBooks } from '../books.ts'
import { useWorkspace } from '../workspace/workspace-provider.tsx'
import { followStatus, useIsOnline, watchConnection } from './connection.ts'
import { keepAsNewVoucher } from './draft-vouchers.ts'
import {
  appOfflineStore,
  type OfflineRecord,
  type Payload,
  QUEUED_WRITES,
  type RecordType,
  type WriteAction,
} from './offline-store.ts'
import { onSyncLogged, type SyncLogEntry, syncErrors, wasSentSince } from './sync-history.ts'
import { appSyncManager, type SyncProgress, signedInUserId } from './sync-manager.ts'

/** Stays on the screen until it has been read: the user believes the change to be saved. */
function tellConflict({ recordId, type, subject }: SyncLogEntry): void {
  // Only a voucher can be kept as a new one, so other types get no button. `giveWay` has already
  // marked the write as synced, and it no longer shows among the queued ones.
  toast(`${subject} 已在别处更改，您离线时的修改没有保存`, {
    id: `conflict ${subject}`,
    variant: 'warning',
    duration: Number.POSITIVE_INFINITY,
    ...(type === 'journal_entry' && {
      description: '您填写的内容仍在本机，可以另存为一张新凭证。',
      action: { label: '另存为新凭证', onClick: () => void keepAsNewVoucher(recordId) },
    }),
  })
}

export interface QueuedWrite extends OfflineRecord {
  /** Why the service didn't take it. */
  failure?: string | undefined
}

/**
 * One shared array, so that the default value doesn't look like new data on each render.
 */
const none: QueuedWrite[] = []

async function queuedWrites(userId: string, workspaceId: string | undefined): Promise<QueuedWrite[]> {
  // By record id. A write that is merely held back behind a failed one gets no failure noted in
  // that run.
  const failures = new Map(syncErrors(userId).map(({ recordId, error }) => [recordId, error]))
  const waiting = await appOfflineStore.getUnsyncedRecords(userId, workspaceId)
  return waiting.map((record) => ({ ...record, failure: failures.get(record.id) }))
}

/** The writes of the signed-in user that still wait here, for the current company. */
export function useQueuedWrites(): QueuedWrite[] {
  const userId = useAuth().user?.id
  const workspaceId = useWorkspace().currentWorkspace?.id
  // The list comes from the browser's own store, hence `networkMode: 'always'`: by default the
  // query would pause while offline, just when writes pile up. The polling finds what changes
  // without a report from this tab's manager.
  const { data = none } = useQuery({
    queryKey: [QUEUED_WRITES, workspaceId, userId],
    // `enabled` doesn't stop a refetch by hand, so a missing user is handled here too.
    queryFn: () => (userId ? queuedWrites(userId, workspaceId) : none),
    enabled: userId !== undefined && workspaceId !== undefined,
    networkMode: 'always',
    staleTime: 0,
    refetchInterval: 5000,
    retry: false,
  })
  return data
}

export function useOfflineSync() {
  const workspaceId = useWorkspace().currentWorkspace?.id
  const isOnline = useIsOnline()
  // `getStatus` is an arrow property and keeps its `this` when passed on bare.
  const syncStatus = useSyncExternalStore(followStatus, appSyncManager.getStatus)
  const [syncProgress, setSyncProgress] = useState<SyncProgress>()
  const queryClient = useQueryClient()

  // Before the first painting, which would else tell of a connection that is back already.
  useLayoutEffect(watchConnection, [])
  useEffect(() => {
    // This begins a while after the page, which may have read its lists before another tab sent what was waiting.
    if (wasSentSince(performance.timeOrigin)) void invalidateBooks()
    return onSyncLogged((entry, isElsewhere) => {
      // A run in this tab refreshes the books itself at its end.
      if (isElsewhere) void invalidateBooks()
      // The user is looked up when the entry arrives, since somebody else may have signed in after
      // mounting.
      if (entry.status === 'conflict' && entry.userId === signedInUserId()) tellConflict(entry)
    })
  }, [])
  useEffect(
    () =>
      appSyncManager.onStatusChange((_, progress) => {
        // Undefined when the manager reports without progress, as on an error or a change of the
        // network. During a run each report is a fresh copy, so React sees it as a change.
        setSyncProgress(progress)
        // The first part of the key is enough to match the lists of each company and user.
        void queryClient.invalidateQueries({ queryKey: [QUEUED_WRITES] })
      }),
    [queryClient],
  )

  const saveOffline = useCallback(
    async (type: RecordType, action: WriteAction, data: Payload): Promise<string> => {
      const userId = signedInUserId()
      if (!workspaceId || !userId) throw new Error('No workspace selected')
      if (type === 'period' && action === 'delete') throw new Error('Accounting periods can not be deleted')
      return appOfflineStore.saveOfflineRecord({ type, action, data, workspaceId, userId })
    },
    [workspaceId],
  )
  // Sends the writes of the current company, whereas the run on coming back online takes those of
  // all companies.
  const syncNow = useCallback(async () => {
    if (workspaceId) await appSyncManager.syncAll(workspaceId)
  }, [workspaceId])
  const getUnsyncedCount = useCallback(async () => {
    const userId = signedInUserId()
    return workspaceId && userId ? (await appOfflineStore.getUnsyncedRecords(userId, workspaceId)).length : 0
  }, [workspaceId])

  return { isOnline, syncStatus, syncProgress, saveOffline, syncNow, getUnsyncedCount }
}
