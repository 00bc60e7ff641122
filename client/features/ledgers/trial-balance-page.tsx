import { ReportPage } from './report-page.tsx'
import { TrialBalance } from './trial-balance.tsx'

export default function TrialBalancePage() {
  return <ReportPage>{({ days }) => <TrialBalance days={days} />}</ReportPage>
}
