import { BankIcon } from '@phosphor-icons/react/Bank'
import { CalendarDotsIcon } from '@phosphor-icons/react/CalendarDots'
import { CaretRightIcon } from '@phosphor-icons/react/CaretRight'
import { ReceiptIcon } from '@phosphor-icons/react/Receipt'
import { Link } from 'react-router'
import { useToday } from '#client/core/today.ts'
import { canOpen } from '#client/shell/menus/menu.ts'
import { useNavContext } from '#client/shell/menus/use-nav-context.ts'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Card } from '#client/ui/card.tsx'
import { cn } from '#client/ui/cn.ts'
import type { DashboardKpis } from '#domain/dashboard/api.ts'
import { type Deadline, type Duty, dutiesOf } from '#domain/dashboard/phone.ts'
import { SectionHead } from './section-head.tsx'

const icons = { vouchers: ReceiptIcon, bank: BankIcon, day: CalendarDotsIcon }

const iconTone = ({ isOverdue, isUrgent }: Duty) =>
  isOverdue ? 'text-destructive' : isUrgent ? 'text-warning' : 'text-muted-foreground'

interface DutiesProps {
  kpis: Pick<DashboardKpis, 'journal_entries' | 'bank_reconciliation' | 'period' | 'period_to_close'> | undefined
  deadlines: readonly Deadline[]
}

export function Duties({ kpis, deadlines }: DutiesProps) {
  const duties = dutiesOf(kpis, deadlines, useToday())
  const visitor = useNavContext()
  const open = duties.filter(({ href }) => canOpen(href, visitor))
  if (open.length === 0) return null
  return (
    <Card>
      <SectionHead title="待处理事项">
        <ToneBadge tone="primary">{open.length}</ToneBadge>
      </SectionHead>
      <ul className="divide-y">
        {open.map((duty, place) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: two deadlines may have the same name and day
          <li key={place}>
            <DutyRow duty={duty} />
          </li>
        ))}
      </ul>
    </Card>
  )
}

function DutyRow({ duty }: { duty: Duty }) {
  const { kind, label, period, due, count, isUrgent, isOverdue, href } = duty
  const DutyIcon = icons[kind]
  return (
    <Link to={href} className="focus-ring flex h-12 items-center gap-3 px-3 -outline-offset-2 active:bg-accent">
      <DutyIcon aria-hidden className={cn('size-5 shrink-0', iconTone(duty))} />
      <span className="min-w-0 flex-1">
        <span className={cn('block truncate text-base leading-5', isUrgent && 'font-semibold text-destructive')}>
          {label}
        </span>
        {period && <span className="block truncate text-muted-foreground text-xs">{period}</span>}
      </span>
      {due && (
        <span className="shrink-0 text-muted-foreground text-xs tabular-nums">
          {due.slice(5)}
          {isOverdue && ' 已逾期'}
        </span>
      )}
      {count && (
        <ToneBadge tone={isUrgent ? 'destructive' : 'neutral'} className="tabular-nums">
          {count}
        </ToneBadge>
      )}
      <CaretRightIcon aria-hidden className="size-4 shrink-0 text-muted-foreground" />
    </Link>
  )
}
