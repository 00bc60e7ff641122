/*
 * A process of its own, which `in-own-process.ts` starts for each file: whatever a hostile one does to it, the service
 * goes on. It is plain JavaScript, because compiling the libraries on the way in would take longer than the reading.
 */
import { readFile } from 'node:fs/promises'
import { createRequire } from 'node:module'
import { dirname, join } from 'node:path'
import { Worker } from 'node:worker_threads'
import { decoded } from './decoded.mjs'
import { columnsOf, linesOf } from './page-text.mjs'

/** Far more than anybody is told. */
const longestText = 1_000_000
/** The longest bank statements stay below; more than that would hold up others on its way through the service. */
const longestTable = 4_000_000
const mostCells = 600_000
const mostPages = 60
/** Of a scanned document, and how wide or high a model sees a picture. */
const mostPictures = 3
const pictureSize = 1600
/** Of a document that is read whole. */
const longestDocument = 600
const longestScan = 40
const mostMemory = 700 * 1024 * 1024
const [, , patience] = process.argv

// What is unpacked stands outside of the heap, whose size alone can be limited, so a thread watches the whole.
const watch = `
  const end = () => process.kill(process.pid, 'SIGKILL')
  setInterval(() => process.memoryUsage.rss() > ${mostMemory} && end(), 20)
  setTimeout(end, ${patience})`
new Worker(watch, { eval: true }).unref()

class Unreadable extends Error {}

const openXml = 'application/vnd.openxmlformats-officedocument.'
const readers = {
  'application/pdf': pdfText,
  [`${openXml}wordprocessingml.document`]: wordText,
  [`${openXml}spreadsheetml.sheet`]: workbookText,
  'text/csv': csvText,
  'application/xml': plainText,
  'text/xml': plainText,
  'text/plain': plainText,
  'text/markdown': plainText,
  'application/json': plainText,
}

process.once('disconnect', () => process.exit())
process.once('message', async (task) => process.send(await answerTo(task)))

async function answerTo({ path, type, isWhole, mostRows, everySheet, mostFiles, changes, first, ...part }) {
  if (changes) return cellsOf((cells, file) => cells.withCells(file, changes), path)
  if (first) return cellsOf((cells, file) => ({ sheets: cells.cellsIn(file, { first, ...part }) }), path)
  if (isWhole) return pagesIn(path, type)
  if (type) return contentsOf(path, type)
  if (mostRows) return tablesIn(path, mostRows, everySheet)
  const { xmlFilesIn } = await import('./xml-archive.mjs')
  return xmlFilesIn(path, mostFiles)
}

async function cellsOf(work, path) {
  const cells = await import('./workbook-cells.mjs')
  try {
    return work(cells, await readFile(path))
  } catch (error) {
    return { problem: error instanceof cells.CellProblem ? error.message : problemOf(error) }
  }
}

/**
 * Without zeros and long gaps: patterns that look past a gap try each place of it anew, and would hold up the whole
 * service for a file of nothing else.
 */
const readable = (text) => text.replaceAll('\0', '').replace(/\s{9,}/g, (gap) => (gap.includes('\n') ? '\n\n' : '  '))

async function contentsOf(path, type) {
  if (type.startsWith('image/') && type !== 'image/svg+xml') return pictureIn(path)
  const read = readers[type]
  if (!read) return { problem: problemOfType(type) }
  try {
    const contents = await read(await readFile(path))
    if (typeof contents !== 'string') return { pictures: contents }
    const text = readable(contents).trim().slice(0, longestText)
    return text ? { text } : { problem: '文件中没有文字' }
  } catch (error) {
    return { problem: problemOf(error) }
  }
}

/** Page by page, and how many there are in all; other files than PDF are one. */
async function pagesIn(path, type) {
  if (type !== 'application/pdf') {
    const { text, pictures, problem } = await contentsOf(path, type)
    if (problem) return { problem }
    const pages = pictures ? pictures.map((picture) => ({ picture })) : [{ text }]
    return { pages, count: text?.length === longestText ? 2 : 1 }
  }
  try {
    const document = await openPdf(await readFile(path))
    const pages = []
    let [scans, left] = [0, longestText]
    while (pages.length < Math.min(document.numPages, longestDocument)) {
      const page = await document.getPage(pages.length + 1)
      const text = readable(await textOn(page, columnsOf))
      left -= text.length
      if (left < 0) break
      const isScan = text.length < shortestPage && (await showsPicture(page))
      if (isScan && ++scans > longestScan) break
      pages.push(isScan ? { picture: await pictureOf(document, page) } : { text })
      page.cleanup()
    }
    if (pages.every(({ text }) => text === '')) return { problem: '文件中没有文字' }
    return { pages, count: document.numPages }
  } catch (error) {
    return { problem: problemOf(error) }
  }
}

const problemOf = (error) => (error instanceof Unreadable ? error.message : '文件已损坏，请重新导出后上传')

/** The rows of each sheet by their numbers there, whatever the file is called. */
async function tablesIn(path, mostRows, everySheet) {
  try {
    const file = await readFile(path)
    const isWorkbook = file.subarray(0, 2).toString() === 'PK'
    const tables = isWorkbook ? await sheetsIn(file, everySheet) : [{ sheet: '', data: await csvRows(file) }]
    let [left, isWhole] = [mostRows, true]
    const sheets = tables.map(({ sheet, data }) => {
      const all = data
        .map((cells, index) => ({ line: index + 1, cells: cells.map(cellText) }))
        .filter(({ cells }) => cells.some(Boolean))
      const rows = all.slice(0, left)
      left -= rows.length
      isWhole &&= rows.length === all.length
      return { name: sheet, rows }
    })
    const cells = sheets.flatMap(({ rows }) => rows.flatMap((row) => row.cells))
    const length = cells.reduce((sum, cell) => sum + cell.length, 0)
    if (cells.length > mostCells || length > longestTable) throw new Unreadable('表格内容过多，请拆分后重新上传')
    return { sheets, is_whole: isWhole }
  } catch (error) {
    return { problem: problemOf(error) }
  }
}

function problemOfType(type) {
  if (['application/msword', 'application/vnd.ms-excel', 'application/x-cfb'].includes(type)) {
    return '旧版 Office 或加密的文件无法读取，请去掉密码并另存为 .docx 或 .xlsx 后上传'
  }
  return '无法读取这种文件，请转换为 PDF、Word、Excel、CSV 或图片后上传'
}

/** Small enough for a model, the right way up, and drawn anew. */
async function pictureIn(path) {
  const { default: sharp } = await import('sharp')
  try {
    const picture = sharp(path, { limitInputPixels: 64_000_000 }).rotate()
    const size = { width: pictureSize, height: pictureSize, fit: 'inside', withoutEnlargement: true }
    const drawn = await picture.resize(size).flatten({ background: 'white' }).jpeg({ quality: 85 }).toBuffer()
    return { pictures: [`data:image/jpeg;base64,${drawn.toString('base64')}`] }
  } catch {
    return { problem: '无法读取这张图片，请换成 JPG 或 PNG 后上传' }
  }
}

function plainText(file) {
  return decoded(file.subarray(0, longestText * 4))
}

async function wordText(buffer) {
  const { default: mammoth } = await import('mammoth')
  let text = ''
  const transformDocument = (document) => {
    text = wordsIn(document)
    return { ...document, children: [] }
  }
  await mammoth.convertToHtml({ buffer }, { transformDocument })
  return text
}

const signs = { tab: '\t', break: '\n' }

function wordsIn({ type, value, children = [] }) {
  if (type === 'text') return value
  const parts = children.map(wordsIn)
  if (type === 'tableRow') return rowText(parts.map((cell) => cell.trim()))
  return parts.join('') + (signs[type] ?? (type === 'paragraph' ? '\n\n' : ''))
}

/** In a line of its own, except where a table only holds two texts side by side. */
function rowText(cells) {
  const isLayout = cells.length < 3 && cells.some((cell) => cell.includes('\n'))
  return isLayout ? `${cells.join('\n\n')}\n\n` : `${cells.map((cell) => cell.replace(/\s*\n\s*/g, ' ')).join('\t')}\n`
}

async function csvText(file) {
  const { default: papaparse } = await import('papaparse')
  return tableText(papaparse.parse(plainText(file)).data)
}

async function csvRows(file) {
  if (file.subarray(0, 4).toString('hex') === 'd0cf11e0') throw new Unreadable(problemOfType('application/x-cfb'))
  const text = decoded(file)
  if (text.includes('\0')) throw new Unreadable('这不是表格文件，请上传 .xlsx 或 CSV 文件')
  const { default: papaparse } = await import('papaparse')
  const unguarded = text.replace(guard, '')
  const delimiter = separatorOf(unguarded, papaparse)
  const { data, errors } = papaparse.parse(delimiter === '\t' ? text : unguarded, { delimiter })
  const broken = errors.find(({ type }) => type === 'Quotes')
  // What follows would be taken for one long cell.
  if (broken) throw new Unreadable(`CSV解析失败: 第${broken.row + 1}行的引号不完整，请更正后重新上传`)
  return data
}

/** Banks put tabs around what a spreadsheet would else take for a number; they separate nothing. */
const guard = /(?<=^|[,;|\n]"?)\t|\t(?="?(?:[,;|\r\n]|$))/g

/** The sign by which most cells stand in rows of one width. Titles above the table and texts in it have others. */
function separatorOf(text, papaparse) {
  const cellsInTable = (delimiter) => {
    const counts = new Map()
    for (const { length } of papaparse.parse(text, { delimiter, preview: 100, skipEmptyLines: 'greedy' }).data)
      if (length > 1) counts.set(length, (counts.get(length) ?? 0) + length)
    return Math.max(0, ...counts.values())
  }
  const separators = ['\t', ',', ';', '|'].map((sign) => ({ sign, cells: cellsInTable(sign) }))
  const best = separators.reduce((one, other) => (other.cells > one.cells ? other : one))
  return best.cells > 0 ? best.sign : ','
}

async function sheetsIn(file, everySheet) {
  const { default: readWorkbook, readSheet } = await import('read-excel-file/node')
  if (everySheet) return readWorkbook(file, { parseNumber: asInCsv })
  return [{ sheet: '', data: await readSheet(file, 1, { parseNumber: asInCsv }) }]
}

/** What is too long for a number has lost its end, and looks so in a CSV file too: 1.23456789012346E+19. */
const asInCsv = (text) => {
  const number = Number(text)
  return Math.abs(number) < 1e15 ? String(number) : number.toExponential(14).toUpperCase()
}

async function workbookText(file) {
  const { default: readWorkbook } = await import('read-excel-file/node')
  // 19.99 stands in the file as 19.989999999999998.
  const parseNumber = (text) => String(Number(Number(text).toPrecision(15)))
  const sheets = await readWorkbook(file, { parseNumber })
  return sheets.map(({ sheet, data }) => `【${sheet}】\n${tableText(data)}`).join('\n\n')
}

/** Cells stand apart by a sign that no figure holds: "12,100.00" must stay one amount. */
const tableText = (rows) =>
  rows
    .map((cells) => cells.map(cellText))
    .filter((cells) => cells.some(Boolean))
    .map((cells) => cells.join(' | '))
    .join('\n')

const cellText = (cell) => (cell instanceof Date ? dayOrTime(cell) : String(cell ?? '').trim())

/** A time is a part of a day there, and 05:00 comes as a moment before it. */
const dayOrTime = (date) =>
  new Date(Math.round(date.getTime() / 1000) * 1000).toISOString().replace(/T00:00:00.*|\.\d+Z$/, '')

async function openPdf(file) {
  const { getDocument } = await import('pdfjs-dist/legacy/build/pdf.min.mjs')
  const library = dirname(createRequire(import.meta.url).resolve('pdfjs-dist/package.json'))
  const task = getDocument({
    data: new Uint8Array(file),
    // Without these a Chinese PDF that leaves out its font reads as empty.
    cMapUrl: join(library, 'cmaps/'),
    cMapPacked: true,
    standardFontDataUrl: join(library, 'standard_fonts/'),
    wasmUrl: join(library, 'wasm/'),
    isEvalSupported: false,
    verbosity: 0,
  })
  return task.promise.catch((error) => {
    throw error.name === 'PasswordException' ? new Unreadable('文件有密码保护，请去掉密码后重新上传') : error
  })
}

async function pdfText(file) {
  const document = await openPdf(file)
  const pages = []
  for (let number = 1; number <= Math.min(document.numPages, mostPages); number++) {
    pages.push(await textOn(await document.getPage(number)))
  }
  return pages.some(Boolean) ? pages.join('\n\n') : drawPages(document)
}

async function textOn(page, write = linesOf) {
  const { items } = await page.getTextContent()
  return write(items.filter(({ str }) => str?.trim()))
}

/** A scanned document holds no text, only pictures of it. */
async function drawPages(document) {
  const pictures = []
  for (let number = 1; number <= Math.min(document.numPages, mostPictures); number++) {
    pictures.push(await pictureOf(document, await document.getPage(number)))
  }
  return pictures
}

async function pictureOf(document, page) {
  const { width, height } = page.getViewport({ scale: 1 })
  const viewport = page.getViewport({ scale: pictureSize / Math.max(width, height) })
  const { canvas } = document.canvasFactory.create(viewport.width, viewport.height)
  await page.render({ canvas, viewport }).promise
  return canvas.toDataURL('image/jpeg', 0.85)
}

/** Apps that scan write their own name below each picture. */
const shortestPage = 40

async function showsPicture(page) {
  const { OPS } = await import('pdfjs-dist/legacy/build/pdf.min.mjs')
  const drawing = [OPS.paintImageXObject, OPS.paintInlineImageXObject, OPS.paintImageMaskXObject]
  return (await page.getOperatorList()).fnArray.some((drawn) => drawing.includes(drawn))
}
