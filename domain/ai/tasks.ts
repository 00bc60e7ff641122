import type { Option } from '../options.ts'
import type { AITaskType } from './api.ts'

/** What models are asked for, in the order in which operators set them up. */
export const AITaskTypeOptions: readonly Option<AITaskType>[] = [
  { value: 'bookkeeping', label: '智能记账' },
  { value: 'embedding', label: '向量嵌入' },
  { value: 'ocr', label: 'OCR 识别' },
  { value: 'compliance_qa', label: '合规问答' },
  { value: 'contract_review', label: '合同审查' },
  { value: 'system_one', label: '系统一判定层' },
  { value: 'all', label: '通用 (Fallback)' },
]

/** What holds where nobody has set anything else. */
export const AITaskDefaults: Readonly<Record<AITaskType, { temperature: number; max_tokens: number }>> = {
  bookkeeping: { temperature: 0.2, max_tokens: 4096 },
  ocr: { temperature: 0.1, max_tokens: 2048 },
  compliance_qa: { temperature: 0.2, max_tokens: 4096 },
  contract_review: { temperature: 0.2, max_tokens: 8192 },
  embedding: { temperature: 0, max_tokens: 512 },
  system_one: { temperature: 0, max_tokens: 4096 },
  all: { temperature: 0.3, max_tokens: 4096 },
}
