export { default as TaxCalendarSettings } from './calendar/tax-calendar-settings.tsx'
