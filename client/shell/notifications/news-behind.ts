import { queryOptions, useQueryClient } from '@tanstack/react-query'
import { useRef } from 'react'
import { useAuth } from '#client/core/auth/auth-provider.tsx'
import { call } from '#client/core/request/call.ts'
import { personalSettingsApi } from '#domain/account/api.ts'
import {
  type NotificationSettings,
  normalizeNotificationSettings,
  NOTIFICATION_SETTINGS_TYPE as type,
} from '#domain/account/notifications.ts'
import { notificationsApi } from '#domain/notifications/api.ts'
import type { AppNotification } from '#domain/notifications/notification.ts'
import { useRealtimeEvent } from './use-realtime.ts'

export const notificationSettingsFamily = 'notificationSettings'

export const readNotificationSettings = (signal?: AbortSignal): Promise<NotificationSettings> =>
  call(personalSettingsApi.read, { query: { type }, signal }).then(normalizeNotificationSettings)

export const notificationSettingsOptions = (userId: string | undefined) =>
  queryOptions({
    queryKey: [notificationSettingsFamily, userId],
    queryFn: ({ signal }) => readNotificationSettings(signal),
    enabled: userId !== undefined,
  })

/** Two short notes, quiet enough for an office. */
function playSound() {
  const audio = new AudioContext()
  const volume = new GainNode(audio, { gain: 0.08 })
  volume.connect(audio.destination)
  for (const [place, frequency] of [880, 1175].entries()) {
    const note = new OscillatorNode(audio, { frequency })
    note.connect(volume)
    note.start(audio.currentTime + place * 0.12)
    note.stop(audio.currentTime + place * 0.12 + 0.1)
  }
  setTimeout(() => void audio.close(), 1000)
}

function showOnDesktop({ id, title, content }: AppNotification) {
  if (globalThis.Notification?.permission !== 'granted') return
  const shown = new Notification(title, { body: content ?? '', tag: id })
  shown.onclick = () => {
    window.focus()
    shown.close()
  }
}

/** A signal comes also when something was read elsewhere: only what has just been written is news. */
const isFresh = ({ created_at: at }: AppNotification): boolean => Date.now() - Date.parse(at) < 60_000

/** While another window is in front, news reach their reader as they wish: by the system's own notification, by a sound. */
export function useNewsBehind(): void {
  const client = useQueryClient()
  const userId = useAuth().user?.id
  const told = useRef<string>(undefined)

  async function tell() {
    const { browser } = await client.ensureQueryData(notificationSettingsOptions(userId))
    if (!browser.enabled) return
    const [newest] = (await call(notificationsApi.list, { query: { limit: 1, unread: 'true' } })).notifications
    if (!newest || newest.id === told.current || !isFresh(newest)) return
    told.current = newest.id
    if (browser.desktop_notifications) showOnDesktop(newest)
    if (browser.sound) playSound()
  }
  // The bell has the news all the same.
  useRealtimeEvent('notification', () => {
    if (document.hidden) tell().catch(() => undefined)
  })
}
