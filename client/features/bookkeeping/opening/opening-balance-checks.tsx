import { CheckCircleIcon } from '@phosphor-icons/react/CheckCircle'
import { WarningIcon } from '@phosphor-icons/react/Warning'
import { XCircleIcon } from '@phosphor-icons/react/XCircle'
import type { ReactNode } from 'react'
import { useBookCurrency } from '#client/core/workspace/book-currency.ts'
import { Alert, AlertDescription, AlertTitle } from '#client/ui/alert.tsx'
import { Card, CardContent, CardHeader, CardTitle } from '#client/ui/card.tsx'
import type { Day } from '#domain/dates.ts'
import type { OpeningTrialBalanceResult } from '#domain/ledgers/api.ts'
import { openingTotals } from '#domain/ledgers/opening.ts'
import { formatAmount } from '#domain/money.ts'
import type { OpeningBalanceData } from './opening-balance-data.ts'

const useMoney = () => {
  const currency = useBookCurrency()
  return (amount: string | bigint) => formatAmount(amount, currency)
}

const Mark = ({ isRight }: { isRight: boolean }) =>
  isRight ? (
    <CheckCircleIcon aria-label="平衡" className="size-5 text-success" />
  ) : (
    <XCircleIcon aria-label="不平衡" className="size-5 text-destructive" />
  )

const Tile = ({ title, mark, lines }: { title: string; mark: ReactNode; lines: string[] }) => (
  <div className="grid content-start gap-1 rounded-card border p-3 text-sm tabular-nums">
    <p className="flex items-center justify-between gap-2 font-medium">
      <span>{title}</span>
      <span>{mark}</span>
    </p>
    {lines.map((line) => (
      <p key={line} className="text-muted-foreground">
        {line}
      </p>
    ))}
  </div>
)

export function OpeningTrialBalanceCheck({ check }: { check: OpeningTrialBalanceResult }) {
  const money = useMoney()
  return (
    <Card>
      <CardHeader className="pb-3">
        <CardTitle className="flex items-center gap-2">
          {check.is_balanced ? (
            <CheckCircleIcon aria-hidden className="size-5 text-success" />
          ) : (
            <WarningIcon aria-hidden className="size-5 text-warning" />
          )}
          试算平衡检查
        </CardTitle>
      </CardHeader>
      <CardContent className="grid gap-3">
        <div className="grid gap-3 md:grid-cols-3">
          <Tile
            title="借方 = 贷方"
            mark={<Mark isRight={check.debit_credit_balanced} />}
            lines={[`借: ${money(check.total_debit)}`, `贷: ${money(check.total_credit)}`]}
          />
          <Tile
            title="资产 = 负债 + 权益"
            mark={<Mark isRight={check.is_balanced} />}
            lines={[`差额: ${money(check.difference.replace('-', ''))}`]}
          />
          <Tile
            title="总资产"
            mark={money(check.asset_total)}
            lines={[`负债: ${money(check.liability_total)}`, `权益: ${money(check.equity_total)}`]}
          />
        </div>
        {!check.is_balanced && (
          <Alert variant="destructive">
            <WarningIcon aria-hidden />
            <AlertDescription>
              试算不平衡。请检查科目余额录入是否正确。资产类科目填借方,负债和权益类科目填贷方。
            </AlertDescription>
          </Alert>
        )}
      </CardContent>
    </Card>
  )
}

/** Speaks of what is typed, before it is saved. */
export function OpeningBalanceCheck({ data }: { data: OpeningBalanceData }) {
  const money = useMoney()
  const { debit, credit, difference } = openingTotals(data.rows)
  const sums = `借方合计 ${money(debit)}，贷方合计 ${money(credit)}`
  return difference === 0n ? (
    <Alert>
      <CheckCircleIcon aria-hidden className="text-success" />
      <AlertTitle>当前输入的借贷平衡</AlertTitle>
      <AlertDescription>{sums}。可以保存并生成期初凭证。</AlertDescription>
    </Alert>
  ) : (
    <Alert variant="destructive">
      <WarningIcon aria-hidden />
      <AlertTitle>当前输入的借贷不平衡</AlertTitle>
      <AlertDescription>
        {sums}，差额 {money(difference)}。期初凭证要求借贷相等，请调整后再保存。
      </AlertDescription>
    </Alert>
  )
}

/** Without them, or while they are off, the forms leave out what they would have to guess. */
export function YearBeforeCheck({ data, openingDay }: { data: OpeningBalanceData; openingDay: Day }) {
  const money = useMoney()
  const moved = openingTotals(data.rows.map(({ yearDebit, yearCredit }) => ({ debit: yearDebit, credit: yearCredit })))
  const isTold = moved.debit !== 0n || moved.credit !== 0n
  if (isTold && moved.difference === 0n) return null
  return (
    <Alert className="border">
      <WarningIcon aria-hidden className="text-warning" />
      <AlertTitle>{isTold ? '本年累计发生额借贷不平' : '请补录本年累计发生额'}</AlertTitle>
      <AlertDescription>
        账簿从年中开始（余额截至 {openingDay}）。{isTold && `累计借方与贷方相差 ${money(moved.difference)}。`}
        填写各科目年初至该日的累计借方和贷方后，报表才有年初余额和本年累计；在此之前这些栏目留空。
      </AlertDescription>
    </Alert>
  )
}
