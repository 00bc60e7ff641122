export { type EmployeeRow, lockEmployees, staffOf } from './staff.ts'
