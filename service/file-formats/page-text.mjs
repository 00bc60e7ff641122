/**
 * Each sign of a radical and the letter that looks the same, as Unicode's EquivalentUnifiedIdeograph pairs them. Normalising
 * does the same for all others but ⼾, which it takes for the 戶 of traditional fonts.
 */
const radicals =
  '⼾户' +
  '⺁厂⺂乛⺃乚⺄乙⺅亻⺆冂⺇𠘨⺈刀⺉刂⺊卜⺋㔾⺌小⺍小⺎兀⺏尣⺐尢⺑𡯂⺒巳⺓幺⺔彑⺕彐⺖忄⺗心⺘扌⺙攵⺛旡⺜日⺝月⺞歺⺠民⺡氵⺢氺⺣灬⺤爫⺥爫⺦丬⺧牛⺨犭' +
  '⺩王⺪𤴔⺫目⺬示⺭礻⺮𥫗⺯糹⺰纟⺱罓⺲罒⺳㓁⺴冗⺵𦉫⺶羊⺷𦍌⺸𦍋⺹耂⺺肀⺻聿⺼肉⺽𦥑⺾艹⺿艹⻀艹⻁虎⻂衤⻃覀⻄西⻅见⻆角⻇𧢲⻈讠⻉贝⻊𧾷⻋车⻌辶⻍辶⻎辶' +
  '⻏邑⻐钅⻑長⻒镸⻓长⻔门⻕𨸏⻖阝⻗雨⻘青⻙韦⻚页⻛风⻜飞⻝食⻞𩙿⻟飠⻠饣⻡𩠐⻢马⻣骨⻤鬼⻥鱼⻦鸟⻧卤⻨麦⻩黄⻪黾⻫斉⻬齐⻭歯⻮齿⻯竜⻰龙⻱龜⻲亀'
const letterOf = new Map(radicals.match(/../gu).map((pair) => [...pair]))

/** Browsers print 日 and 长 as ⽇ and ⻓, which no search and no comparison of names would find again. */
const withLetters = (text) => text.replace(/[\u2e80-\u2fd5]/g, (sign) => letterOf.get(sign) ?? sign.normalize('NFKC'))

const left = ({ transform }) => transform[4]
const endOf = (piece) => left(piece) + piece.width
const height = ({ transform }) => transform[5]

/** Pieces are drawn in any order; people read them line by line. */
function rowsOf(pieces) {
  const rows = []
  for (const piece of pieces.sort((one, other) => height(other) - height(one))) {
    const row = rows.at(-1)
    if (row && height(row[0]) - height(piece) < Math.max(piece.height, 4) / 2) row.push(piece)
    else rows.push([piece])
  }
  return rows.map((row) => row.sort((one, other) => left(one) - left(other)))
}

function joined(pieces) {
  let text = ''
  let end = 0
  for (const piece of pieces) {
    if (text && left(piece) - end > piece.height / 4) text += ' '
    text += withLetters(piece.str)
    end = endOf(piece)
  }
  return text
}

/** The text of invoices and statements. */
export const linesOf = (pieces) => rowsOf(pieces).map(joined).join('\n')

/** What stands in one line without a gap as wide as a letter. */
function cellsOf(row) {
  const groups = []
  let end = 0
  for (const piece of row) {
    if (groups.length === 0 || left(piece) - end > piece.height * 0.8) groups.push([piece])
    else groups.at(-1).push(piece)
    end = endOf(piece)
  }
  return groups.map((group) => {
    const last = group.at(-1)
    return { start: left(group[0]), end: endOf(last), size: last.height, text: joined(group) }
  })
}

const isNear = (one, other) => Math.abs(one - other) < 3
const isBelow = (one, other) =>
  isNear(one.start, other.start) || isNear(one.end, other.end) || isNear(one.start + one.end, other.start + other.end)

const label = /^[^，。；：:（(]{1,16}(?:[（(][^）)]{1,16}[)）])?[：:]/
const clauseStart = /^(?:第.{1,4}条(?!约定|规定|的|所)|[（(]?[\d一二三四五六七八九十]{1,3}[)）、]|\d{1,2}[.．](?!\d))/
/** Whether a cell's text goes on in the line below: it has reached the edge, and nothing new begins there. */
const goesOn = (cell, next, edge) =>
  cell.end > edge - cell.size * 2.5 &&
  !/[。；;：:]$|^[^，。]*[：:][^，。]*公司$/.test(cell.text) &&
  ![label, clauseStart].some((sign) => sign.test(next.text))

/** Words of Latin letters stand apart, the halves of a figure don't. */
function together(text, more) {
  const isHalf = /[\d,.]$/.test(text) && /^\d/.test(more)
  return text + (/[\w,.;)]$/.test(text) && /^[\w(]/.test(more) && !isHalf ? ' ' : '') + more
}

function columnText(cells, edge) {
  const lines = []
  for (const [place, cell] of cells.entries()) {
    if (place > 0 && goesOn(cells[place - 1], cell, edge)) lines.push(together(lines.pop(), cell.text))
    else lines.push(cell.text)
  }
  return lines
}

/** "电话：…   电话：…", whose second half begins wherever the first one ended. */
const isPairOfFields = (row) => row.length === 2 && row.every(({ text }) => label.test(text))

/** As many rows from here on as keep to two columns, of which the second begins at the same place. */
function besideEachOther(rows, from) {
  const gutter = rows[from][1].start
  const isLeft = ({ end }) => end < gutter
  const isRight = ({ start }) => isNear(start, gutter)
  const fits = (row) => row.length < 3 && row.every((cell) => isLeft(cell) || isRight(cell))
  const misfit = rows.findIndex((row, place) => place > from && !fits(row) && !isPairOfFields(row))
  const found = rows.slice(from, misfit < 0 ? rows.length : misfit)
  // A short line below both columns belongs to neither.
  while (
    found.length > 1 &&
    found.at(-1).length < 2 &&
    !found.at(-1).some(isRight) &&
    !goesOn(found.at(-2)[0], found.at(-1)[0], gutter)
  )
    found.pop()
  return { found, gutter, isLeft, isRight }
}

const shortestColumn = 11

/** Two texts side by side are read one after the other: two languages, or two parties with what is told of each. */
function textsBeside(rows, from, edge) {
  const { found, gutter, isLeft, isRight } = besideEachOther(rows, from)
  const both = found.filter(({ length }) => length === 2)
  const start = Math.min(...found.map(([first]) => first.start))
  const areLabelled = both.filter(isPairOfFields).length * 2 >= both.length
  // Names of fields are shorter than any column of text.
  const longest = Math.max(shortestColumn * both[0][0].size, (gutter - start) * 0.6)
  const areFull = both.filter(([first]) => first.end - start > longest).length * 2 > both.length
  if (both.length < 2 || !(areLabelled || areFull)) return undefined
  const [one, other] = [isLeft, isRight].map((isIn, side) =>
    found.flatMap((row) => (row.length === 2 ? [row[side]] : row.filter(isIn))),
  )
  const lines = [...columnText(one, gutter), ...columnText(other, edge)]
  return { lines, count: found.length }
}

/** "第一条", "2、", "（3）", behind which a paragraph begins and no cell. */
const clauseNumber = /^(?:第.{1,4}条|[（(]?[\d一二三四五六七八九十]{1,3}[)）、.．])$/

const fewestLines = 5

/** The lines of a column from its own edge on, if it is one of running text: then many of them fill it. */
function linesOfColumn(pieces) {
  if (pieces.length === 0) return undefined
  const [start, end] = [Math.min(...pieces.map(left)), Math.max(...pieces.map(endOf))]
  const lines = rowsOf(pieces).map((row) => {
    const size = row[0].height
    const isFull = left(row[0]) < start + size * 3 && endOf(row.at(-1)) > end - size * 1.5
    // A full line is stretched to the edge, so its gaps part nothing.
    const text = isFull ? joined(row).replace(/(?<![\x20-\x7e]) (?![\x20-\x7e])/g, '') : joined(row)
    return { end: endOf(row.at(-1)) - start, size, text, isFull }
  })
  const isText = lines.length >= fewestLines && lines.filter(({ isFull }) => isFull).length * 4 >= lines.length
  return isText ? lines : undefined
}

/** A page that fills one column after the other, as small print does; undefined where it is printed otherwise. */
function smallPrint(pieces) {
  const [start, end] = [Math.min(...pieces.map(left)), Math.max(...pieces.map(endOf))]
  const isMiddle = (place) => Math.abs((place - start) / (end - start) - 0.5) < 0.1
  const times = new Map()
  for (const place of pieces.map(left).filter(isMiddle).map(Math.round)) times.set(place, (times.get(place) ?? 0) + 1)
  // Most lines of the second column begin at one place.
  const [usual] = [...times].sort(([, one], [, other]) => other - one)[0] ?? []
  const gutter = usual - 8
  const first = pieces.filter((piece) => endOf(piece) < gutter)
  const second = pieces.filter((piece) => left(piece) >= gutter)
  const [one, other] = [first, second].map(linesOfColumn)
  if (!one || !other) return undefined
  const top = Math.max(...[...first, ...second].map(height))
  const across = pieces.filter((piece) => left(piece) < gutter && endOf(piece) >= gutter)
  const [above, below] = [true, false].map((isAbove) =>
    rowsOf(across.filter((piece) => height(piece) > top === isAbove)),
  )
  // Its number may stand below the columns.
  if (below.length > 1) return undefined
  const edge = Math.max(...[...one, ...other].map((line) => line.end))
  return [...above.map(joined), ...columnText([...one, ...other], edge), ...below.map(joined)].join('\n')
}

/** The text of a page that people read as a whole: column by column, and tables with a tab between their cells. */
export function columnsOf(pieces) {
  const print = smallPrint(pieces)
  if (print) return print
  const rows = rowsOf(pieces).map(cellsOf)
  const edge = Math.max(...rows.flat().map(({ end }) => end))
  const lines = []
  for (let place = 0; place < rows.length; place++) {
    const row = rows[place]
    const beside = row.length === 2 && textsBeside(rows, place, edge)
    if (beside) {
      lines.push(...beside.lines)
      place += beside.count - 1
      continue
    }
    const near = [rows[place - 1] ?? [], rows[place + 1] ?? []].flat()
    const above = rows[place - 1]?.at(-1)
    const isRest = row.length === 1 && rows[place - 1]?.length > 1 && isNear(above.start, row[0].start)
    if (isRest && goesOn(above, row[0], edge)) {
      lines.push(together(lines.pop(), row[0].text))
      continue
    }
    const isCell = (text, cell) => !clauseNumber.test(text) && near.some((other) => isBelow(cell, other))
    const write = (text, cell) => `${text}${isCell(text, cell) ? '\t' : ' '}${cell.text}`
    lines.push(row.slice(1).reduce(write, row[0].text))
  }
  return lines.join('\n')
}
