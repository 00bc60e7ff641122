/*
 * Checks how addresses with and without a host are split into bucket and file name, and which ones
 * yield nothing.
 */
import { expect, it } from 'vitest'
import { parseStorageFileUrl } from './storage-address.ts'

// Where the bucket is undefined, the whole expected result is undefined and not an object with
// empty fields.
it.each([
  ['/uploads/documents/ab12.pdf?signature=1', 'documents', 'ab12.pdf'],
  ['https://app.example.com/documents/2024/x.pdf', 'documents/2024', 'x.pdf'],
  ['x.pdf', undefined, undefined],
  ['https://', undefined, undefined],
])('finds the file of %s', (address, bucket, filename) =>
  expect(parseStorageFileUrl(address)).toEqual(bucket && { bucket, filename }),
)
