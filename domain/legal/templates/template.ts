import type { Option } from '../../options.ts'

export const ContractTemplateCategories = [
  { value: 'sales', label: '销售' },
  { value: 'hr', label: '人力资源' },
  { value: 'lease', label: '租赁' },
  { value: 'partnership', label: '合作' },
  { value: 'finance', label: '财务' },
  { value: 'legal', label: '法律' },
  { value: 'procurement', label: '采购' },
  { value: 'other', label: '其他' },
] as const satisfies readonly Option[]
export type ContractTemplateCategory = (typeof ContractTemplateCategories)[number]['value']

export interface ContractTemplateVariable {
  name: string
  label: string
  type: 'text' | 'number' | 'date' | 'boolean'
  required: boolean
  options?: readonly string[]
  description?: string
  /** Of a number. */
  most?: number
  /** "workspace." and a field of the company's record. */
  auto_fill_from?: string
}

export interface ContractTemplate {
  id: string
  name: string
  description: string
  category: ContractTemplateCategory
  version: number
  contract_type: string
  variables: readonly ContractTemplateVariable[]
  /**
   * Lines as papers mark them. "{{name}}" stands for a value, "{{name:amount}}" for one that is written out too,
   * "{{name?with|without}}" for a switch, and "{{clauses}}" for what is added.
   */
  content: string
}

export interface ContractClause {
  id: string
  name: string
  clause_type: string
  risk_level?: 'high'
  content: string
}

export type ContractValues = Readonly<Record<string, string | number | boolean | null>>

export interface ContractValidationResult {
  ok: boolean
  errors: string[]
}

export interface GeneratedContract {
  content: string
  warnings: string[]
  template_name: string
}
