/*
 * Reads and changes cells of an .xlsx file directly in its unpacked XML. `opened` unpacks the
 * parts and finds the sheets, shared texts and date styles; both exported functions begin with it.
 * `cellsIn` only reads, while `withCells` has `editSheet` gather edits as ranges in the text of a
 * sheet, lets `edited` cut them in, and packs the parts again. Those ranges count from the XML as
 * it was parsed, so they are collected in full before the first is applied. Nothing is kept
 * between calls.
 */
import { strFromU8, strToU8, unzipSync, zipSync } from 'fflate'
import { SaxesParser } from 'saxes'

/** Unpacked. */
const largestWorkbook = 100_000_000

/**
 * Its message reaches the person as it stands; `reader.mjs` turns other errors from here into a
 * general one.
 */
export class CellProblem extends Error {}

function opened(file) {
  let size = 0
  const parts = unzipSync(file, {
    // Each part is counted by the size the archive states before it is unpacked, so the one that
    // passes the limit stops the work first.
    filter: ({ originalSize }) => {
      size += originalSize
      if (size > largestWorkbook) throw new CellProblem('工作簿解压后过大，请拆分后重新上传')
      return true
    },
  })
  // An absent part reads as empty text, in which `elementsOf` and `textsIn` find nothing, so a
  // workbook without shared texts or styles still opens.
  const textOf = (name) => (parts[name] ? strFromU8(parts[name]) : '')
  const book = elementsOf(textOf('xl/workbook.xml'))
  const isFrom1904 = ['1', 'true'].includes(book.find(({ local }) => local === 'workbookPr')?.attributes.date1904)
  const known = {
    texts: textsIn(textOf('xl/sharedStrings.xml'), 'si'),
    isDate: dateStyles(textOf('xl/styles.xml')),
    firstDay: isFrom1904 ? Date.UTC(1904, 0, 1) : Date.UTC(1899, 11, 30),
  }
  const sheets = new Map(
    book
      .filter(({ local }) => local === 'sheet')
      .map(({ attributes }) => [attributes.name, targetOf(textOf, 'xl/workbook.xml', relationIn(attributes))]),
  )
  // A sheet counts as missing when its name is unknown or its part is not in the archive; the
  // message lists the names there are.
  const pathOf = (sheet) => {
    const path = sheets.get(sheet)
    if (path && parts[path]) return path
    throw new CellProblem(`工作簿中没有工作表“${sheet}”，现有：${[...sheets.keys()].join('、')}`)
  }
  return { parts, textOf, book, known, sheets, pathOf }
}

/** So many filled rows of each sheet, or of one, from a row on; `next` is where the others begin. */
export function cellsIn(file, { sheet, first, most }) {
  const { textOf, known, sheets, pathOf } = opened(file)
  return (sheet ? [sheet] : [...sheets.keys()]).map((name) => {
    const xml = textOf(pathOf(name))
    const elements = elementsOf(xml)
    const data = elements.find(({ local }) => local === 'sheetData')
    // A formula without a stored result has no text but stays in the list, so that its cell is not
    // taken for empty. Rows left without cells are dropped before `most` is counted.
    const rows = (data ? rowsOf(elements, data) : [])
      .filter(({ number }) => number >= first)
      .map(({ number, cells }) => ({
        number,
        cells: cells
          .map((cell) => ({ column: cell.column, hasFormula: cell.hasFormula, text: shownIn(xml, cell, known) }))
          .filter(({ text, hasFormula }) => text || hasFormula),
      }))
      .filter(({ cells }) => cells.length > 0)
    // With `most` 2 and filled rows 3, 5 and 9, rows 3 and 5 are returned and `next` is 9. It is
    // undefined when nothing is left.
    return { name, rows: rows.slice(0, most), next: rows[most]?.number }
  })
}

/**
 * A workbook with other values in some of its cells, and what stood there. Everything else in the file stays as it is,
 * down to the order of its parts, apart from the results of formulas: those are reckoned anew when somebody opens it.
 */
export function withCells(file, changes) {
  const { parts, textOf, book, known, sheets, pathOf } = opened(file)
  const before = new Map()
  // All changes to one sheet go through `editSheet` together, because their places are measured in
  // the same XML.
  for (const sheet of new Set(changes.map((change) => change.sheet))) {
    const path = pathOf(sheet)
    const xml = textOf(path)
    const wanted = changes.filter((change) => change.sheet === sheet)
    const edited = editSheet(xml, wanted, tablesOf(textOf, path, xml), known)
    // Keyed by the change itself: `editSheet` works in the order of the cells, and the answer must
    // follow the order of `changes`.
    for (const [change, value] of edited.before) before.set(change, value)
    parts[path] = strToU8(edited.xml)
  }
  // `textOf` reads from `parts` again, so sheets edited above keep their edits. The others are
  // treated too, since their formulas may refer to a changed cell.
  for (const path of sheets.values()) if (parts[path]) parts[path] = strToU8(withoutResults(textOf(path)))
  parts['xl/workbook.xml'] = strToU8(reckonedOnLoad(textOf('xl/workbook.xml'), book))
  return { before: changes.map((change) => before.get(change)), content: zipSync(parts) }
}

/** Each element with its place in the text. Names are without the prefix that a file may give them. */
function elementsOf(xml) {
  const found = []
  const open = []
  const parser = new SaxesParser()
  parser.on('error', (error) => {
    throw error
  })
  parser.on('opentag', ({ name, attributes, isSelfClosing }) => {
    // The parser stands just behind the tag here, and XML allows no bare `<` within one, so the
    // last `<` is where it begins. `start` to `end` spans the element, `inner` to `innerEnd` its
    // content.
    const start = xml.lastIndexOf('<', parser.position - 1)
    const element = { name, local: localOf(name), attributes, isSelfClosing, start, inner: parser.position }
    found.push(element)
    open.push(element)
  })
  parser.on('closetag', () => {
    const element = open.pop()
    element.end = parser.position
    element.innerEnd = element.isSelfClosing ? element.inner : xml.lastIndexOf('<', parser.position - 1)
  })
  if (xml) parser.write(xml).close()
  return found
}

/**
 * Without a colon `indexOf` gives -1, so the slice starts at 0 and the name stays whole;
 * `prefixOf` then gives an empty prefix. `x:row` splits into `x:` and `row`.
 */
const localOf = (name) => name.slice(name.indexOf(':') + 1)
const prefixOf = (name) => name.slice(0, name.indexOf(':') + 1)

/** `r:id`, whatever the prefix is. */
const relationIn = (attributes) => Object.entries(attributes).find(([name]) => name.endsWith(':id'))?.[1]

/** Where a relation of a part leads. */
function targetOf(textOf, part, id) {
  const relation = relationsOf(textOf, part).find(({ attributes }) => attributes.Id === id)
  return relation && pathFrom(part, relation.attributes.Target)
}
/**
 * The relations of `xl/worksheets/sheet1.xml` stand in `xl/worksheets/_rels/sheet1.xml.rels`.
 */
const relationsOf = (textOf, part) =>
  elementsOf(textOf(part.replace(/([^/]+)$/, '_rels/$1.rels'))).filter(({ local }) => local === 'Relationship')
/**
 * Resolved like a link: `../tables/table1.xml` from `xl/worksheets/sheet1.xml` gives
 * `xl/tables/table1.xml`, and a target with a leading slash counts from the root of the archive.
 */
const pathFrom = (part, target) => new URL(target, `file:///${part}`).pathname.slice(1)

/** The rows with the titles of tables, which Excel has also elsewhere: changed here alone, it calls the file broken. */
function tablesOf(textOf, path, xml) {
  if (!/tablePart\b/.test(xml)) return []
  return relationsOf(textOf, path)
    .filter(({ attributes }) => attributes.Type?.endsWith('/table'))
    .flatMap(({ attributes }) => {
      const [table] = elementsOf(textOf(pathFrom(path, attributes.Target)))
      const area = table && areaOf(table.attributes.ref)
      // Only the title row is kept: a table over A1:D10 gives A1:D1. One with a `headerRowCount`
      // of 0 has no titles to protect.
      return area && table.attributes.headerRowCount !== '0' ? [{ ...area, bottom: area.top }] : []
    })
}

/**
 * Letters are digits to the base of 26 that start at 1: AB is 1 × 26 + 2 = 28.
 */
const columnOf = (letters) => [...letters].reduce((sum, letter) => sum * 26 + letter.charCodeAt(0) - 64, 0)
function placeOf(cell) {
  const [, letters, row] = /^\$?([A-Z]{1,3})\$?(\d{1,7})$/.exec(cell) ?? []
  return letters ? { column: columnOf(letters), row: Number(row) } : undefined
}
/**
 * A single cell such as B2 is its own opposite corner. Without a readable first corner there is no
 * area, and callers have to pass over undefined.
 */
function areaOf(ref = '') {
  const [first, last] = ref.split(':').map(placeOf)
  if (!first) return undefined
  return { left: first.column, top: first.row, right: (last ?? first).column, bottom: (last ?? first).row }
}
const lies = ({ column, row }, { left, top, right, bottom }) =>
  column >= left && column <= right && row >= top && row <= bottom

/** The texts of elements, such as those that several cells share, without the reading aids of Japanese ones. */
function textsIn(xml, whole) {
  const texts = []
  let [text, isRead, aids] = ['', false, 0]
  const parser = new SaxesParser()
  parser.on('opentag', ({ name }) => {
    const local = localOf(name)
    if (local === whole) text = ''
    if (local === 'rPh') aids++
    // Only a `t` outside of any `rPh` is read. Shared texts may come in several formatted pieces,
    // which are joined until the whole element closes.
    isRead = local === 't' && aids === 0
  })
  parser.on('text', (piece) => {
    if (isRead) text += piece
  })
  parser.on('closetag', ({ name }) => {
    const local = localOf(name)
    if (local === whole) texts.push(text)
    if (local === 'rPh') aids--
    isRead = false
  })
  if (xml) parser.write(xml).close()
  return texts
}

/**
 * Built-in formats need no code in the file, so only their number tells that they show a day.
 */
const isDateNumber = (id) => (id >= 14 && id <= 17) || id === 22 || (id >= 27 && id <= 31) || (id >= 50 && id <= 58)

/** Whether cells of a style show their number as a day. */
function dateStyles(xml) {
  const elements = elementsOf(xml)
  const codes = new Map(
    elements
      .filter(({ local }) => local === 'numFmt')
      .map((one) => [one.attributes.numFmtId, one.attributes.formatCode]),
  )
  const all = elements.find(({ local }) => local === 'cellXfs')
  // `xf` also occurs in other lists of the file, but the style of a cell is an index into
  // `cellXfs` alone, so one from elsewhere would shift them all.
  const styles = elements.filter(({ local, start }) => local === 'xf' && start > all?.start && start < all.end)
  const days = styles.map(({ attributes: { numFmtId = '0' } }) => {
    // Quoted texts, brackets and escaped signs go first, because their letters mean no date:
    // `[Red]0.00` would otherwise count as one for its d.
    const code = codes.get(numFmtId)?.replace(/"[^"]*"|\[[^\]]*\]|\\./g, '')
    return code === undefined ? isDateNumber(Number(numFmtId)) : /[yd]/i.test(code)
  })
  // A cell that names no style has style 0.
  return (style) => days[Number(style ?? 0)] === true
}

const dayLength = 86_400_000
const isDay = (value) => typeof value === 'string' && /^\d{4}-\d{2}-\d{2}$/.test(value)

function editSheet(xml, changes, titles, known) {
  const elements = elementsOf(xml)
  const data = elements.find(({ local }) => local === 'sheetData')
  if (!data) throw new CellProblem('工作表没有单元格，无法修改')
  const rows = rowsOf(elements, data)
  const merged = elements.filter(({ local }) => local === 'mergeCell').map(({ attributes }) => areaOf(attributes.ref))
  // Such a formula stands in one cell but fills an area, whose other cells have no `f` of their
  // own and would pass for plain values.
  const reckoned = elements
    .filter(({ local, attributes }) => local === 'f' && ['array', 'dataTable'].includes(attributes.t))
    .map(({ attributes }) => areaOf(attributes.ref))
  const edits = []
  const before = []
  // New rows and cells take the prefix of `sheetData`, or they would fall outside of its
  // namespace.
  const prefix = prefixOf(data.name)
  const newRows = new Map()
  // Sorted by row and column, because cells that go to the same place are written in the order
  // they come, and a row must keep its columns ascending.
  for (const change of [...changes].sort((one, other) => inOrder(placeOf(one.cell), placeOf(other.cell)))) {
    const place = placeOf(change.cell)
    const name = `“${change.sheet}”的 ${change.cell}`
    const area = merged.find((one) => one && lies(place, one))
    if (area && (area.left !== place.column || area.top !== place.row))
      throw new CellProblem(`${name} 是合并单元格的一部分，请改它左上角的单元格`)
    if (titles.some((one) => lies(place, one))) throw new CellProblem(`${name} 是表格的标题，不能修改`)
    const row = rows.find(({ number }) => number === place.row)
    const cell = row?.cells.find(({ column }) => column === place.column)
    if (cell?.hasFormula || reckoned.some((one) => one && lies(place, one)))
      throw new CellProblem(`${name} 是公式，不能改成数值；请改公式所引用的单元格`)
    before.push([change, cell ? shownIn(xml, cell, known) : ''])
    // Only a cell that held a number turns a figure in text into one. In an empty or text cell
    // "007" stays as it is, with its zeros.
    const value = holdsNumber(cell) ? numberIn(change.value) : change.value
    const text = cellXml(prefix, { ...change, value }, cell?.element.attributes.s, known)
    if (cell) edits.push({ from: cell.element.start, to: cell.element.end, text })
    else if (row) addToRow(xml, edits, row, place.column, text)
    else newRows.set(place.row, (newRows.get(place.row) ?? '') + text)
  }
  for (const [number, cells] of newRows) {
    const text = `<${prefix}row r="${number}">${cells}</${prefix}row>`
    // Rows 9 and 12, both absent before row 20, go to the same place and keep their order; without
    // a later row they go to the end of `sheetData`.
    const next = rows.find((row) => row.number > number)
    putInto(edits, data, next?.element.start ?? data.innerEnd, text)
  }
  return { before, xml: edited(xml, edits) }
}

const inOrder = (one, other) => one.row - other.row || one.column - other.column

/** Rows and cells may leave out where they stand: then each follows the one before. */
function rowsOf(elements, data) {
  // Elements come in the order of their opening tags, so an `f` or `v` belongs to the last cell,
  // and a cell to the last row.
  const rows = []
  for (const element of elements) {
    if (element.start <= data.start || element.start >= data.end) continue
    const { local, attributes } = element
    const row = rows.at(-1)
    if (local === 'row') {
      rows.push({ element, number: Number(attributes.r ?? (row?.number ?? 0) + 1), cells: [] })
    } else if (local === 'c') {
      const column = attributes.r ? placeOf(attributes.r)?.column : (row.cells.at(-1)?.column ?? 0) + 1
      row.cells.push({ element, column, hasFormula: false })
    } else if (local === 'f') row.cells.at(-1).hasFormula = true
    else if (local === 'v') row.cells.at(-1).value = element
  }
  return rows
}

/** What people see there, as near as a model needs it. */
function shownIn(xml, { element, value }, { texts, isDate, firstDay }) {
  const { t: type = 'n', s: style } = element.attributes
  if (type === 'inlineStr') return textsIn(xml.slice(element.start, element.end), 'is')[0] ?? ''
  // The raw value is wrapped and parsed once more, so that entities such as `&amp;` become their
  // signs.
  const [raw = ''] = value ? textsIn(`<r><t>${xml.slice(value.inner, value.innerEnd)}</t></r>`, 'r') : []
  if (type === 's') return texts[Number(raw)] ?? ''
  if (type === 'b') return raw === '1' ? '是' : '否'
  if (type !== 'n' || raw === '') return raw
  // The value counts days from `firstDay`; 45292.75 is cut to 45292, so a time of day is not
  // shown.
  if (isDate(style)) return new Date(firstDay + Math.floor(Number(raw)) * dayLength).toISOString().slice(0, 10)
  // Fifteen digits hide the remainder of binary fractions: 0.30000000000000004 is shown as 0.3.
  return String(Number(Number(raw).toPrecision(15)))
}

const holdsNumber = (cell) => cell?.value !== undefined && (cell.element.attributes.t ?? 'n') === 'n'

/** As text it would look the same, and no sum would count it. */
function numberIn(value) {
  // Spaces, commas and invisible signs are dropped: "1,200.50" becomes 1200.5. With a currency
  // sign or more than 15 digits before the point, the value stays text.
  const figure = typeof value === 'string' ? value.replace(/[\s,\p{Cf}]/gu, '') : ''
  return /^-?\d{1,15}(?:\.\d+)?$/.test(figure) ? Number(figure) : value
}

const escaped = (text) => text.replace(/[&<>"]/g, (sign) => `&#${sign.charCodeAt(0)};`)

function cellXml(prefix, { cell, value }, style, { isDate, firstDay }) {
  const head = `<${prefix}c r="${cell}"${style === undefined ? '' : ` s="${style}"`}`
  // The emptied cell stays in the file, so that its style is not lost.
  if (value === null || value === '') return `${head}/>`
  // A day becomes a number only where the style shows it as one; elsewhere people would see the
  // bare count. Both dates are in UTC, so the division leaves no fraction.
  const number = isDay(value) && isDate(style) ? (Date.parse(value) - firstDay) / dayLength : value
  if (typeof number === 'number') return `${head}><${prefix}v>${number}</${prefix}v></${prefix}c>`
  // Written into the cell itself, so the shared texts and the indexes into them stay untouched;
  // `preserve` keeps spaces at either end.
  const text = `<${prefix}t xml:space="preserve">${escaped(value)}</${prefix}t>`
  return `${head} t="inlineStr"><${prefix}is>${text}</${prefix}is></${prefix}c>`
}

/** An element without any content is opened for it. */
function putInto(edits, element, place, text) {
  // The first text for a self-closing element replaces the whole element, and later ones join that
  // edit. A second edit over the same range would overwrite the first.
  const opened = edits.find(({ around }) => around === element)
  if (opened) opened.text += text
  else if (element.isSelfClosing) edits.push({ from: element.start, to: element.end, text, around: element })
  else edits.push({ from: place, to: place, text })
}

function addToRow(xml, edits, { element, cells }, column, text) {
  const next = cells.find((cell) => cell.column > column)
  putInto(edits, element, next?.element.start ?? element.innerEnd, text)
  // For a self-closing row `edited` writes the opening tag anew and leaves out `spans` there.
  if (element.isSelfClosing) return
  // How far the row reached is only a hint, and wrong by now.
  const head = xml.slice(element.start, element.inner)
  const spans = /\sspans="[^"]*"/.exec(head)
  const from = element.start + (spans?.index ?? 0)
  // Several new cells in one row would each ask to remove the same `spans`, so it is done once.
  if (spans && !edits.some((edit) => edit.from === from)) edits.push({ from, to: from + spans[0].length, text: '' })
}

/** From the last to the first, so that no place moves before its turn; of one place, those that came later stand behind. */
function edited(xml, edits) {
  let text = xml
  const ordered = edits.map((edit, order) => ({ ...edit, order }))
  // Of two texts for one place, the later is put in first and the earlier then lands before it.
  ordered.sort((one, other) => other.from - one.from || other.order - one.order)
  for (const { from, to, text: put, around } of ordered) {
    const head = around && xml.slice(around.start, around.inner).replace(/\sspans="[^"]*"|\s*\/>$/g, '')
    const opened = around && `${head}>${put}</${around.name}>`
    text = text.slice(0, from) + (opened ?? put) + text.slice(to)
  }
  return text
}

/**
 * `<f>A1+B1</f><v>7</v>` keeps only its formula; a `v` without an `f` before it is a plain value
 * and stays. The second group holds the prefix, so that closing tags must match.
 */
const result = /(<((?:\w+:)?)f\b(?:[^>]*\/>|[^>]*>[^<]*<\/\2f>))\s*<\2v(?:\/>|>[^<]*<\/\2v>)/g

/** Programs that reckon nothing would go on showing the old ones. */
const withoutResults = (xml) => xml.replace(result, '$1')

/** The setting stands behind the names, wherever a file has none yet. */
function reckonedOnLoad(xml, elements) {
  const present = elements.find(({ local }) => local === 'calcPr')
  if (present) {
    const head = xml.slice(present.start, present.inner).replace(/\sfullCalcOnLoad="[^"]*"/, '')
    // An older setting was taken out above, since an attribute may stand only once in a tag.
    return xml.slice(0, present.start) + head.replace(/\s*(\/?>)$/, ' fullCalcOnLoad="1"$1') + xml.slice(present.inner)
  }
  // Listed from the last in the file's order to the first, so the first one found is the one the
  // setting must follow.
  const before = ['definedNames', 'externalReferences', 'functionGroups', 'sheets']
  const place = before.map((name) => elements.find(({ local }) => local === name)).find(Boolean)
  return `${xml.slice(0, place.end)}<${prefixOf(place.name)}calcPr fullCalcOnLoad="1"/>${xml.slice(place.end)}`
}
