import { addDays, type Day, readDay } from '../dates.ts'
import { type Cents, parseAmount } from '../money.ts'

/**
 * What a cell holds in whole cents, nothing for a blank one or a dash, below zero in brackets; undefined for what is no
 * amount. Spreadsheets compute in binary fractions, of which 15 digits count: 0.30000000000000004 is 0.30, but 0.305 is
 * no amount.
 */
export function amountIn(cell: string): Cents | undefined {
  if (/^[-－–—]*$/.test(cell.trim())) return 0n
  const [, bracketed] = /^\((.+)\)$/.exec(cell.trim()) ?? []
  if (bracketed) return parseAmount(`-${bracketed}`)
  return parseAmount(cell) ?? computedAmount(cell)
}

/** From here on, 15 digits no longer reach the cents. */
const tooLarge = 1e13

function computedAmount(cell: string): Cents | undefined {
  const value = /^[+-]?(?:\d+(?:\.\d+)?|\.\d+)(e-\d+)?$/i.test(cell) ? Number(Number(cell).toPrecision(15)) : tooLarge
  return Math.abs(value) < tooLarge ? parseAmount(value.toFixed(9)) : undefined
}

/** Some banks write 2026-01-03-05.06.07.123456. A gap is tried from its beginning only, however long it is. */
const time = /(?<![T\s-])[T\s-]+\d{1,2}[:.]\d{2}([:.]\d{2})?(\.\d+)?Z?$/
const eveOfCounting = '1899-12-30'

/** The day in a cell, with or without a time. A spreadsheet that doesn't know it for one shows its number: 46023. */
export function dayIn(cell: string): Day | undefined {
  const text = cell.trim().replace(time, '')
  if (/^\d{5}(\.\d+)?$/.test(text)) return addDays(eveOfCounting, Math.floor(Number(text)))
  return readDay(/^\d{14}$/.test(text) ? text.slice(0, 8) : text)
}
