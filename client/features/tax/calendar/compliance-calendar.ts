/*
 * Reads the compliance events of a span of days and lets an item be marked done or reopened at the
 * source it came from. The mutations of three sources stand behind one Marking object, so a view
 * can ask and act without knowing which source applies. Once a source has accepted a change, the
 * cached event lists are patched by source id, which updates the views that read them.
 */
import { queryClient } from '#client/core/cache/client.ts'
import { useRead } from '#client/core/query/use-read.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { useUpdateLegalReminderStatus } from '#client/features/legal/index.ts'
import type { Day } from '#domain/dates.ts'
import { legalRemindersApi } from '#domain/legal/reminders/api.ts'
import {
  type ComplianceCalendarEvent,
  complianceCalendarApi,
  type TaskStatus,
  taxCalendarApi,
} from '#domain/tax/calendar/api.ts'
import { canMarkDone } from '#domain/tax/calendar/items.ts'
import { useUpdateTaxCalendarTaskStatus } from './use-tax-calendar.ts'
import { useToggleUserCustomTask } from './use-user-custom-tasks.ts'

/**
 * Both the read and showStatus use this key; if they differed, the patch would match no cached
 * list.
 */
const family = 'compliance-calendar'

export function useComplianceCalendarEvents(span: { from: Day; to: Day }) {
  // The answer's event list is unwrapped here, and stays undefined until there is data.
  const { data, ...query } = useRead(family, complianceCalendarApi.events, { query: span })
  return { ...query, data: data?.events }
}

/** As soon as the source has answered: until the calendar is read anew, a second press would turn the item back. */
const showStatus = (sourceId: string, status: TaskStatus) =>
  queryClient.setQueriesData<{ events: ComplianceCalendarEvent[] }>(
    { queryKey: [family] },
    (list) =>
      list && {
        events: list.events.map((event) => (event.source_id === sourceId ? { ...event, status } : event)),
      },
  )

export interface Marking {
  mayMark: (item: ComplianceCalendarEvent) => boolean
  /** What was marked by mistake, and would otherwise remind nobody any more. */
  mayReopen: (item: ComplianceCalendarEvent) => boolean
  isMarking: (item: ComplianceCalendarEvent) => boolean
  mark: (item: ComplianceCalendarEvent, status: TaskStatus) => void
}

/** Marks items done, or open again, where they come from. */
export function useMarking(): Marking {
  const { may } = usePermissions()
  const told = { done: '已更新源事项状态', failed: '操作失败' }
  const filing = useUpdateTaxCalendarTaskStatus(told)
  const legal = useUpdateLegalReminderStatus(told)
  const own = useToggleUserCustomTask(told)
  // Custom tasks need no permission here, the other two need the one for their own update call,
  // and every remaining source type, such as a contract obligation, is refused.
  const isTheirs = ({ source_type }: ComplianceCalendarEvent) =>
    source_type === 'user_custom_task' ||
    (source_type === 'tax_filing_task' && may(taxCalendarApi.updateTask)) ||
    (source_type === 'legal_reminder' && may(legalRemindersApi.update))
  return {
    mayMark: (item) => canMarkDone(item) && isTheirs(item),
    mayReopen: (item) => item.status === 'done' && isTheirs(item),
    isMarking: ({ source_id: id }) => [filing, legal, own].some((source) => source.isPendingOn(id)),
    // Ask mayMark or mayReopen first, since any type not named here falls through to the custom
    // task toggle. That toggle gets only the id; the status asked for then serves the cache patch
    // alone.
    mark: ({ source_id: id, source_type }, status) => {
      const onSuccess = () => showStatus(id, status)
      if (source_type === 'tax_filing_task') filing.mutate({ id, status }, { onSuccess })
      else if (source_type === 'legal_reminder') legal.mutate({ id, status }, { onSuccess })
      else own.mutate(id, { onSuccess })
    },
  }
}
