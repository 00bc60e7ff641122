import type { PagePath } from '../pages.ts'
import type { AccountingPeriod } from './api.ts'

export type CheckSeverity = 'info' | 'warning' | 'blocker'
export type CheckStatus = 'pass' | 'fail' | 'waived'

export interface ClosePreflightCheck {
  checkKey: string
  /** A sentence that also says what to do, where something is to be done. */
  message: string
  severity: CheckSeverity
  status: CheckStatus
}

/** Only a blocker that failed stands in the way. */
export const canClose = (checks: readonly ClosePreflightCheck[]): boolean =>
  !checks.some(({ severity, status }) => severity === 'blocker' && status === 'fail')

export type PeriodEndTaskStatus = 'pending' | 'in-progress' | 'completed' | 'error'

/** Who has said in so many words that a period needs none of a task. */
export interface NoneNeeded {
  /** Null where they have left the platform. */
  by: string | null
  at: string
}

export interface TaskStanding {
  id: PeriodEndTaskId
  status: PeriodEndTaskStatus
  /** Only where no figure can prove the task; null as long as nobody has said so. */
  none_needed?: NoneNeeded | null
}

/** What stands between today and a closed period. */
export interface ClosePreflight {
  /** Unless another one was asked for, the oldest open period of the smallest kind that has begun. */
  period: AccountingPeriod | null
  checks: ClosePreflightCheck[]
  canClose: boolean
  tasks: TaskStanding[]
}

interface CatalogueEntry {
  id: string
  title: string
  description: string
  required: boolean
  frequency: 'period' | 'monthly_only'
  applicableTo?: readonly string[]
  /** Of a tax that other jurisdictions don't have. */
  isMainlandOnly?: true
  /** What somebody says where the figures neither prove nor refute the task. Having looked at it isn't enough then. */
  noneNeeded?: string
  route: PagePath
}

export const periodEndTaskCatalogue = [
  {
    id: 'voucher-review',
    title: '凭证审核',
    description: '确认所有凭证已审核完毕',
    required: true,
    frequency: 'period',
    route: '/journal-entries',
  },
  {
    id: 'bank-reconciliation',
    title: '银行对账',
    description: '完成所有银行账户的对账工作',
    required: true,
    frequency: 'period',
    route: '/reconciliation',
  },
  {
    id: 'fixed-assets',
    title: '固定资产折旧',
    description: '计提本期固定资产折旧',
    required: true,
    frequency: 'period',
    noneNeeded: '本期无需计提折旧',
    route: '/journal-entries',
  },
  {
    id: 'vat-settlement',
    title: '增值税期末结转',
    description: '将"应交增值税"余额结转至"未交增值税"，处理进项税额转出',
    required: true,
    frequency: 'period',
    applicableTo: ['general'],
    isMainlandOnly: true,
    route: '/journal-entries',
  },
  {
    id: 'trial-balance',
    title: '试算平衡',
    description: '检查借贷平衡，确保账务无误',
    required: true,
    frequency: 'period',
    route: '/trial-balance',
  },
  {
    id: 'profit-transfer',
    title: '损益结转',
    description: '将本期损益结转至本年利润',
    required: true,
    frequency: 'period',
    applicableTo: ['small_scale', 'general'],
    route: '/journal-entries',
  },
  {
    id: 'generate-reports',
    title: '生成财务报表',
    description: '生成本期资产负债表和利润表',
    required: true,
    frequency: 'period',
    route: '/reports',
  },
  {
    id: 'tax-filing',
    title: '税务申报数据准备',
    description: '准备本期税务申报所需数据',
    required: false,
    frequency: 'period',
    isMainlandOnly: true,
    route: '/tax',
  },
  {
    id: 'payroll-iit',
    title: '薪酬与个税处理',
    description: '计算员工薪酬、代扣代缴个人所得税，向税务机关申报',
    required: true,
    frequency: 'monthly_only',
    isMainlandOnly: true,
    noneNeeded: '本期无薪酬需处理',
    route: '/payroll',
  },
] as const satisfies readonly CatalogueEntry[]

export type PeriodEndTaskId = (typeof periodEndTaskCatalogue)[number]['id']

/** Undefined for tasks that figures decide, or for which a visit is enough. */
export function wordsForNone(id: PeriodEndTaskId): string | undefined {
  const task: CatalogueEntry | undefined = periodEndTaskCatalogue.find((entry) => entry.id === id)
  return task?.noneNeeded
}
