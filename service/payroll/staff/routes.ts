import { employees } from '#domain/payroll/staff/api.ts'
import { employeeNames } from '../../banking/index.ts'
import { seesPayroll, servePayroll } from '../access.ts'
import { createEmployee, updateEmployee } from './changes.ts'
import { activeNames, listStaff } from './staff.ts'

employeeNames(activeNames)

export const staffRoutes = servePayroll(employees, {
  list: ({ db, member, query }) => listStaff(db, query, seesPayroll(member)),
  create: createEmployee,
  update: updateEmployee,
})
