/*
 * Writes the AI label into a real PDF with jsPDF and reads it back with pdf-lib, then parses the
 * XMP packet by itself as XML. The input's title holds characters that XML reserves, so both ways
 * also test the escaping.
 */
import { jsPDF } from 'jspdf'
import { decodePDFRawStream, PDFDict, PDFDocument, PDFHexString, PDFName, type PDFRawStream, PDFString } from 'pdf-lib'
import { expect, it } from 'vitest'
import { type AigcLabelInput, aigcLabelJson, buildAigcXmpPacket, labelAigcPdf } from './aigc-label.ts'

const input: AigcLabelInput = {
  title: '合同 <A> & "B"',
  algorithmName: '合同审查',
  provider: '示例模型',
  contentId: 'review-7',
  generatedAt: '2026-12-23T04:00:00Z',
}

/**
 * Compared as text, so the order of the members counts as much as their values.
 */
const label =
  '{"Label":"1","ContentProducer":"Zelmora","ProduceID":"review-7","ReservedCode1":"","ContentPropagator":"","PropagateID":"","ReservedCode2":""}'

it('can be read back from the finished PDF', async () => {
  const pdf = new jsPDF()
  labelAigcPdf(pdf, input)
  pdf.text('report', 10, 10)
  // By default pdf-lib renews some of the document information while loading; switched off, the
  // test sees what the writer left.
  const read = await PDFDocument.load(pdf.output('arraybuffer'), { updateMetadata: false })
  const information = read.context.lookup(read.context.trailerInfo.Info, PDFDict)
  // The entry may be stored as a literal or a hexadecimal string; both decode the same way.
  const entry = information.lookup(PDFName.of('AIGC'), PDFString, PDFHexString)
  expect(entry.decodeText()).toBe(label)
  expect(read.getTitle()).toBe(input.title)
  expect(read.getSubject()).toBe('AI_GENERATED｜AI生成合成内容')
  expect(read.getKeywords()).toBe('AIGC,AI_GENERATED,AI生成合成内容,Zelmora,review-7,合同审查,示例模型')
  const metadata = read.catalog.lookup(PDFName.of('Metadata')) as PDFRawStream
  const packet = new Uint8Array(decodePDFRawStream(metadata).decode())
  expect(new TextDecoder('utf-8', { ignoreBOM: true }).decode(packet)).toContain(buildAigcXmpPacket(input))
})

it('is well-formed whatever the title holds', () => {
  const packet = buildAigcXmpPacket(input)
  expect(packet).toMatch(/^<\?xpacket begin="\uFEFF"/)
  expect(packet).toMatch(/<\?xpacket end="w"\?>$/)
  const xml = new DOMParser().parseFromString(packet, 'text/xml')
  expect(xml.querySelector('parsererror')).toBeNull()
  expect(xml.getElementsByTagName('dc:title')[0]?.textContent).toBe(input.title)
  // The JSON is full of quotes, so it survives inside an attribute only when they are escaped.
  expect(xml.getElementsByTagName('rdf:Description')[0]?.getAttribute('zelm:AIGC')).toBe(aigcLabelJson(input))
  expect(buildAigcXmpPacket({ ...input, title: undefined })).toContain('>AI生成合成内容</rdf:li></rdf:Alt></dc:title>')
})
