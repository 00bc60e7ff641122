/*
 * Tries the workbook check on tiny archives built byte by byte. They hold a directory and an end
 * record but no packed contents, so a part can claim megabytes while the file stays small. Each
 * refusal is matched by its message, which tells damage from excess size.
 */
import { expect, it } from 'vitest'
import { checkXlsxArchive } from './xlsx-archive.ts'

interface Part {
  name: string
  size?: number
  method?: number
}

/**
 * Lowest byte first, as ZIP stores numbers: 0x02014b50 becomes 50 4b 01 02.
 */
const numbers = (...fields: [value: number, bytes: 2 | 4][]): number[] =>
  fields.flatMap(([value, bytes]) => Array.from({ length: bytes }, (_, place) => (value >>> (8 * place)) & 255))
const letters = (text: string): number[] => [...text].map((letter) => letter.charCodeAt(0))

/** Only what the check looks at: a directory that tells of parts, and its end. */
function archive(parts: Part[], { comment = '', disk = 0, count = parts.length } = {}): Uint8Array {
  const directory = parts.flatMap(({ name, size = 100, method = 8 }) => [
    ...numbers([0x02014b50, 4], [20, 2], [20, 2], [0, 2], [method, 2], [0, 4], [0, 4], [50, 4], [size, 4]),
    ...numbers([name.length, 2], [0, 2], [0, 2], [0, 2], [0, 2], [0, 4], [0, 4]),
    ...letters(name),
  ])
  // The last field is where the directory starts: 4, right after the four opening letters. Change
  // that prefix and this offset has to follow.
  const end = numbers([0x06054b50, 4], [disk, 2], [0, 2], [count, 2], [count, 2], [directory.length, 4], [4, 4])
  return new Uint8Array([
    ...letters('PK\u0003\u0004'),
    ...directory,
    ...end,
    ...numbers([comment.length, 2]),
    ...letters(comment),
  ])
}

const sheet = { name: 'xl/worksheets/sheet1.xml' }
const megabytes = (count: number) => count * 1024 * 1024

// Passing means not throwing. Exactly four megabytes is still allowed, and 65_535 is the longest
// comment that a two-byte length can state.
it('takes an ordinary workbook, with a comment of any length', () => {
  checkXlsxArchive(archive([sheet, { name: 'xl/sharedStrings.xml', size: megabytes(4), method: 0 }]))
  checkXlsxArchive(archive([sheet], { comment: 'x'.repeat(65_535) }))
})

// The sizes sit just past their limits: 201 parts against 200, and one byte over four megabytes.
// Four parts of four megabytes each pass alone and fail only as a sum.
it.each<[RegExp, string, Uint8Array]>([
  [/结构无效/, 'no archive', new Uint8Array(letters('科目,金额'.padEnd(40)))],
  [/结构无效/, 'a torn one', archive([sheet]).subarray(0, 60)],
  [/结构无效/, 'no parts', archive([])],
  [/结构无效/, 'too many parts', archive(Array<Part>(201).fill(sheet))],
  [/结构无效/, 'fewer parts than it says', archive([sheet], { count: 2 })],
  [/结构无效/, 'one disk of several', archive([sheet], { disk: 1 })],
  [/结构无效/, 'another compression', archive([{ ...sheet, method: 12 }])],
  [/结构无效/, 'sizes kept elsewhere', archive([{ ...sheet, size: 0xffffffff }])],
  [/解压后过大/, 'much in all', archive(Array<Part>(4).fill({ ...sheet, size: megabytes(4) }))],
  [/工作表内容过大/, 'a large sheet', archive([{ ...sheet, size: megabytes(4) + 1 }])],
  [/共享字符串内容过大/, 'many texts', archive([{ name: 'xl/SharedStrings.xml', size: megabytes(5) }])],
])('refuses with %s: %s', (message, _, file) => expect(() => checkXlsxArchive(file)).toThrow(message))
