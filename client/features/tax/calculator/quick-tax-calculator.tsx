/*
 * Works out individual income tax from the amounts as they are typed. The kinds table says for
 * each income type which fields to ask for and which function computes the tax. The calculator
 * feeds that function the entries as cents and passes the outcome to QuickResult for the figures
 * and to Brackets to mark the applied row. Tax and bracket table are both taken for today, so they
 * rest on the same day's rules.
 */
import { InfoIcon } from '@phosphor-icons/react/Info'
import { LightningIcon } from '@phosphor-icons/react/Lightning'
import { useState } from 'react'
import { useToday } from '#client/core/today.ts'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Card, CardBar } from '#client/ui/card.tsx'
import { ChoiceButtons } from '#client/ui/choice-buttons.tsx'
import { cn } from '#client/ui/cn.ts'
import { Table, TableBody, TableCell, TableHead, TableHeader, TableRow } from '#client/ui/table.tsx'
import type { Day } from '#domain/dates.ts'
import { type Cents, formatFigure, notBelowZero, parseAmount } from '#domain/money.ts'
import { keysOf } from '#domain/options.ts'
import {
  bracketRangeLabel,
  businessIncomeTax,
  comprehensiveIncomeTax,
  type IitIncomeType,
  type IitResult,
  iitBracketTables,
  laborRemunerationTax,
} from '#domain/tax/individual-income.ts'
import { AmountEntry, CalculatorPanel, useEntries } from './parts.tsx'

/**
 * One flat record serves all income types: amounts typed for one type are kept while another is
 * shown, and a name can't stand for two different fields.
 */
const start = { revenue: '', deductions: '', salary: '', social: '', special: '', labor: '' }
type Entry = keyof typeof start

/**
 * The fields are drawn in the order of entries. taxOf is given the amounts of all types and picks
 * its own; netIncome is optional and gets an extra figure when present.
 */
interface IncomeKind {
  label: string
  entries: readonly (readonly [name: Entry, label: string])[]
  taxOf: (amounts: Readonly<Record<Entry, Cents>>, day: Day) => IitResult & { netIncome?: Cents }
  note: string
}

/**
 * The Record type makes the compiler ask for an entry here whenever an income type is added, which
 * also gives it a button and a bracket table title.
 */
const kinds: Readonly<Record<IitIncomeType, IncomeKind>> = {
  business: {
    label: '经营所得',
    entries: [
      ['revenue', '年收入总额（元）'],
      ['deductions', '成本、费用及损失（元）'],
    ],
    taxOf: ({ revenue, deductions }, day) => businessIncomeTax(revenue, deductions, day),
    note: '经营所得：应纳税所得额 = 收入总额 − 成本、费用及损失。个体工商户可在年度汇算时享受经营所得减半等优惠，实际申报以主管税务机关核定为准。',
  },
  comprehensive: {
    label: '综合所得（年度汇算）',
    entries: [
      ['salary', '年收入额（元）'],
      ['social', '专项扣除（三险一金，元）'],
      ['special', '专项附加扣除（元）'],
    ],
    // The names shift here: the social entry goes in as special and the special entry as
    // additional. Matching them by name would put the amounts under the wrong deduction.
    taxOf: ({ salary, social, special }, day) =>
      comprehensiveIncomeTax(salary, { special: social, additional: special }, day),
    note: '综合所得年度汇算：应纳税所得额 = 年收入额 − 基本减除费用 60,000 元 − 专项扣除 − 专项附加扣除。',
  },
  labor: {
    label: '劳务报酬（预扣预缴）',
    entries: [['labor', '单次收入（元）']],
    taxOf: ({ labor }, day) => laborRemunerationTax(labor, day),
    note: '劳务报酬按次预扣：收入不超过 4,000 元减除费用 800 元，超过 4,000 元按收入的 80% 计算应纳税所得额。年度汇算时并入综合所得多退少补。',
  },
}
const types = keysOf(kinds).map((value) => ({ value, label: kinds[value].label }))

/**
 * Rounding removes binary noise: 0.07 times 100 is 7.000000000000001 and shows as 7%. It suits
 * whole percentages; a fraction of a percent would be lost.
 */
const percent = (rate: string): string => `${Math.round(Number(rate) * 100)}%`

/** Individual income tax, worked out while one types. */
export function QuickTaxCalculator() {
  const today = useToday()
  const [type, setType] = useState<IitIncomeType>('business')
  const { entries, bind } = useEntries(start)
  const kind = kinds[type]
  // Only the fields of the current type count, so a salary left over from before doesn't bring up
  // a business result. Any text counts, even one that can't be read as an amount.
  const hasEntry = kind.entries.some(([name]) => entries[name] !== '')
  // Blank or unreadable text becomes 0n and amounts are kept from falling below zero, so
  // half-typed input still gives a figure. All entries are converted, not just the current type's,
  // which is what makes the cast below hold: fromEntries loses the names of the keys.
  const amounts = Object.fromEntries(
    Object.entries(entries).map(([name, text]) => [name, notBelowZero(parseAmount(text) ?? 0n)]),
  )
  // Undefined stands for nothing entered: the hint takes the place of the figures and no bracket
  // is marked.
  const result = hasEntry ? kind.taxOf(amounts as Record<Entry, Cents>, today) : undefined
  return (
    <CalculatorPanel
      icon={LightningIcon}
      title="个税速算计算器"
      text="纯速算辅助工具：输入金额即可按最新税率表实时得出应纳税额，自动带出适用税率与速算扣除数。"
    >
      <Card className="@container p-3">
        <div className="grid gap-3">
          <div className="grid gap-1.5">
            <span aria-hidden className="font-medium text-sm">
              所得类型
            </span>
            <ChoiceButtons label="所得类型" value={type} options={types} onChange={setType} />
          </div>
          <div className="grid @min-md:grid-cols-2 gap-3">
            {kind.entries.map(([name, label]) => (
              <AmountEntry key={name} {...bind(name)} label={label} />
            ))}
          </div>
          {result ? (
            <QuickResult result={result} isWithheld={type === 'labor'} />
          ) : (
            <p className="flex items-center gap-2 rounded-card border border-dashed px-3 py-4 text-muted-foreground text-sm">
              <InfoIcon aria-hidden className="size-icon shrink-0" />
              填写上方金额后自动计算，无需保存即可反复试算。
            </p>
          )}
        </div>
      </Card>
      <Brackets type={type} day={today} result={result} />
    </CalculatorPanel>
  )
}

function QuickResult({ result, isWithheld }: { result: IitResult & { netIncome?: Cents }; isWithheld: boolean }) {
  // The markup below goes by position: place 3, the tax, is stressed, and place 4, the net income,
  // gets a full row of its own. A figure inserted before them would shift both.
  const figures = [
    ['应纳税所得额', formatFigure(result.taxableIncome)],
    ['适用税率', percent(result.rate)],
    ['速算扣除数', formatFigure(result.quickDeduction)],
    [isWithheld ? '应预扣税额' : '应纳税额', formatFigure(result.tax)],
    ...(result.netIncome === undefined ? [] : [['税后收入', formatFigure(result.netIncome)]]),
  ]
  return (
    <div data-testid="quick-tax-result" aria-live="polite" className="grid gap-3 rounded-card bg-muted/40 p-3">
      <dl className="grid grid-cols-2 gap-3">
        {figures.map(([label, figure], place) => (
          <div key={label} className={cn(place === 4 && 'col-span-2 border-t pt-3')}>
            <dt className="text-muted-foreground text-xs">{label}</dt>
            <dd className={cn('tabular-nums', place === 3 ? 'font-semibold text-primary text-xl' : 'text-base')}>
              {figure}
            </dd>
          </div>
        ))}
      </dl>
      <p className="text-muted-foreground text-xs">计算公式：应纳税额 = 应纳税所得额 × 适用税率 − 速算扣除数</p>
    </div>
  )
}

function Brackets({ type, day, result }: { type: IitIncomeType; day: Day; result: IitResult | undefined }) {
  const { label, note } = kinds[type]
  // Rates are the row keys, so a table must not list the same rate twice.
  const table = iitBracketTables(day)[type]
  return (
    <Card>
      <CardBar title={`${label}税率表`} note="高亮行为当前输入适用的档位。" />
      <Table aria-label={`${label}税率表`} className="max-md:min-w-0 max-md:[&_td]:whitespace-normal">
        <TableHeader>
          <TableRow>
            <TableHead>应纳税所得额级距</TableHead>
            <TableHead className="text-right">税率</TableHead>
            <TableHead className="text-right">速算扣除数（元）</TableHead>
          </TableRow>
        </TableHeader>
        <TableBody>
          {table.map(({ rate, quickDeduction }, row) => {
            // Both the rate and the quick deduction must agree with the row. Without a result the
            // left side is undefined, which equals no rate, so no row is marked.
            const isApplied = result?.rate === rate && result.quickDeduction === quickDeduction
            return (
              <TableRow key={rate} className={cn(isApplied && 'bg-accent font-medium')}>
                <TableCell isRowName>
                  {bracketRangeLabel(table, row)}
                  {isApplied && <ToneBadge className="ml-2">适用</ToneBadge>}
                </TableCell>
                <TableCell className="text-right tabular-nums">{percent(rate)}</TableCell>
                <TableCell className="text-right tabular-nums">{formatFigure(quickDeduction)}</TableCell>
              </TableRow>
            )
          })}
        </TableBody>
      </Table>
      <p className="px-table-cell-x py-2.5 text-muted-foreground text-xs">{note}</p>
    </Card>
  )
}
