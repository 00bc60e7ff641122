/*
 * Checks how readTable and readSheets turn text files and workbooks into numbered rows of cells:
 * encodings, separators, numbers and dates, limits, and the sentences for files they can't read.
 * The files are written to a temporary folder, and one test sends its file through the API
 * instead.
 */
import { writeFileSync } from 'node:fs'
import { afterAll, expect, it } from 'vitest'
import writeWorkbook from 'write-excel-file/node'
import { openHouse } from '../testing/house.ts'
import { temporaryFolder } from '../testing/temporary-folder.ts'
import { readSheets, readTable } from './read-table.ts'

const folder = temporaryFolder('tables')
afterAll(folder.remove)

let files = 0
/**
 * The paths are bare numbers without an extension, so only the content can tell what kind of file
 * it is.
 */
function made(content: string | Uint8Array): string {
  const path = `${folder.path}/${++files}`
  writeFileSync(path, content)
  return path
}
/**
 * Puts the line number before the cells, so that a row can be compared as one flat list.
 */
const read = async (content: string | Uint8Array, mostRows = 10) => {
  const { rows, is_whole } = await readTable(made(content), mostRows, {})
  return { rows: rows.map(({ line, cells }) => [line, ...cells]), is_whole }
}
/** “科目,金额” and “现金,1” as a spreadsheet program in China saves them. */
const gb18030 = Buffer.from('bfc6c4bf2cbdf0b6ee0d0acfd6bdf02c310d0a', 'hex')

it.each<[string, string | Uint8Array]>([
  ['UTF-8 with its mark', '\uFEFF科目,金额\r\n现金,1\r\n'],
  ['GB 18030', gb18030],
  ['UTF-16', Buffer.from('\uFEFF科目\t金额\r\n现金\t1', 'utf16le')],
  ['semicolons and quotes', '"科目";金额\n"现金";1\n\n'],
])('reads a table in %s', async (_, content) =>
  expect(await read(content)).toEqual({
    rows: [
      [1, '科目', '金额'],
      [2, '现金', '1'],
    ],
    is_whole: true,
  }),
)

// In each text a wrong sign looks likely: a tab at the end of every line, one bar per line, or
// commas inside amounts.
it.each([
  [
    'tabs that guard the cells',
    '对账单\t\n账号\t\n日期,金额,摘要\t\n1日,"1,000.00"\t,货款\t\n2日,\t"2,000.00",货款\t\n',
  ],
  ['another sign in each text', '对账单\n账号\n日期,金额,摘要|附言\n1日,"1,000.00",货款|\n2日,"2,000.00",货款|\n'],
  ['amounts with commas', '对账单\n账号\n日期\t金额\t摘要\n1日\t1,000.00\t货款\n2日\t2,000.00\t货款\n'],
])('finds the separator beside %s', async (_, content) => {
  const { rows } = await read(content)
  // Leaves out the two lines of title and the header, then the line number.
  expect(rows.slice(3).map((cells) => cells.slice(1, 3))).toEqual([
    ['1日', '1,000.00'],
    ['2日', '2,000.00'],
  ])
})

it('reads the first sheet of a workbook, by the lines that people see, and says when there is more', async () => {
  const sheet = [
    ['余额表'],
    [],
    [1002.1, 0.1 + 0.2, new Date('2026-01-03')],
    ['1001', 1.234567890123456e19, new Date('2026-01-03T05:00:00Z')],
    ['…'],
  ]
  const workbook = await writeWorkbook(sheet, { dateFormat: 'yyyy-mm-dd' }).toBuffer()
  expect(await read(workbook, 3)).toEqual({
    rows: [
      [1, '余额表', '', ''],
      [3, '1002.1', '0.30000000000000004', '2026-01-03'],
      [4, '1001', '1.23456789012346E+19', '2026-01-03T05:00:00'],
    ],
    is_whole: false,
  })
})

it('reads every sheet where that is wanted, and says when there is more', async () => {
  const sheets = ['1月', '2月'].map((sheet) => ({ sheet, data: [['日期'], [sheet]] }))
  const path = made(await writeWorkbook(sheets).toBuffer())
  const month = (name: string, count = 2) => ({
    name,
    rows: [
      { line: 1, cells: ['日期'] },
      { line: 2, cells: [name] },
    ].slice(0, count),
  })
  expect(await readSheets(path, 4, {})).toEqual({ sheets: [month('1月'), month('2月')], is_whole: true })
  // The limit holds for the sheets together: of three rows two go to the first, which leaves one
  // for the second.
  expect(await readSheets(path, 3, {})).toEqual({ sheets: [month('1月'), month('2月', 1)], is_whole: false })
})

it.each<[string, string | Uint8Array, RegExp]>([
  ['an old workbook', Buffer.from('d0cf11e0a1b11ae1', 'hex'), /另存为/],
  ['a torn workbook', 'PK\u0003\u0004', /已损坏/],
  ['a picture', Buffer.from('89504e470000', 'hex'), /不是表格文件/],
  ['a quote without end', '科目,金额\n"现金,1\n银行,2', /第2行的引号不完整/],
  ['a million cells', 'a,'.repeat(1_000_000), /内容过多/],
])('says in a sentence why it can’t read %s', (_, content, problem) => expect(read(content)).rejects.toThrow(problem))

it('answers a member with the rows of their file', async () => {
  const house = await openHouse()
  const form = new FormData()
  const owner = await house.owner()
  // The form is still empty here, and a request without a file is refused.
  expect((await house.request('POST /api/table-files/read', owner, form)).status).toBe(422)
  form.set('file', new File([gb18030], '余额.csv'))
  expect((await house.request('POST /api/table-files/read', owner, form)).body).toMatchObject({
    rows: [{ line: 1, cells: ['科目', '金额'] }, { line: 2 }],
  })
})
