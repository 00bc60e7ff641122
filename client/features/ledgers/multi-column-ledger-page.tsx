import { MultiColumnLedger } from './multi-column-ledger.tsx'
import { ReportPage } from './report-page.tsx'

export default function MultiColumnLedgerPage() {
  return <ReportPage isWholeMonth>{({ days }) => <MultiColumnLedger days={days} />}</ReportPage>
}
