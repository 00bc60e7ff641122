import type { jsPDF } from 'jspdf'

/*
 * Noto Sans SC with every character of the basic Chinese block. Its licence stands beside it.
 */
const address = new URL('../../../assets/font/noto-sans-sc.ttf.gz', import.meta.url).href
const fontName = 'NotoSansSC'

let loading: Promise<string> | undefined

/** As the text of single bytes that the PDF writer wants. */
async function load(): Promise<string> {
  const response = await fetch(address)
  if (!response.ok || !response.body) throw new Error(`the font answers ${response.status}`)
  const unpacked = response.body.pipeThrough(new DecompressionStream('gzip'))
  const bytes = new Uint8Array(await new Response(unpacked).arrayBuffer())
  const parts: string[] = []
  for (let start = 0; start < bytes.length; start += 8192) {
    parts.push(String.fromCharCode(...bytes.subarray(start, start + 8192)))
  }
  return parts.join('')
}

/** Makes the one font of all our PDFs the document's own. It is fetched once, and again after a failure. */
export async function loadCjkFont(pdf: jsPDF): Promise<void> {
  loading ??= load().catch((error: unknown) => {
    loading = undefined
    throw error
  })
  pdf.addFileToVFS(`${fontName}.ttf`, await loading)
  for (const style of ['normal', 'bold']) pdf.addFont(`${fontName}.ttf`, fontName, style)
  pdf.setFont(fontName)
}
