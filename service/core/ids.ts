import { randomBytes } from 'node:crypto'

export { isId } from '#domain/ids.ts'

const counterBits = 18
let count = 0

/**
 * A version 7 UUID: begins with the time, so new rows stand beside each other in every index.
 * A counter follows, so rows of one moment stay in the order in which they were made.
 */
export function newId(now = Date.now()): string {
  count = (count + 1) % 2 ** counterBits
  const bytes = randomBytes(16)
  bytes.writeUIntBE(now, 0, 6)
  bytes.writeUInt16BE(0x7000 | (count >> 6), 6)
  bytes.writeUInt8(0x80 | (count & 0x3f), 8)
  const hex = bytes.toString('hex')
  return `${hex.slice(0, 8)}-${hex.slice(8, 12)}-${hex.slice(12, 16)}-${hex.slice(16, 20)}-${hex.slice(20)}`
}
