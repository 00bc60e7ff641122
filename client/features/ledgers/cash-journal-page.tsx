import { CashJournal } from './cash-journal.tsx'
import { ReportPage } from './report-page.tsx'

export default function CashJournalPage() {
  return <ReportPage>{(report) => <CashJournal {...report} />}</ReportPage>
}
