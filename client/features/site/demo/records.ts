import type { Icon } from '@phosphor-icons/react'
import type { ComponentType } from 'react'
import type { RegionalSiteKey } from '#domain/sites.ts'

export type DemoSiteKey = 'main' | RegionalSiteKey

export interface DemoAction {
  label: string
  icon: Icon
  /** Another page of the same catalogue, which the action opens. */
  targetId?: string
}

export interface DemoMetric {
  label: string
  value: string
  note: string
  icon: Icon
}

export interface DemoCapability {
  label: string
  status: string
  value: string
  detail: string
}

export type DemoLayoutKind =
  | 'dashboard'
  | 'agent'
  | 'voucher-table'
  | 'invoice-ledger'
  | 'bank-reconciliation'
  | 'ledger-query'
  | 'financial-reports'
  | 'period-close'
  | 'tax-calendar'
  | 'legal-workbench'
  | 'payroll'
  | 'expense-approval'
  | 'settings-admin'
  | 'account-settings'
  | 'regional-workspace'

/** One page of the imitated product. */
export interface DemoModule {
  id: string
  label: string
  /** In the sidebar and the page's header, where the product says more than a tab has room for. */
  sidebarLabel: string
  url: string
  subtitle: string
  icon: Icon
  layout: DemoLayoutKind
  todos: readonly string[]
  workspaceTitle: string
  workspaceMeta: string
  actions: readonly DemoAction[]
  metrics: readonly DemoMetric[]
  capabilities: readonly DemoCapability[]
  /** Has a tab in the hero's preview, which steps through those. */
  showInTopNav?: boolean
}

export interface DemoSidebarItem {
  label: string
  icon: Icon
  moduleId: string
  badge?: string
}

export interface DemoSidebarGroup {
  title: string
  items: readonly DemoSidebarItem[]
}

export interface DemoMobileNavItem {
  moduleId: string
  label: string
  icon: Icon
}

/** What the imitated product of one site shows around its pages. */
export interface DemoShellConfig {
  /** Of all its texts, whatever the page around it speaks. */
  language: 'zh-CN' | 'en'
  hostname: string
  productName: string
  workspaceLabel: string
  demoUser: string
  demoRole: string
  taskTitle: string
  taskCount: (count: number) => string
  taskAction: (text: string) => string
  recommendationTitle: string
  recommendationDescription: string
  healthLabel: string
  trendTitle: string
  searchLabel: (label: string) => string
  modules: readonly DemoModule[]
  switcherModuleIds: readonly string[]
  sidebarGroups: readonly DemoSidebarGroup[]
  mobileNavItems: readonly DemoMobileNavItem[]
  /** How its pages look, for those layouts that aren't the overview. They come with the site that has them. */
  pages: Partial<Record<DemoLayoutKind, ComponentType<DemoPageProps>>>
  mobilePages: Partial<Record<DemoLayoutKind, ComponentType<DemoMobileProps>>>
}

export interface DemoMobileProps {
  module: DemoModule
  config: DemoShellConfig
  onAction: (action: DemoAction) => void
}

export interface DemoPageProps {
  module: DemoModule
  demoConfig: DemoShellConfig
  activeTaskIndex: number | null
  onSelectTask: (index: number) => void
  onAction: (action: DemoAction) => void
}

/** The page of that id, or the first one of the list. */
export function findDemoModule(id: string, modules: readonly DemoModule[]): DemoModule {
  const found = modules.find((module) => module.id === id) ?? modules[0]
  if (!found) throw new RangeError('a demo has at least one page')
  return found
}
