/*
 * Turns the short description of a regional site into the full records that the demo's layouts
 * read. A page passes through regionalDemoModule, which completes it with the regional layout, and
 * the finished list then goes into regionalDemoConfig, which adds the sidebar, phone tabs and
 * texts around it. Sidebar and tabs name pages by id and take their icons from the module list, so
 * the ids written here and in the tabs must match those of the modules.
 */
import { ClockCounterClockwiseIcon } from '@phosphor-icons/react/ClockCounterClockwise'
import { FolderOpenIcon } from '@phosphor-icons/react/FolderOpen'
import { GlobeSimpleIcon } from '@phosphor-icons/react/GlobeSimple'
import { SparkleIcon } from '@phosphor-icons/react/Sparkle'
import { RegionalSites } from '#client/core/sites.ts'
import type { RegionalSiteKey } from '#domain/sites.ts'
import { metric } from '../entries.ts'
import {
  type DemoMetric,
  type DemoModule,
  type DemoShellConfig,
  type DemoSidebarGroup,
  findDemoModule,
} from '../records.ts'

/**
 * What regionalDemoModule derives itself, and a caller therefore leaves out.
 */
type RegionalFields = 'sidebarLabel' | 'layout' | 'workspaceTitle' | 'workspaceMeta' | 'showInTopNav'

/**
 * The derived fields stand after the spread, so they win over anything of the same name in the
 * module.
 */
export const regionalDemoModule = (module: Omit<DemoModule, RegionalFields>): DemoModule => ({
  ...module,
  sidebarLabel: module.label,
  layout: 'regional-workspace',
  workspaceTitle: module.label,
  workspaceMeta: module.subtitle,
  showInTopNav: true,
})

/** Of the page on which every regional site shows its assistant. */
export const assistantMetrics = (code: string, sources: string): DemoMetric[] => [
  metric(SparkleIcon, 'Mode', 'Ask', 'read only'),
  metric(FolderOpenIcon, 'Sources', 'Scoped', sources),
  metric(GlobeSimpleIcon, 'Workspace', code, 'jurisdiction bound'),
  metric(ClockCounterClockwiseIcon, 'Audit', 'On', 'run linked'),
]

/**
 * Ids are built from the site key: for mo the Finance group holds mo-books and mo-bank.
 */
const chineseGroups = (site: 'hk' | 'mo', tax: string) => [
  { title: 'Workspace', ids: [`${site}-overview`, `${site}-ai`] },
  { title: 'Finance', ids: [`${site}-books`, `${site}-bank`] },
  { title: tax, ids: [`${site}-tax`, `${site}-evidence`] },
]
const groups: Record<RegionalSiteKey, { title: string; ids: string[] }[]> = {
  us: [
    { title: 'Workspace', ids: ['us-company', 'us-ai'] },
    { title: 'Filing preparation', ids: ['us-intake', 'us-workpapers'] },
    { title: 'Submission', ids: ['us-evidence'] },
  ],
  hk: chineseGroups('hk', 'Hong Kong tax'),
  mo: chineseGroups('mo', 'Macau tax'),
}

export const regionalSidebarGroups = (site: RegionalSiteKey, modules: readonly DemoModule[]): DemoSidebarGroup[] =>
  groups[site].map(({ title, ids }) => ({
    title,
    items: ids.map((moduleId) => {
      // An unknown id doesn't fail here: findDemoModule falls back to the first page, so the item
      // would show that page's label and icon while keeping the unknown moduleId.
      const { label, icon } = findDemoModule(moduleId, modules)
      return { label, icon, moduleId }
    }),
  }))

interface RegionalShell {
  site: RegionalSiteKey
  modules: readonly DemoModule[]
  /** "Hong Kong" */
  place: string
  /** "HK" */
  code: string
  /**
   * Shown as it stands, unlike the health label, which is built from the code: US gives US
   * workspace.
   */
  workspaceLabel: string
  /**
   * Ends the search label, so it must read well after the word and.
   */
  sources: string
  /**
   * Becomes the description under the recommended next steps.
   */
  workflow: string
  trendTitle: string
  switcherModuleIds: readonly string[]
  /**
   * The label is the tab's own, shorter than the module's, such as Company for Company overview;
   * the icon still comes from the module.
   */
  tabs: readonly (readonly [moduleId: string, label: string])[]
}

/**
 * Where the site has no hostname, location.host stands in, so that path needs a browser's location
 * at the moment of the call. With pages and mobilePages empty, the layouts fall back to their
 * built-in regional views.
 */
export const regionalDemoConfig = (shell: RegionalShell): DemoShellConfig => ({
  language: 'en',
  hostname: RegionalSites[shell.site].hostname || location.host,
  productName: RegionalSites[shell.site].productLabel,
  workspaceLabel: shell.workspaceLabel,
  demoUser: 'Review account',
  demoRole: `${shell.place} company administrator`,
  taskTitle: 'Needs attention',
  taskCount: (count) => `${count} open items`,
  // The task card calls this twice per to-do: with the text for the button's accessible name, and
  // with an empty string for its short visible caption.
  taskAction: (text) => (text ? `Open: ${text}` : 'Open'),
  recommendationTitle: 'Recommended next steps',
  recommendationDescription: shell.workflow,
  healthLabel: `${shell.code} workspace`,
  trendTitle: shell.trendTitle,
  searchLabel: (label) => `Search ${label} and ${shell.sources}`,
  modules: shell.modules,
  switcherModuleIds: shell.switcherModuleIds,
  sidebarGroups: regionalSidebarGroups(shell.site, shell.modules),
  mobileNavItems: shell.tabs.map(([moduleId, label]) => ({
    moduleId,
    label,
    icon: findDemoModule(moduleId, shell.modules).icon,
  })),
  pages: {},
  mobilePages: {},
})
