/*
 * Keeps the settings for which events are mailed, what the browser shows and how often mail
 * leaves, and works out when the next mail is due. A stored value of unknown shape goes through
 * normalizeNotificationSettings, which lays it over fresh defaults with the same merge that
 * applies a patch. mailDueAt turns a frequency and the current moment into a sending time.
 */
import { accountingDay, addDays, momentOf } from '../dates.ts'
import { isRecord } from '../records.ts'

export type MailedEvent =
  'journal_entry_created' | 'journal_entry_approved' | 'period_closed' | 'reports_ready' | 'ai_summary'

const MailFrequencies = ['immediate', 'hourly', 'daily', 'weekly'] as const
export type MailFrequency = (typeof MailFrequencies)[number]

export interface NotificationSettings {
  email: Record<MailedEvent, boolean>
  browser: { enabled: boolean; sound: boolean; desktop_notifications: boolean }
  frequency: MailFrequency
}

export const NOTIFICATION_SETTINGS_TYPE = 'notification_settings'
/** Announcements that somebody doesn't want to see again, on any device. */
export const CLOSED_ANNOUNCEMENTS_TYPE = 'closed_announcements'

/**
 * Builds a new object on each call, so altering one result leaves the next caller's defaults as
 * they are.
 */
export const defaultNotificationSettings = (): NotificationSettings => ({
  email: {
    journal_entry_created: true,
    journal_entry_approved: true,
    period_closed: true,
    reports_ready: true,
    ai_summary: false,
  },
  browser: { enabled: true, sound: true, desktop_notifications: true },
  frequency: 'immediate',
})

/** Fills what is missing; what a newer client has stored stays. */
export function normalizeNotificationSettings(value: unknown): NotificationSettings {
  const defaults = defaultNotificationSettings()
  if (!isRecord(value)) return defaults
  return mergeNotificationSettings(defaults, value)
}

export type NotificationSettingsPatch = Partial<{
  email: Partial<NotificationSettings['email']>
  browser: Partial<NotificationSettings['browser']>
  frequency: MailFrequency
}>

export function mergeNotificationSettings(
  present: NotificationSettings,
  patch: NotificationSettingsPatch | Record<string, unknown>,
): NotificationSettings {
  // Later spreads win, and keys unknown here survive them. A part that isn't a record counts as
  // empty, so `email: null` changes nothing. The frequency is matched against the list, so
  // 'monthly' falls back to the present one.
  return {
    ...present,
    ...patch,
    email: { ...present.email, ...(isRecord(patch.email) ? patch.email : {}) },
    browser: { ...present.browser, ...(isRecord(patch.browser) ? patch.browser : {}) },
    frequency: MailFrequencies.find((frequency) => frequency === patch.frequency) ?? present.frequency,
  }
}

const hour = 3_600_000
const morning = 8

/** When collected news leaves: at the next full hour, at eight in the morning, or on Monday at eight, mainland time. */
export function mailDueAt(frequency: MailFrequency, now: Date): Date {
  if (frequency === 'immediate') return now
  // Adding one after rounding down keeps the result later than now: 10:20 and 10:00 sharp both
  // give 11:00.
  if (frequency === 'hourly') return new Date((Math.floor(now.getTime() / hour) + 1) * hour)
  const today = accountingDay(now)
  // At eight sharp the comparison is already false, so the mail waits for tomorrow.
  const next = now < momentOf(today, morning) ? today : addDays(today, 1)
  if (frequency === 'daily') return momentOf(next, morning)
  // Sunday is 0 in getUTCDay, so Sunday waits (8 - 0) % 7 = 1 day, Monday 0 and Tuesday 6. On a
  // Monday after eight, `next` is Tuesday, which leads to the following Monday.
  const daysToMonday = (8 - new Date(next).getUTCDay()) % 7
  return momentOf(addDays(next, daysToMonday), morning)
}
