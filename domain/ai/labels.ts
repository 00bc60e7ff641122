import { type VoucherSource, VoucherSourceBadges } from '../bookkeeping/vouchers.ts'

/** The texts that stand beside whatever a model has written. */
export const AI_GENERATED_LABEL = 'AI 生成'
export const AI_DISCLAIMER_GENERAL = '以上内容由人工智能生成，仅供参考，不构成专业意见。'

export const RULE_ANALYSIS_DISCLAIMER =
  '以上分析由系统按账目规则计算生成，未调用人工智能模型，仅供参考，请结合实际情况判断。'
/** The `intent` of answers that no model has written. */
export const BuiltInRules = 'built_in_rules'

export const isAiSourcedEntry = (source: string | null | undefined): boolean =>
  VoucherSourceBadges[source as VoucherSource]?.byAi === true
