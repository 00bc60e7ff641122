/*
 * Ties two APIs to their handlers and joins their routes into a single list: the detailed
 * deductions, which are cancelled and stay on record, and the bare payroll amounts, which can be
 * removed for good and exported.
 */
import { employeeTaxDeductionsApi, specialDeductionsApi } from '#domain/payroll/deductions/api.ts'
import { servePayroll } from '../access.ts'
import { exportDeclaration } from './declaration.ts'
import { cancelDetailed, createDetailed, listDetailed, listInForce, updateDetailed } from './settings.ts'
import { createSpecial, listSpecial, removeSpecial, updateSpecial } from './special.ts'

export const deductionRoutes = [
  ...servePayroll(employeeTaxDeductionsApi, {
    inForce: listInForce,
    list: listDetailed,
    create: createDetailed,
    update: updateDetailed,
    cancel: cancelDetailed,
  }),
  ...servePayroll(specialDeductionsApi, {
    list: listSpecial,
    create: createSpecial,
    update: updateSpecial,
    remove: removeSpecial,
    export: exportDeclaration,
  }),
]
