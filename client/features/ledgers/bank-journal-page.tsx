import { useState } from 'react'
import { useAccounts } from '#client/features/bookkeeping/index.ts'
import { FilterChoice } from '#client/ui/filter-bar.tsx'
import { plays } from '#domain/bookkeeping/chart-roles.ts'
import { BankJournal } from './bank-journal.tsx'
import { ReportPage } from './report-page.tsx'

const all = 'all'

export default function BankJournalPage() {
  const accounts = useAccounts().data ?? []
  const [code, setCode] = useState(all)
  const options = accounts
    .filter((account) => plays(account, 'bank'))
    .map((account) => ({ value: account.code, label: `${account.code} ${account.name}` }))
  return (
    <ReportPage
      filters={
        <FilterChoice
          label="银行账户（可选）"
          short="银行账户"
          className="md:min-w-48"
          value={code}
          options={[{ value: all, label: '全部银行账户' }, ...options]}
          onChange={setCode}
        />
      }
    >
      {(report) => <BankJournal {...report} {...(code !== all && { accountCode: code })} />}
    </ReportPage>
  )
}
