/*
 * Shows the status of a return as a badge, worded by the shared labels.
 */
import { StateBadge } from '#client/ui/state-badge.tsx'
import { type TaxFilingFormStatus, TaxFilingFormStatusLabels } from '#domain/tax/returns/forms.ts'

export const TaxFilingFormStatusBadge = ({ status }: { status: TaxFilingFormStatus }) => (
  <StateBadge>{TaxFilingFormStatusLabels[status]}</StateBadge>
)
