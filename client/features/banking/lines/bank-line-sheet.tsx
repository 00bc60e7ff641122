import { useNavigate } from 'react-router'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { Fact } from '#client/ui/fact.tsx'
import { ListState, listed } from '#client/ui/list-state.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { Sheet, SheetContent, SheetDescription, SheetFooter, SheetHeader, SheetTitle } from '#client/ui/sheet.tsx'
import { StateBadge } from '#client/ui/state-badge.tsx'
import { BankLineStatusLabels } from '#domain/banking/labels.ts'
import type { BankTransaction } from '#domain/banking/lines/api.ts'
import { journalEntriesApi } from '#domain/bookkeeping/api.ts'
import { newVoucherFrom, useBankTransaction } from '../bank-data.ts'
import { useManualMatch } from '../matching/match-data.ts'
import { ConfirmedPayments } from '../settlement/confirmed-payments.tsx'
import type { BankLineTexts } from './bank-line-texts.ts'
import { IgnoreButtons } from './ignore-buttons.tsx'
import { SignedAmount } from './signed-amount.tsx'

export interface BankLineActs {
  /** A button appears only with what it does. */
  onMatch?: ((line: BankTransaction) => void) | undefined
}

interface BankLineSheetProps extends BankLineActs {
  id: string
  /** Where the list holds it already. */
  known: BankTransaction | undefined
  texts: BankLineTexts
  onClose: () => void
}

/** What the bank says of a payment, and what can be done about it. */
export function BankLineSheet({ id, known, texts, onClose, onMatch }: BankLineSheetProps) {
  const read = useBankTransaction(known ? null : id)
  const line = known ?? read.data
  return (
    <Sheet open onOpenChange={(open) => !open && onClose()}>
      <SheetContent className="max-sm:w-full">
        <SheetHeader>
          <SheetTitle>流水详情</SheetTitle>
          <SheetDescription className="break-words">{line?.description || '无摘要'}</SheetDescription>
        </SheetHeader>
        <ListState
          list={line ? listed(line) : read}
          what="银行流水"
          loading={<LoadingIndicator label="正在加载流水" tone="muted" className="py-16" />}
        >
          {(line) => (
            <>
              <Facts line={line} texts={texts} />
              <ConfirmedPayments of={{ bank_transaction_id: line.id }} />
              <IgnoreButtons line={line} onDone={onClose} />
              <Acts line={line} onClose={onClose} onMatch={onMatch} />
            </>
          )}
        </ListState>
      </SheetContent>
    </Sheet>
  )
}

const Facts = ({ line, texts }: { line: BankTransaction; texts: BankLineTexts }) => (
  <dl className="grid grid-cols-2 gap-x-4 gap-y-3">
    <Fact name="银行账户">{texts.account(line)}</Fact>
    <Fact name="交易日期">{texts.day(line)}</Fact>
    <Fact name="交易类型">
      {line.transaction_type === 'debit' ? (
        <ToneBadge tone="destructive">支出</ToneBadge>
      ) : (
        <ToneBadge tone="primary">收入</ToneBadge>
      )}
    </Fact>
    <Fact name="金额">
      <SignedAmount line={line} texts={texts} className="font-semibold" />
    </Fact>
    <Fact name="匹配状态">
      <StateBadge>{BankLineStatusLabels[line.status]}</StateBadge>
    </Fact>
    {line.counterparty && (
      <Fact name="交易对方" isWide>
        {line.counterparty}
      </Fact>
    )}
    {line.reference_number && (
      <Fact name="参考号" isWide>
        <span className="break-all font-mono">{line.reference_number}</span>
      </Fact>
    )}
  </dl>
)

function Acts({ line, onClose, onMatch }: BankLineActs & { line: BankTransaction; onClose: () => void }) {
  const { canReconcile, may } = usePermissions()
  const navigate = useNavigate()
  const { unmatch, isUnmatching } = useManualMatch()
  const go = (address: string) => {
    onClose()
    void navigate(address)
  }
  const entryId = line.matched_journal_entry_id
  if (line.status === 'unmatched') {
    return (
      <SheetFooter>
        {may(journalEntriesApi.create) && (
          <Button type="button" variant="outline" onClick={() => go(newVoucherFrom(line.id))}>
            据此新建凭证
          </Button>
        )}
        {onMatch && canReconcile && (
          <Button
            type="button"
            onClick={() => {
              onClose()
              onMatch(line)
            }}
          >
            去匹配凭证
          </Button>
        )}
      </SheetFooter>
    )
  }
  return (
    entryId && (
      <SheetFooter>
        {canReconcile && (
          <Button type="button" variant="outline" disabled={isUnmatching} onClick={() => unmatch(line.id)}>
            取消匹配
          </Button>
        )}
        <Button type="button" onClick={() => go(`/journal-entries?id=${encodeURIComponent(entryId)}`)}>
          查看已匹配凭证
        </Button>
      </SheetFooter>
    )
  )
}
