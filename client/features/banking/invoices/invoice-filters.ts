import { useState } from 'react'
import { useSearchParams } from 'react-router'
import { type InvoiceDirection, InvoiceDirectionLabels, InvoiceDirections } from '#domain/banking/invoices/invoice.ts'
import type { DateRange } from '#domain/date-presets.ts'

export interface InvoiceFilters {
  direction: InvoiceDirection | 'all'
  search: string
  days: DateRange
}

export const InvoiceDirectionFilters = [
  { value: 'all', label: '全部' },
  { value: 'output', label: `${InvoiceDirectionLabels.output}发票` },
  { value: 'input', label: `${InvoiceDirectionLabels.input}发票` },
] as const

const directionIn = (text: string | null) => InvoiceDirections.find((direction) => direction === text) ?? 'all'

const filtersIn = (link: URLSearchParams): InvoiceFilters => ({
  direction: directionIn(link.get('direction')),
  search: link.get('search') ?? '',
  days: { startDate: link.get('date_from') ?? '', endDate: link.get('date_to') ?? '' },
})

/** A link may bring filters, such as one customer's invoices; from then on they are the page's own. */
export function useInvoiceFilters() {
  const [parameters, setParameters] = useSearchParams()
  const link = parameters.toString()
  const [taken, setTaken] = useState(link)
  const [filters, setFilters] = useState(() => filtersIn(parameters))
  if (link !== taken) {
    setTaken(link)
    if (link) setFilters(filtersIn(parameters))
  }
  const change = (changes: Partial<InvoiceFilters>) => {
    setFilters((present) => ({ ...present, ...changes }))
    // The same link counts again when it is followed again.
    if (link) setParameters({}, { replace: true })
  }
  return { filters, change }
}
