/**
 * Types the virtual help index: one default object whose documents carry the texts to search and
 * their regions.
 */
declare module 'virtual:help-documents' {
  import type { JurisdictionCode } from '#domain/jurisdictions/index.ts'

  export interface HelpDocument {
    path: string
    title: string
    description: string
    headings: string[]
    keywords: string[]
    body: string
    regions: JurisdictionCode[]
  }

  const HelpDocumentIndex: { documents: HelpDocument[] }
  export default HelpDocumentIndex
}
