import { MultiColumnLedger } from './multi-column-ledger.tsx'
import { ReportPage } from './report-page.tsx'

export default function MultiColumnLedgerPage() {
  return <ReportPage>{({ days }) => <MultiColumnLedger days={days} />}</ReportPage>
}
