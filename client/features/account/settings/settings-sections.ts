/*
 * Holds the list of all settings tabs, and works out where each opens and who is offered it. The
 * hub page shows the list as offeredSections filters it, while pages with sections of their own
 * merge those in through sectionsAround. HubRedirects serves both the addresses and the permission
 * check, so a tab added there changes where it leads and also whose rights are asked.
 */
import { BellIcon } from '@phosphor-icons/react/Bell'
import { BuildingsIcon } from '@phosphor-icons/react/Buildings'
import { CalendarDotsIcon } from '@phosphor-icons/react/CalendarDots'
import { ChatCircleTextIcon } from '@phosphor-icons/react/ChatCircleText'
import { ClockCounterClockwiseIcon } from '@phosphor-icons/react/ClockCounterClockwise'
import { DatabaseIcon } from '@phosphor-icons/react/Database'
import { LayoutIcon } from '@phosphor-icons/react/Layout'
import { PaletteIcon } from '@phosphor-icons/react/Palette'
import { ScalesIcon } from '@phosphor-icons/react/Scales'
import { ShieldCheckIcon } from '@phosphor-icons/react/ShieldCheck'
import { SlidersHorizontalIcon } from '@phosphor-icons/react/SlidersHorizontal'
import { SparkleIcon } from '@phosphor-icons/react/Sparkle'
import { UserIcon } from '@phosphor-icons/react/User'
import { UsersThreeIcon } from '@phosphor-icons/react/UsersThree'
import { canOpen } from '#client/shell/menus/menu.ts'
import type { Visitor } from '#domain/pages.ts'
import type { SettingsSection } from './settings-navigation.tsx'

/**
 * The order here is the order on screen. Titles are more than text: sectionsAround matches a
 * page's own sections to these by title, so a renamed one must be renamed in both places.
 */
const sections = [
  {
    title: '账户',
    tabs: [
      { id: 'profile', label: '个人资料', icon: UserIcon },
      { id: 'security', label: '安全设置', icon: ShieldCheckIcon },
      { id: 'notifications', label: '通知设置', icon: BellIcon },
      { id: 'data-privacy', label: '数据与隐私', icon: DatabaseIcon },
    ],
  },
  {
    title: '工作区',
    tabs: [
      { id: 'general', label: '工作区信息', icon: BuildingsIcon },
      { id: 'accounting', label: '会计设置', icon: SlidersHorizontalIcon },
      { id: 'opening-balances', label: '期初余额', icon: ScalesIcon },
      { id: 'tax-calendar', label: '税务日历', icon: CalendarDotsIcon },
      { id: 'ai', label: 'AI 配置', icon: SparkleIcon },
      { id: 'audit-logs', label: '操作日志', icon: ClockCounterClockwiseIcon },
      { id: 'members', label: '团队成员', icon: UsersThreeIcon },
    ],
  },
  {
    title: '偏好',
    tabs: [
      { id: 'appearance', label: '界面与外观', icon: PaletteIcon },
      { id: 'navigation', label: '导航与布局', icon: LayoutIcon },
      { id: 'agent-conversation', label: 'AI 对话', icon: ChatCircleTextIcon },
    ],
  },
]

/** Tabs that are pages of their own. */
export const HubRedirects = new Map([
  ['general', '/settings/workspace/general'],
  ['accounting', '/settings/workspace/accounting'],
  ['opening-balances', '/opening-balances'],
  ['tax-calendar', '/settings/workspace/tax-calendar'],
  ['ai', '/settings/workspace/ai'],
  ['audit-logs', '/settings/workspace/audit-logs'],
  ['members', '/settings/workspace/members'],
])

/** Where a tab of the whole list opens. */
export const addressOfSetting = (id: string): string => HubRedirects.get(id) ?? `/settings?tab=${id}`

/** Tabs that have no page of their own name, each with the page whose readers see it. */
const pagesBehind = new Map([
  ['tax-calendar', '/settings/tax-calendar'],
  ['agent-conversation', '/settings/workspace/agent-conversation'],
])
/**
 * The page whose access rule decides over a tab, which may differ from where it opens:
 * tax-calendar is checked as /settings/tax-calendar but opens at /settings/workspace/tax-calendar.
 * members is found in HubRedirects, and profile, found in neither map, falls back to /settings.
 */
const pageBehind = (id: string) => pagesBehind.get(id) ?? HubRedirects.get(id) ?? '/settings'

/**
 * Tabs are filtered first and sections after, so a heading whose tabs are all withheld disappears
 * with them.
 */
export const offeredSections = (visitor: Visitor): SettingsSection[] =>
  sections
    .map((section) => ({ ...section, tabs: section.tabs.filter(({ id }) => canOpen(pageBehind(id), visitor)) }))
    .filter(({ tabs }) => tabs.length > 0)

/**
 * Each icon is wrapped in an object so that it can be spread into a tab; an unknown id gives
 * undefined, which spreads to nothing.
 */
const icons = new Map(sections.flatMap(({ tabs }) => tabs.map(({ id, icon }) => [id, { icon }])))

/** The whole list, in which a page's own sections stand in place of those that lead to it. */
export function sectionsAround(own: readonly SettingsSection[], visitor: Visitor): SettingsSection[] {
  // Own tabs borrow the list's icon by id. The tab is spread last, so an icon it brings itself
  // wins.
  const signed = own.map(({ title, tabs }) => ({ title, tabs: tabs.map((tab) => ({ ...icons.get(tab.id), ...tab })) }))
  const offered = offeredSections(visitor)
  const isOwn = ({ id }: { id: string }) => own.some(({ tabs }) => tabs.some((tab) => tab.id === id))
  // Own sections whose title isn't among the offered ones have no place to take and go to the end.
  const others = signed.filter(({ title }) => offered.every((section) => section.title !== title))
  // An own section titled 工作区 replaces the offered one whole, with just its own tabs. If an own
  // section with the tab ai has a title the list lacks, 工作区 stays but loses ai, and the own
  // section follows last, so no id appears twice.
  const around = offered.map(
    (section) =>
      signed.find(({ title }) => title === section.title) ?? {
        ...section,
        tabs: section.tabs.filter((tab) => !isOwn(tab)),
      },
  )
  return [...around, ...others]
}
