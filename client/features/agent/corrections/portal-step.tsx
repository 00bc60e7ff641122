/*
 * Draws the card for the portal step a task has reached: its place among the steps, the button
 * that moves it on, and the pictures and instruction that go with it. The task gives the steps and
 * the run, while `usePortalRecords` fetches the issued instruction and the latest observation,
 * each of which may still be absent and is then left out. Whether the step is blocked decides
 * between resuming and executing, and whether a warning stands above the list.
 */
import type { ReactNode } from 'react'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Card, CardBar } from '#client/ui/card.tsx'
import { Moment } from '#client/ui/moment.tsx'
import { StateBadge } from '#client/ui/state-badge.tsx'
import type { TimeoutDiagnosis, VisualInstruction } from '#domain/agent/portal/portal.ts'
import { RuntimeRunStatusLabels, TaxCorrectionRuntimeLabels } from '#domain/tax/corrections/statuses.ts'
import type { PortalObservationRecord, TaxCorrectionTask } from '#domain/tax/corrections/task.ts'
import { Handoff } from './handoff.tsx'
import { BeforeAndAfter, CardWarning, Note, Thumbnail } from './parts.tsx'
import { Execute, Resume } from './step-acts.tsx'
import { StepList } from './step-list.tsx'
import { currentActionOf, usePortalRecords } from './tasks.ts'

/** How a step says that its control isn't on the picture. */
const notFound = '视觉未识别到'

const stepStatuses = { queued: '待执行', completed: '已完成', blocked: '已阻塞' } as const

/** What has been filled in, what comes next, and the portal as it looks right now. */
export function PortalStep({ task }: { task: TaxCorrectionTask }) {
  // Has to stay above the early return: hooks must run in the same order on every drawing, also
  // when there is no current step.
  const { instruction, observation } = usePortalRecords(task)
  const action = currentActionOf(task)
  if (!action) return null
  // The step's number is found by identity, so `action` must be the very object in this list. The
  // third of five reads 3 of 5; a copy would give −1 and read as step 0.
  const { browser_actions: steps, runtime_run: run } = task
  const evidence = action.evidence
  // When blocked, the handoff message takes precedence over the step's own blocker text. The hint
  // to scroll depends on how the blocker begins, whichever of the two is shown, so `notFound` has
  // to match the wording of the step. The box on the runtime appears only if the run belongs to
  // this very step, and a runtime without a label shows its plain name.
  return (
    <Card>
      <CardBar
        title="当前门户步骤"
        note={
          <span className="flex items-center gap-2">
            第 {steps.indexOf(action) + 1} 步，共 {steps.length} 步
            <StateBadge>{stepStatuses[action.status]}</StateBadge>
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
          {action.blocker?.startsWith(notFound) && <p>请先打开它所在的页面，并滚动到能看见它的位置。</p>}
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

/**
 * The title is both the visible heading and the name of the region. The body is a `div`, as some
 * callers put paragraphs and lists in it.
 */
const Box = ({ title, children }: { title: string; children: ReactNode }) => (
  <section aria-label={title} className="grid gap-1 rounded-button border px-3 py-2 text-muted-foreground text-xs">
    <h4 className="font-medium text-foreground">{title}</h4>
    <div>{children}</div>
  </section>
)

/**
 * The version comes from the instruction, not from the task: it is the one the instruction was
 * issued against. The limit on tabs is read from its protocol as well.
 */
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

/**
 * Typed as a full record, so a new diagnosis won't compile until it has its wording here.
 */
const diagnoses: Record<TimeoutDiagnosis, string> = {
  blocking_overlay: '有遮罩层挡住页面',
  hover_menu: '悬停菜单未收起',
  loading: '页面仍在加载',
  session_expired: '门户会话已过期',
}

/**
 * With no blocking layers the joined text is empty and "无" takes its place. The diagnosis is
 * looked at only after a timeout, and one that has none yet reads "待诊断".
 */
const LivePicture = ({ observation }: { observation: PortalObservationRecord }) => (
  <section aria-label="门户实时画面" className="grid gap-2 text-muted-foreground text-xs">
    <Thumbnail address={observation.screenshot_url} name="门户实时画面" />
    <div className="flex flex-wrap items-center gap-x-3 gap-y-1">
      <span>
        {observation.page} · <Moment at={observation.created_at} form="time" />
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
