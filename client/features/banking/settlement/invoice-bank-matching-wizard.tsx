import { useRef, useState } from 'react'
import { Dialog, DialogContent, DialogDescription, DialogHeader, DialogTitle } from '#client/ui/dialog.tsx'
import {
  InvoiceMatchConfigStep,
  InvoiceMatchPreviewStep,
  InvoiceMatchResultStep,
  type Tolerances,
} from './invoice-match-steps.tsx'
import { type InvoiceMatchAnswer, isPreview, useInvoiceBankMatching } from './use-invoice-bank-matching.ts'

interface InvoiceBankMatchingWizardProps {
  open: boolean
  onOpenChange: (open: boolean) => void
}

const numberIn = (text: string): number => Number(text) || 0

/** Suggests which payments belong to which purchase invoices, and keeps the pairs once somebody has confirmed them. */
export function InvoiceBankMatchingWizard({ open, onOpenChange }: InvoiceBankMatchingWizardProps) {
  const [tolerances, setTolerances] = useState<Tolerances>({ days: '30', percent: '1', score: '70' })
  /** Which says where the wizard stands: at its beginning, at suggestions or at their end. */
  const [answer, setAnswer] = useState<InvoiceMatchAnswer | null>(null)
  const { matchAsync, isLoading } = useInvoiceBankMatching()
  const visit = useRef(0)
  const match = async (auto_create: boolean) => {
    const present = visit.current
    const next = await matchAsync({
      date_tolerance_days: numberIn(tolerances.days),
      amount_tolerance_percent: numberIn(tolerances.percent) / 100,
      min_score: numberIn(tolerances.score),
      auto_create,
    }).catch(() => null)
    // One that comes after the dialog was closed opens no step any more.
    if (next && present === visit.current) setAnswer(next)
  }
  const change = (isOpen: boolean) => {
    visit.current += 1
    setAnswer(null)
    onOpenChange(isOpen)
  }
  return (
    <Dialog open={open} onOpenChange={change}>
      <DialogContent className={answer && isPreview(answer) ? 'max-w-5xl' : undefined}>
        <DialogHeader>
          <DialogTitle>发票智能匹配</DialogTitle>
          <DialogDescription>自动匹配进项发票与银行流水，节省手工对账时间</DialogDescription>
        </DialogHeader>
        {!answer ? (
          <InvoiceMatchConfigStep
            tolerances={tolerances}
            onChange={setTolerances}
            isBusy={isLoading}
            onStart={() => void match(false)}
          />
        ) : isPreview(answer) ? (
          <InvoiceMatchPreviewStep
            preview={answer}
            isBusy={isLoading}
            onBack={() => setAnswer(null)}
            onConfirm={() => void match(true)}
          />
        ) : (
          <InvoiceMatchResultStep outcome={answer} onClose={() => change(false)} />
        )}
      </DialogContent>
    </Dialog>
  )
}
