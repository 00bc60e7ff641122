import { SettingsLayout } from '#client/features/account/index.ts'
import TaxCalendarSettings from './tax-calendar-settings.tsx'

/** Stands amid the other settings, as the same section does that the company's settings have. */
const TaxCalendarSettingsPage = () => (
  <SettingsLayout title="税务日历设置" sections={[]} defaultTab="tax-calendar" basePath="/settings">
    <TaxCalendarSettings />
  </SettingsLayout>
)
export default TaxCalendarSettingsPage
