/** In the order of the work; refusals and records name a status by these words. */
export const TaxCorrectionStatusLabels = {
  IMPORTING: '载入底稿',
  RECONCILING_ACCOUNTS: '逐账户闭合',
  BUILDING_FINANCIALS: '生成财务数据',
  MAPPING_TAX_FORMS: '映射申报表',
  WAITING_FOR_DATA_CONFIRMATION: '等待确认底稿',
  FILLING_PORTAL: '门户填报中',
  WAITING_FOR_AUTH: '等待本人登录门户',
  WAITING_FOR_SUBMISSION_CONFIRMATION: '等待提交确认',
  SUBMITTED: '已提交，等待受理',
  ACCEPTED: '已受理',
  NEEDS_CORRECTION: '需更正',
  ARCHIVED: '已归档',
} as const
/**
 * Taken from the labels, so a new status starts with its label. The lists below are checked
 * against it and refuse a misspelt one.
 */
export type TaxCorrectionStatus = keyof typeof TaxCorrectionStatusLabels

/** For these a year may get another task. */
export const EndedTaxCorrections = ['NEEDS_CORRECTION', 'ARCHIVED'] as const satisfies readonly TaxCorrectionStatus[]
/** Until the receipt is recorded another workbook can be bound. */
export const RebindableTaxCorrections = [
  'IMPORTING',
  'WAITING_FOR_DATA_CONFIRMATION',
  'FILLING_PORTAL',
  'WAITING_FOR_AUTH',
  'WAITING_FOR_SUBMISSION_CONFIRMATION',
] as const satisfies readonly TaxCorrectionStatus[]

/**
 * Every status stands in exactly one step, and the order of the steps is what
 * `taxCorrectionProgress` measures by. The type doesn't ask for completeness: a status left out
 * here would show all steps as pending.
 */
export const TaxCorrectionSteps: readonly { label: string; statuses: readonly TaxCorrectionStatus[] }[] = [
  { label: '载入底稿', statuses: ['IMPORTING'] },
  { label: '逐账户闭合', statuses: ['RECONCILING_ACCOUNTS', 'BUILDING_FINANCIALS', 'MAPPING_TAX_FORMS'] },
  { label: '填报确认', statuses: ['WAITING_FOR_DATA_CONFIRMATION'] },
  { label: '门户填报', statuses: ['FILLING_PORTAL', 'WAITING_FOR_AUTH'] },
  { label: '提交确认', statuses: ['WAITING_FOR_SUBMISSION_CONFIRMATION'] },
  { label: '受理归档', statuses: ['SUBMITTED', 'ACCEPTED', 'NEEDS_CORRECTION', 'ARCHIVED'] },
]

export type ProgressState = 'completed' | 'current' | 'pending'

/**
 * Takes any string. For FILLING_PORTAL, at place 3, the steps 0 to 2 are completed and 4 and 5
 * pending.
 */
export function taxCorrectionProgress(status: string): { label: string; state: ProgressState }[] {
  // -1 for an unknown status; no place is below or equal to it, so nothing is completed or
  // current.
  const current = TaxCorrectionSteps.findIndex(({ statuses }) => statuses.some((one) => one === status))
  return TaxCorrectionSteps.map(({ label }, place) => ({
    label,
    state: place < current ? 'completed' : place === current ? 'current' : 'pending',
  }))
}

export const TaxCorrectionEventLabels = {
  task_created: '任务已创建',
  workbook_source_bound: '唯一底稿已绑定',
  workbook_loaded: '底稿已载入',
  data_confirmed: '资料确认',
  confirmation_workbook_updated: '确认工作簿已增量更新',
  portal_visual_result_recorded: '门户视觉证据已登记',
  portal_visual_action_resumed: '用户确认后重新签发门户步骤',
  runtime_run_started: '运行时已启动',
  runtime_run_interrupted: '运行时已中断',
  runtime_run_resumed: '运行时已恢复',
  runtime_run_cancelled: '运行时已取消',
  submission_authorized: '提交前即时确认',
  submission_recorded: '用户提交回执已登记',
  acceptance_recorded: '受理结果已登记',
  archived: '审计快照已归档',
} as const
export type TaxCorrectionEventType = keyof typeof TaxCorrectionEventLabels

/**
 * Open to any name, as a report may bring one that has no label here: look it up with a fallback.
 * The name that `taskRuntimeName` falls back on should stay among the keys.
 */
export const TaxCorrectionRuntimeLabels: Readonly<Record<string, string>> = {
  codex: 'Codex',
  opencode: '本地执行引擎',
}

/**
 * Three states for four reported transitions: `started` and `resumed` have no state of their own
 * name.
 */
export const RuntimeRunStatusLabels = { active: '运行中', interrupted: '已中断', cancelled: '已取消' } as const
export type RuntimeRunStatus = keyof typeof RuntimeRunStatusLabels
