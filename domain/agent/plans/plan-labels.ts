import { recordOf } from '../../records.ts'
import { type ActionPlan, copiedPlan, type PlanStatus, type RiskLevel, supersededPlan } from './plans.ts'

const ActionPlanStatusLabels: Readonly<Record<PlanStatus, string>> = {
  pending: '待确认操作',
  confirmed: '已确认',
  executing: '执行中',
  completed: '已执行',
  cancelled: '已取消',
  expired: '已过期',
  failed: '执行失败',
  invalidated: '授权已变化',
}

/** What the status alone would tell wrongly: a newer plan has come, it is a copy, or some of a batch is left to do. */
export function planStanding({ status, error_code: code, output_payload }: ActionPlan): string {
  if (code === supersededPlan) return '已由新方案取代'
  if (code === copiedPlan) return '请在原会话中确认'
  if (recordOf(output_payload).status === 'partially_completed') return '部分已执行'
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
