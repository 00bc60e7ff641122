/*
 * Applies the search settings of the `terms` preset, then renders the markdown document with the
 * id `terms`.
 */
import { LegalMarkdownPage } from './legal-markdown-page.tsx'
import { seoPresets, useSEO } from './seo.ts'

export default function Terms() {
  useSEO(seoPresets.terms)
  return <LegalMarkdownPage docId="terms" />
}
