/*
 * Shows the privacy document and writes the page's fixed metadata.
 */
import { LegalMarkdownPage } from './legal-markdown-page.tsx'
import { seoPresets, useSEO } from './seo.ts'

export default function Privacy() {
  useSEO(seoPresets.privacy)
  return <LegalMarkdownPage docId="privacy" />
}
