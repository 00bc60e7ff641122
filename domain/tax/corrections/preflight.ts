/*
 * Turns a checked workbook into the plain figures that the preflight endpoint answers. A single
 * blocker makes it FAIL, yet the figures that could be read are still given beside it.
 */
import { inYuan, type WorkbookPreflight } from './task.ts'
import type { CheckedWorkbook } from './workbook.ts'
import type { Amount } from './workbook-sheets.ts'

/**
 * Null keeps a missing amount apart from a real zero, and unlike undefined it survives JSON.
 */
const told = (amount: Amount): number | null => (amount === undefined ? null : inYuan(amount))

/**
 * Average assets are told in units of 10,000 yuan: 12,345,678.00 becomes 1234.5678.
 */
export function preflightOf({ workbook, blockers }: CheckedWorkbook): WorkbookPreflight {
  const { accounts, figures, fields } = workbook
  return {
    modelStatus: blockers.length > 0 ? 'FAIL' : 'PASS',
    blockers,
    workbook: {
      accounts: accounts.map(({ name, isClosed, opening, inflow, outflow, closing }) => ({
        name,
        closed: isClosed,
        opening: told(opening),
        inflow: told(inflow),
        outflow: told(outflow),
        closing: told(closing),
      })),
      financials: {
        cash: told(figures.cash),
        totalAssets: told(figures.totalAssets),
        annualAverageAssetsWan: figures.averageAssets === undefined ? null : inYuan(figures.averageAssets) / 10_000,
      },
      fieldMappings: fields.map(({ form, field, proposed, source }) => ({
        form,
        field,
        proposedValue: told(proposed),
        source,
      })),
    },
  }
}
