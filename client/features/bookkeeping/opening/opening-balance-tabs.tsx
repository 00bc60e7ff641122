import { memo } from 'react'
import { AmountInput } from '#client/ui/amount-input.tsx'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Card, CardBar, CardContent } from '#client/ui/card.tsx'
import { cn } from '#client/ui/cn.ts'
import { moveAlongColumn } from '#client/ui/move-along-column.ts'
import { Table, TableBody, TableCell, TableHead, TableHeader, TableRow } from '#client/ui/table.tsx'
import { Tabs, TabsContent, TabsList, TabsTrigger } from '#client/ui/tabs.tsx'
import { useIsMobile } from '#client/ui/use-is-mobile.ts'
import { AccountTypes } from '#domain/bookkeeping/accounts.ts'
import type { Account } from '#domain/bookkeeping/api.ts'
import { type Cents, formatFigure, sidesOf } from '#domain/money.ts'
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

export const OpeningBalanceTabs = ({ accounts, ...props }: GridProps) => (
  <Card>
    <CardBar title="科目期初余额" note="请在末级科目中录入期初余额。资产类科目填写借方,负债和权益类科目填写贷方。" />
    <CardContent className="pt-3">
      <Tabs defaultValue="balance-sheet">
        <TabsList>
          {tabs.map(({ value, label }) => (
            <TabsTrigger key={value} value={value}>
              {label}
            </TabsTrigger>
          ))}
        </TabsList>
        {tabs.map(({ value, types }) => (
          <TabsContent key={value} value={value} className="grid gap-5" onKeyDown={moveAlongColumn}>
            {AccountTypes.filter((type) => types.includes(type.value)).map((type) => (
              <OpeningBalanceSection
                key={type.value}
                label={type.label}
                accounts={accounts.filter(({ account_type }) => account_type === type.value)}
                {...props}
              />
            ))}
          </TabsContent>
        ))}
      </Tabs>
    </CardContent>
  </Card>
)

function OpeningBalanceSection({ label, accounts, data, isReadOnly, hasYear }: GridProps & { label: string }) {
  const isMobile = useIsMobile()
  if (accounts.length === 0) return null
  const Row = isMobile ? OpeningCard : OpeningRow
  const rows = accounts.map((account) => (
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
  return (
    <section className="grid grid-cols-1 gap-2">
      <h3 className="flex items-center gap-2 font-medium text-sm">
        {label}
        <ToneBadge>{accounts.length} 个科目</ToneBadge>
      </h3>
      {isMobile ? (
        <ul className="divide-y rounded-card border">{rows}</ul>
      ) : (
        <div className="overflow-hidden rounded-card border">
          <Table className="table-fixed">
            <TableHeader>
              <TableRow>
                <TableHead className="w-28">科目代码</TableHead>
                <TableHead>科目名称</TableHead>
                {hasYear && (
                  <>
                    <TableHead className="w-36 text-right">年初余额</TableHead>
                    <TableHead className="w-36 text-right">本年累计借方</TableHead>
                    <TableHead className="w-36 text-right">本年累计贷方</TableHead>
                  </>
                )}
                <TableHead className={cn('text-right', hasYear ? 'w-36' : 'w-44')}>借方余额</TableHead>
                <TableHead className={cn('text-right', hasYear ? 'w-36' : 'w-44')}>贷方余额</TableHead>
              </TableRow>
            </TableHeader>
            <TableBody>{rows}</TableBody>
          </Table>
        </div>
      )}
    </section>
  )
}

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
  ...texts
}: OpeningRowProps & { side: OpeningSide }) => (
  <AmountInput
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
    <TableCell className="py-1 font-mono">{props.account.code}</TableCell>
    <TableCell className="truncate py-1">{props.account.name}</TableCell>
    {props.yearStart !== undefined && (
      <TableCell className="truncate py-1 text-right text-muted-foreground tabular-nums">{props.yearStart}</TableCell>
    )}
    {sidesIn(props).map((side) => (
      <TableCell key={side} className="py-1">
        <Amount side={side} {...props} />
      </TableCell>
    ))}
  </TableRow>
))

const OpeningCard = memo((props: OpeningRowProps) => (
  <li className="grid grid-cols-2 gap-2 p-3 text-sm">
    <p className="col-span-2 flex gap-2">
      <span className="font-mono text-muted-foreground">{props.account.code}</span>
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
