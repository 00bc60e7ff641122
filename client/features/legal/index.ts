export { useLegalReminders, useUpdateLegalReminderStatus } from './reminders/legal-reminders.ts'
