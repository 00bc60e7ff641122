import { CheckCircleIcon } from '@phosphor-icons/react/CheckCircle'
import { CircleIcon } from '@phosphor-icons/react/Circle'
import { WarningCircleIcon } from '@phosphor-icons/react/WarningCircle'
import type { ReactNode } from 'react'
import { useNavigate } from 'react-router'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Card, CardBar } from '#client/ui/card.tsx'
import { cn } from '#client/ui/cn.ts'
import { momentText } from '#client/ui/moment.tsx'
import { Progress } from '#client/ui/progress.tsx'
import { RowAction } from '#client/ui/row-action.tsx'
import type { AccountingPeriod } from '#domain/period/api.ts'
import { type ClosePoint, closePoints, isBlocked } from '#domain/period/close-points.ts'
import {
  type CheckSeverity,
  type CheckStatus,
  type ClosePreflight,
  type ClosePreflightCheck,
  type NoneNeeded,
  type PeriodEndTaskId,
  wordsForNone,
} from '#domain/period/closing.ts'
import { type FilingCycle, FilingCycleLabels, type PeriodEndTask, progressOf } from '#domain/period/tasks.ts'
import { addressIn } from './addresses.ts'
import { NoneNeededAct } from './none-needed.tsx'
import { QuickActions } from './quick-actions.tsx'
import { useNextStep } from './use-next-step.ts'

interface CloseListProps {
  period: AccountingPeriod
  preflight: ClosePreflight
  tasks: readonly PeriodEndTask[]
  cycle: FilingCycle
  isMainland: boolean
  isRunning: boolean
  onRun: () => unknown
}

/** Everything between today and a closed period: what has to be done first, what is well last. */
export function CloseList({ period, preflight, tasks, cycle, isMainland, isRunning, onRun }: CloseListProps) {
  const { percent, missing } = progressOf(tasks)
  const { required, advised, done, passed } = closePoints(tasks, preflight.checks)
  return (
    <Card role="region" aria-label="期末结账任务清单">
      <CardBar
        title="期末结账任务清单"
        note="按顺序完成以下任务以结束本期账务"
        facts={[
          {
            name: '报送周期',
            value: FilingCycleLabels[cycle],
            ...(isMainland && cycle === 'quarterly' && { note: '薪酬与个税需每月单独处理' }),
          },
        ]}
      />
      <Progress value={percent} size="xs" aria-label="结账进度" className="-mt-px rounded-none" />
      <Points title="必需" points={required} period={period} />
      <Points title="建议" points={advised} period={period} />
      {done.length > 0 && (
        <Group title="已完成">
          <ul>
            {done.map((task) => (
              <DoneRow key={task.id} task={task} period={period} />
            ))}
          </ul>
        </Group>
      )}
      <Group
        title="关账预检清单"
        about="关账前自动检查试算、过账、对账、证据和税务复核状态"
        count={`${passed.length} 项通过`}
        note={verdictOn(preflight.canClose, missing)}
        act={
          <RowAction disabled={isRunning} onClick={() => void onRun()}>
            重新运行预检
          </RowAction>
        }
      >
        <Passed checks={passed} />
      </Group>
      <QuickActions period={period} />
    </Card>
  )
}

const canBeClosed = '可以关账：预检已通过，可以继续关闭当前会计期间。'
const cannotBeClosed = '不可关账：存在未处理的阻断项，请处理后重新运行预检。'

/** While tasks are open, the page's head says what is in the way. */
function verdictOn(canClose: boolean, missing: number): string | undefined {
  if (!canClose) return cannotBeClosed
  return missing === 0 ? canBeClosed : undefined
}

interface GroupProps {
  title: string
  about?: string
  count?: string
  note?: string
  act?: ReactNode
  children: ReactNode
}

const Group = ({ title, about, count, note, act, children }: GroupProps) => (
  <section aria-label={title} className="@container">
    <header className="flex min-h-table-head flex-wrap items-center gap-x-2 border-b bg-sidebar px-table-cell-x text-xs">
      <h3 title={about} className="font-medium text-sm">
        {title}
      </h3>
      {count && <p className="text-muted-foreground">{count}</p>}
      {note && <p className="text-muted-foreground">{note}</p>}
      {act && <div className="ml-auto">{act}</div>}
    </header>
    {children}
  </section>
)

const row = [
  'grid min-h-10 grid-cols-[1.25rem_minmax(0,1fr)_auto] items-center gap-x-3 border-b px-table-cell-x py-1 text-sm',
  'md:grid-cols-[1.25rem_10.5rem_minmax(0,1fr)_auto]',
]
const rowText = 'text-muted-foreground max-md:col-start-2 max-md:col-end-4 max-md:row-start-2 max-md:pb-1'

interface PointsProps {
  title: string
  points: readonly ClosePoint[]
  period: AccountingPeriod
}

const Points = ({ title, points, period }: PointsProps) =>
  points.length > 0 && (
    <Group title={title}>
      <ul>
        {points.map((point) => (
          <PointRow key={point.title} point={point} period={period} />
        ))}
      </ul>
    </Group>
  )

function PointRow({ point, period }: { point: ClosePoint; period: AccountingPeriod }) {
  const { title, task, findings } = point
  // A task may be done while a check still finds something: the point is open all the same.
  const status = statusLabels[task?.status === 'completed' ? 'pending' : (task?.status ?? 'in-progress')]
  return (
    <li className={cn(row)}>
      {isBlocked(point) || task?.status === 'error' ? (
        <WarningCircleIcon role="img" aria-label={status} weight="duotone" className="size-5 text-destructive" />
      ) : (
        <CircleIcon role="img" aria-label={status} className="size-5 text-muted-foreground" />
      )}
      <p className="flex items-center gap-2 font-medium">
        {title}
        {isBlocked(point) && <ToneBadge tone="destructive">{severityLabels.blocker}</ToneBadge>}
      </p>
      <div className={rowText}>
        {findings.map((check) => (
          <p
            key={check.checkKey}
            title={judgementOf(check)}
            className={cn(check.severity === 'blocker' && 'text-foreground')}
          >
            {check.message}
          </p>
        ))}
        {findings.length === 0 && task?.description}
      </div>
      <div className="flex flex-wrap justify-end">
        <NoneNeededAct task={task} period={period} />
        <NextStep point={point} period={period} />
      </div>
    </li>
  )
}

const statusLabels: Record<PeriodEndTask['status'], string> = {
  pending: '待处理',
  'in-progress': '进行中',
  completed: '已完成',
  error: '错误',
}

const severityLabels: Record<CheckSeverity, string> = { info: '信息', warning: '警告', blocker: '阻断' }
const resultLabels: Record<CheckStatus, string> = { pass: '通过', fail: '未通过', waived: '已豁免' }

/** For whoever has to name a check to somebody else. */
const judgementOf = ({ severity, status, checkKey }: ClosePreflightCheck): string =>
  `${severityLabels[severity]} · ${resultLabels[status]} · ${checkKey}`

function NextStep({ point, period }: { point: ClosePoint; period: AccountingPeriod }) {
  const step = useNextStep(point, period)
  if (!step) return null
  const { label, isDisabled, isNext, run } = step
  return (
    <RowAction
      isNext={isNext}
      aria-label={label === '继续' ? `继续 ${point.title}` : undefined}
      disabled={isDisabled}
      onClick={run}
    >
      {label}
    </RowAction>
  )
}

const whoSaidNone = (id: PeriodEndTaskId, { by, at }: NoneNeeded): string =>
  `${by ?? '已注销的成员'}于 ${momentText(at, 'time')} 确认：${wordsForNone(id)}`

function DoneRow({ task, period }: { task: PeriodEndTask; period: AccountingPeriod }) {
  const navigate = useNavigate()
  return (
    <li className={cn(row)}>
      <CheckCircleIcon aria-hidden weight="duotone" className="size-5 text-success" />
      <p>{task.title}</p>
      <p className={rowText}>{task.noneNeeded ? whoSaidNone(task.id, task.noneNeeded) : task.description}</p>
      <div className="flex">
        <NoneNeededAct task={task} period={period} />
        <RowAction aria-label={`查看 ${task.title}`} onClick={() => void navigate(addressIn(task.route, period))}>
          查看
        </RowAction>
      </div>
    </li>
  )
}

/** What is well needs no more than to be said. */
const Passed = ({ checks }: { checks: readonly ClosePreflightCheck[] }) => (
  <ul className="grid @2xl:grid-cols-2 @5xl:grid-cols-4 gap-x-6 gap-y-1.5 px-table-cell-x py-2.5 text-muted-foreground text-xs">
    {checks.map((check) => (
      <li key={check.checkKey} className="flex items-center gap-1.5">
        <CheckCircleIcon aria-hidden className="size-3.5 shrink-0 text-success" />
        <span title={judgementOf(check)}>{check.message}</span>
      </li>
    ))}
  </ul>
)
