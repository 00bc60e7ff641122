/*
 * Reads the notification list and the unread count through the query cache, and marks entries as
 * read. After a mark, both caches are changed at once by an estimate and then invalidated, so that
 * the service's answer replaces it. This works because the keys share one family prefix. Realtime
 * events refresh the same family.
 */
import { type QueryKey, queryOptions, useQuery, useQueryClient } from '@tanstack/react-query'
import { useAuth } from '#client/core/auth/auth-provider.tsx'
import { CachePolicies, refresh } from '#client/core/cache/client.ts'
import { useWork } from '#client/core/query/use-write.ts'
import { call } from '#client/core/request/call.ts'
import { notificationsApi } from '#domain/notifications/api.ts'
import type { AppNotification } from '#domain/notifications/notification.ts'
import { useRealtimeEvent } from './use-realtime.ts'

const family = 'notifications'
/**
 * A prefix of the full list keys. The estimate matches on it and so reaches the cached lists of
 * whatever limit or filter.
 */
const lists: QueryKey = [family, 'list']
const counts: QueryKey = [family, 'unread-count']
/**
 * The count is asked for again each minute, so it also moves when no realtime event comes.
 */
const countAgainAfter = 60_000

interface Wanted {
  limit?: number
  unreadOnly?: boolean
  grouped?: boolean
}

/**
 * The user id is part of the key, so one user's list is not shown to the next. Without an id the
 * query does not run.
 */
const listOptions = (userId: string | undefined, { limit = 20, unreadOnly = false, grouped = true }: Wanted) =>
  queryOptions({
    queryKey: [...lists, userId, limit, unreadOnly, grouped],
    queryFn: async ({ signal }) => {
      // The flags are sent as the text 'true' or left out altogether; false is not sent.
      const query = {
        limit,
        ...(unreadOnly && { unread: 'true' as const }),
        ...(grouped && { grouped: 'true' as const }),
      }
      return (await call(notificationsApi.list, { query, signal })).notifications ?? []
    },
    enabled: userId !== undefined,
    ...CachePolicies.REALTIME,
  })

export const notificationsInPanel = 15

export const useNotifications = (wanted: Wanted = {}) => useQuery(listOptions(useAuth().user?.id, wanted))

export function useUnreadNotificationCount() {
  const userId = useAuth().user?.id
  return useQuery({
    queryKey: [...counts, userId],
    queryFn: async ({ signal }) => (await call(notificationsApi.unreadCount, { signal })).count ?? 0,
    enabled: userId !== undefined,
    refetchInterval: countAgainAfter,
    ...CachePolicies.REALTIME,
  })
}

/** A group counts as read with the first of its members, until the service has answered. */
function markedRead(entry: AppNotification, ids: string[]): AppNotification {
  const isMarked = ({ id }: AppNotification) => ids.includes(id)
  // Marking a in a group of a, b and c turns the whole group read with unread_count 0, though of
  // the details only a changes.
  if (entry.is_group && entry.notification_ids?.some((id) => ids.includes(id))) {
    const details = entry.details?.map((detail) => (isMarked(detail) ? { ...detail, is_read: true } : detail))
    return { ...entry, is_read: true, unread_count: 0, details }
  }
  // An entry that needs no change is returned as the same object.
  return isMarked(entry) && !entry.is_read ? { ...entry, is_read: true } : entry
}

/** Shows what was marked at once; the service's own numbers follow. */
function useEstimate() {
  const client = useQueryClient()
  return (change: (entry: AppNotification) => AppNotification, count: (before: number) => number) => {
    client.setQueriesData<AppNotification[]>({ queryKey: lists }, (entries) => entries?.map(change))
    // A count that was not loaded yet stays undefined, as there is nothing to subtract from.
    client.setQueriesData<number>({ queryKey: counts }, (before) => (before === undefined ? before : count(before)))
    // Must come after both changes: a refetch then corrects whatever the estimate got wrong.
    return client.invalidateQueries({ queryKey: [family] })
  }
}

/** Takes one id or several. */
export function useMarkNotificationsRead() {
  const estimate = useEstimate()
  return useWork(
    (which: string | string[]): Promise<unknown> =>
      typeof which === 'string'
        ? call(notificationsApi.markRead, { params: { id: which } })
        : call(notificationsApi.markBatchRead, { body: { ids: which } }),
    {
      action: '标记通知为已读',
      // Gives "a" for one id and "a,c" for two.
      recordOf: (which) => [which].flat().join(),
      onDone: (_, which) => {
        // Brings both forms to a list. The count falls by its length but not below zero: 1 unread
        // less 2 ids gives 0.
        const ids = [which].flat()
        void estimate(
          (entry) => markedRead(entry, ids),
          (before) => Math.max(0, before - ids.length),
        )
      },
    },
  )
}

export function useMarkAllNotificationsRead() {
  const estimate = useEstimate()
  return useWork(() => call(notificationsApi.markAllRead), {
    action: '标记通知为已读',
    onDone: () =>
      void estimate(
        (entry) => (entry.is_read ? entry : { ...entry, is_read: true }),
        () => 0,
      ),
  })
}

/** With a reply comes its appeal, which the platform has answered. */
export const newsFamilies = [family, 'announcements', 'appeals']

export const useNotificationInvalidation = (): void =>
  useRealtimeEvent('notification', () => void refresh(newsFamilies))
