import { CheckIcon } from '@phosphor-icons/react/Check'
import { type ReactNode, useLayoutEffect, useRef, useState } from 'react'
import { useAuth } from '#client/core/auth/auth-provider.tsx'
import { refresh } from '#client/core/cache/client.ts'
import { currentOpenCodeConnection, isLocalHarnessAvailable } from '#client/core/native/local-executor.ts'
import { useWork } from '#client/core/query/use-write.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { useWorkspaceId } from '#client/core/workspace/workspace-provider.tsx'
import { AmountText } from '#client/ui/amount-cell.tsx'
import { type Tone, ToneBadge } from '#client/ui/badge.tsx'
import { Card, CardBar } from '#client/ui/card.tsx'
import { cn } from '#client/ui/cn.ts'
import { lazyPart } from '#client/ui/lazy-part.tsx'
import { Moment } from '#client/ui/moment.tsx'
import type { TimeoutDiagnosis, VisualInstruction } from '#domain/agent/portal/portal.ts'
import { parseAmount, toDecimal } from '#domain/money.ts'
import { taxCorrectionsApi } from '#domain/tax/corrections/api.ts'
import { readPortalStepId } from '#domain/tax/corrections/portal-steps.ts'
import { RuntimeRunStatusLabels, TaxCorrectionRuntimeLabels } from '#domain/tax/corrections/statuses.ts'
import type { PortalBrowserAction, PortalObservationRecord, TaxCorrectionTask } from '#domain/tax/corrections/task.ts'
import { formatTaxAmount } from './amounts.ts'
import { executeVisualStep, onlyOnDesktop } from './execute-step.ts'
import { Handoff, noteSpoken } from './handoff.tsx'
import { BeforeAndAfter, CardWarning, Decide, Note, Thumbnail } from './parts.tsx'
import { correctionFamilies, currentActionOf, useDecision, usePortalRecords } from './tasks.ts'

/** How a step says that its control isn't on the picture. */
const notFound = '视觉未识别到'

const stepStatuses: Record<PortalBrowserAction['status'], { label: string; tone: Tone }> = {
  queued: { label: '待执行', tone: 'primary' },
  completed: { label: '已完成', tone: 'success' },
  blocked: { label: '已阻塞', tone: 'destructive' },
}

/** What has been filled in, what comes next, and the portal as it looks right now. */
export function PortalStep({ task }: { task: TaxCorrectionTask }) {
  const { instruction, observation } = usePortalRecords(task)
  const action = currentActionOf(task)
  if (!action) return null
  const { browser_actions: steps, runtime_run: run } = task
  const { label, tone } = stepStatuses[action.status]
  const evidence = action.evidence
  return (
    <Card>
      <CardBar
        title="当前门户步骤"
        note={
          <span className="flex items-center gap-2">
            第 {steps.indexOf(action) + 1} 步，共 {steps.length} 步<ToneBadge tone={tone}>{label}</ToneBadge>
          </span>
        }
      >
        {action.status === 'blocked' ? (
          <Resume task={task} action={action} />
        ) : (
          <Execute task={task} instruction={instruction} />
        )}
      </CardBar>
      {action.status === 'blocked' && (
        <CardWarning>
          {task.user_handoff ? (
            <Handoff message={task.user_handoff.message} />
          ) : (
            <p className="font-medium">{action.blocker}</p>
          )}
          {action.blocker?.startsWith(notFound) && <p>如果它在门户内可滚动的区域中，请先滚动到能看见它的位置。</p>}
          <p>
            此操作不会替您点击税务门户。请先在保留的当前页面按提示处理阻塞层；确认页面已恢复后，才重新签发同一步骤并要求新的实时截图。
          </p>
        </CardWarning>
      )}
      <div className="grid @2xl:grid-cols-[17.5rem_minmax(0,1fr)]">
        <StepList steps={steps} current={action} />
        <div className="grid min-w-0 content-start gap-3 p-3 @2xl:border-l">
          {observation && <LivePicture observation={observation} />}
          {evidence && (
            <BeforeAndAfter
              pictures={[
                { name: '动作前截图', address: evidence.beforeScreenshot },
                { name: '动作后截图', address: evidence.afterScreenshot },
              ]}
            />
          )}
          <Note>{action.kind} · 仅在 Zelmora记录的截图前后闭环后推进。</Note>
          {run?.action_id === action.id && (
            <Box title="运行时恢复状态">
              {TaxCorrectionRuntimeLabels[run.runtime] ?? run.runtime} · {RuntimeRunStatusLabels[run.status]}
              。当前门户步骤保持不变；恢复后仍须重新读取 Zelmora签发指令并以截图闭环，不能盲目重复点击。
            </Box>
          )}
          {instruction && <Rules instruction={instruction} />}
        </div>
      </div>
    </Card>
  )
}

const Box = ({ title, children }: { title: string; children: ReactNode }) => (
  <section aria-label={title} className="grid gap-1 rounded-button border px-3 py-2 text-muted-foreground text-xs">
    <h4 className="font-medium text-foreground">{title}</h4>
    <div>{children}</div>
  </section>
)

const Rules = ({ instruction: { expected_version: version, action, visual_protocol } }: RulesProps) => (
  <Box title="Zelmora签发的视觉执行指令">
    <p>
      当前任务版本：{version} · {action.kind}。Runtime 只能执行该排队动作，完成后必须回写截图证据。
    </p>
    <ul className="mt-1 list-disc pl-4">
      <li>截图前后闭环；DOM 仅辅助定位，不能替代视觉确认。</li>
      <li>最多保留 {visual_protocol.max_tax_tabs} 个税务标签页；弹窗、遮罩或超时先诊断再继续。</li>
      <li>日期必须在视觉选择后确认已写入输入框。</li>
      <li>不处理密码、证书、验证码、签名、正式提交或缴款。</li>
    </ul>
  </Box>
)
interface RulesProps {
  instruction: VisualInstruction
}

function Resume({ task, action }: { task: TaxCorrectionTask; action: PortalBrowserAction }) {
  const resuming = useDecision(taxCorrectionsApi.resume, '重新检查当前步骤')
  const resume = () =>
    resuming.mutate({
      params: { id: task.id },
      body: { expected_version: task.version, action_id: action.id, resumption_id: crypto.randomUUID() },
    })
  return (
    <Decide decision={resuming} onClick={resume}>
      我已处理阻塞层，重新检查当前步骤
    </Decide>
  )
}

const WorkingDirectoryDialog = lazyPart(
  async () => (await import('../panel/local-controls.tsx')).WorkingDirectoryDialog,
)

/** Has the agent of this machine take the step, where there is one. */
function Execute({ task, instruction }: { task: TaxCorrectionTask; instruction: VisualInstruction | null }) {
  const userId = useAuth().user?.id ?? ''
  const workspaceId = useWorkspaceId()
  const [isConnecting, setConnecting] = useState(false)
  const isAllowed = usePermissions().may(taxCorrectionsApi.reportResult)
  const executing = useWork(
    (issued: VisualInstruction) =>
      executeVisualStep({ task, instruction: issued, userId, workspaceId }).catch((error: unknown) => {
        // Also a step that has failed has told the service of itself, and with that changed the task's version.
        void refresh(correctionFamilies)
        throw error
      }),
    {
      action: '执行当前视觉步骤',
      refreshes: correctionFamilies,
      isStep: true,
      onDone: (outcome) => {
        if (outcome.kind !== 'completed') noteSpoken(outcome.reason)
      },
      tellFailure: () => {
        if (currentOpenCodeConnection() === null) setConnecting(true)
        return false
      },
    },
  )
  if (!isLocalHarnessAvailable()) return <Note>{onlyOnDesktop}</Note>
  const { runtime_run: run, current_action_id: current } = task
  const isUnderWay = run?.action_id === current && run?.status === 'active'
  if (isUnderWay && !executing.isPending) {
    return <Note>该步骤正在执行；若执行它的设备已关闭，最后一次回报 10 分钟后可在此重新执行。</Note>
  }
  return (
    <>
      <Decide
        decision={{ ...executing, isAllowed }}
        busy="正在截图识别并闭环…"
        disabled={!instruction}
        onClick={() => instruction && executing.mutate(instruction)}
      >
        执行当前视觉步骤
      </Decide>
      {isConnecting && <WorkingDirectoryDialog onClose={() => setConnecting(false)} />}
    </>
  )
}

function StepList({ steps, current }: { steps: readonly PortalBrowserAction[]; current: PortalBrowserAction }) {
  const list = useRef<HTMLOListElement>(null)
  const place = steps.indexOf(current)
  useLayoutEffect(() => {
    const row = list.current?.children[place]
    // Only the list itself moves, not what the person is reading beside it.
    if (list.current && row instanceof HTMLElement) {
      list.current.scrollTop = row.offsetTop - list.current.clientHeight / 2
    }
  }, [place])
  return (
    <ol
      ref={list}
      // biome-ignore lint/a11y/noNoninteractiveTabindex: what scrolls has to take the arrow keys
      tabIndex={0}
      aria-label="门户步骤"
      className="focus-ring -outline-offset-2 relative max-h-88 overflow-y-auto py-1 text-sm @max-2xl:max-h-48 @max-2xl:border-b"
    >
      {steps.map((step) => (
        <StepRow key={step.id} step={step} isCurrent={step === current} />
      ))}
    </ol>
  )
}

const StepRow = ({ step, isCurrent }: { step: PortalBrowserAction; isCurrent: boolean }) => {
  const { name, value } = wordsOf(step)
  const isDone = step.status === 'completed'
  return (
    <li
      aria-current={isCurrent ? 'step' : undefined}
      className={cn(
        'flex h-8 items-center gap-2 px-table-cell-x',
        isCurrent && (step.status === 'blocked' ? 'bg-warning/10 font-medium' : 'bg-primary/10 font-medium'),
        !isCurrent && !isDone && 'text-muted-foreground',
      )}
    >
      <span className="flex w-4 justify-center">
        {isDone ? (
          <CheckIcon role="img" aria-label="已完成" className="size-icon text-success" />
        ) : (
          <span aria-hidden className={cn('size-1.5 rounded-pill', isCurrent ? 'bg-warning' : 'bg-input')} />
        )}
      </span>
      <span title={step.kind} className="min-w-0 flex-1 truncate">
        {name}
      </span>
      {value && <AmountText amount={value} />}
    </li>
  )
}

/** What is filled in stands by its name and value; all else says what is done. */
function wordsOf({ id, kind }: PortalBrowserAction): { name: string; value?: string } {
  const step = readPortalStepId(id)
  if (!step?.field || !step.value) return { name: kind }
  const amount = step.act === '填写' ? parseAmount(step.value) : undefined
  return { name: step.field, value: amount === undefined ? step.value : formatTaxAmount(Number(toDecimal(amount))) }
}

const diagnoses: Record<TimeoutDiagnosis, string> = {
  blocking_overlay: '有遮罩层挡住页面',
  hover_menu: '悬停菜单未收起',
  loading: '页面仍在加载',
  session_expired: '门户会话已过期',
}

const LivePicture = ({ observation }: { observation: PortalObservationRecord }) => (
  <section aria-label="门户实时画面" className="grid gap-2 text-muted-foreground text-xs">
    <Thumbnail address={observation.screenshot_url} name="门户实时画面" />
    <div className="flex flex-wrap items-center gap-x-3 gap-y-1">
      <span>
        {observation.page} · <Moment at={observation.created_at} form="plainTime" />
      </span>
      <ToneBadge>标签页 {observation.open_tax_tabs}/3</ToneBadge>
      <span>阻塞层：{observation.blocking_layers.join('、') || '无'}</span>
      {observation.timed_out && (
        <span>超时诊断：{observation.timeout_diagnosis ? diagnoses[observation.timeout_diagnosis] : '待诊断'}</span>
      )}
    </div>
    <p>实时观察只用于当前页面可见性，不推进任务，也不能替代动作前后截图证据。</p>
  </section>
)
