/*
 * Draws the console's dashboard: state banners, platform figures, shortcuts and recent activity.
 * AdminDashboard makes two reads, the system settings for the banners and the monitoring overview
 * for the figures, and passes the same stats and loading flag to both figure blocks. Until the
 * overview arrives stats is undefined, and the blocks have to cope with that. The shortcuts need
 * neither read; hasConsolePage decides which of them appear.
 */
import type { Icon } from '@phosphor-icons/react'
import { ArrowRightIcon } from '@phosphor-icons/react/ArrowRight'
import { BuildingsIcon } from '@phosphor-icons/react/Buildings'
import { DevicesIcon } from '@phosphor-icons/react/Devices'
import { PercentIcon } from '@phosphor-icons/react/Percent'
import { ProhibitIcon } from '@phosphor-icons/react/Prohibit'
import { PulseIcon } from '@phosphor-icons/react/Pulse'
import { TreeStructureIcon } from '@phosphor-icons/react/TreeStructure'
import { UsersIcon } from '@phosphor-icons/react/Users'
import type { ReactNode } from 'react'
import { Link } from 'react-router'
import { hasConsolePage } from '#client/shell/menus/console-pages.ts'
import { Badge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card, CardBar } from '#client/ui/card.tsx'
import { cn } from '#client/ui/cn.ts'
import { PageContainer } from '#client/ui/page-container.tsx'
import { Skeleton } from '#client/ui/skeleton.tsx'
import type { ConsolePath } from '#domain/admin/pages.ts'
import type { PlatformStats } from '#domain/admin/platform/monitoring.ts'
import { formatCount } from '#domain/money.ts'
import { useMonitoringOverview } from './monitoring.ts'
import { AdminStatCard } from './stat-card.tsx'
import { StateBanners } from './state-banners.tsx'
import { useSystemSettingsQuery } from './use-settings.ts'

interface FiguresProps {
  /**
   * Can still be undefined once isLoading is false, if the read ended without an answer, so the
   * flag alone doesn't promise figures.
   */
  stats: PlatformStats | undefined
  isLoading: boolean
}

interface SectionProps {
  title: string
  className: string
  children: ReactNode
}

const Section = ({ title, className, children }: SectionProps) => (
  <section aria-label={title} className="grid grid-cols-1 gap-1.5">
    <h2 className="text-muted-foreground text-xs">{title}</h2>
    <div className={cn('grid gap-3', className)}>{children}</div>
  </section>
)

/**
 * Lines built from figures are guarded by stats, since there is nothing to format before the
 * answer. The last card warns when either count is above zero: 0 banned users and 2 suspended
 * workspaces add up to 2, so it turns to warning though its main figure is 0.
 */
const People = ({ stats, isLoading }: FiguresProps) => (
  <Section title="用户与租户" className="grid-cols-2 lg:grid-cols-4">
    <AdminStatCard
      title="注册用户总数"
      value={stats?.total_users}
      line={stats && `近 30 天新增 ${formatCount(stats.new_users_30d)}`}
      icon={UsersIcon}
      isLoading={isLoading}
    />
    <AdminStatCard
      title="活跃会话"
      value={stats?.active_sessions}
      line="当前在线 Token 数"
      icon={DevicesIcon}
      isLoading={isLoading}
    />
    <AdminStatCard
      title="工作区总数"
      value={stats?.total_workspaces}
      line={stats && `近 7 天新增 ${formatCount(stats.new_workspaces_7d)}`}
      icon={BuildingsIcon}
      isLoading={isLoading}
    />
    <AdminStatCard
      title="已封禁用户"
      value={stats?.banned_users}
      line={stats && `暂停工作区 ${formatCount(stats.suspended_workspaces)} 个`}
      icon={ProhibitIcon}
      tone={stats && stats.banned_users + stats.suspended_workspaces > 0 ? 'warning' : 'default'}
      isLoading={isLoading}
    />
  </Section>
)

/**
 * Typing to as ConsolePath makes a path outside that type fail to compile. Whether the page is
 * offered is a separate question, which QuickActions puts to hasConsolePage.
 */
const quickActions: readonly { icon: Icon; title: string; description: string; to: ConsolePath }[] = [
  { icon: UsersIcon, title: '用户管理', description: '查看所有用户、封禁账号', to: '/admin/users' },
  { icon: TreeStructureIcon, title: '租户管理', description: '查看工作区、暂停租户', to: '/admin/tenants' },
  { icon: PercentIcon, title: '税务规则', description: '管理税务规则与版本历史', to: '/admin/tax-rules' },
  { icon: PulseIcon, title: '系统监控', description: '增长趋势、活跃租户', to: '/admin/monitoring' },
]

/**
 * The icon is renamed with a capital because JSX takes a lower-case tag for an HTML element. The
 * hover colour sits on the card but answers to the link inside it.
 */
const QuickActionCard = ({ icon: Sign, title, description, to }: (typeof quickActions)[number]) => (
  <Card className="has-[a:hover]:bg-muted/50">
    <Link to={to} className="focus-ring -outline-offset-2 flex h-full items-center gap-3 rounded-card px-4 py-3">
      <Sign aria-hidden className="size-5 shrink-0 text-primary" />
      <span className="min-w-0 flex-1">
        <span className="block font-medium text-sm">{title}</span>
        <span className="block truncate text-muted-foreground text-xs">{description}</span>
      </span>
      <span className="flex shrink-0 items-center gap-1 text-primary text-xs">
        前往
        <ArrowRightIcon aria-hidden className="size-3.5" />
      </span>
    </Link>
  </Card>
)

/**
 * The number of cards varies with the filter, so the widest layout fixes no column count: the
 * cards flow into one row of equal columns, whether two or four are left.
 */
const QuickActions = () => (
  <Section title="快速操作" className="sm:grid-cols-2 xl:auto-cols-fr xl:grid-flow-col xl:grid-cols-none">
    {quickActions
      .filter(({ to }) => hasConsolePage(to))
      .map((action) => (
        <QuickActionCard key={action.to} {...action} />
      ))}
  </Section>
)

/**
 * The dd comes before the dt so that the figure stands above its name. From the sm width up, a
 * dividing line precedes each entry but the first.
 */
const Recent = ({ name, children }: { name: string; children: ReactNode }) => (
  <div className="px-4 py-3 sm:border-l sm:first:border-l-0">
    <dd className="font-semibold text-xl tabular-nums">{children}</dd>
    <dt className="text-muted-foreground text-xs">{name}</dt>
  </div>
)

/**
 * Tells a missing figure from a zero: undefined gives a dash, while 0 goes through formatCount
 * like any other number.
 */
const shown = (count: number | undefined) => (count === undefined ? '—' : formatCount(count))

/**
 * The three placeholders match the three columns, so the card keeps its shape when the figures
 * come in. The total in the header has no placeholder and reads as a dash until then.
 */
const Activity = ({ stats, isLoading }: FiguresProps) => (
  <Card>
    <CardBar
      title="平台活跃度（近 7 天）"
      note={<Badge variant="outline">总记账条目 {shown(stats?.total_entries)}</Badge>}
    >
      <Button asChild variant="link" size="sm">
        <Link to="/admin/monitoring">
          查看增长趋势
          <ArrowRightIcon aria-hidden />
        </Link>
      </Button>
    </CardBar>
    <dl className="grid grid-cols-3">
      {isLoading ? (
        ['a', 'b', 'c'].map((key) => <Skeleton key={key} className="m-4 h-10" />)
      ) : (
        <>
          <Recent name="新注册用户">{shown(stats?.new_users_7d)}</Recent>
          <Recent name="新建工作区">{shown(stats?.new_workspaces_7d)}</Recent>
          <Recent name="新增记账条目">{shown(stats?.new_entries_7d)}</Recent>
        </>
      )}
    </dl>
  </Card>
)

export default function AdminDashboard() {
  const { data: settings } = useSystemSettingsQuery()
  // The loading flag comes from this read alone; the settings aren't waited for, and the banners
  // get undefined until they arrive.
  const { data, isPending: isLoading } = useMonitoringOverview()
  const figures = { stats: data?.stats, isLoading }
  return (
    <PageContainer className="grid grid-cols-1 gap-3">
      <StateBanners
        settings={settings}
        maintenance="维护模式已开启 — 普通用户当前无法访问 API"
        registration="注册功能已关闭 — 新用户无法创建账号"
        hasLinks
      />
      <People {...figures} />
      <QuickActions />
      <Activity {...figures} />
    </PageContainer>
  )
}
