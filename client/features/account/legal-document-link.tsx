/*
 * A link to a legal document that either opens its page or, on phones and in the native shell,
 * shows the text in a dialog on the spot.
 */
import { type MouseEvent, useState } from 'react'
import { ExternalLink, isPlainPress } from '#client/shell/external-link.tsx'
import type { LegalDocument } from '#client/shell/legal-document.tsx'
import { docsPageUrl, isNativeShellPlatform } from '#client/shell/site-links.ts'
import { useIsMobile } from '#client/ui/use-is-mobile.ts'
import { entryLink } from './entry-layout.tsx'
import { LegalDocumentDialog, legalTitles } from './legal-document-dialog.tsx'

/** On a phone the text opens over the form: another page would take the place of what was typed. */
export function LegalDocumentLink({ document }: { document: LegalDocument }) {
  // The hook stands first, so || cannot skip it between renders.
  const opensHere = useIsMobile() || isNativeShellPlatform()
  const [isOpen, setOpen] = useState(false)
  const read = (event: MouseEvent) => {
    // Other presses, and all presses on larger screens, are left to the link itself.
    if (!opensHere || !isPlainPress(event)) return
    event.preventDefault()
    setOpen(true)
  }
  return (
    <>
      <ExternalLink href={docsPageUrl(document)} onClick={read} className={entryLink}>
        《{legalTitles[document]}》
      </ExternalLink>
      <LegalDocumentDialog document={document} open={isOpen} onOpenChange={setOpen} />
    </>
  )
}
