import { useQuery, useQueryClient } from '@tanstack/react-query'
import { useAuth } from '#client/core/auth/auth-provider.tsx'
import { useWork } from '#client/core/query/use-write.ts'
import { call } from '#client/core/request/call.ts'
import {
  notificationSettingsFamily,
  notificationSettingsOptions,
  readNotificationSettings,
} from '#client/shell/notifications/news-behind.ts'
import { personalSettingsApi } from '#domain/account/api.ts'
import {
  mergeNotificationSettings,
  type NotificationSettings,
  type NotificationSettingsPatch,
  normalizeNotificationSettings,
  NOTIFICATION_SETTINGS_TYPE as type,
} from '#domain/account/notifications.ts'

/** Merged into what is stored at the moment, so that a change made on another device stays. */
async function save(patch: NotificationSettingsPatch): Promise<NotificationSettings> {
  const settings = mergeNotificationSettings(await readNotificationSettings(), patch)
  return normalizeNotificationSettings(
    await call(personalSettingsApi.save, { body: { type, settings: { ...settings } } }),
  )
}

export function useNotificationSettings() {
  const { user } = useAuth()
  const client = useQueryClient()
  const options = notificationSettingsOptions(user?.id)
  const { data, isLoading, isError, refetch } = useQuery(options)
  const update = useWork(save, {
    action: '更新通知设置',
    done: '通知设置已更新',
    onDone: (stored) => client.setQueryData(options.queryKey, stored),
    refreshes: [notificationSettingsFamily],
  })
  return {
    settings: data ?? normalizeNotificationSettings(undefined),
    isLoading,
    /** The service's wishes aren't known, so nothing may be shown as if they were. */
    isFailed: isError && !data,
    retry: () => void refetch(),
    updateSettings: update.mutate,
    isUpdating: update.isPending,
  }
}
