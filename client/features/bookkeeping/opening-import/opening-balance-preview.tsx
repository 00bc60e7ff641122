/*
 * Shows the placed rows with their totals before anything is imported. The columns depend on the
 * data: the place column appears once a line has moved or waits for an answer, the year columns
 * once a row carries a yearly debit. Below the table, the balance of debit and credit is stated,
 * and a gap in the year's figures is added as a warning. totalsOf is shared with the form, whose
 * confirm button needs the same balance; the year's gap blocks nothing there.
 */
import { CheckCircleIcon } from '@phosphor-icons/react/CheckCircle'
import { WarningIcon } from '@phosphor-icons/react/Warning'
import { useBookCurrency } from '#client/core/workspace/book-currency.ts'
import { Alert, AlertDescription } from '#client/ui/alert.tsx'
import { Card } from '#client/ui/card.tsx'
import { type Column, DataTable } from '#client/ui/data-table.tsx'
import { listed } from '#client/ui/list-state.tsx'
import type { OpeningBalanceImportRow } from '#domain/ledgers/opening-import.ts'
import { absolute, formatAmount, sumOf, toCents } from '#domain/money.ts'
import type { Placed, PlacedRow } from './placed-rows.ts'

/**
 * Spread into each amount column, so that balances and yearly figures are laid out and totalled
 * alike.
 */
const amount = { isAmount: true, isBlankAtZero: true, hasTotal: true }

const columns: Column<PlacedRow>[] = [
  { title: '科目编码', value: (row) => row.codeInFile, isQuiet: true, width: 'w-24' },
  { title: '科目名称', isRowName: true, value: (row) => row.accountName },
  { title: '借方金额', value: (row) => row.debitAmount, ...amount, width: 'w-32' },
  { title: '贷方金额', value: (row) => row.creditAmount, ...amount, width: 'w-32' },
]

/**
 * A row without yearly figures counts as '0', which the shared settings leave blank.
 */
const yearColumns: Column<PlacedRow>[] = [
  { title: '本年累计借方', value: (row) => row.yearDebit ?? '0', ...amount, width: 'w-32' },
  { title: '本年累计贷方', value: (row) => row.yearCredit ?? '0', ...amount, width: 'w-32' },
]

/** "→ 3001 实收资本": under which account a line stands here, where that isn't the same one. */
const placeColumn = ({ accounts, doubts, chosen }: Placed): Column<PlacedRow> => {
  // Looked up by code for each line, so the map is built once per call.
  const names = new Map(accounts.map(({ code, name }) => [code, name]))
  // An empty choice counts as none, just as in the count that blocks the import.
  const open = doubts.filter(({ code }) => !chosen.get(code)).map(({ code }) => code)
  return {
    title: '对应本系统科目',
    value: ({ accountCode, accountName, codeInFile }) => {
      if (open.some((code) => codeInFile.startsWith(code))) return '待选择'
      const name = names.get(accountCode)
      // Blank when nothing changes: same code, and either the same name or no such account here
      // yet. The same code under another name still gets an arrow, since the line would land in a
      // differently named account.
      return accountCode === codeInFile && (!name || name === accountName)
        ? ''
        : `→ ${accountCode} ${name ?? '（新建）'}`
    },
    width: 'w-44',
  }
}

/** On a phone an account takes one line, with the side that it stands on. */
const balanceCard = (
  { accountCode, codeInFile, accountName, debitAmount, creditAmount }: PlacedRow,
  currency: string,
) => {
  // Any debit other than zero puts the line on the debit side; otherwise the credit amount is
  // shown.
  const isDebit = toCents(debitAmount) !== 0n
  return (
    <p className="flex items-baseline gap-2">
      <span className="text-muted-foreground text-xs tabular-nums">
        {codeInFile === accountCode ? accountCode : `${codeInFile} → ${accountCode}`}
      </span>
      <span className="min-w-0 flex-1 truncate">{accountName}</span>
      <span className="text-muted-foreground text-xs">{isDebit ? '借' : '贷'}</span>
      <span className="tabular-nums">{formatAmount(isDebit ? debitAmount : creditAmount, currency)}</span>
    </p>
  )
}

/**
 * Adds whole cents as bigint, so the two sides can be compared exactly: 0.10 + 0.20 equals 0.30
 * here, which floating point would deny. No rows give 0 on both sides, which counts as balanced.
 */
export function totalsOf(rows: readonly OpeningBalanceImportRow[]) {
  const debit = sumOf(rows.map(({ debitAmount }) => toCents(debitAmount)))
  const credit = sumOf(rows.map(({ creditAmount }) => toCents(creditAmount)))
  return { debit, credit, isBalanced: debit === credit }
}

/** By how much debit and credit of the year so far differ: then nothing of it can be shown. */
const gapOfYear = (rows: readonly OpeningBalanceImportRow[]) =>
  absolute(sumOf(rows.map(({ yearDebit = '0', yearCredit = '0' }) => toCents(yearDebit) - toCents(yearCredit))))

export function OpeningBalancePreview({ placed }: { placed: Placed }) {
  const { rows } = placed
  const currency = useBookCurrency()
  const { debit, credit, isBalanced } = totalsOf(rows)
  // Kept apart from the balance check, because a file can balance while its yearly figures don't:
  // 70 against 50 gives 20.
  const yearGap = gapOfYear(rows)
  const money = (cents: bigint) => formatAmount(cents, currency)
  return (
    <section className="grid grid-cols-1 gap-2">
      <h3 className="font-medium text-sm">数据预览 ({rows.length} 条记录)</h3>
      <Card className="max-h-96 overflow-y-auto">
        <DataTable
          label="数据预览"
          list={listed(rows)}
          columns={[
            ...columns.slice(0, 2),
            ...(placed.isMoved || placed.open > 0 ? [placeColumn(placed)] : []),
            ...(rows.some(({ yearDebit }) => yearDebit) ? yearColumns : []),
            ...columns.slice(2),
          ]}
          currency={currency}
          card={(row) => balanceCard(row, currency)}
          cardHeight={42}
          keyOf={({ codeInFile }) => codeInFile}
          empty=""
        />
      </Card>
      {isBalanced ? (
        <Alert>
          <CheckCircleIcon aria-hidden className="text-success" />
          <AlertDescription>
            借贷平衡: 借方 {money(debit)} = 贷方 {money(credit)}
          </AlertDescription>
        </Alert>
      ) : (
        <Alert variant="destructive">
          <WarningIcon aria-hidden />
          <AlertDescription>
            借贷不平衡! 差额: {money(debit > credit ? debit - credit : credit - debit)}
          </AlertDescription>
        </Alert>
      )}
      {yearGap !== 0n && (
        <Alert>
          <WarningIcon aria-hidden className="text-warning" />
          <AlertDescription>
            本年累计借贷不平衡，差额: {money(yearGap)}。照此导入后，报表的本年累计金额会留空。请核对文件后重新上传。
          </AlertDescription>
        </Alert>
      )}
    </section>
  )
}
