/*
 * Gives the words and tones in which a plan's status, risk and error are shown, and finds the year
 * that a plan's input speaks of.
 */
import { recordOf } from '../records.ts'
import type { ActionPlan, PlanStatus, RiskLevel } from './plans.ts'

type PlanTone = 'warning' | 'info' | 'success' | 'muted' | 'danger'

/**
 * The `Record` over `PlanStatus` makes a new status a type error until it has a label here.
 */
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

export const ActionPlanRiskLabels: Readonly<Record<RiskLevel, string>> = {
  write: '写入',
  delete: '删除',
  critical: '高风险',
}

/** What helps after a plan has failed, by its error code. */
export const ActionPlanErrorFixes: Readonly<Partial<Record<string, string>>> = {
  JOURNAL_ENTRY_PERIOD_CLOSED: '返回编辑',
  JOURNAL_ENTRY_PERIOD_LOCKED: '返回编辑',
  JOURNAL_ENTRY_ACCOUNT_BINDING_CHANGED: '重新校验',
  JOURNAL_ENTRY_ACCOUNT_FORBIDDEN: '返回编辑',
  ACTION_PLAN_EXPIRED: '重新生成方案',
  ACTION_PLAN_AUTHORIZATION_CHANGED: '联系管理员',
  JOURNAL_ENTRY_PERIOD_NOT_INITIALIZED: '初始化期间',
}

/** For which year the books have to be opened before the plan can be carried out. */
export function planYear({ input_payload }: Pick<ActionPlan, 'input_payload'>): string | undefined {
  const { accounting_period, period, entry_date, entryDate, year } = recordOf(input_payload)
  // The first text or number decides, even if no year is in it; later fields aren't tried then.
  const told = [accounting_period, period, entry_date, entryDate, year].find(
    (value) => typeof value === 'string' || typeof value === 'number',
  )
  // The year must stand apart from other digits: '2025-03-31' gives '2025', but '12025' and
  // '20250331' give undefined.
  return /(?<!\d)20\d{2}(?!\d)/.exec(String(told ?? ''))?.[0]
}
