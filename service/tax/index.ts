import './calendar/taxpayer-type.ts'

export { dailyFilings, renewTasksOfAll } from './calendar/all-companies.ts'
export { type CalendarSource, complianceCalendarRoutes, filingSource, ownTaskSource } from './calendar/compliance.ts'
export { remindOfFilings } from './calendar/reminders.ts'
export { incomeTaxRate } from './income-tax-rate.ts'
export { taxRoutes } from './routes.ts'
export { type Sales, salesIn } from './sales.ts'
