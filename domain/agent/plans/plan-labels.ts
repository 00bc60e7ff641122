import { recordOf } from '../../records.ts'
import { type ActionPlan, copiedPlan, type PlanStatus, type RiskLevel, supersededPlan } from './plans.ts'

type PlanTone = 'warning' | 'info' | 'success' | 'muted' | 'danger'

export const ActionPlanStatusLabels: Readonly<Record<PlanStatus, { label: string; tone: PlanTone }>> = {
  pending: { label: '待确认操作', tone: 'warning' },
  confirmed: { label: '已确认', tone: 'info' },
  executing: { label: '执行中', tone: 'info' },
  completed: { label: '已执行', tone: 'success' },
  cancelled: { label: '已取消', tone: 'muted' },
  expired: { label: '已过期', tone: 'muted' },
  failed: { label: '执行失败', tone: 'danger' },
  invalidated: { label: '授权已变化', tone: 'danger' },
}

/** What the status alone would tell wrongly: a newer plan has come, it is a copy, or some of a batch is left to do. */
export function planStanding({ status, error_code: code, output_payload }: ActionPlan): {
  label: string
  tone: PlanTone
} {
  if (code === supersededPlan) return { label: '已由新方案取代', tone: 'muted' }
  if (code === copiedPlan) return { label: '请在原会话中确认', tone: 'muted' }
  if (recordOf(output_payload).status === 'partially_completed') return { label: '部分已执行', tone: 'warning' }
  return ActionPlanStatusLabels[status]
}

export const ActionPlanRiskLabels: Readonly<Record<RiskLevel, string>> = {
  write: '写入',
  delete: '删除',
  critical: '高风险',
}

interface ErrorFix {
  /** What helps. */
  hint: string
  /** Why, in the row of a batch. */
  reason?: string
}

export const ActionPlanErrorFixes: Readonly<Partial<Record<string, ErrorFix>>> = {
  JOURNAL_ENTRY_PERIOD_CLOSED: { hint: '返回编辑', reason: '期间已关闭' },
  JOURNAL_ENTRY_PERIOD_LOCKED: { hint: '返回编辑', reason: '期间已锁定' },
  JOURNAL_ENTRY_ACCOUNT_BINDING_CHANGED: { hint: '重新校验', reason: '科目信息已变化' },
  JOURNAL_ENTRY_ALREADY_BOOKED: { hint: '查看已有凭证', reason: '已记账' },
  JOURNAL_ENTRY_ACCOUNT_FORBIDDEN: { hint: '返回编辑' },
  ACTION_PLAN_EXPIRED: { hint: '重新生成方案' },
  ACTION_PLAN_AUTHORIZATION_CHANGED: { hint: '联系管理员' },
  JOURNAL_ENTRY_PERIOD_NOT_INITIALIZED: { hint: '初始化期间', reason: '期间未初始化' },
}

/** For which year the books have to be opened before the plan can be carried out. */
export function planYear({ input_payload }: Pick<ActionPlan, 'input_payload'>): string | undefined {
  const { accounting_period, period, entry_date, entryDate, year } = recordOf(input_payload)
  const told = [accounting_period, period, entry_date, entryDate, year].find(
    (value) => typeof value === 'string' || typeof value === 'number',
  )
  return /(?<!\d)20\d{2}(?!\d)/.exec(String(told ?? ''))?.[0]
}
