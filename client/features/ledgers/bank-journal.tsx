import { BankIcon } from '@phosphor-icons/react/Bank'
import { useState } from 'react'
import { useNavigate } from 'react-router'
import { useRead } from '#client/core/query/use-read.ts'
import { Card, CardBar } from '#client/ui/card.tsx'
import { ListState } from '#client/ui/list-state.tsx'
import { Tabs, TabsContent, TabsList, TabsTrigger } from '#client/ui/tabs.tsx'
import { reportsApi } from '#domain/ledgers/api.ts'
import { groupBankJournal } from '#domain/ledgers/bank-journal.ts'
import { ExportMenu } from './export-menu.tsx'
import { journalPart, journalWords, LedgerLines, ledgerRecords } from './ledger-lines.tsx'
import { daysOf, hasBothDays, NothingBooked, periodOf, ReportHelp, type ReportProps } from './report-parts.tsx'

interface BankJournalProps extends ReportProps {
  /** One account with those below it, or all of them. */
  accountCode?: string
}

/** A journal for each bank account, side by side. */
export function BankJournal({ days, onOpenEntry, accountCode }: BankJournalProps) {
  const isAsked = hasBothDays(days)
  const query = { ...daysOf(days), account_code: accountCode }
  const list = useRead('bank-journal', reportsApi.bankJournal, { query }, { enabled: isAsked })
  const [chosen, setChosen] = useState('')
  const groups = isAsked && list.data ? groupBankJournal(list.data) : []
  const group = groups.find(({ account }) => account.id === chosen) ?? groups[0]
  const title = group ? `${group.account.name} (科目代码: ${group.account.code})` : '银行存款日记账'
  return (
    <Tabs value={group?.account.id ?? ''} onValueChange={setChosen}>
      <Card>
        <CardBar title={title} note={periodOf(days)}>
          {groups.length > 1 && (
            <TabsList aria-label="银行账户">
              {groups.map(({ account }) => (
                <TabsTrigger key={account.id} value={account.id}>
                  {account.name}
                </TabsTrigger>
              ))}
            </TabsList>
          )}
          <ExportMenu
            name={`银行存款日记账 ${group?.account.name ?? ''}`.trim()}
            period={periodOf(days)}
            rows={group ? ledgerRecords(journalPart(group), journalWords) : []}
          />
        </CardBar>
        {isAsked ? (
          <ListState list={list} what="银行存款日记账">
            {() =>
              group ? (
                <TabsContent value={group.account.id} className="mt-0">
                  <LedgerLines
                    key={group.account.id}
                    label={title}
                    part={journalPart(group)}
                    words={journalWords}
                    onOpenEntry={onOpenEntry}
                  />
                </TabsContent>
              ) : (
                <NoMovements />
              )
            }
          </ListState>
        ) : (
          <ReportHelp
            title="如何使用银行存款日记账？"
            tip="提示：请先在&quot;智能记账&quot;中录入凭证，并确保使用了银行存款科目（1002），数据会自动显示在这里。"
          >
            银行存款日记账用于记录银行存款（科目1002）的所有收支流水。系统会自动从已过账的凭证中提取数据。
          </ReportHelp>
        )}
      </Card>
    </Tabs>
  )
}

function NoMovements() {
  const navigate = useNavigate()
  return (
    <NothingBooked
      icon={BankIcon}
      title="该期间暂无银行存款收支记录"
      description="银行存款日记账用于记录企业银行账户的收支情况。请先录入相关凭证或导入银行流水。"
      secondaryAction={{ label: '导入流水', onClick: () => void navigate('/reconciliation') }}
    />
  )
}
