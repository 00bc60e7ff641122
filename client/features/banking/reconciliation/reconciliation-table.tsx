/*
 * Prints a statement as the classic two-part proof, the books first and the bank below, then the
 * difference and the verdict. Each side starts from its balance, adds what the other side has
 * received, subtracts what it has paid, and ends in an adjusted balance. All numbers come finished
 * from the statement; the code here only formats them and picks the sign from the kind. Kinds
 * without an amount disappear, and ignored bank lines show up only if the statement has them.
 */
import { CheckIcon } from '@phosphor-icons/react/Check'
import { XIcon } from '@phosphor-icons/react/X'
import type { ReactNode } from 'react'
import { AmountCell } from '#client/ui/amount-cell.tsx'
import { ToneBadge } from '#client/ui/badge.tsx'
import { cn } from '#client/ui/cn.ts'
import { Table, TableBody, TableCell, TableHead, TableHeader, TableRow } from '#client/ui/table.tsx'
import type { OutstandingGroup, OutstandingKind, ReconciliationStatement } from '#domain/banking/reconciliation/api.ts'
import { formatAccountAmount } from '../bank-data.ts'
import { isZero, outstandingKinds } from './outstanding-kinds.ts'

/**
 * Entries shown under each outstanding kind. The row above them still gives the total of the whole
 * kind, so with four cheques of 5.00 three are named but 20.00 is printed.
 */
const mostItems = 3

/** The two sides one below the other, each with what only the other one holds. */
export function ReconciliationTable({ statement }: { statement: ReconciliationStatement }) {
  const money = (amount: string) => formatAccountAmount(amount, statement.currency)
  // The kinds are placed by hand, not taken in the order of the shared list: what the bank alone
  // holds corrects the books, and what the books alone hold corrects the bank. Swapping them would
  // put a correction under the wrong balance.
  const outstanding = (kind: OutstandingKind) => <OutstandingRows kind={kind} statement={statement} />
  return (
    <Table aria-label="银行余额调节表" className="max-md:min-w-0 max-md:[&_td]:whitespace-normal">
      <TableHeader>
        <TableRow>
          <TableHead>项目</TableHead>
          <TableHead className="text-right">金额（{statement.currency || 'CNY'}）</TableHead>
        </TableRow>
      </TableHeader>
      <TableBody>
        <SectionRow>【企业账面余额】</SectionRow>
        <AmountRow title="1. 企业日记账余额" amount={money(statement.bookBalance)} />
        {outstanding('bankRecordedCompanyNot')}
        {outstanding('bankPaidCompanyNot')}
        <AmountRow title="调节后余额" amount={money(statement.adjustedBookBalance)} isTotal />
        <SectionRow>【银行对账单余额】</SectionRow>
        <AmountRow title="2. 银行对账单余额" amount={money(statement.bankStatementBalance)} />
        {outstanding('companyRecordedBankNot')}
        {outstanding('companyPaidBankNot')}
        <AmountRow title="调节后余额" amount={money(statement.adjustedBankBalance)} isTotal />
        <SectionRow>【差异分析】</SectionRow>
        <AmountRow title="调节后余额差异" amount={money(statement.difference)} />
        {statement.ignored && <IgnoredRows ignored={statement.ignored} money={money} />}
        <TableRow>
          <TableCell isRowName>对账状态</TableCell>
          <TableCell className="text-right">
            <OutcomeBadge isGood={statement.isBalanced}>{statement.isBalanced ? '调节成功' : '调节失败'}</OutcomeBadge>
          </TableCell>
        </TableRow>
      </TableBody>
    </Table>
  )
}

/**
 * The icon is hidden from screen readers, for the text beside it says the same.
 */
const OutcomeBadge = ({ isGood, children }: { isGood: boolean; children: ReactNode }) => (
  <ToneBadge tone={isGood ? 'success' : 'destructive'} className="gap-1">
    {isGood ? <CheckIcon aria-hidden weight="bold" /> : <XIcon aria-hidden weight="bold" />}
    {children}
  </ToneBadge>
)

/**
 * Spans both columns, so it must grow with the table if a column is added.
 */
const SectionRow = ({ children }: { children: string }) => (
  <TableRow className="bg-muted/40 font-medium">
    <TableCell colSpan={2}>{children}</TableCell>
  </TableRow>
)

/**
 * Expects an amount already formatted; isTotal changes the weight of the row and nothing else.
 */
const AmountRow = ({ title, amount, isTotal }: { title: string; amount: string; isTotal?: boolean }) => (
  <TableRow className={cn(isTotal && 'font-semibold')}>
    <TableCell isRowName>{title}</TableCell>
    <AmountCell amount={amount} />
  </TableRow>
)

/**
 * Takes the formatter from the table, so these rows use the statement's currency without knowing
 * it. The heading counts listed and unlisted lines together, an absent unlisted counting as 0: one
 * listed line gives "1 笔". Unlike the outstanding kinds, all listed lines are shown, each led by
 * its day.
 */
interface IgnoredRowsProps {
  ignored: OutstandingGroup
  money: (amount: string) => string
}

/** What may explain a difference. */
const IgnoredRows = ({ ignored: { transactions, totalAmount, unlisted = 0 }, money }: IgnoredRowsProps) => (
  <>
    <AmountRow
      title={`已忽略的银行流水（${transactions.length + unlisted} 笔，未计入调节）`}
      amount={money(totalAmount)}
    />
    {transactions.map(({ id, transaction_date: day, description, amount }) => (
      <ItemRow key={id} text={`${day} ${description}`} amount={money(amount)} />
    ))}
  </>
)

/**
 * Zero maximum width makes the cell cut its text off instead of widening the table; the title
 * keeps the full text within reach.
 */
const ItemRow = ({ text, amount }: { text: string; amount: string }) => (
  <TableRow className="text-muted-foreground">
    <TableCell isRowName className="max-w-0 truncate pl-8" title={text}>
      - {text}
    </TableCell>
    <TableCell className="whitespace-nowrap text-right tabular-nums">{amount}</TableCell>
  </TableRow>
)

/**
 * Renders a heading row for the kind and its first few entries, or nothing at all. The sign is
 * written here in front of the formatted total: 20.00 paid by cheque appears as "-¥20.00".
 */
function OutstandingRows({ kind, statement }: { kind: OutstandingKind; statement: ReconciliationStatement }) {
  const { transactions, totalAmount } = statement.outstandingEntries[kind]
  // Decided by the total, so a kind with nothing outstanding leaves no empty heading in the proof.
  if (isZero(totalAmount)) return null
  const { title, isReceived } = outstandingKinds[kind]
  // The entries below use it without a sign; direction is told only by the row with the total.
  const money = (amount: string) => formatAccountAmount(amount, statement.currency)
  return (
    <>
      <TableRow>
        <TableCell isRowName>
          {isReceived ? '加' : '减'}：{title}
        </TableCell>
        <TableCell
          className={cn('whitespace-nowrap text-right tabular-nums', isReceived ? 'text-success' : 'text-destructive')}
        >
          {isReceived ? '+' : '-'}
          {money(totalAmount)}
        </TableCell>
      </TableRow>
      {transactions.slice(0, mostItems).map(({ id, description, amount }) => (
        <ItemRow key={`${id} ${amount}`} text={description} amount={money(amount)} />
      ))}
    </>
  )
}
