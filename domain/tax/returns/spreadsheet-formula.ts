import { toDecimal } from '../../money.ts'
import type { Operand } from './formula.ts'

/** A formula as spreadsheet programs read it; `place` tells the cell of a line or a rate. */
export function spreadsheetFormula(operand: Operand, place: (name: string) => string): string {
  const written = (one: Operand) => spreadsheetFormula(one, place)
  const enclosed = (one: Operand) => (typeof one === 'object' && one.op === 'sum' ? `(${written(one)})` : written(one))
  // Of several cells, the smallest and the largest leave out blank ones, which are nothing here.
  const counted = (one: Operand) => (typeof one === 'string' ? `N(${written(one)})` : written(one))
  if (typeof operand === 'bigint') return toDecimal(operand).replace(/\.00$/, '')
  if (typeof operand === 'string') return place(operand)
  switch (operand.op) {
    case 'sum':
      return [operand.plus.map(written).join('+'), ...operand.minus.map(enclosed)].join('-')
    case 'share':
      return `ROUND(${enclosed(operand.of)}*${/^\d/.test(operand.rate) ? operand.rate : place(operand.rate)},2)`
    case 'smaller':
      return `MIN(${operand.of.map(counted).join(',')})`
    case 'larger':
      return `MAX(${operand.of.map(counted).join(',')})`
    case 'limited':
      // Sums of cents may be off by a hair there.
      return `IF(ROUND(${written(operand.amount)},2)<=${written(operand.limit)},${written(operand.within)},${written(operand.above)})`
  }
}
