import { memo, type ReactNode } from 'react'
import { useBookCurrency } from '#client/core/workspace/book-currency.ts'
import { AmountCell } from '#client/ui/amount-cell.tsx'
import { AmountInput } from '#client/ui/amount-input.tsx'
import { Card, CardBar } from '#client/ui/card.tsx'
import { cn } from '#client/ui/cn.ts'
import { moveAlongColumn } from '#client/ui/move-along-column.ts'
import { useHasCards } from '#client/ui/page-place.tsx'
import { Table, TableBody, TableCell, TableFooter, TableHead, TableHeader, TableRow } from '#client/ui/table.tsx'
import { Tabs, TabsBar, TabsContent, TabsList, TabsTrigger } from '#client/ui/tabs.tsx'
import { AccountTypes } from '#domain/bookkeeping/accounts.ts'
import type { Account } from '#domain/bookkeeping/api.ts'
import type { OpeningTrialBalanceResult } from '#domain/ledgers/api.ts'
import { openingTotals } from '#domain/ledgers/opening.ts'
import { type Cents, formatAmount, formatFigure, sidesOf } from '#domain/money.ts'
import { InputBalance, storedFacts } from './opening-balance-checks.tsx'
import type { OpeningBalanceData, OpeningSide } from './opening-balance-data.ts'

const tabs = [
  { value: 'balance-sheet', label: '资产负债表科目', types: ['asset', 'liability', 'equity'] },
  { value: 'income-statement', label: '利润表科目', types: ['cost', 'profit_loss'] },
]

interface GridProps {
  accounts: readonly Account[]
  data: OpeningBalanceData
  isReadOnly: boolean
  /** In books that begin within a year, also what that year had moved before. */
  hasYear: boolean
}

interface OpeningBalanceTabsProps extends GridProps {
  /** "2026年 1月期初" */
  moment: string
  /** Of what is stored; none before it has been read. */
  check: OpeningTrialBalanceResult | undefined
  actions: ReactNode
}

export function OpeningBalanceTabs({ moment, check, actions, ...grid }: OpeningBalanceTabsProps) {
  const currency = useBookCurrency()
  return (
    <Tabs defaultValue="balance-sheet">
      <TabsBar>
        <TabsList>
          {tabs.map(({ value, label }) => (
            <TabsTrigger key={value} value={value}>
              {label}
            </TabsTrigger>
          ))}
        </TabsList>
        {actions}
      </TabsBar>
      {tabs.map(({ value, types }) => (
        <TabsContent key={value} value={value} onKeyDown={moveAlongColumn}>
          <Card>
            <CardBar
              title="科目期初余额"
              note={
                <span title="请在末级科目中录入期初余额。资产类科目填写借方,负债和权益类科目填写贷方。">
                  {moment} · 资产类科目填写借方，负债和权益类科目填写贷方
                </span>
              }
              facts={check && storedFacts(check, currency)}
            />
            <OpeningGrid types={types} {...grid} />
          </Card>
        </TabsContent>
      ))}
    </Tabs>
  )
}

function OpeningGrid({ types, accounts, data, isReadOnly, hasYear }: GridProps & { types: readonly string[] }) {
  const currency = useBookCurrency()
  const hasCards = useHasCards()
  const Row = hasCards ? OpeningCard : OpeningRow
  const groups = AccountTypes.filter((type) => types.includes(type.value)).map(({ value, label }) => ({
    label,
    accounts: accounts.filter(({ account_type }) => account_type === value),
  }))
  const rowsOf = (group: readonly Account[]) =>
    group.map((account) => (
      <Row
        key={account.id}
        account={account}
        debit={data.textOf(account.id, 'debit')}
        credit={data.textOf(account.id, 'credit')}
        {...(hasYear && {
          yearDebit: data.textOf(account.id, 'yearDebit'),
          yearCredit: data.textOf(account.id, 'yearCredit'),
          yearStart: sided(data.yearStartOf(account.id)),
        })}
        isReadOnly={isReadOnly}
        onChange={data.handleBalanceChange}
      />
    ))
  const shown = groups.filter((group) => group.accounts.length > 0)
  const { debit, credit } = openingTotals(data.rows)
  const titles = [...(hasYear ? ['年初余额', sideNames.yearDebit, sideNames.yearCredit] : []), '借方余额', '贷方余额']
  if (hasCards)
    return (
      <>
        {shown.map((group) => (
          <section key={group.label} className="border-b">
            <GroupHead {...group} className="border-b bg-sidebar px-3 py-2" />
            <ul className="divide-y [&_input]:scroll-mb-16">{rowsOf(group.accounts)}</ul>
          </section>
        ))}
        <InputBalance
          data={data}
          className="sticky bottom-0 border-t bg-sidebar px-3 py-2.5 [@media(height<30rem)]:static"
        />
      </>
    )
  return (
    <div className="@container">
      <Table aria-label="科目期初余额" className="table-fixed">
        <TableHeader>
          <TableRow>
            <TableHead className={cn('w-28', hasYear && '@max-4xl:w-20')}>科目代码</TableHead>
            <TableHead>科目名称</TableHead>
            {titles.map((title) => (
              <TableHead key={title} className={cn('text-right', hasYear ? 'w-36 @max-4xl:w-26' : 'w-44')}>
                {title}
              </TableHead>
            ))}
          </TableRow>
        </TableHeader>
        <TableBody>
          {shown.map((group) => [
            <TableRow key={group.label} className="bg-sidebar">
              <TableCell colSpan={2 + titles.length}>
                <GroupHead {...group} />
              </TableCell>
            </TableRow>,
            ...rowsOf(group.accounts),
          ])}
        </TableBody>
        <TableFooter>
          <TableRow>
            <TableCell isRowName>合计</TableCell>
            <TableCell colSpan={titles.length - 1}>
              <InputBalance data={data} />
            </TableCell>
            <AmountCell amount={formatAmount(debit, currency)} />
            <AmountCell amount={formatAmount(credit, currency)} />
          </TableRow>
        </TableFooter>
      </Table>
    </div>
  )
}

interface GroupHeadProps {
  label: string
  accounts: readonly Account[]
  className?: string
}

const GroupHead = ({ label, accounts, className }: GroupHeadProps) => (
  <h3 className={className}>
    <span className="font-semibold text-sm">{label}</span>
    <span className="ml-2 text-muted-foreground text-xs">{accounts.length} 个科目</span>
  </h3>
)

const sided = (net: Cents): string => {
  const { debit, credit } = sidesOf(net)
  return net === 0n ? '' : debit ? `借 ${formatFigure(debit)}` : `贷 ${formatFigure(credit)}`
}

interface OpeningRowProps extends Record<'debit' | 'credit', string> {
  yearDebit?: string
  yearCredit?: string
  yearStart?: string
  account: Account
  isReadOnly: boolean
  onChange: OpeningBalanceData['handleBalanceChange']
}

const sideNames: Record<OpeningSide, string> = {
  yearDebit: '本年累计借方',
  yearCredit: '本年累计贷方',
  debit: '借方余额',
  credit: '贷方余额',
}
const sidesIn = ({ yearStart }: OpeningRowProps): OpeningSide[] => [
  ...(yearStart === undefined ? [] : (['yearDebit', 'yearCredit'] as const)),
  'debit',
  'credit',
]

const Amount = ({
  side,
  account: { id, code, name },
  isReadOnly,
  onChange,
  className,
  ...texts
}: OpeningRowProps & { side: OpeningSide; className?: string }) => (
  <AmountInput
    // Most accounts begin with nothing: their fields stay quiet until somebody comes near.
    className={cn('placeholder-shown:not-focus:not-hover:border-border', className)}
    aria-label={`${code} ${name} ${sideNames[side]}`}
    data-column={side}
    placeholder="0.00"
    readOnly={isReadOnly}
    value={texts[side] ?? ''}
    onChange={(text) => onChange(id, side, text)}
  />
)

const OpeningRow = memo((props: OpeningRowProps) => (
  <TableRow>
    <TableCell className="text-muted-foreground tabular-nums">{props.account.code}</TableCell>
    <TableCell isRowName className="truncate">
      {props.account.name}
    </TableCell>
    {props.yearStart !== undefined && (
      <TableCell className="truncate text-right text-muted-foreground tabular-nums">{props.yearStart}</TableCell>
    )}
    {sidesIn(props).map((side) => (
      <TableCell key={side} className="px-1 py-0">
        <Amount side={side} className="mouse:h-7 px-2" {...props} />
      </TableCell>
    ))}
  </TableRow>
))

const OpeningCard = memo((props: OpeningRowProps) => (
  <li className="grid grid-cols-2 gap-2 p-3 text-sm">
    <p className="col-span-2 flex gap-2">
      <span className="text-muted-foreground tabular-nums">{props.account.code}</span>
      {props.account.name}
    </p>
    {props.yearStart && <p className="col-span-2 text-muted-foreground text-xs">年初余额 {props.yearStart}</p>}
    {sidesIn(props).map((side) => (
      <div key={side} className="grid gap-1">
        <span aria-hidden className="text-muted-foreground text-xs">
          {sideNames[side]}
        </span>
        <Amount side={side} {...props} />
      </div>
    ))}
  </li>
))
