import type { Option } from '../../options.ts'
import { type WorkpaperKind, WorkpaperKinds } from './kinds.ts'

export interface IxbrlReadiness {
  status: 'ready_for_reviewer' | 'incomplete'
  reasons: string[]
}

export const ReadinessReasons: readonly Option[] = [
  { value: 'unsupported_taxonomy_adapter', label: '未安装受支持的分类法适配器' },
  { value: 'profit_or_loss_before_tax', label: '补充除税前利润' },
  { value: 'assessable_profits_or_adjusted_loss', label: '补充应评税利润／经调整亏损' },
  { value: 'financial_statements_evidence', label: '登记审计财务报表证据' },
  { value: 'tax_computation_evidence', label: '登记税项计算表证据' },
  { value: 'profit_or_loss_before_tax_mapping', label: '确认除税前利润映射' },
  { value: 'assessable_profits_or_adjusted_loss_mapping', label: '确认应评税利润／经调整亏损映射' },
]

/** No adapter turns the documents into a file for the tax office, which is always said. */
export function ixbrlReadiness(registered: readonly string[]): IxbrlReadiness {
  const missing = missingForReview('hk_profits_tax', registered)
  return {
    status: missing.length === 0 ? 'ready_for_reviewer' : 'incomplete',
    reasons: ['unsupported_taxonomy_adapter', ...missing.map((role) => `${role}_evidence`)],
  }
}

export const missingRoles = (kind: WorkpaperKind, registered: readonly string[]): string[] =>
  WorkpaperKinds[kind].evidenceRoles.map(({ value }) => value as string).filter((role) => !registered.includes(role))

/** In Hong Kong a reviewer needs two of the documents, the others only where they apply. */
export const missingForReview = (kind: WorkpaperKind, registered: readonly string[]): string[] =>
  missingRoles(kind, registered).filter(
    (role) => kind !== 'hk_profits_tax' || ['financial_statements', 'tax_computation'].includes(role),
  )
