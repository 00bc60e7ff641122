/*
 * Shows an action plan from the question to its outcome and passes the decision on to its caller.
 * The plan's standing gives the label, the label gives the tone, and the tone picks colours and
 * icon. A pending plan has buttons and warnings; a voucher plan already decided shrinks to one
 * line with its amount and results. The card never changes the plan itself: a new status arrives
 * through its props, and only the failure of the last try is kept here.
 */
import { CheckCircleIcon } from '@phosphor-icons/react/CheckCircle'
import { ClockIcon } from '@phosphor-icons/react/Clock'
import { ProhibitIcon } from '@phosphor-icons/react/Prohibit'
import { WarningCircleIcon } from '@phosphor-icons/react/WarningCircle'
import { type ReactNode, useState } from 'react'
import { useBookCurrency } from '#client/core/workspace/book-currency.ts'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { cn } from '#client/ui/cn.ts'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { momentText } from '#client/ui/moment.tsx'
import { ActionPlanErrorFixes, ActionPlanRiskLabels, planStanding, planYear } from '#domain/agent/plans/plan-labels.ts'
import type { ActionPlan } from '#domain/agent/plans/plans.ts'
import { type Cents, formatAmount, parseAmount, sumOf } from '#domain/money.ts'
import { recordOf } from '#domain/records.ts'
import { toneOfState } from '#domain/states.ts'
import { failureText } from '../state/use-act.ts'
import { ActionPlanResults, isVoucherPlan } from './action-plan-results.tsx'
import { PlanContent } from './plan-fields.tsx'

interface ActionPlanCardProps {
  actionPlan: ActionPlan
  /**
   * Gets the plan's id and must return a promise; a rejection is caught and shown in the card.
   */
  onConfirm: (id: string) => Promise<unknown>
  onCancel: (id: string) => Promise<unknown>
  onInitializePeriod?: (year?: string) => void
  /** A decision about this plan is under way. */
  isPending?: boolean
  /** Where the plan stands at the foot of a card that shows all it would do: what else can be done there. */
  besides?: ReactNode
}

/**
 * Keyed by what toneOfState returns, as are the icons below, so a new tone needs an entry in both.
 * The inner selector colours the header's icon through its data-icon attribute.
 */
const tones = {
  warning: 'border-warning/40 bg-warning/5 [&_[data-icon]]:text-warning',
  plain: 'border-info/40 bg-info/5 [&_[data-icon]]:text-info',
  success: 'border-success/40 bg-success/5 [&_[data-icon]]:text-success',
  neutral: 'bg-muted/40 [&_[data-icon]]:text-muted-foreground',
  destructive: 'border-destructive/40 bg-destructive/5 [&_[data-icon]]:text-destructive',
}
const icons = {
  warning: ClockIcon,
  plain: ClockIcon,
  success: CheckCircleIcon,
  neutral: ProhibitIcon,
  destructive: WarningCircleIcon,
}

/** What the button says that carries the plan out. */
function confirmLabelOf(plan: ActionPlan): string {
  if (isVoucherPlan(plan)) return '确认记账'
  if (plan.tool_name !== 'apply_contract_obligation_resolution') return '确认执行'
  // The payload is untyped, hence String. Any resolution other than these two, or none, falls back
  // to the general label.
  return { waived: '确认豁免', fulfilled: '确认履约' }[String(plan.input_payload.resolution)] ?? '确认执行'
}

/** Of a single voucher; the first line of a batch's summary says it already. */
function amountOf({ input_payload: { lines } }: ActionPlan): Cents | undefined {
  // Only debits are added, because a balanced voucher has the same sum on its credit side: a debit
  // of 300 against a credit of 300 makes 300, not 600. A debit that can't be parsed counts as
  // zero, and without a list of lines there is no amount to show.
  return Array.isArray(lines) ? sumOf(lines.map((line) => parseAmount(String(recordOf(line).debit)) ?? 0n)) : undefined
}

/**
 * The text itself is also the fallback, so a value that is no moment, such as 明天, is shown as it
 * stands.
 */
const timeOf = (text: string): string => momentText(text, 'timeOfYear', text)

/** What would be done, how risky it is, and how it ended. Nothing is written before somebody confirms it here. */
export function ActionPlanCard({
  actionPlan: plan,
  onInitializePeriod,
  isPending = false,
  besides,
  ...on
}: ActionPlanCardProps) {
  const currency = useBookCurrency()
  // Only this card's last try. It is drawn only when it differs from the plan's own error message,
  // so the same reason isn't told twice.
  const [failure, setFailure] = useState<string | null>(null)
  const label = planStanding(plan)
  const tone = toneOfState(label)
  const Icon = icons[tone]
  const { summary, title, fields, warnings } = plan.preview_payload
  // The payload is untyped, so anything but a string gives way to a general request to check the
  // contents. The same text serves as the title when the plan has none.
  const told = typeof summary === 'string' ? summary : '请核对以下操作内容'
  // Anything passed as besides, even null, makes this a foot: the contents are left out, since the
  // card above shows them, and a line on top replaces the border all round.
  const isFoot = besides !== undefined
  const amount = amountOf(plan)
  // What was decided about a voucher is told in a line: the books have the rest.
  const isBrief = plan.status !== 'pending' && isVoucherPlan(plan)
  // Leaves out what isn't text, what is blank, and what the error message says already. Of 缺附件, a
  // blank and 重复, two remain. The texts serve as keys in the list below.
  const toSettle = (Array.isArray(warnings) ? warnings : []).filter(
    (text) => typeof text === 'string' && text.trim() && text !== plan.error_message,
  )

  // Both buttons go through here. The old failure is cleared before the work starts, so it doesn't
  // stand beside a new try. The rejection ends here, which lets the buttons drop the promise.
  // Disabling them is left to isPending, which the caller must set while the decision is under
  // way.
  const decide = async (work: (id: string) => Promise<unknown>) => {
    setFailure(null)
    await work(plan.id).catch((error: unknown) => setFailure(failureText(error, '操作失败，请重试')))
  }
  return (
    <section
      aria-label="Agent 行动计划"
      data-action-plan-id={plan.id}
      className={cn('grid gap-2.5 p-3 text-sm', isFoot ? 'border-t' : 'rounded-card border', tones[tone])}
    >
      <header className="flex flex-wrap items-center gap-x-2 gap-y-1">
        <Icon aria-hidden data-icon className="size-icon" />
        <span className="font-medium">{label}</span>
        {isBrief ? (
          <span title={told} className="flex min-w-0 flex-1 basis-48 gap-2 tabular-nums">
            <span className="truncate">{told.split('\n')[0]}</span>
            {amount !== undefined && <span>{formatAmount(amount, currency)}</span>}
          </span>
        ) : (
          <ToneBadge>{ActionPlanRiskLabels[plan.risk_level]}</ToneBadge>
        )}
        {isBrief && <ActionPlanResults plan={plan} />}
        {plan.status === 'pending' && (
          <span className="ml-auto text-muted-foreground text-xs">有效至 {timeOf(plan.expires_at)}</span>
        )}
      </header>
      {!isFoot && !isBrief && <PlanContent title={title ?? told} fields={fields ?? []} />}
      {plan.status === 'pending' && toSettle.length > 0 && (
        <div role="alert">
          <p className="font-medium">确认前需要处理</p>
          <ul className="list-disc pl-5">
            {toSettle.map((text) => (
              <li key={text}>{text}</li>
            ))}
          </ul>
        </div>
      )}
      {plan.error_message && <PlanError plan={plan} onInitializePeriod={onInitializePeriod} />}
      {!isBrief && <ActionPlanResults plan={plan} />}
      {failure && failure !== plan.error_message && (
        <p role="alert" className="text-destructive">
          {failure}
        </p>
      )}
      {plan.status === 'pending' && (
        <div className="flex flex-wrap items-center justify-end gap-2">
          {besides && <span className="mr-auto flex flex-wrap items-center">{besides}</span>}
          <Button
            type="button"
            size="sm"
            variant="outline"
            disabled={isPending}
            onClick={() => void decide(on.onCancel)}
          >
            取消操作
          </Button>
          <Button type="button" size="sm" disabled={isPending} onClick={() => void decide(on.onConfirm)}>
            {isPending && <LoadingIndicator label="正在执行" />}
            {confirmLabelOf(plan)}
          </Button>
        </div>
      )}
    </section>
  )
}

/**
 * Tells why the plan failed and one way on: a button to initialize the period, or else a hint in
 * words.
 */
function PlanError({
  plan,
  onInitializePeriod,
}: Pick<ActionPlanCardProps, 'onInitializePeriod'> & { plan: ActionPlan }) {
  // Holds the callback itself, not just true, so the type is narrowed for the click below. A
  // screen that passes no callback shows the hint instead.
  const canInitialize = plan.error_code === 'JOURNAL_ENTRY_PERIOD_NOT_INITIALIZED' && onInitializePeriod
  // A plan without a code, or with one that isn't listed, has no hint, and the message stands
  // alone.
  const hint = ActionPlanErrorFixes[plan.error_code ?? '']?.hint
  return (
    <div role="alert">
      <p className="text-destructive">{plan.error_message}</p>
      {canInitialize ? (
        <p className="flex flex-wrap items-center gap-2">
          <Button type="button" size="sm" variant="outline" onClick={() => onInitializePeriod(planYear(plan))}>
            初始化会计期间
          </Button>
          <span className="text-muted-foreground text-xs">初始化后可重新确认记账</span>
        </p>
      ) : (
        hint && <p className="font-medium">{hint}</p>
      )}
    </div>
  )
}
