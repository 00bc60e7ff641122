/*
 * Draws the home page card with short tips and a grid of shortcut buttons. The tips are derived by
 * tipsOf from the key figures and today's date; the shortcuts are a fixed list in which one entry
 * depends on the jurisdiction, cut down to the pages this member may open. The two halves don't
 * depend on each other, so the shortcuts stand there even when there are no figures.
 */
import type { Icon } from '@phosphor-icons/react'
import { CalendarCheckIcon } from '@phosphor-icons/react/CalendarCheck'
import { CalendarDotsIcon } from '@phosphor-icons/react/CalendarDots'
import { ChartBarIcon } from '@phosphor-icons/react/ChartBar'
import { CheckIcon } from '@phosphor-icons/react/Check'
import { NotePencilIcon } from '@phosphor-icons/react/NotePencil'
import { ScalesIcon } from '@phosphor-icons/react/Scales'
import { SparkleIcon } from '@phosphor-icons/react/Sparkle'
import { TreeViewIcon } from '@phosphor-icons/react/TreeView'
import { UploadSimpleIcon } from '@phosphor-icons/react/UploadSimple'
import type { ReactNode } from 'react'
import { Link } from 'react-router'
import { useToday } from '#client/core/today.ts'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { canOpen } from '#client/shell/menus/menu.ts'
import { useNavContext } from '#client/shell/menus/use-nav-context.ts'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card, CardBar } from '#client/ui/card.tsx'
import { cn } from '#client/ui/cn.ts'
import { tipsOf } from '#domain/dashboard/todos.ts'
import { getJurisdictionSettings, jurisdictionOf } from '#domain/jurisdictions/index.ts'
import { pageNameFor } from '#domain/pages.ts'
import { useDashboardKpiData } from '../figures/figures.ts'
import { useDueItems } from '../notices/due-items.ts'
import { useTogether } from '../together.tsx'

interface Shortcut {
  /**
   * Serves as the React key. Both forms of the tax entry share 'tax-calendar', so it remains the
   * same button when the jurisdiction changes.
   */
  id: string
  /**
   * Its length decides the type: more than six characters are set smaller and may wrap, shorter
   * ones are cut off. 'AI 记账' counts five, with the blank.
   */
  label: string
  icon: Icon
  href: string
  /**
   * Left out where nothing is counted; the card reads that as 0 and shows no badge, just as for a
   * real zero. Two filings and one legal item give a badge of 3, and the icon then makes way at
   * the widths named in roomForCount.
   */
  count?: number
}

/** The calendar of the mainland counts what is due; elsewhere the year's workpapers take its place. */
function useDashboardShortcuts(): Shortcut[] {
  const company = useWorkspace().currentWorkspace
  // Called whatever the jurisdiction, since a hook can't be conditional, though only the tax
  // calendar entry uses the lists. Their pending state isn't taken here, so the count may still
  // change after the card is shown.
  const { filings, legal } = useDueItems()
  // Falsy without a company as well as when the lookup yields nothing; in both cases the tax
  // calendar entry is used.
  const workpapers = company && getJurisdictionSettings(jurisdictionOf(company))
  const visitor = useNavContext()
  const shortcuts: Shortcut[] = [
    { id: 'ai-bookkeeping', label: 'AI 记账', icon: SparkleIcon, href: '/agent' },
    { id: 'new-entry', label: '手动记账', icon: NotePencilIcon, href: '/journal-entries/new' },
    { id: 'bank-import', label: '导入流水', icon: UploadSimpleIcon, href: '/reconciliation' },
    { id: 'reports', label: pageNameFor('/reports'), icon: ChartBarIcon, href: '/reports' },
    { id: 'period-end', label: pageNameFor('/period-end'), icon: CalendarDotsIcon, href: '/period-end' },
    workpapers
      ? {
          id: 'tax-calendar',
          label: workpapers.workpaperLabel,
          icon: CalendarCheckIcon,
          href: workpapers.workpaperHref,
        }
      : {
          id: 'tax-calendar',
          label: pageNameFor('/tax-calendar'),
          icon: CalendarCheckIcon,
          href: '/tax-calendar',
          count: filings.length + legal.length,
        },
    { id: 'accounts', label: pageNameFor('/accounts'), icon: TreeViewIcon, href: '/accounts' },
    { id: 'legal', label: pageNameFor('/legal'), icon: ScalesIcon, href: '/legal' },
  ]
  // Filters last and by the final address, so the workpaper entry is judged by its own page and
  // not by the tax calendar it replaces.
  return shortcuts.filter(({ href }) => canOpen(href, visitor))
}

/** Four narrow buttons in a row have no room for an icon beside name and count. */
const roomForCount = '@min-md:@max-[35rem]:hidden'

/** What arranges the page stands in its head, so this card can't be hidden. */
export function SmartRecommendations({ customizer }: { customizer: ReactNode }) {
  const { data: kpis, isPending } = useDashboardKpiData()
  // Called only for its report, which makes the other parts wait for the figures. The returned
  // answer is ignored, because this card takes its room whatever arrives.
  useTogether(isPending)
  const today = useToday()
  // Figures that are missing, for whatever reason, just mean no tips, and the list is left out.
  // The text of a tip is its React key, so tips must differ from each other.
  const tips = kpis ? tipsOf(kpis, today) : []
  const shortcuts = useDashboardShortcuts()
  return (
    <Card className="@container flex flex-col">
      <CardBar title="智能推荐" note="根据您的使用习惯推荐常用功能">
        {customizer}
      </CardBar>
      <div className="grid flex-1 content-center gap-2 px-table-cell-x py-2.5">
        {tips.length > 0 && (
          <ul className="flex flex-wrap gap-x-4 gap-y-0.5 text-muted-foreground text-xs tabular-nums">
            {tips.map((tip) => (
              <li key={tip} className="flex items-center gap-1">
                <CheckIcon aria-hidden className="size-3 shrink-0 text-success" />
                {tip}
              </li>
            ))}
          </ul>
        )}
        <nav aria-label="常用功能" className="grid grid-cols-2 gap-2 @min-md:grid-cols-4">
          {shortcuts.map(({ id, label, icon: ShortcutIcon, href, count = 0 }) => (
            <Button key={id} asChild variant="outline" className="justify-start px-2.5 font-normal">
              <Link to={href} title={label}>
                <ShortcutIcon aria-hidden className={cn('text-muted-foreground', count > 0 && roomForCount)} />
                <span className={label.length > 6 ? 'whitespace-normal text-xs leading-3.5' : 'truncate'}>{label}</span>
                {count > 0 && (
                  <ToneBadge tone="warning" className="ml-auto px-1.5">
                    {count}
                  </ToneBadge>
                )}
              </Link>
            </Button>
          ))}
        </nav>
      </div>
    </Card>
  )
}
