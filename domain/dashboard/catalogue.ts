/** What the home page is made of, each in the order of a page that nobody has arranged. */
export const DashboardSectionCatalogue = [
  { id: 'taxpayer-threshold-alert', label: '纳税人身份提醒' },
  { id: 'tax-compliance-alert', label: '税务合规提醒' },
  { id: 'onboarding-checklist', label: '新手引导清单' },
  { id: 'todos', label: '今日待办' },
  { id: 'financial-health', label: '财务健康概览' },
  { id: 'smart-recommendations', label: '智能建议' },
  { id: 'period-init-alert', label: '期间初始化提醒' },
  { id: 'tax-reminders', label: '申报提醒' },
  { id: 'annual-settlement', label: '汇算清缴提醒' },
  { id: 'kpi-cards', label: '核心指标' },
  { id: 'main-chart', label: '收支趋势图' },
] as const
export type DashboardSectionId = (typeof DashboardSectionCatalogue)[number]['id']

/** It holds the button that opens the editor, so it is shown whatever a layout says. */
export const alwaysVisibleSectionId = 'smart-recommendations' satisfies DashboardSectionId

export const DashboardKpiCatalogue = [
  { id: 'cash', label: '现金及等价物' },
  { id: 'revenue', label: '本月营收' },
  { id: 'expenses', label: '本月支出' },
  { id: 'profit', label: '毛利润' },
  { id: 'pending_entries', label: '待审核凭证' },
  { id: 'ai_generated', label: 'AI 生成凭证' },
  { id: 'unmatched_bank', label: '待匹配流水' },
  { id: 'receivables', label: '应收账款' },
] as const
export type DashboardKpiId = (typeof DashboardKpiCatalogue)[number]['id']

export const dashboardSectionIds: ReadonlySet<string> = new Set(DashboardSectionCatalogue.map(({ id }) => id))
export const dashboardKpiIds: ReadonlySet<string> = new Set(DashboardKpiCatalogue.map(({ id }) => id))
