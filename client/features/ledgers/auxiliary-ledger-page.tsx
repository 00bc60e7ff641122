import { AuxiliaryLedger } from './auxiliary-ledger.tsx'
import { ReportPage } from './report-page.tsx'

export default function AuxiliaryLedgerPage() {
  return <ReportPage>{(report) => <AuxiliaryLedger {...report} />}</ReportPage>
}
