/** Where something learnt stands. Another state shows as its code. */
export const LearningLifecycleLabels: Readonly<Record<string, string>> = {
  warming: '积累中',
  active: '可用于推荐',
  disabled: '已停用',
  redacted: '内容已删除',
  legacy_disabled: '历史数据未启用',
}

/** What a case was learnt from. */
export const LearningSourceActionLabels = {
  journal_posted: '凭证过账',
  expense_claim_submitted: '报销提交',
  contract_review_confirmed: '合同复核确认',
} as const
export type LearningSourceAction = keyof typeof LearningSourceActionLabels

export const formatLearningRate = (rate: number | null): string =>
  rate === null ? '暂无数据' : `${Math.round(rate * 100)}%`
