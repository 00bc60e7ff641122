import { ArrowsClockwiseIcon } from '@phosphor-icons/react/ArrowsClockwise'
import { GearIcon } from '@phosphor-icons/react/Gear'
import { PlusIcon } from '@phosphor-icons/react/Plus'
import { ScalesIcon } from '@phosphor-icons/react/Scales'
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { Link, Navigate, useLocation, useNavigate, useSearchParams } from 'react-router'
import { useToday } from '#client/core/today.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { JurisdictionFeatureNotice } from '#client/features/workspaces/index.ts'
import { isWholePage } from '#client/shell/pages.ts'
import { Button } from '#client/ui/button.tsx'
import { Card, CardBar } from '#client/ui/card.tsx'
import { FilterChoice } from '#client/ui/filter-bar.tsx'
import { type Asked, ListState } from '#client/ui/list-state.tsx'
import { type PageAct, PageActions } from '#client/ui/page-actions.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
import { Tabs, TabsBar, TabsContent, TabsList, TabsTrigger } from '#client/ui/tabs.tsx'
import { monthOf, readMonth } from '#domain/dates.ts'
import { getJurisdictionSettings, jurisdictionOf, mainlandWorkspaceId } from '#domain/jurisdictions/index.ts'
import { type ComplianceCalendarEvent, taxCalendarApi } from '#domain/tax/calendar/api.ts'
import { type ItemFilter, ItemFilters, spanAround } from '#domain/tax/calendar/items.ts'
import type { Workspace } from '#domain/workspaces/record.ts'
import { isTimelineEnabled } from '#domain/workspaces/settings.ts'
import { useComplianceCalendarEvents, useMarking } from './compliance-calendar.ts'
import { ComplianceMonthGrid } from './compliance-month-grid.tsx'
import { ComplianceTaskList } from './compliance-task-list.tsx'
import { ComplianceTimeline } from './compliance-timeline.tsx'
import { DayPanel, type OpenDay } from './day-panel.tsx'
import { NewTaskDialog } from './new-task-dialog.tsx'
import {
  useInitializeTaxCalendarDefaults,
  useRegenerateTaxCalendarTasks,
  useTaxCalendarConfigs,
} from './use-tax-calendar.ts'

export function CalendarTodos() {
  const company = useWorkspace().currentWorkspace
  const { pathname, state } = useLocation()
  // A phone has its own list of tasks there, and this calendar under its usual name.
  if (pathname === '/tax-calendar' && isWholePage(state)) return <Navigate to="/calendar-todos" replace />
  return (
    <PageContainer className="grid grid-cols-1 gap-3">
      {company ? <Calendar key={company.id} company={company} /> : null}
    </PageContainer>
  )
}
export default CalendarTodos

/** Every dated duty of the company, whichever area it comes from. */
function Calendar({ company }: { company: Workspace }) {
  const thisMonth = monthOf(useToday())
  const [chosenMonth, chooseMonth] = useNamedMonth()
  const [filter, setFilter] = useState<ItemFilter>('all')
  const [openDay, setOpenDay] = useState<OpenDay | null>(null)
  const [isAdding, setAdding] = useState(false)
  const marking = useMarking()

  const month = chosenMonth ?? thisMonth
  const isMainland = mainlandWorkspaceId(company) !== undefined
  const span = spanAround(month)
  const events = useComplianceCalendarEvents(span)
  const all = events.data?.filter(({ source_type }) => isMainland || source_type !== 'tax_filing_task')
  const keeps = ItemFilters.find(({ value }) => value === filter)?.keeps ?? (() => true)
  const items: Asked<ComplianceCalendarEvent[]> = { ...events, data: all?.filter(keeps) }
  const isBeginning = useDefaultFilings(company, events.isPlaceholderData ? undefined : events.data)
  const mainlandActions = useMainlandActions(company)
  const openItems = (date: string, shown: readonly ComplianceCalendarEvent[]) =>
    setOpenDay({ date, ids: shown.map(({ id }) => id) })

  useNamedTask(all, ({ id, due_date }) => {
    chooseMonth(monthOf(due_date))
    setOpenDay({ date: due_date, ids: [id] })
  })

  return (
    <>
      <h2 className="sr-only">日历待办</h2>
      <ElsewhereNotice company={company} />
      <Tabs defaultValue="calendar">
        <TabsBar className="max-md:flex-wrap">
          <TabsList aria-label="日历待办" className="max-md:basis-full max-md:*:flex-1">
            <TabsTrigger value="calendar">日历视图</TabsTrigger>
            <TabsTrigger value="list">列表视图</TabsTrigger>
            <TabsTrigger value="checks">账务核对</TabsTrigger>
            {isTimelineEnabled(company.settings) && <TabsTrigger value="timeline">时间轴视图</TabsTrigger>}
          </TabsList>
          <FilterChoice
            label="事项类别"
            className="@max-lg:w-auto max-md:flex-1"
            value={filter}
            options={ItemFilters}
            onChange={setFilter}
          />
          <PageActions
            rare={isMainland ? mainlandActions : []}
            main={{ label: '新建事项', icon: PlusIcon, run: () => setAdding(true) }}
          />
        </TabsBar>
        <TabsContent value="calendar">
          <ListState list={items} what="合规事项" failure="日历待办加载失败">
            {(shown) => <ComplianceMonthGrid items={shown} month={month} onMonth={chooseMonth} onOpenDay={openItems} />}
          </ListState>
        </TabsContent>
        <TabsContent value="list">
          <ListState list={items} what="合规事项" failure="日历待办加载失败">
            {(shown) => (
              <ComplianceTaskList
                items={shown}
                marking={marking}
                emptyBecause={
                  isBeginning ? 'beginning' : filter !== 'all' ? 'filter' : isMainland ? 'choices' : 'nothing'
                }
                onOpenDay={openItems}
              />
            )}
          </ListState>
        </TabsContent>
        <TabsContent value="checks">
          <ChecksCard />
        </TabsContent>
        <TabsContent value="timeline">
          <ListState list={items} what="合规事项" failure="日历待办加载失败">
            {(shown) => (
              <ComplianceTimeline items={shown} from={span.from} onOpen={(item) => openItems(item.due_date, [item])} />
            )}
          </ListState>
        </TabsContent>
      </Tabs>
      {openDay && <DayPanel day={openDay} items={all ?? []} marking={marking} onClose={() => setOpenDay(null)} />}
      {isAdding && <NewTaskDialog onClose={() => setAdding(false)} />}
    </>
  )
}

/** A link to what is overdue names its month: the calendar begins with the present one. */
function useNamedMonth() {
  const named = readMonth(useSearchParams()[0].get('month') ?? '')
  const [chosen, choose] = useState(named)
  const [seen, setSeen] = useState(named)
  if (named !== seen) {
    setSeen(named)
    if (named) choose(named)
  }
  return [chosen, choose] as const
}

/** News of a deadline names its task: each is opened once. */
function useNamedTask(
  events: readonly ComplianceCalendarEvent[] | undefined,
  onFound: (event: ComplianceCalendarEvent) => void,
) {
  const { key, state } = useLocation()
  const named: unknown = state?.highlightTaskId
  const opened = useRef('')
  const event = named ? events?.find(({ source_id }) => source_id === named) : undefined
  const open = useEffectEvent(onFound)
  useEffect(() => {
    if (!event || opened.current === key) return
    opened.current = key
    open(event)
  }, [event, key])
}

/** A company that has chosen nothing yet begins with what concerns it, once both lists are known to be empty. */
function useDefaultFilings(company: Workspace, events: readonly ComplianceCalendarEvent[] | undefined): boolean {
  const { may } = usePermissions()
  const configs = useTaxCalendarConfigs(may(taxCalendarApi.configs) ? mainlandWorkspaceId(company) : undefined)
  const beginning = useInitializeTaxCalendarDefaults()
  const hasBegun = useRef(false)
  const hasNothing = events?.length === 0 && configs.data?.length === 0
  const begin = useEffectEvent(() => {
    if (hasBegun.current) return
    hasBegun.current = true
    beginning.mutate({ body: { workspace_id: company.id } })
  })
  useEffect(() => {
    if (hasNothing) begin()
  }, [hasNothing])
  return beginning.isPending
}

function ElsewhereNotice({ company }: { company: Workspace }) {
  const jurisdiction = jurisdictionOf(company)
  const settings = getJurisdictionSettings(jurisdiction)
  return (
    settings && (
      <JurisdictionFeatureNotice
        isBrief
        jurisdiction={jurisdiction}
        title={`${settings.workspaceTitle} · 日历待办`}
        description={`${settings.description} 本页继续汇总通用法务、合同和自定义事项；税务年度工作底稿统一从下方入口进入。`}
      />
    )
  )
}

function useMainlandActions(company: Workspace): PageAct[] {
  const { may } = usePermissions()
  const navigate = useNavigate()
  const renewal = useRegenerateTaxCalendarTasks({
    done: '已刷新',
    more: ({ inserted }) => `新增 ${inserted} 个任务`,
    failed: '刷新失败',
  })
  return [
    ...(may(taxCalendarApi.regenerate)
      ? [
          {
            label: '刷新任务',
            icon: ArrowsClockwiseIcon,
            isBusy: renewal.isPending,
            run: () => renewal.mutate({ body: { workspace_id: company.id } }),
          },
        ]
      : []),
    ...(may(taxCalendarApi.configs)
      ? [{ label: '配置', icon: GearIcon, run: () => void navigate('/settings/workspace/tax-calendar') }]
      : []),
  ]
}

const ChecksCard = () => (
  <Card>
    <CardBar
      className="border-b-0"
      title="账务核对"
      note="核对余额方向、待处理凭证与重复流水，确认首页数字和结账前状态。"
    >
      <Button asChild variant="outline">
        <Link to="/finance-checks">
          <ScalesIcon aria-hidden />
          打开账务核对
        </Link>
      </Button>
    </CardBar>
  </Card>
)
