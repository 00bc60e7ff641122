const SuggestionSources = ['habit', 'rag', 'ai'] as const
export type SuggestionSource = (typeof SuggestionSources)[number]

/** What the assistant has read from a receipt, for a line of an expense claim. Whatever it couldn't read is empty. */
export interface ReceiptReading {
  prefilled_item?: { expense_date: string; amount: string; description: string; invoice_number: string }
  attachment_url?: string
  fields?: {
    seller_name: string
    buyer_name: string
    seller_tax_id: string
    buyer_tax_id: string
    tax_rate: string
    tax_amount: string
    total_amount: string
    items: { description: string }[]
  }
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
