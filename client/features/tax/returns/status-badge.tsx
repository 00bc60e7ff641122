import { type Tone, ToneBadge } from '#client/ui/badge.tsx'
import { type TaxFilingFormStatus, TaxFilingFormStatusLabels } from '#domain/tax/returns/forms.ts'

const tones: Readonly<Record<TaxFilingFormStatus, Tone>> = { draft: 'neutral', confirmed: 'primary', filed: 'success' }

export const TaxFilingFormStatusBadge = ({ status }: { status: TaxFilingFormStatus }) => (
  <ToneBadge tone={tones[status]}>{TaxFilingFormStatusLabels[status]}</ToneBadge>
)
