import { type VoucherSource, VoucherSourceBadges } from '../bookkeeping/vouchers.ts'

/** The texts that stand beside whatever a model has written. */
export const AI_GENERATED_LABEL = 'AI 生成'
export const AI_DISCLAIMER_GENERAL = '以上内容由人工智能生成，仅供参考，不构成专业意见。'
export const AI_DISCLAIMER_LEGAL = '以上内容由人工智能生成，仅供参考，不构成法律意见。'
export const AI_DISCLAIMER_OCR = '识别结果由人工智能生成，请核对后采用。'
export const AI_DISCLAIMER_FILE = '本文件包含人工智能生成合成内容（AI生成），仅供参考，请人工核对。'
export const AI_DISCLAIMER_LEGAL_REVIEW = '合同审查与合规问答内容由人工智能生成，仅供参考，不构成法律意见。'

/** Of texts that no model has written. */
export const KNOWLEDGE_DISCLAIMER = '以上内容由知识库整理，仅供参考，不构成法律意见。'
export const TEMPLATE_DISCLAIMER = '文本内容由企业选用的模板与条款库生成，仅供参考，不构成法律意见。'
export const RULE_REPORT_DISCLAIMER =
  '以上分析报告由系统按限额与科目规则计算生成，未调用人工智能模型，仅供参考，不构成专业财税意见。'
export const RULE_ANALYSIS_DISCLAIMER =
  '以上分析由系统按账目规则计算生成，未调用人工智能模型，仅供参考，请结合实际情况判断。'
/** The `intent` of answers that no model has written. */
export const BuiltInRules = 'built_in_rules'

export const isAiSourcedEntry = (source: string | null | undefined): boolean =>
  VoucherSourceBadges[source as VoucherSource]?.byAi === true
