import { CalendarDotsIcon } from '@phosphor-icons/react/CalendarDots'
import { ToneBadge } from '#client/ui/badge.tsx'
import { useTogether } from '../together.tsx'
import { useDueItems } from './due-items.ts'
import { Notice, NoticeAct, NoticeLink } from './notice.tsx'
import { useDismissal } from './use-dismissal.ts'

/** Counts what is due within a week. */
export function DeadlineReminderAlert() {
  const { filings, legal, isPending } = useDueItems()
  const areAllThere = useTogether(isPending)
  const [isDismissed, dismiss] = useDismissal()
  const total = filings.length + legal.length
  if (!areAllThere || isDismissed || total === 0) return null
  return (
    <Notice
      tone="warning"
      icon={CalendarDotsIcon}
      title={`有 ${total} 项待办事项即将到期`}
      badges={
        <>
          {filings.length > 0 && <ToneBadge>税务 {filings.length}</ToneBadge>}
          {legal.length > 0 && <ToneBadge>法务 {legal.length}</ToneBadge>}
        </>
      }
      text="以下事项将在 7 天内到期，请及时处理以免错过期限。"
    >
      <NoticeLink to="/tax-calendar">去处理</NoticeLink>
      <NoticeAct isQuiet onPress={dismiss}>
        知道了
      </NoticeAct>
    </Notice>
  )
}
