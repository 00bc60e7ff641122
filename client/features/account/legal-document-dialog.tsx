import { useQuery } from '@tanstack/react-query'
import { Dialog, DialogContent, DialogTitle } from '#client/ui/dialog.tsx'
import { ErrorState } from '#client/ui/error-state.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'

export type LegalDocument = 'terms' | 'privacy'

export const legalTitles: Record<LegalDocument, string> = { terms: '用户服务协议', privacy: '隐私政策' }

/** Every build brings the help centre's pages along, so the text is there on this page's own address. */
async function readText(document: LegalDocument, signal: AbortSignal): Promise<HTMLElement> {
  const response = await fetch(`/legal/${document}.html`, { signal })
  const text = new DOMParser().parseFromString(await response.text(), 'text/html').querySelector('main')
  if (!response.ok || !text) throw new Error(`no ${document}: ${response.status}`)
  // They would lead away from what the reader was filling in.
  for (const link of text.querySelectorAll('a')) link.replaceWith(...link.childNodes)
  return text
}

const typography =
  'text-body leading-relaxed [&_h1]:mb-3 [&_h1]:font-semibold [&_h1]:text-lg [&_h2]:mt-5 [&_h2]:mb-1 [&_h2]:font-medium'

function LegalDocumentContent({ document }: { document: LegalDocument }) {
  const { data, isError, refetch } = useQuery({
    queryKey: ['legal-document', document],
    queryFn: ({ signal }) => readText(document, signal),
  })
  if (isError) {
    return (
      <ErrorState title="无法读取协议" message="请检查网络后重试。" onRetry={() => void refetch()} variant="inline" />
    )
  }
  if (!data) return <LoadingIndicator size="large" tone="muted" className="h-40" />
  return <article ref={(place) => place?.replaceChildren(...data.cloneNode(true).childNodes)} className={typography} />
}

interface LegalDocumentDialogProps {
  document: LegalDocument
  open: boolean
  onOpenChange: (open: boolean) => void
}

export const LegalDocumentDialog = ({ document, open, onOpenChange }: LegalDocumentDialogProps) => (
  <Dialog open={open} onOpenChange={onOpenChange}>
    <DialogContent aria-describedby={undefined}>
      <DialogTitle className="sr-only">{legalTitles[document]}</DialogTitle>
      <LegalDocumentContent document={document} />
    </DialogContent>
  </Dialog>
)
