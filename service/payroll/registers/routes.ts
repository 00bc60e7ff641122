/*
 * Joins the handlers of the registers to their APIs. Each register in incomeRegisters gets the
 * same set of handlers, made for it by passing the register in, under the API found by its kind.
 * Voiding is added for labor fees alone, under an API of its own.
 */
import { incomeApis, laborFeeStepsApi } from '#domain/payroll/registers/api.ts'
import { laborFees } from '#domain/payroll/registers/labor-fees.ts'
import { incomeRegisters } from '#domain/payroll/registers/registers.ts'
import { servePayroll } from '../access.ts'
import { createEntry, updateEntry } from './changes.ts'
import { exportEntries } from './export.ts'
import { importEntries } from './import.ts'
import { postEntry } from './post-entry.ts'
import { listEntries } from './read.ts'
import { removeEntry, voidEntry } from './remove-entry.ts'

export const registerRoutes = [
  ...servePayroll(laborFeeStepsApi, { void: voidEntry(laborFees) }),
  ...incomeRegisters.flatMap((register) =>
    servePayroll(incomeApis[register.kind], {
      list: listEntries(register),
      export: exportEntries(register),
      create: createEntry(register),
      update: updateEntry(register),
      remove: removeEntry(register),
      post: postEntry(register),
      import: importEntries(register),
    }),
  ),
]
