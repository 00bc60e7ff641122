import { ScalesIcon } from '@phosphor-icons/react/Scales'
import { useRead } from '#client/core/query/use-read.ts'
import { useBookCurrency } from '#client/core/workspace/book-currency.ts'
import { Card, CardBar } from '#client/ui/card.tsx'
import { type Column, DataTable, recordsOf } from '#client/ui/data-table.tsx'
import type { DateRange } from '#domain/date-presets.ts'
import { type AccountBalance, type ReportAccountType, reportsApi } from '#domain/ledgers/api.ts'
import { toCents } from '#domain/money.ts'
import { AccountTypeLabels, balance, isTopLevel } from './account-types.ts'
import { AccountHeading, accountName, CardFigures } from './card-figures.tsx'
import { ExportMenu } from './export-menu.tsx'
import { daysOf, NothingBooked, periodOf } from './report-parts.tsx'

const hasMoved = (row: AccountBalance): boolean =>
  [row.total_debit, row.total_credit, row.balance].some((amount) => toCents(amount) !== 0n)

const movement = { isAmount: true, isBlankAtZero: true, hasTotal: isTopLevel, width: 'w-48 @max-5xl:w-35' }

const closing = balance<AccountBalance>((row) => row.balance)

const columns: Column<AccountBalance>[] = [
  { title: '科目代码', value: (row) => row.account_code, isQuiet: true, width: 'w-28 @max-5xl:w-25' },
  accountName,
  { title: '类型', value: (row) => AccountTypeLabels[row.account_type], isQuiet: true, width: 'w-24 @max-5xl:w-16' },
  { title: '借方发生额', value: (row) => row.total_debit, ...movement },
  { title: '贷方发生额', value: (row) => row.total_credit, ...movement },
  { title: '余额', ...closing, width: 'w-54 @max-5xl:w-40' },
]

interface AccountBalancesProps {
  days: DateRange
  accountType: ReportAccountType | 'all'
  onAccountSelect: (accountId: string) => void
}

/** The accounts that moved in the range or hold something at its end. */
export function AccountBalances({ days, accountType, onAccountSelect }: AccountBalancesProps) {
  const currency = useBookCurrency()
  const query = { ...daysOf(days), account_type: accountType === 'all' ? undefined : accountType }
  const list = useRead('account-balances', reportsApi.accountBalances, { query })
  const rows = list.data?.filter(hasMoved)
  return (
    <Card>
      <CardBar title="科目余额表" note={periodOf(days)}>
        <ExportMenu name="科目余额表" period={periodOf(days)} rows={recordsOf(rows ?? [], columns)} />
      </CardBar>
      <DataTable
        label="科目余额表"
        list={{ ...list, data: rows }}
        what="科目余额"
        failure="科目余额表加载失败"
        columns={columns}
        currency={currency}
        card={(row) => <BalanceCard row={row} onOpen={() => onAccountSelect(row.account_id)} />}
        keyOf={(row) => row.account_id}
        onOpen={(row) => onAccountSelect(row.account_id)}
        empty={
          <NothingBooked
            icon={ScalesIcon}
            title="暂无数据"
            description="余额表显示各科目的期初、本期发生额和期末余额。请先录入凭证。"
          />
        }
      />
    </Card>
  )
}

const BalanceCard = ({ row, onOpen }: { row: AccountBalance; onOpen: () => void }) => (
  <button type="button" className="focus-ring block w-full rounded-button text-left" onClick={onOpen}>
    <AccountHeading code={row.account_code} name={row.account_name} type={AccountTypeLabels[row.account_type]} />
    <CardFigures
      figures={[
        { name: '借方', amount: row.total_debit },
        { name: '贷方', amount: row.total_credit },
        { name: `余额 ${closing.side(row)}`, amount: closing.value(row), isOnWrongSide: closing.isOnWrongSide(row) },
      ]}
    />
  </button>
)
