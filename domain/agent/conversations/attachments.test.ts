/*
 * Pins how a file name and a byte count become a kind and a short label, odd names and sizes
 * included.
 */
import { expect, it } from 'vitest'
import { attachmentKindOf, attachmentMetaText, formatFileSize } from './attachments.ts'

it.each([
  ['report.final.PDF', undefined, 'pdf', 'PDF'],
  ['report.final.xlsx', 2048, 'spreadsheet', 'XLSX 2.0KB'],
  ['C:\\docs.old\\账单', undefined, 'other', ''],
  ['archive.tar.gz', 5_242_880, 'other', 'GZ 5.0MB'],
  ['a.verylongending', 0, 'other', 'VERYLONG 0B'],
])('tells of %s what it is and how large', (name, size, kind, text) => {
  expect([attachmentKindOf(name), attachmentMetaText(name, size)]).toEqual([kind, text])
})

// The rows stand at the edges: 1023 is still bytes, 1024 begins KB, from 10 units on the decimal
// goes, and 1024 ** 4 stays in GB, the last unit.
it.each([
  [-1, '0B'],
  [Number.NaN, '0B'],
  [1023, '1023B'],
  [1024, '1.0KB'],
  [10_240, '10KB'],
  [1_572_864, '1.5MB'],
  [1024 ** 4, '1024GB'],
])('writes %d bytes as %s', (bytes, text) => expect(formatFileSize(bytes)).toBe(text))
