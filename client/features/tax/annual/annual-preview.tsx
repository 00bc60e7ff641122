/*
 * Draws the parts of an annual corporate income tax report: the company's basic facts, the lines
 * of the main form, an analysis text and a list of entries left to people. Nothing here holds
 * state or fetches; everything arrives as props, and even the unfolding of the analysis is decided
 * by the caller. The two report sections each pick their slice of `TaxAnnualReport`, so a caller
 * can spread a whole report into them. The domain decides which lines a year's form has, and
 * amounts are parsed before they are printed, so that unreadable ones show as a dash.
 */
import { CaretDownIcon } from '@phosphor-icons/react/CaretDown'
import { SparkleIcon } from '@phosphor-icons/react/Sparkle'
import { WarningIcon } from '@phosphor-icons/react/Warning'
import type { ReactNode } from 'react'
import { Markdown } from '#client/shell/markdown.tsx'
import { Alert, AlertDescription, AlertTitle } from '#client/ui/alert.tsx'
import { cn } from '#client/ui/cn.ts'
import { Collapsible, CollapsibleContent, CollapsibleTrigger } from '#client/ui/collapsible.tsx'
import { Table, TableBody, TableCell, TableHead, TableHeader, TableRow } from '#client/ui/table.tsx'
import { RULE_REPORT_DISCLAIMER } from '#domain/ai/labels.ts'
import { parseAmount, toDecimal } from '#domain/money.ts'
import type { TaxAnnualReport } from '#domain/tax/annual/api.ts'
import { previewRowsOf } from '#domain/tax/annual/preview.ts'
import { accountingStandardLabel } from '#domain/workspaces/options.ts'
import type { HeldAnalysis } from './annual-report.ts'

/**
 * Stands in for facts that are empty. It is applied with `||` and not `??`, because the report
 * marks an unknown number or industry with an empty string, which `??` would let through as a
 * blank.
 */
const missing = '未填写'

/**
 * The shareholder block is left out altogether when the list is empty. A ratio is printed as it
 * comes with a percent sign behind it, so it has to be a percentage already: 60 reads 持股 60%,
 * while 0.6 would read 持股 0.6%.
 */
export function BasicInformation({ a000000 }: Pick<TaxAnnualReport, 'a000000'>) {
  const { taxpayerIdNumber, taxpayerName, industry, accountingStandard, shareholders } = a000000
  // Each entry is a label, its value and optional classes for the value. The label doubles as the
  // React key, so no two entries may share one.
  const facts: [name: string, value: string, look?: string][] = [
    ['纳税人识别号：', taxpayerIdNumber || missing, 'font-mono'],
    ['纳税人名称：', taxpayerName],
    ['所属行业：', industry || missing],
    ['会计准则：', accountingStandardLabel(accountingStandard)],
  ]
  return (
    <PreviewSection title="A000000 - 企业基础信息表">
      <dl className="grid gap-x-6 gap-y-1.5 text-sm sm:grid-cols-2">
        {facts.map(([name, value, look]) => (
          <div key={name} className="flex min-w-0 gap-1">
            <dt className="shrink-0 text-muted-foreground">{name}</dt>
            <dd className={cn('min-w-0 break-words', look)}>{value}</dd>
          </div>
        ))}
      </dl>
      {shareholders.length > 0 && (
        <div className="mt-2 grid gap-1 text-sm">
          <p className="text-muted-foreground">股东信息（{shareholders.length} 人）</p>
          <ul className="grid gap-0.5">
            {shareholders.map(({ name, shareholdingRatio }) => (
              <li key={name} className="flex justify-between gap-3">
                <span>{name}</span>
                <span className="tabular-nums">持股 {shareholdingRatio}%</span>
              </li>
            ))}
          </ul>
        </div>
      )}
    </PreviewSection>
  )
}

/**
 * The title is both the visible heading and the accessible name of the region. `min-w-0` lets the
 * section become narrower than its content, without which a wide table would stretch the grid
 * around it.
 */
const PreviewSection = ({ title, children }: { title: string; children: ReactNode }) => (
  <section aria-label={title} className="min-w-0">
    <h3 className="mb-2 font-semibold text-sm">{title}</h3>
    {children}
  </section>
)

/** Plain digits, as the tax portal takes them. */
function plainFigure(amount: unknown): string {
  // A missing figure becomes an empty string and, like text such as `n/a`, fails to parse and ends
  // as a dash. Zero parses to `0n`, which is not `undefined`, so it still prints as 0.00; testing
  // for truthiness instead would turn zeros into dashes. `1234567.80` comes back as `1234567.80`,
  // without thousands separators.
  const cents = parseAmount(String(amount ?? ''))
  return cents === undefined ? '—' : toDecimal(cents)
}

/**
 * Sets the two profit lines apart from the rest. A figure without an entry gives `undefined`,
 * which adds no class to its row.
 */
const looks: Partial<Record<string, string>> = {
  operatingProfit: 'bg-muted font-semibold',
  totalProfit: 'bg-primary/10 font-semibold',
}

export function MainForm({ year, a100000 }: Pick<TaxAnnualReport, 'year' | 'a100000'>) {
  // Investment income gets a line just when it amounts to something: `0.00`, a missing value and
  // unreadable text all come to `0n` and drop it, while a loss such as `-5.00` keeps it. Other
  // lines stay even at zero. The line number belongs to the row and is not counted here, so
  // dropping one leaves a gap and the lines after it keep their official numbers.
  const rows = previewRowsOf(year).filter(
    ({ figure }) => figure !== 'investmentIncome' || (parseAmount(a100000[figure] ?? '') ?? 0n) !== 0n,
  )
  return (
    <PreviewSection title="A100000 - 企业所得税年度纳税申报表（主表）">
      <Table
        aria-label="企业所得税年度纳税申报表（主表）"
        className="max-md:min-w-0 max-md:[&_td:first-child]:bg-transparent"
      >
        <TableHeader className="md:static">
          <TableRow>
            <TableHead className="w-14">行次</TableHead>
            <TableHead>项目</TableHead>
            <TableHead className="text-right">金额（元）</TableHead>
          </TableRow>
        </TableHeader>
        <TableBody>
          {rows.map(({ no, figure, label }) => (
            <TableRow key={figure} className={looks[figure]}>
              <TableCell className="text-muted-foreground tabular-nums">{no}</TableCell>
              <TableCell isRowName>{label}</TableCell>
              <TableCell className="text-right tabular-nums">{plainFigure(a100000[figure])}</TableCell>
            </TableRow>
          ))}
        </TableBody>
      </Table>
    </PreviewSection>
  )
}

/**
 * Whether the panel is unfolded belongs to the caller, which can then open it by itself as soon as
 * a new analysis arrives.
 */
interface AnalysisPanelProps {
  analysis: HeldAnalysis
  isOpen: boolean
  onOpenChange: (isOpen: boolean) => void
}

/**
 * `isByModel` switches the icon, the title and the closing disclaimer together. They have to
 * agree, or a text made by rules would be presented as the work of a model, or the other way
 * round.
 */
export const AnalysisPanel = ({ analysis: { text, isByModel }, isOpen, onOpenChange }: AnalysisPanelProps) => (
  <Collapsible open={isOpen} onOpenChange={onOpenChange} className="min-w-0 rounded-card border">
    <CollapsibleTrigger className="focus-ring flex w-full items-center gap-1.5 rounded-card p-3 font-medium text-sm">
      {isByModel && <SparkleIcon aria-hidden className="size-icon text-primary" />}
      {isByModel ? 'AI 分析报告' : '分析报告（规则模式）'}
      <CaretDownIcon
        aria-hidden
        className={cn('ml-auto size-icon text-muted-foreground transition-transform', isOpen && 'rotate-180')}
      />
    </CollapsibleTrigger>
    <CollapsibleContent className="grid min-w-0 gap-3 border-t p-3 text-sm">
      <Markdown>{text}</Markdown>
      <p className="text-muted-foreground text-xs">
        {isByModel ? '以上分析报告由人工智能生成，仅供参考，不构成专业财税意见。' : RULE_REPORT_DISCLAIMER}
      </p>
    </CollapsibleContent>
  </Collapsible>
)

/**
 * The items' texts are their keys, so they should differ from one another. An empty list would
 * still show the warning with its title, which is why callers check the length first.
 */
export const ManualItems = ({ items }: { items: readonly string[] }) => (
  <Alert variant="destructive">
    <WarningIcon aria-hidden />
    <AlertTitle>以下项目需要人工填写：</AlertTitle>
    <AlertDescription>
      <ul className="list-disc pl-4">
        {items.map((item) => (
          <li key={item}>{item}</li>
        ))}
      </ul>
    </AlertDescription>
  </Alert>
)
