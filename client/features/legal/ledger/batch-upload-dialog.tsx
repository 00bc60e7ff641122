import type { ContractDraft } from '#domain/legal/contracts/draft.ts'

interface BatchUploadDialogProps {
  isOpen: boolean
  onClose: () => void
  /** For a file that lacks something: its draft goes on in the form. */
  onFill: (draft: ContractDraft) => void
}

export const BatchUploadDialog = (_: BatchUploadDialogProps) => null
