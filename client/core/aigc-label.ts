import type { jsPDF } from 'jspdf'
import { aigcContentProducer, apiBaseUrl } from './settings.ts'
import { SiteHosts } from './sites.ts'

export const AIGC_LABEL_TEXT = 'AI生成合成内容'
export const AIGC_CONTENT_TYPE = 'AI_GENERATED'
export const AIGC_CONTENT_PRODUCER = aigcContentProducer
export const AIGC_NAMESPACE_URI = `${SiteHosts.website.origin || apiBaseUrl}/ns/ai-content-label/1.0/`

export interface AigcLabelInput {
  title?: string
  algorithmName: string
  provider: string
  /** Identifies the generated content, say by the AI review it came from. */
  contentId: string
  /** ISO 8601 in UTC. */
  generatedAt: string
}

/** The members, and their order, of the implicit label in GB 45438-2025. */
export const aigcLabelJson = ({ contentId }: AigcLabelInput): string =>
  JSON.stringify({
    Label: '1',
    ContentProducer: AIGC_CONTENT_PRODUCER,
    ProduceID: contentId,
    ReservedCode1: '',
    ContentPropagator: '',
    PropagateID: '',
    ReservedCode2: '',
  })

const entities: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;', "'": '&apos;' }

const escapeXml = (text: string): string => text.replace(/[&<>"']/g, (character) => entities[character] ?? character)

const inDefaultLanguage = (name: string, text: string): string =>
  `      <dc:${name}><rdf:Alt><rdf:li xml:lang="x-default">${escapeXml(text)}</rdf:li></rdf:Alt></dc:${name}>`

export function buildAigcXmpPacket(input: AigcLabelInput): string {
  const { title, algorithmName, provider, contentId, generatedAt } = input
  const description = [AIGC_LABEL_TEXT, algorithmName, provider, `生成时间：${generatedAt}`].join('；')
  return [
    '<?xpacket begin="\uFEFF" id="W5M0MpCehiHzreSzNTczkc9d"?>',
    '<x:xmpmeta xmlns:x="adobe:ns:meta/">',
    '  <rdf:RDF xmlns:rdf="http://www.w3.org/1999/02/22-rdf-syntax-ns#">',
    `    <rdf:Description rdf:about="" xmlns:dc="http://purl.org/dc/elements/1.1/" xmlns:zelm="${AIGC_NAMESPACE_URI}"`,
    `      zelm:contentType="${AIGC_CONTENT_TYPE}"`,
    `      zelm:label="${escapeXml(AIGC_LABEL_TEXT)}"`,
    `      zelm:algorithmName="${escapeXml(algorithmName)}"`,
    `      zelm:provider="${escapeXml(provider)}"`,
    `      zelm:contentId="${escapeXml(contentId)}"`,
    `      zelm:AIGC="${escapeXml(aigcLabelJson(input))}"`,
    `      zelm:generatedAt="${escapeXml(generatedAt)}">`,
    inDefaultLanguage('title', title || AIGC_LABEL_TEXT),
    inDefaultLanguage('description', description),
    '      <dc:format>application/pdf</dc:format>',
    '    </rdf:Description>',
    '  </rdf:RDF>',
    '</x:xmpmeta>',
    '<?xpacket end="w"?>',
  ].join('\n')
}

/** The writer's own entries: its public setter drops keys that it doesn't know. */
function informationOf(pdf: jsPDF): Record<string, string> | undefined {
  const inner = (pdf as { __private__?: { getDocumentProperties?: () => Record<string, string> } }).__private__
  return inner?.getDocumentProperties?.()
}

/** Marks a PDF as written by AI in a way that machines can read. Call it before anything is drawn. */
export function labelAigcPdf(pdf: jsPDF, input: AigcLabelInput): void {
  const information = informationOf(pdf)
  if (!information) throw new Error('PDF 生成器不支持写入 AIGC Document Information Dictionary')
  information.AIGC = aigcLabelJson(input)
  const { title, contentId, algorithmName, provider } = input
  pdf.setProperties({
    ...(title && { title }),
    subject: `${AIGC_CONTENT_TYPE}｜${AIGC_LABEL_TEXT}`,
    author: AIGC_CONTENT_PRODUCER,
    keywords: [
      'AIGC',
      AIGC_CONTENT_TYPE,
      AIGC_LABEL_TEXT,
      AIGC_CONTENT_PRODUCER,
      contentId,
      algorithmName,
      provider,
    ].join(','),
    creator: 'Zelmora AI 内容标识器',
  })
  // As it is: with a namespace the writer would wrap the packet and escape it once more.
  pdf.addMetadata(buildAigcXmpPacket(input), true)
}
