import { CaretDownIcon } from '@phosphor-icons/react/CaretDown'
import { SparkleIcon } from '@phosphor-icons/react/Sparkle'
import { WarningIcon } from '@phosphor-icons/react/Warning'
import { WarningCircleIcon } from '@phosphor-icons/react/WarningCircle'
import { type ReactNode, useState } from 'react'
import { useWrite } from '#client/core/query/use-write.ts'
import { useBookCurrency } from '#client/core/workspace/book-currency.ts'
import { Button } from '#client/ui/button.tsx'
import { cn } from '#client/ui/cn.ts'
import { Collapsible, CollapsibleContent, CollapsibleTrigger } from '#client/ui/collapsible.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { RULE_ANALYSIS_DISCLAIMER } from '#domain/ai/labels.ts'
import type { DateRange } from '#domain/date-presets.ts'
import { describeFailure } from '#domain/failures.ts'
import type { ReportAccountType } from '#domain/ledgers/api.ts'
import {
  type TrialBalanceDiagnosis,
  type TrialBalanceExplanation,
  trialBalanceApi,
} from '#domain/ledgers/trial-balance.ts'
import { formatAmount, toCents } from '#domain/money.ts'
import { daysOf } from './report-parts.tsx'

const AccountClassLabels: Record<ReportAccountType, string> = {
  asset: '资产类',
  liability: '负债类',
  equity: '所有者权益类',
  revenue: '收入类',
  expense: '费用类',
}

interface Told<Answer> {
  answer?: Answer
  error?: string
}

/** Asks a question when it is wanted, and keeps its answer or why there is none. */
function useQuestion<Answer>(ask: () => Promise<Answer>) {
  const [told, setTold] = useState<Told<Answer>>({})
  const begin = async () => {
    setTold({})
    await ask().then(
      (answer) => setTold({ answer }),
      (error: unknown) => setTold({ error: describeFailure(error).text }),
    )
  }
  return { ...told, begin, forget: () => setTold({}) }
}

/** Finds out why the books don't balance. It belongs to one range of days. */
export function TrialBalanceDiagnosisPanel({ days }: { days: DateRange }) {
  const diagnosing = useWrite(trialBalanceApi.diagnose, { action: '诊断' })
  const explaining = useWrite(trialBalanceApi.explain, { action: '分析原因' })
  const diagnosis = useQuestion(() => diagnosing.mutateAsync({ body: daysOf(days) }))
  const explanation = useQuestion(() => explaining.mutateAsync({ body: diagnosis.answer as TrialBalanceDiagnosis }))
  const diagnose = () => {
    explanation.forget()
    void diagnosis.begin()
  }
  const { answer: found } = diagnosis
  return (
    <Collapsible defaultOpen className="rounded-card border text-sm">
      <CollapsibleTrigger className="focus-ring group flex w-full items-center gap-2 rounded-card px-3 py-2 font-medium">
        <WarningIcon aria-hidden className="size-4 text-warning" />
        不平衡诊断
        <CaretDownIcon
          aria-hidden
          className="ml-auto size-4 text-muted-foreground transition-transform duration-micro group-data-[state=closed]:-rotate-90"
        />
      </CollapsibleTrigger>
      <CollapsibleContent className="grid gap-4 px-3 pb-3">
        {!found && (
          <Button type="button" className="w-full" disabled={diagnosing.isPending} onClick={diagnose}>
            {diagnosing.isPending ? <Waiting>正在分析账目数据…</Waiting> : '开始诊断'}
          </Button>
        )}
        {diagnosis.error && <Problem>{diagnosis.error}</Problem>}
        {found && !found.is_balanced && (
          <>
            <Findings found={found} />
            {explanation.answer ? (
              <Explanation {...explanation.answer} />
            ) : (
              <>
                <Button
                  type="button"
                  variant="outline"
                  className="w-full"
                  disabled={explaining.isPending}
                  onClick={() => void explanation.begin()}
                >
                  {explaining.isPending ? <Waiting>AI 正在分析…</Waiting> : 'AI 帮我解释原因'}
                </Button>
                {explanation.error && <Problem>AI 分析失败：{explanation.error}</Problem>}
              </>
            )}
            <Button type="button" variant="ghost" className="w-full" disabled={diagnosing.isPending} onClick={diagnose}>
              重新诊断
            </Button>
          </>
        )}
      </CollapsibleContent>
    </Collapsible>
  )
}

const Waiting = ({ children }: { children: string }) => (
  <>
    <LoadingIndicator label={children} />
    {children}
  </>
)

const Problem = ({ children }: { children: ReactNode }) => (
  <p role="alert" className="flex items-center gap-2 text-destructive">
    <WarningCircleIcon aria-hidden className="size-4 shrink-0" />
    <span>{children}</span>
  </p>
)

const absolute = (amount: string): string => amount.replace(/^-/, '')

function Findings({ found }: { found: TrialBalanceDiagnosis }) {
  const currency = useBookCurrency()
  const written = (amount: string) => formatAmount(amount, currency)
  return (
    <>
      {found.opening_imbalance.has_issue && (
        <Section title="期初余额不平衡">
          <p>
            期初余额借贷差额 {written(absolute(found.opening_imbalance.diff))}。
            请前往「期初余额」页面核查各科目余额填写是否正确。
          </p>
        </Section>
      )}
      {found.period_diffs.length > 0 && (
        <Section title="差异来源期间">
          <ul className="grid gap-x-6 sm:grid-cols-2">
            {found.period_diffs.map(({ period, diff }) => (
              <Row key={period} amount={written(absolute(diff))} isQuiet={toCents(absolute(diff)) <= 1n}>
                {period}
              </Row>
            ))}
          </ul>
        </Section>
      )}
      {found.type_diffs.length > 0 && (
        <Section title="差异集中科目大类">
          <ul>
            {found.type_diffs.map(({ account_type, diff }) => (
              <Row key={account_type} amount={written(absolute(diff))}>
                {AccountClassLabels[account_type]}
              </Row>
            ))}
          </ul>
        </Section>
      )}
      {found.abnormal_accounts.length > 0 && (
        <Section title="余额方向异常的科目" icon={<WarningIcon aria-hidden className="size-4 text-warning" />}>
          <ul className="divide-y">
            {found.abnormal_accounts.map((account) => (
              <AbnormalAccountRow key={account.account_code} account={account} />
            ))}
          </ul>
        </Section>
      )}
      {found.suspicious_entries.length > 0 && (
        <Section title="金额接近差额的可疑凭证">
          <ul className="divide-y">
            {found.suspicious_entries.map((entry) => (
              <SuspiciousEntryRow key={`${entry.entry_number} ${entry.description}`} entry={entry} />
            ))}
          </ul>
        </Section>
      )}
    </>
  )
}

const Section = ({ title, icon, children }: { title: string; icon?: ReactNode; children: ReactNode }) => (
  <section className="grid gap-1.5">
    <h4 className="flex items-center gap-1.5 font-medium">
      {icon}
      {title}
    </h4>
    {children}
  </section>
)

const Row = ({ amount, isQuiet, children }: { amount: string; isQuiet?: boolean; children: ReactNode }) => (
  <li className="flex justify-between gap-4 py-1">
    <span>{children}</span>
    <span className={cn('tabular-nums', isQuiet ? 'text-muted-foreground' : 'text-destructive')}>{amount}</span>
  </li>
)

function AbnormalAccountRow({ account }: { account: TrialBalanceDiagnosis['abnormal_accounts'][number] }) {
  const currency = useBookCurrency()
  return (
    <li className="flex flex-wrap items-center gap-x-3 gap-y-1 py-1.5">
      <span className="text-muted-foreground tabular-nums">{account.account_code}</span>
      <span>{account.account_name}</span>
      <span className="text-muted-foreground text-xs">{AccountClassLabels[account.account_type]}</span>
      <span className="ml-auto text-muted-foreground text-xs tabular-nums">
        借方 {formatAmount(account.total_debit, currency)} · 贷方 {formatAmount(account.total_credit, currency)}
      </span>
    </li>
  )
}

function SuspiciousEntryRow({ entry }: { entry: TrialBalanceDiagnosis['suspicious_entries'][number] }) {
  const currency = useBookCurrency()
  return (
    <li className="flex flex-wrap items-baseline gap-x-3 gap-y-1 py-1.5">
      <span className="tabular-nums">{entry.entry_number}</span>
      <span className="text-muted-foreground text-xs tabular-nums">{entry.date.slice(0, 10)}</span>
      <span className="min-w-0 flex-1">{entry.description || '无摘要'}</span>
      <span className="text-destructive text-xs tabular-nums">差额 {formatAmount(entry.entry_diff, currency)}</span>
    </li>
  )
}

const Explanation = ({ explanation, generated_by }: TrialBalanceExplanation) => {
  const isByModel = generated_by !== 'rules'
  return (
    <section className="grid gap-2 rounded-card border bg-muted/30 p-3">
      <h4 className="flex items-center gap-1.5 font-medium">
        {isByModel && <SparkleIcon aria-hidden className="size-4 text-primary" />}
        {isByModel ? 'AI 诊断分析' : '诊断分析（规则模式）'}
      </h4>
      <p className="whitespace-pre-wrap break-words">{explanation}</p>
      <p className="text-muted-foreground text-xs">
        {isByModel ? '以上分析由 AI 基于账目数据生成，仅供参考，请结合实际情况判断。' : RULE_ANALYSIS_DISCLAIMER}
      </p>
    </section>
  )
}
