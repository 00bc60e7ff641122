import { isRecord } from '../../records.ts'

export const PlanStatuses = [
  'pending',
  'confirmed',
  'executing',
  'completed',
  'cancelled',
  'expired',
  'failed',
  'invalidated',
] as const
export type PlanStatus = (typeof PlanStatuses)[number]

export const RiskLevels = ['write', 'delete', 'critical'] as const
export type RiskLevel = (typeof RiskLevels)[number]

/** What a plan writes into a field, in words. Where something changes, `before` is what stood there. */
export interface PlanValue {
  label: string
  value: string
  before?: string
}

/** One of several entries. In a list that changes, it tells whether it comes or goes. */
export interface PlanEntry {
  title?: string
  change?: 'added' | 'removed'
  fields: readonly PlanField[]
}

export interface PlanList {
  label: string
  entries: readonly PlanEntry[]
}

export type PlanField = PlanValue | PlanList

/** All that a person confirms. */
export interface PlanCard {
  title: string
  fields: readonly PlanField[]
}

/** A change that somebody proposes and a person confirms or cancels. Nothing is written before. */
export interface ActionPlan {
  id: string
  tool_name: string
  risk_level: RiskLevel
  input_payload: Record<string, unknown>
  /** `summary` says the card in one text. */
  preview_payload: Record<string, unknown> & Partial<PlanCard> & { summary?: string; warnings?: string[] }
  output_payload: unknown
  status: PlanStatus
  expires_at: string
  confirmed_at: string | null
  executed_at: string | null
  cancelled_at: string | null
  invalidated_at?: string | null
  error_code: string | null
  error_message: string | null
}

/** Why a plan is void to which a newer one exists. */
export const supersededPlan = 'ACTION_PLAN_SUPERSEDED'

/** Why a plan fails whose records have changed since it was made. */
export const outdatedPlan = 'ACTION_PLAN_OUTDATED'

/** Why a plan is void that a branch of its conversation has copied. */
export const copiedPlan = 'ACTION_PLAN_COPIED'

const terminal: readonly string[] = ['completed', 'cancelled', 'expired', 'failed', 'invalidated']
export const isTerminalPlanStatus = (status: string): boolean => terminal.includes(status)

const isTextOrNull = (value: unknown) => value === null || typeof value === 'string'

export const isActionPlan = (value: unknown): value is ActionPlan =>
  isRecord(value) &&
  [value.id, value.tool_name, value.expires_at].every((text) => typeof text === 'string') &&
  RiskLevels.includes(value.risk_level as RiskLevel) &&
  PlanStatuses.includes(value.status as PlanStatus) &&
  isRecord(value.input_payload) &&
  isRecord(value.preview_payload) &&
  Object.hasOwn(value, 'output_payload') &&
  [value.confirmed_at, value.executed_at, value.cancelled_at, value.error_code, value.error_message].every(
    isTextOrNull,
  ) &&
  (value.invalidated_at === undefined || isTextOrNull(value.invalidated_at))

/** A late copy never takes a plan back: neither to pending nor from its end. */
export function mergeActionPlan(current?: ActionPlan, incoming?: ActionPlan): ActionPlan | undefined {
  if (!incoming) return current
  if (!current || current.id !== incoming.id) return incoming
  const isLate =
    (current.status !== 'pending' && incoming.status === 'pending') ||
    (isTerminalPlanStatus(current.status) && !isTerminalPlanStatus(incoming.status))
  return isLate ? current : incoming
}
