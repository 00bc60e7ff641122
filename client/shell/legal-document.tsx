/*
 * Fetches a legal text as Markdown and renders it, with a waiting line before it and a message
 * with a retry button when it fails. The query is keyed by document, so each text is cached
 * separately.
 */
import { useQuery } from '@tanstack/react-query'
import { Button } from '#client/ui/button.tsx'
import { lazyPart } from '#client/ui/lazy-part.tsx'

/** The file's name without its ending. */
export type LegalDocument = 'terms' | 'privacy'

/**
 * The renderer is imported on demand, so it needn't be loaded until a text is shown.
 */
const Markdown = lazyPart(async () => (await import('./markdown.tsx')).Markdown)

/** A file beside the client, not an answer of the service. */
async function readText(docId: LegalDocument, signal: AbortSignal): Promise<string> {
  const response = await fetch(`/docs/${docId}.md`, { signal })
  // `fetch` resolves on a 404 or 500 too; without this check the body of an error answer would be
  // shown as the legal text.
  if (!response.ok) throw new Error(`no ${docId}: ${response.status}`)
  return response.text()
}

const typography =
  'text-body leading-relaxed [&_h1]:text-xl [&_h2]:mt-4 [&_h2]:text-base [&_h3]:mt-1 [&_table]:my-1 [&_table]:text-sm'

interface LegalDocumentContentProps {
  docId: LegalDocument
  /** Inside a form, where a link would lead away from what was typed. */
  hasPlainLinks?: boolean
}

export function LegalDocumentContent({ docId, hasPlainLinks = false }: LegalDocumentContentProps) {
  const { data, isError, refetch } = useQuery({
    queryKey: ['legal-document', docId],
    // Passing the signal on lets the query cancel the download when nobody needs it any more.
    queryFn: ({ signal }) => readText(docId, signal),
    retry: false,
  })
  // Has to come before the check for data: after a failed first load `data` is undefined as well,
  // and the waiting line would stay for good.
  if (isError) {
    return (
      <div className="grid justify-items-start gap-3 text-sm">
        <p role="alert" className="text-destructive">
          法律文件暂不可用，请稍后重试。
        </p>
        <Button type="button" variant="outline" size="sm" onClick={() => void refetch()}>
          重试
        </Button>
      </div>
    )
  }
  if (data === undefined) {
    return (
      <p role="status" aria-live="polite" className="text-muted-foreground text-sm">
        加载法律文件...
      </p>
    )
  }
  return (
    <article className={typography}>
      <Markdown hasPlainLinks={hasPlainLinks}>{data}</Markdown>
    </article>
  )
}
