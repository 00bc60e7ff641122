import { CaretRightIcon } from '@phosphor-icons/react/CaretRight'
import { TrendUpIcon } from '@phosphor-icons/react/TrendUp'
import { WarningCircleIcon } from '@phosphor-icons/react/WarningCircle'
import { useEffect } from 'react'
import { Link } from 'react-router'
import { useAuth } from '#client/core/auth/auth-provider.tsx'
import { classifyDetailFailure } from '#client/core/request/detail-query.ts'
import { useBookCurrency } from '#client/core/workspace/book-currency.ts'
import { useHeaderActions, usePageTitle } from '#client/shell/header/header-actions.tsx'
import { Avatar, AvatarFallback, AvatarImage } from '#client/ui/avatar.tsx'
import { Button } from '#client/ui/button.tsx'
import { cn } from '#client/ui/cn.ts'
import { PageContainer } from '#client/ui/page-container.tsx'
import { PullToRefresh } from '#client/ui/pull-to-refresh.tsx'
import { displayNameOf } from '#domain/account/display-name.ts'
import type { RevenueStatus } from '#domain/dashboard/api.ts'
import { greetingForHour } from '#domain/dashboard/phone.ts'
import { formatAmount } from '#domain/money.ts'
import { GreyCard } from '../grey-card.tsx'
import { Together, useTogether } from '../together.tsx'
import { Duties } from './duties.tsx'
import { KeyFigures, MonthCard } from './figures.tsx'
import { type HomeRead, useHomeReads } from './home-reads.ts'
import { QuickFunctions } from './quick-functions.tsx'
import { RecentVouchers } from './recent-vouchers.tsx'

/** Stands in the header, which names the company above it. */
function useGreeting() {
  const { user } = useAuth()
  const { setActions } = useHeaderActions()
  const name = (user && displayNameOf(user)) || '用户'
  const picture = user?.avatar_url ?? ''
  usePageTitle(`${greetingForHour(new Date().getHours())}，${name}`)
  useEffect(() => {
    setActions(
      <Link
        to="/more"
        aria-label="打开个人中心"
        className="focus-ring flex size-11 items-center justify-center rounded-full"
      >
        <Avatar size="md">
          <AvatarImage src={picture} alt="" />
          <AvatarFallback>{[...name][0]}</AvatarFallback>
        </Avatar>
      </Link>,
    )
    return () => setActions(null)
  }, [name, picture, setActions])
}

/** How the month goes and what waits for a decision, each a tap away from where it gets done. */
export default function MobileDashboard() {
  useGreeting()
  const home = useHomeReads()
  const { reads, kpis } = home
  const refresh = () => Promise.all(reads.map(({ refetch }) => refetch()))
  return (
    <PullToRefresh onRefresh={refresh}>
      <PageContainer className="grid max-w-xl grid-cols-1 gap-3">
        <FailedReads reads={reads} />
        {kpis && <MonthCard kpis={kpis.data} isPending={kpis.isPending} />}
        <Together placeholder={<LoadingSections />}>
          <Sections {...home} />
        </Together>
      </PageContainer>
    </PullToRefresh>
  )
}

function Sections({ kpis, vouchers, revenue, deadlines, isPending }: ReturnType<typeof useHomeReads>) {
  useTogether(isPending)
  return (
    <div className="grid grid-cols-1 gap-3">
      {revenue && <ThresholdWarning status={revenue} />}
      {kpis && <KeyFigures kpis={kpis.data} isPending={kpis.isPending} />}
      <Duties kpis={kpis?.data} deadlines={deadlines} />
      <QuickFunctions />
      {vouchers && <RecentVouchers vouchers={vouchers} />}
    </div>
  )
}

const LoadingSections = () => (
  <div className="grid grid-cols-1 gap-3">
    <KeyFigures kpis={undefined} isPending />
    <GreyCard className="h-48" />
  </div>
)

/** The page still shows what the others gave. */
function FailedReads({ reads }: { reads: readonly HomeRead[] }) {
  const failed = reads.filter(({ error }) => error)
  const [first] = failed
  if (!first) return null
  const { headline, reason, status, code } = classifyDetailFailure(first.error)
  return (
    <div role="alert" className="flex items-center gap-2 rounded-card bg-destructive/8 py-1 pr-1 pl-3 text-sm">
      <WarningCircleIcon aria-hidden className="size-5 shrink-0 text-destructive" />
      <p className="min-w-0 flex-1 py-1">
        {failed.map(({ label }) => label).join('、')}加载失败：{headline}
        <span className="block text-muted-foreground text-xs">
          {reason} {status ? `HTTP ${status}` : '未取得响应'}
          {code && ` · ${code}`}
        </span>
      </p>
      <div className="grid shrink-0 justify-items-center">
        <Button
          type="button"
          variant="ghost"
          className="text-primary"
          onClick={() => {
            for (const { refetch } of failed) void refetch()
          }}
        >
          重试
        </Button>
        <span className="px-2 pb-1 text-muted-foreground text-xs">或下拉刷新</span>
      </div>
    </div>
  )
}

const worthAWarning = 0.8

/** A small-scale taxpayer who nears the limit of that status. */
function ThresholdWarning({ status: { percentage, annual_revenue } }: { status: RevenueStatus }) {
  const currency = useBookCurrency()
  if (percentage < worthAWarning) return null
  const isOver = percentage >= 1
  return (
    <Link
      to="/tax-calculator"
      className={cn(
        'focus-ring flex items-center gap-3 rounded-card border px-3 py-2 text-sm',
        isOver ? 'border-destructive/40 bg-destructive/8' : 'border-warning/40 bg-warning/10',
      )}
    >
      <TrendUpIcon aria-hidden className={cn('size-5 shrink-0', isOver ? 'text-destructive' : 'text-warning')} />
      <span className="min-w-0 flex-1">
        <span className="block font-medium">纳税人状态{isOver ? '：已超起征点' : '：接近起征点'}</span>
        <span className="block text-muted-foreground text-xs tabular-nums">
          年收入 {formatAmount(annual_revenue, currency)}，已达 {Math.round(percentage * 100)}%
        </span>
      </span>
      <CaretRightIcon aria-hidden className="size-4 shrink-0 text-muted-foreground" />
    </Link>
  )
}
