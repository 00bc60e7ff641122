import type { Icon } from '@phosphor-icons/react'
import { ArrowDownRightIcon } from '@phosphor-icons/react/ArrowDownRight'
import { ArrowUpRightIcon } from '@phosphor-icons/react/ArrowUpRight'
import { BankIcon } from '@phosphor-icons/react/Bank'
import { ChartLineUpIcon } from '@phosphor-icons/react/ChartLineUp'
import { CoinsIcon } from '@phosphor-icons/react/Coins'
import { HandCoinsIcon } from '@phosphor-icons/react/HandCoins'
import { ReceiptIcon } from '@phosphor-icons/react/Receipt'
import { ScalesIcon } from '@phosphor-icons/react/Scales'
import { SparkleIcon } from '@phosphor-icons/react/Sparkle'
import { WalletIcon } from '@phosphor-icons/react/Wallet'
import type { Tone } from '#client/ui/badge.tsx'
import { OpenWork } from '#domain/counts.ts'
import type { HomeFigures } from '#domain/dashboard/cash.ts'
import type { DashboardKpiId } from '#domain/dashboard/catalogue.ts'
import type { Day } from '#domain/dates.ts'
import { absolute, formatCount, formatKpiAmount, toCents } from '#domain/money.ts'
import type { FinanceDataQuality } from '#domain/period-end/api.ts'
import { preCloseChecklist } from '#domain/period-end/close-checklist.ts'
import { changeTone, formatChangePercent } from './trend-label.tsx'

export interface Kpi {
  title: string
  icon: Icon
  figure: string
  badge?: { text: string; tone?: Tone; icon?: Icon } | undefined
  /** What the badge, or the figure itself, says. */
  footer?: string | false
  /** What doesn't concern every day, below the rest. */
  more?: { text: string; tone?: 'warning'; href?: string }[]
}

interface KpiSources {
  figures: HomeFigures
  quality: FinanceDataQuality | undefined
  currency: string
  today: Day
}

const change = (percent: number | null, isFallGood = false): Kpi['badge'] =>
  percent === null
    ? undefined
    : {
        text: formatChangePercent(percent),
        tone: changeTone(percent, isFallGood),
        icon: percent < 0 || (isFallGood && percent === 0) ? ArrowDownRightIcon : ArrowUpRightIcon,
      }

const sinceLastMonth = '较上月变化'

function cashCard({ figures: { cash }, currency }: KpiSources): Kpi {
  const badge = change(cash.change_percent)
  const card = { icon: WalletIcon, figure: formatKpiAmount(cash.balance, currency), badge }
  if (cash.balance_source !== 'bank_reconciliation')
    return { ...card, title: '现金及等价物', footer: badge && sinceLastMonth }
  const { reconciliation_end_date: end, reconciliation_difference: difference = '0' } = cash
  const apart = absolute(toCents(difference))
  return {
    ...card,
    title: '现金及等价物（银行余额）',
    footer: end ? `银行流水截至 ${end}` : '已核对银行余额',
    more: apart > 1n ? [{ text: `账面差额 ${formatKpiAmount(apart, currency)}`, tone: 'warning' }] : [],
  }
}

function receivablesCard({ figures: { receivables, payables }, quality: answer, currency, today }: KpiSources): Kpi {
  const isReversed = toCents(receivables.reverse_balance) > 0n
  const checks = answer ? OpenWork.checks(preCloseChecklist(answer)) : 0
  const owed = `应付: ${formatKpiAmount(payables.balance, currency)}`
  return {
    title: '应收账款',
    icon: ScalesIcon,
    figure: formatKpiAmount(receivables.balance, currency),
    badge: isReversed ? { text: '需核对', tone: 'warning' } : { text: '待收' },
    footer: isReversed ? `${owed} 待核对: ${formatKpiAmount(receivables.reverse_balance, currency)}` : owed,
    more: answer
      ? [
          { text: `截至 ${today}` },
          ...(checks > 0 ? [{ text: `${checks} 项需要核对`, href: answer.links.checks_page }] : []),
        ]
      : [],
  }
}

/** What each card says; a badge stays away where there is nothing to compare with. */
export const kpiCards: Readonly<Record<DashboardKpiId, (sources: KpiSources) => Kpi>> = {
  cash: cashCard,
  revenue: ({ figures: { revenue }, currency }) => ({
    title: '本月营收',
    icon: ChartLineUpIcon,
    figure: formatKpiAmount(revenue.current, currency),
    badge: change(revenue.change_percent),
    footer: revenue.change_percent !== null && sinceLastMonth,
  }),
  expenses: ({ figures: { expenses }, currency }) => ({
    title: '本月支出',
    icon: HandCoinsIcon,
    figure: formatKpiAmount(expenses.current, currency),
    badge: { text: '费用' },
    footer: '成本+期间费用',
  }),
  profit: ({ figures: { profit }, currency }) => ({
    title: '毛利润',
    icon: CoinsIcon,
    figure: formatKpiAmount(profit.gross, currency),
    ...(profit.margin_percent !== null && {
      badge: { text: `${profit.margin_percent.toFixed(1)}%`, tone: changeTone(profit.margin_percent) },
      footer: '毛利率',
    }),
  }),
  pending_entries: ({ figures: { journal_entries: vouchers } }) => ({
    title: '待审核凭证',
    icon: ReceiptIcon,
    figure: formatCount(OpenWork.reviews({ journal_entries: vouchers })),
    badge: change(vouchers.pending_change_percent, true),
    footer: `本月共 ${formatCount(vouchers.total_this_month)} 笔`,
  }),
  ai_generated: ({ figures: { journal_entries: vouchers } }) => ({
    title: 'AI 生成凭证',
    icon: SparkleIcon,
    figure: formatCount(vouchers.ai_generated),
    ...(vouchers.total_this_month > 0 && {
      badge: { text: `${vouchers.ai_percent.toFixed(0)}%`, tone: 'info' },
      footer: '占本月凭证比例',
    }),
  }),
  unmatched_bank: ({ figures }) => {
    const unmatched = OpenWork.bankLines(figures)
    return {
      title: '待匹配流水',
      icon: BankIcon,
      figure: formatCount(unmatched),
      badge: unmatched > 0 ? { text: '待处理', tone: 'warning' } : { text: '已完成', tone: 'success' },
      footer: unmatched > 0 && '需人工确认',
    }
  },
  receivables: receivablesCard,
}
