import type { InvoiceFields } from './inputs.ts'

const SuggestionSources = ['habit', 'rag', 'ai'] as const
export type SuggestionSource = (typeof SuggestionSources)[number]

/** What the assistant has read from a receipt, for a line of an expense claim. Whatever it couldn't read is empty. */
export interface ReceiptReading {
  prefilled_item?: { expense_date: string; amount: string; description: string; invoice_number: string }
  attachment_url?: string
  fields?: InvoiceFields
  suggestion_source?: SuggestionSource
  suggestion_explanation?: string
  suggestion_evidence_count?: number
}

/** Under which heading an expense belongs. */
export interface CategorySuggestion {
  suggested_category_id?: string | null
  suggested_category_name?: string | null
  source?: SuggestionSource
  evidence_count?: number
}
