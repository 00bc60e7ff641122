/*
 * Reads the legal reminders of a range of days and changes the status of one. The reading and the
 * change share one family name, by which the new status reaches the cached lists of all ranges
 * before the service has answered.
 */
import { calendarFamilies } from '#client/core/books.ts'
import { showAtOnce } from '#client/core/query/optimistic-change.ts'
import { type Telling, tellFailureAs } from '#client/core/query/own-messages.ts'
import { useRead } from '#client/core/query/use-read.ts'
import { useWork } from '#client/core/query/use-write.ts'
import { call } from '#client/core/request/call.ts'
import type { Day } from '#domain/dates.ts'
import { type LegalReminder, legalRemindersApi } from '#domain/legal/reminders/api.ts'

const family = 'legal-reminders'

/**
 * Unwraps the items, so callers get undefined until there is an answer and can tell that from an
 * empty list.
 */
export function useLegalReminders(range: { from?: Day; to?: Day } = {}) {
  const { data, ...query } = useRead(family, legalRemindersApi.list, { query: range })
  return { ...query, data: data?.items }
}

type NewStatus = Pick<LegalReminder, 'id' | 'status'>

/** Every list shows the new status at once. A failure is told only by callers who have words for it. */
export const useUpdateLegalReminderStatus = ({ failed, ...told }: Telling<LegalReminder, NewStatus> = {}) =>
  useWork(
    ({ id, status }: NewStatus) =>
      showAtOnce(
        family,
        ({ items }: { items: LegalReminder[] }) => ({
          items: items.map((item) => (item.id === id ? { ...item, status } : item)),
        }),
        () => call(legalRemindersApi.update, { params: { id }, body: { status } }),
      ),
    {
      ...told,
      action: '更新法务提醒',
      // Ends in true even when the caller has no words for the error, so useWork takes the failure
      // as dealt with.
      tellFailure: (error) => tellFailureAs(failed, { isAll: true })(error) || true,
      refreshes: calendarFamilies,
      recordOf: ({ id }) => id,
      isStep: true,
    },
  )
