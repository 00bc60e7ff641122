import { type VoucherSource, VoucherSourceBadges } from '../bookkeeping/vouchers.ts'

/** The texts that stand beside whatever a model has written. */
export const AI_GENERATED_LABEL = 'AI 生成'
export const AI_DISCLAIMER_GENERAL = '以上内容由人工智能生成，仅供参考，不构成专业意见。'

export const isAiSourcedEntry = (source: string | null | undefined): boolean =>
  VoucherSourceBadges[source as VoucherSource]?.byAi === true
