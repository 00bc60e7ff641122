import { type LegalDocument, LegalDocumentContent } from '#client/shell/legal-document.tsx'

/** A legal document alone, for everybody to read. */
export const LegalMarkdownPage = ({ docId }: { docId: LegalDocument }) => (
  <main className="min-h-dvh bg-background">
    <div className="mx-auto max-w-3xl px-page-x py-8 md:py-12">
      <LegalDocumentContent docId={docId} />
    </div>
  </main>
)
