import { incomeContracts } from '#domain/payroll/registers/api.ts'
import { incomeRegisters } from '#domain/payroll/registers/registers.ts'
import { servePayroll } from '../access.ts'
import { createEntry, removeEntry, updateEntry } from './changes.ts'
import { exportEntries } from './export.ts'
import { postEntry } from './post-entry.ts'
import { listEntries } from './read.ts'
import './taken-back.ts'

export const registerRoutes = incomeRegisters.flatMap((register) =>
  servePayroll(incomeContracts[register.kind], {
    list: listEntries(register),
    export: exportEntries(register),
    create: createEntry(register),
    update: updateEntry(register),
    remove: removeEntry(register),
    post: postEntry(register),
  }),
)
