import { PageContainer } from '#client/ui/page-container.tsx'
import TaxCalendarSettings from './tax-calendar-settings.tsx'

const TaxCalendarSettingsPage = () => (
  <PageContainer>
    <TaxCalendarSettings />
  </PageContainer>
)
export default TaxCalendarSettingsPage
