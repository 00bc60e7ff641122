/*
 * Serves the staff register. Listing and exporting pass on whether the caller may see pay, while
 * the other handlers take the call as it is.
 */
import { accountingDay } from '#domain/dates.ts'
import { employeesApi } from '#domain/payroll/staff/api.ts'
import { employeeNames } from '../../banking/index.ts'
import { workbookAnswer } from '../../core/http/workbooks.ts'
import { seesPayroll, servePayroll } from '../access.ts'
import { createEmployee, updateEmployee } from './changes.ts'
import { importEmployees } from './import.ts'
import { personnelWorkbook } from './personnel-workbook.ts'
import { activeNames, listStaff } from './staff.ts'

// Runs once, as the module loads, and not for each request.
employeeNames(activeNames)

export const staffRoutes = servePayroll(employeesApi, {
  list: ({ db, member, query, now }) => listStaff(db, query, seesPayroll(member), now),
  create: createEmployee,
  import: importEmployees,
  update: updateEmployee,
  // The file is named after the accounting day of the request.
  export: async ({ db, member, now }) =>
    workbookAnswer(`人员信息采集表_${accountingDay(now)}.xlsx`, await personnelWorkbook(db, seesPayroll(member))),
})
