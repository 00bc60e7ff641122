/*
 * Shows a legal document in a dialog that its owner opens and closes, and holds the titles that
 * links to these documents share.
 */
import { type LegalDocument, LegalDocumentContent } from '#client/shell/legal-document.tsx'
import { Dialog, DialogContent, DialogTitle } from '#client/ui/dialog.tsx'

/**
 * The Record type demands a title for each LegalDocument, so a new kind does not compile without
 * one.
 */
export const legalTitles: Record<LegalDocument, string> = { terms: '用户服务协议', privacy: '隐私政策' }

interface LegalDocumentDialogProps {
  document: LegalDocument
  open: boolean
  onOpenChange: (open: boolean) => void
}

export const LegalDocumentDialog = ({ document, open, onOpenChange }: LegalDocumentDialogProps) => (
  <Dialog open={open} onOpenChange={onOpenChange}>
    <DialogContent aria-describedby={undefined}>
      <DialogTitle className="sr-only">{legalTitles[document]}</DialogTitle>
      <LegalDocumentContent docId={document} hasPlainLinks />
    </DialogContent>
  </Dialog>
)
