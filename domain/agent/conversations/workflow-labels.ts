/**
 * Maps codes of workflows, workflow actions and answer kinds to Chinese display text; the footer
 * map has no tax_annual_report or data_operations, so its readers need a fallback.
 */
export const WorkflowLabels = {
  bookkeeping: '记账',
  compliance_qa: '法律',
  contract_review: '合同',
  expense_claim: '报销',
  tax_filing: '报税',
  tax_annual_report: '税务年报',
  general: '通用',
  data_operations: '新任务',
} as const

export const WorkflowActionLabels = {
  start: '开始流程',
  continue: '继续当前流程',
  switch: '已切换流程',
  clarify: '需要确认流程',
} as const

/** Of what kind an answer is. */
export const ModuleFooterLabels = {
  bookkeeping: '智能记账',
  compliance_qa: '法律问答',
  contract_review: '合同审查',
  expense_claim: '报销管理',
  tax_filing: '报税申报',
  general: '通用',
} as const
