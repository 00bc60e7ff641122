export { default as TaxCalendarSettings } from './calendar/tax-calendar-settings.tsx'
export * from './calendar/use-tax-calendar.ts'
export * from './calendar/use-user-custom-tasks.ts'
