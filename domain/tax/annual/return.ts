import type { Cents } from '../../money.ts'
import { evaluate, type Known, namesIn, type Operand } from '../returns/formula.ts'
import { adjustmentSheet } from './adjustments.ts'
import { assetLines, assetSheet, donationSheet } from './donations-and-assets.ts'
import { formOfYear } from './form.ts'
import { costSheet, expenseSheet, revenueSheet } from './income-and-costs.ts'
import { advertisingSheet, staffSheet } from './limited-expenses.ts'
import { type LossTerm, lossSheet } from './losses.ts'
import { mainSheet, reliefsBy, type TaxStep } from './main-form.ts'
import { exemptionSheet, reliefSheet, researchSheet } from './reliefs.ts'
import { type AnnualCell, type AnnualSheet, cellName } from './sheet.ts'

/** What the sheets of a year depend on beside its figures. */
interface AnnualBasis {
  year: number
  /** None where no rule says what the year's income is taxed at. */
  steps: readonly TaxStep[]
  losses: readonly LossTerm[]
  researchRate: string
}

export function annualSheets({ year, steps, losses, researchRate }: AnnualBasis): AnnualSheet[] {
  const form = formOfYear(year)
  return [
    mainSheet(form, steps),
    revenueSheet,
    costSheet,
    expenseSheet,
    adjustmentSheet(String(assetLines[form].all)),
    staffSheet,
    advertisingSheet,
    donationSheet,
    assetSheet(form),
    lossSheet(year, losses),
    ...(form === 'until2023' ? [exemptionSheet] : []),
    researchSheet(researchRate),
    ...(form === 'until2023' ? [reliefSheet(reliefsBy(steps))] : []),
  ]
}

export const isFormula = (cell: AnnualCell): cell is Operand =>
  typeof cell !== 'object' || (cell !== null && 'op' in cell)

export interface AnnualFigures {
  /** Of the cell with this name; undefined for what nobody knows yet. */
  figureOf: (name: string) => Cents | undefined
}

/** Works out every cell from the figures that the books and people have given. */
export function fillSheets(sheets: readonly AnnualSheet[], given: Known['figures']): AnnualFigures {
  const cells = new Map(
    sheets.flatMap(({ code, lines }) =>
      lines.flatMap(({ no, field, cells: inLine }) =>
        inLine.map((cell, index) => [field ?? cellName(code, no, index + 1), cell] as const),
      ),
    ),
  )
  const rates = Object.fromEntries(
    [...cells].flatMap(([name, cell]) =>
      typeof cell === 'object' && 'rate' in cell && !isFormula(cell) ? [[name, cell.rate]] : [],
    ),
  )
  const figures: Record<string, Cents> = { ...given }
  const unknowns = new Set<string>()
  const settled = new Set<string>()
  /** Lines ask for others on any sheet, so those come first. */
  function settle(name: string): void {
    if (settled.has(name)) return
    settled.add(name)
    const cell = cells.get(name)
    if (cell === undefined) return
    if (typeof cell === 'object' && 'mark' in cell && cell.mark === 'unknown' && !(name in given)) unknowns.add(name)
    if (!isFormula(cell)) return
    const needed = namesIn(cell)
    needed.forEach(settle)
    if (needed.some((one) => unknowns.has(one))) unknowns.add(name)
    else figures[name] = evaluate(cell, { figures, rates })
  }
  for (const name of cells.keys()) settle(name)
  return { figureOf: (name) => (unknowns.has(name) ? undefined : (figures[name] ?? 0n)) }
}
