import { WalletIcon } from '@phosphor-icons/react/Wallet'
import { useRead } from '#client/core/query/use-read.ts'
import { Card, CardBar } from '#client/ui/card.tsx'
import { ListState } from '#client/ui/list-state.tsx'
import { reportsApi } from '#domain/ledgers/api.ts'
import { ExportMenu } from './export-menu.tsx'
import { journalPart, journalWords, LedgerLines, ledgerRecords } from './ledger-lines.tsx'
import { daysOf, hasBothDays, NothingBooked, periodOf, ReportHelp, type ReportProps } from './report-parts.tsx'

export function CashJournal({ days, onOpenEntry }: ReportProps) {
  const isAsked = hasBothDays(days)
  const journal = useRead('cash-journal', reportsApi.cashJournal, { query: daysOf(days) }, { enabled: isAsked })
  const { data } = journal
  const title = data ? `${data.cashAccount.name} (科目代码: ${data.cashAccount.code})` : '现金日记账'
  return (
    <Card>
      <CardBar title={title} note={periodOf(days)}>
        <ExportMenu
          name="现金日记账"
          period={periodOf(days)}
          rows={isAsked && data?.entries.length ? ledgerRecords(journalPart(data), journalWords) : []}
        />
      </CardBar>
      {isAsked ? (
        <ListState list={journal} what="现金日记账">
          {(journal) =>
            journal.entries.length > 0 ? (
              <LedgerLines
                label="现金日记账"
                part={journalPart(journal)}
                words={journalWords}
                onOpenEntry={onOpenEntry}
              />
            ) : (
              <NothingBooked
                icon={WalletIcon}
                title="该期间暂无现金收支记录"
                description="现金日记账用于记录企业库存现金的收支情况。请先录入相关现金收支凭证。"
              />
            )
          }
        </ListState>
      ) : (
        <ReportHelp
          title="如何使用现金日记账？"
          tip="提示：请先在&quot;智能记账&quot;中录入凭证，并确保使用了现金科目（1001），数据会自动显示在这里。"
        >
          现金日记账用于记录现金（科目1001）的所有收支流水。系统会自动从已过账的凭证中提取数据。
        </ReportHelp>
      )}
    </Card>
  )
}
