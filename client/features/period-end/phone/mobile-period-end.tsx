import { CheckIcon } from '@phosphor-icons/react/Check'
import { ExclamationMarkIcon } from '@phosphor-icons/react/ExclamationMark'
import { type ReactNode, useState } from 'react'
import { useToday } from '#client/core/today.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { usePeriodStep } from '#client/features/period/index.ts'
import { Button } from '#client/ui/button.tsx'
import { Card } from '#client/ui/card.tsx'
import { cn } from '#client/ui/cn.ts'
import { ConfirmDialog } from '#client/ui/confirm-dialog.tsx'
import { ListState } from '#client/ui/list-state.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
import { Skeleton } from '#client/ui/skeleton.tsx'
import { StateBadge } from '#client/ui/state-badge.tsx'
import { monthNumberOf, yearOf } from '#domain/dates.ts'
import { type AccountingPeriod, accountingPeriodsApi } from '#domain/period/api.ts'
import { type ClosePoint, closePoints, isBlocked } from '#domain/period/close-points.ts'
import type { ClosePreflight, PeriodEndTaskId } from '#domain/period/closing.ts'
import { periodName } from '#domain/period/periods.ts'
import { type PeriodEndTask, progressOf } from '#domain/period/tasks.ts'
import type { Workspace } from '#domain/workspaces/record.ts'
import { obstacleOf, readyForOthers } from '../close-head.tsx'
import { NoneNeededAct } from '../none-needed.tsx'
import { tasksOf, useClosePreflight } from '../preflight.ts'
import { SamePeriod } from '../same-period.tsx'
import { useNextStep } from '../use-next-step.ts'

export default function MobilePeriodEndChecklist() {
  const company = useWorkspace().currentWorkspace
  return company && <Checklist key={company.id} company={company} />
}

function Checklist({ company }: { company: Workspace }) {
  const today = useToday()
  const preflight = useClosePreflight()
  const period = preflight.data?.period
  return (
    <PageContainer className="grid max-w-xl grid-cols-1 gap-3">
      <Card className="flex items-center justify-between gap-3 p-3">
        <div>
          <p className="text-muted-foreground text-xs">当前期间</p>
          <p className="font-semibold text-xl">{periodName({ year: yearOf(today), month: monthNumberOf(today) })}</p>
          {period && <p className="mt-0.5 text-muted-foreground text-sm">结账期间：{periodName(period)}</p>}
        </div>
        {period && <StateBadge>处理中</StateBadge>}
      </Card>
      <ListState list={preflight} what="期末处理" failure="结账预检运行失败" loading={<Skeleton className="h-96" />}>
        {(answer) => (
          <SamePeriod preflight={answer}>
            {answer.period ? (
              <Steps preflight={answer} period={answer.period} tasks={tasksOf(company, answer)} />
            ) : (
              <p className="py-10 text-center text-muted-foreground text-sm">
                没有可结账的开放期间。需要更正时，可在“更多操作”中重新开启。
              </p>
            )}
          </SamePeriod>
        )}
      </ListState>
    </PageContainer>
  )
}

/** The four that every closing has; whatever else it takes stands with the last step. */
const steps: readonly { id: PeriodEndTaskId; name: string; text: string }[] = [
  { id: 'voucher-review', name: '凭证审核', text: '确保所有凭证已审核并过账' },
  { id: 'trial-balance', name: '试算平衡', text: '检查借贷平衡与科目余额' },
  { id: 'bank-reconciliation', name: '银行对账', text: '确认银行流水全部匹配' },
  { id: 'profit-transfer', name: '结转损益', text: '将损益类科目结转至本年利润' },
]

interface StepsProps {
  preflight: ClosePreflight
  period: AccountingPeriod
  tasks: readonly PeriodEndTask[]
}

function Steps({ preflight: { checks, canClose }, period, tasks }: StepsProps) {
  const { may } = usePermissions()
  const [isAsking, setAsking] = useState(false)
  const closing = usePeriodStep('close')
  const { required, advised, done } = closePoints(tasks, checks)
  const open = [...required, ...advised]
  const rest = required.filter(({ task }) => steps.every(({ id }) => id !== task?.id))
  const obstacle = obstacleOf(progressOf(tasks).missing, canClose)
  const mayClose = may(accountingPeriodsApi.close)
  const isReady = !obstacle && mayClose
  const ask = () => setAsking(true)
  const close = () => closing.mutateAsync({ body: { p_workspace_id: period.workspace_id, p_period_id: period.id } })
  return (
    <>
      <Card>
        <h2 className="flex h-11 items-center border-b px-3 font-semibold text-base">结账步骤</h2>
        <ol className="divide-y">
          {steps.map(({ id, name, text }) => {
            const point = open.find(({ task }) => task?.id === id)
            if (point) return <OpenStep key={id} name={name} text={text} point={point} period={period} />
            return done.some((task) => task.id === id) && <Step key={id} name={name} text={text} state="done" />
          })}
          {rest[0] ? (
            <OpenStep
              name="期末结账"
              text="关闭当前会计期间"
              notes={[
                `还需完成：${rest.map(({ title }) => title).join('、')}`,
                ...rest.flatMap(({ findings }) => findings.map(({ message }) => message)),
              ]}
              point={rest[0]}
              period={period}
              acts={rest.map(({ task, title }) => <NoneNeededAct key={title} task={task} period={period} />)}
            />
          ) : (
            <Step name="期末结账" text="关闭当前会计期间" state="open">
              <StepButton disabled={!isReady} onClick={ask} />
            </Step>
          )}
        </ol>
      </Card>
      <div className="grid grid-cols-1 gap-2">
        <Button type="button" variant="destructive" disabled={!isReady || closing.isPending} onClick={ask}>
          关闭当前期间
        </Button>
        <p className="text-center text-muted-foreground text-xs">
          {!isReady && <span className="block">{obstacle ? (obstacle.text ?? obstacle.title) : readyForOthers}</span>}
          关闭后将无法修改当期凭证，请确保所有步骤已完成
        </p>
      </div>
      {isAsking && (
        <ConfirmDialog
          title={`关闭 ${periodName(period)}`}
          action="关闭当前期间"
          onConfirm={close}
          onClose={() => setAsking(false)}
        >
          关闭后将无法修改当期凭证，请确保所有步骤已完成
        </ConfirmDialog>
      )}
    </>
  )
}

type State = 'done' | 'blocked' | 'open'

interface StepProps {
  name: string
  text: string
  state: State
  /** What exactly is left to do. */
  notes?: readonly string[]
  /** What can be said of it right there. */
  acts?: ReactNode
  /** Its button. */
  children?: ReactNode
}

const Step = ({ name, text, state, notes = [], acts, children }: StepProps) => (
  <li className="flex min-h-17 items-center gap-3 py-2 pr-2 pl-3">
    <Mark state={state} />
    <div className="min-w-0 flex-1">
      <p className={cn('text-base', state === 'done' && 'text-muted-foreground')}>{name}</p>
      <p className="text-muted-foreground text-xs">{text}</p>
      {notes.map((note) => (
        <p key={note} className={cn('text-xs', state === 'blocked' ? 'text-destructive' : 'text-warning')}>
          {note}
        </p>
      ))}
      <div className="-ml-3 flex flex-wrap">{acts}</div>
    </div>
    {children}
  </li>
)

interface OpenStepProps extends Pick<StepProps, 'name' | 'text' | 'notes' | 'acts'> {
  point: ClosePoint
  period: AccountingPeriod
}

/** The button does what leads on with it on the page, too; what posts a voucher says so before. */
function OpenStep({ point, period, notes = point.findings.map(({ message }) => message), ...step }: OpenStepProps) {
  const next = useNextStep(point, period)
  const [isAsking, setAsking] = useState(false)
  const isPosting = next?.label === '损益结转'
  const state = isBlocked(point) ? 'blocked' : 'open'
  return (
    <Step {...step} notes={notes} state={state}>
      {next && (
        <StepButton
          name={step.name}
          isBlocked={state === 'blocked'}
          disabled={next.isDisabled}
          onClick={isPosting ? () => setAsking(true) : next.run}
        />
      )}
      {next && isAsking && (
        <ConfirmDialog
          title={`结转${periodName(period)}损益`}
          action="结转并过账"
          variant="default"
          onConfirm={next.run}
          onClose={() => setAsking(false)}
        >
          将生成一张日期为 {period.end_date} 的凭证并直接过账，把收入和费用科目的余额转入本年利润。
        </ConfirmDialog>
      )}
    </Step>
  )
}

interface StepButtonProps {
  name?: string
  isBlocked?: boolean
  disabled: boolean
  onClick: () => void
}

function StepButton({ name = '期末结账', isBlocked = false, ...props }: StepButtonProps) {
  const label = isBlocked ? '修复' : '处理'
  return (
    <Button
      type="button"
      variant="ghost"
      aria-label={`${label} ${name}`}
      className={isBlocked ? 'bg-destructive/10 text-destructive' : 'bg-primary/10 text-primary'}
      {...props}
    >
      {label}
    </Button>
  )
}

const marks = { done: '已完成', blocked: '有阻断项', open: '待处理' }

const Mark = ({ state }: { state: State }) => (
  <span
    role="img"
    aria-label={marks[state]}
    className={cn(
      'flex size-6 shrink-0 items-center justify-center rounded-full [&_svg]:size-3.5',
      state === 'done' && 'bg-success/10 text-success',
      state === 'blocked' && 'bg-destructive text-destructive-foreground',
      state === 'open' && 'border-2 border-input/60',
    )}
  >
    {state === 'done' && <CheckIcon weight="bold" />}
    {state === 'blocked' && <ExclamationMarkIcon weight="bold" />}
  </span>
)
