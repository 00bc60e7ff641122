/*
 * Prepares the annual income tax return by working out the whole year and keeping the main form's
 * fields, then hands the loss carried forward in the saved data to the deductions.
 */
import { toCents } from '#domain/money.ts'
import { formOfYear } from '#domain/tax/annual/form.ts'
import { mainSheet } from '#domain/tax/annual/main-form.ts'
import { isForSmallOnes } from '#domain/tax/income-terms.ts'
import { lineOf } from '#domain/tax/returns/forms.ts'
import { readYear, workOutYear } from '../annual/index.ts'
import { takeLosses } from '../deductions/index.ts'
import { rateOf } from '../rules.ts'
import type { ReturnPreparation } from './preparation.ts'

/** The lines of the main form by their fields. */
const linesOf = (year: number) =>
  mainSheet(formOfYear(year), []).lines.flatMap(({ field, name }) => (field ? [{ field, label: name }] : []))

/** The whole year, of which a return keeps the main form; the workbook has all sheets. */
export const citAnnual: ReturnPreparation = {
  linesOf,
  read: (db, _, { year }) => readYear(db, year),
  async assess(db, company, { year }, figures) {
    const { figureOf, rule } = await workOutYear(db, company, year, figures)
    // A field without a figure is left out of the return, while a figure of zero stays in.
    const lines = linesOf(year).flatMap(({ field }) => {
      const figure = figureOf(field)
      return figure === undefined ? [] : [[field, figure] as const]
    })
    // Without a rule neither taxRate nor isSmallMicro is set at all, so readers have to expect
    // them to be absent.
    return {
      lines: Object.fromEntries(lines),
      rates: {},
      rule,
      ...(rule && { taxRate: rateOf(rule), isSmallMicro: isForSmallOnes(rule) }),
    }
  },
  settle: (db, { workspaceId, id, year, data }) =>
    takeLosses(db, { workspaceId, id, year, losses: toCents(lineOf(data, 'loss_carryforward')) }),
}
