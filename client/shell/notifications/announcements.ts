/*
 * Reads the announcements in force and picks the pinned one to show above the pages. The ids that
 * a user has closed are kept in the personal settings, and are read only once there is something
 * pinned. Closing writes the new list to the cache and then to the service.
 */
import { queryOptions, useQuery, useQueryClient } from '@tanstack/react-query'
import { useAuth } from '#client/core/auth/auth-provider.tsx'
import { CachePolicies } from '#client/core/cache/client.ts'
import { useWork } from '#client/core/query/use-write.ts'
import { call } from '#client/core/request/call.ts'
import { personalSettingsApi } from '#domain/account/api.ts'
import { CLOSED_ANNOUNCEMENTS_TYPE as type } from '#domain/account/notifications.ts'
import { type Announcement, announcementsApi } from '#domain/notifications/api.ts'
import type { AppNotification } from '#domain/notifications/notification.ts'
import type { AnnouncementText } from './announcement-dialog.tsx'

/** Those in force. Start-up asks for them ahead. */
export const announcementOptions = queryOptions({
  ...CachePolicies.SHORT,
  queryKey: ['announcements'],
  // Repeats are turned off twice, for the request and for the query, so a failure is known after
  // one attempt.
  queryFn: ({ signal }) => call(announcementsApi.list, { query: { active: 'true' }, signal, retry: false }),
  retry: false,
})

/** One for each of a day, if they came as one notification. */
export const announcementTexts = (notification: AppNotification): AnnouncementText[] =>
  (notification.details ?? [notification]).map(({ id, title, content = '', created_at: at }) => ({
    id,
    title,
    content,
    at,
  }))

const lookAgainAfter = 5 * 60_000

/**
 * Settings arrive without a known shape: { ids: ['a', 3] } gives ['a'], and anything but an array
 * gives an empty list.
 */
const idsIn = ({ ids }: Record<string, unknown>): string[] =>
  Array.isArray(ids) ? ids.filter((id) => typeof id === 'string') : []

/** What stands above every page: the newest pinned announcement that its reader hasn't closed, on any device. */
export function usePinnedAnnouncement(): { pinned: Announcement | undefined; close: () => void } {
  const userId = useAuth().user?.id
  const client = useQueryClient()
  const { data } = useQuery({ ...announcementOptions, enabled: userId !== undefined, refetchInterval: lookAgainAfter })
  const pinned = data?.announcements?.filter(({ is_pinned: isPinned }) => isPinned) ?? []
  // The user is part of the key, so that the next one to sign in doesn't get the closed ids of the
  // last.
  const key = [type, userId]
  const closed = useQuery({
    ...CachePolicies.LONG,
    queryKey: key,
    queryFn: async ({ signal }) => idsIn(await call(personalSettingsApi.read, { query: { type }, signal })),
    enabled: userId !== undefined && pinned.length > 0,
  }).data
  // Until the closed ids are read nothing is shown; otherwise an announcement closed long ago
  // would flash up on each start.
  const shown = closed && pinned.find(({ id }) => !closed.includes(id))
  const closing = useWork(
    (ids: string[]) => {
      // The cache comes first, so the announcement goes at once and doesn't wait for the service.
      client.setQueryData(key, ids)
      return call(personalSettingsApi.save, { body: { type, settings: { ids } } })
    },
    { action: '关闭公告' },
  )
  const close = () => {
    // Of those that are no longer pinned nothing need be known.
    const others = (closed ?? []).filter((id) => pinned.some((announcement) => announcement.id === id))
    // With a and b closed, and b and c pinned, closing c saves b and c.
    if (shown) closing.mutate([...others, shown.id])
  }
  return { pinned: shown, close }
}
