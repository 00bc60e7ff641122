import type { Icon } from '@phosphor-icons/react'
import { CheckCircleIcon } from '@phosphor-icons/react/CheckCircle'
import { CircleDashedIcon } from '@phosphor-icons/react/CircleDashed'
import { DotsThreeCircleIcon } from '@phosphor-icons/react/DotsThreeCircle'
import { WarningCircleIcon } from '@phosphor-icons/react/WarningCircle'
import { useNavigate } from 'react-router'
import { useWrite } from '#client/core/query/use-write.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { type Tone, ToneBadge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card, CardBar } from '#client/ui/card.tsx'
import { cn } from '#client/ui/cn.ts'
import { Progress } from '#client/ui/progress.tsx'
import { type AccountingPeriod, closingApi } from '#domain/period/api.ts'
import type { PeriodEndTaskStatus } from '#domain/period/closing.ts'
import { type PeriodEndTask, progressOf } from '#domain/period/tasks.ts'
import { addressIn } from './addresses.ts'

interface Look {
  label: string
  tone: Tone
  icon: Icon
  /** The colour of the icon, and of the row behind it. */
  colours: [string, string]
}

const looks: Record<PeriodEndTaskStatus, Look> = {
  pending: {
    label: '待处理',
    tone: 'neutral',
    icon: CircleDashedIcon,
    colours: ['text-muted-foreground', 'bg-muted/40'],
  },
  'in-progress': {
    label: '进行中',
    tone: 'primary',
    icon: DotsThreeCircleIcon,
    colours: ['text-primary', 'bg-primary/4'],
  },
  completed: { label: '已完成', tone: 'success', icon: CheckCircleIcon, colours: ['text-success', 'bg-success/4'] },
  error: { label: '错误', tone: 'destructive', icon: WarningCircleIcon, colours: ['text-destructive', ''] },
}

interface TaskListProps {
  tasks: readonly PeriodEndTask[]
  period: AccountingPeriod
}

export function TaskList({ tasks, period }: TaskListProps) {
  const { percent } = progressOf(tasks)
  return (
    <Card role="region" aria-label="期末结账任务清单">
      <CardBar
        title={
          <span className="flex items-center gap-2">
            期末结账任务清单
            <ToneBadge className="tabular-nums">{Math.round(percent)}%</ToneBadge>
          </span>
        }
        note="按顺序完成以下任务以结束本期账务"
      />
      <Progress value={percent} size="xs" aria-label="结账进度" className="rounded-none" />
      <ul>
        {tasks.map((task) => (
          <TaskRow key={task.id} task={task} period={period} />
        ))}
      </ul>
    </Card>
  )
}

function TaskRow({ task, period }: { task: PeriodEndTask; period: AccountingPeriod }) {
  const { label, tone, icon: StatusIcon, colours } = looks[task.status]
  const [colour, ground] = colours
  return (
    <li className={cn('flex items-center gap-3 border-b px-table-cell-x py-2 last:border-b-0', ground)}>
      <StatusIcon aria-hidden weight="duotone" className={cn('size-5 shrink-0', colour)} />
      <div className="min-w-0 flex-1">
        <p className="flex flex-wrap items-center gap-x-2 gap-y-0.5 text-sm">
          <span className="font-medium">{task.title}</span>
          <ToneBadge tone={tone}>{label}</ToneBadge>
          {task.required && <span className="text-muted-foreground text-xs">必需</span>}
        </p>
        <p className="text-muted-foreground text-xs">{task.description}</p>
      </div>
      <TaskButton task={task} period={period} />
    </li>
  )
}

function TaskButton({ task, period }: { task: PeriodEndTask; period: AccountingPeriod }) {
  const navigate = useNavigate()
  const { may } = usePermissions()
  const visiting = useWrite(closingApi.visitTask, { action: '更新任务', refreshes: ['close-preflight'] })
  const isReview = task.id === 'voucher-review' && task.status === 'in-progress'
  const address = addressIn(task.route, period, isReview ? 'pending' : 'all')
  const open = () => void navigate(address)
  if (task.status === 'pending')
    return (
      <Button type="button" variant="outline" size="sm" disabled>
        锁定
      </Button>
    )
  if (task.status === 'completed')
    return (
      <Button type="button" variant="outline" size="sm" aria-label={`查看 ${task.title}`} onClick={open}>
        查看
      </Button>
    )
  if (task.status === 'error') return null
  const mayVisit = may(closingApi.visitTask)
  return (
    <Button
      type="button"
      size="sm"
      aria-label={`继续 ${task.title}`}
      disabled={visiting.isPending}
      onClick={() => {
        if (mayVisit) visiting.mutate({ params: { id: task.id }, body: { period_id: period.id } })
        open()
      }}
    >
      继续
    </Button>
  )
}
