/*
 * Defines the menus of the app and decides who sees which entry. The catalogues are built once,
 * while the module loads, from the page registry, which supplies names, icons and permissions. The
 * filters then take a catalogue and a visitor's context and return new groups, leaving the shared
 * catalogues as they are. Sidebar and new-tab page go through the same group filter, with the
 * site, the workspace's capabilities and the items deciding in turn; the footer looks at
 * permissions alone.
 */
import { type CapabilityProfile, type JurisdictionCode, resolveWorkspaceCapabilities } from './jurisdictions/index.ts'
import type { PageIcon, TabType } from './page-rows.ts'
import { type PagePath, pageIconFor, pageNameFor, permissionOf, tabFor, type Visitor } from './pages.ts'
import { hasPermission, type PermissionCode } from './permissions.ts'

/**
 * A new key also needs an entry in `holds` inside `contextTest`; the `Record` type there makes the
 * compiler insist on it.
 */
export type WorkspaceContextKey = 'mainland_cross_border' | 'hong_kong_local' | 'macau_local' | 'inventory'

export interface NavItem {
  id: string
  title: string
  url: string
  icon: PageIcon
  badge?: string
  requiredPermission?: PermissionCode
  /**
   * Without this list the entry is offered in every jurisdiction.
   */
  jurisdictions?: readonly JurisdictionCode[]
  workspaceContext?: WorkspaceContextKey
  /** The only role that has it in its menu. */
  role?: string
}

/**
 * The item type is a parameter because sidebar and new-tab page share the groups but not the shape
 * of their entries.
 */
export interface NavGroup<Item = NavItem> {
  label: string
  workspaceContext?: WorkspaceContextKey
  items: readonly Item[]
}

/**
 * Has no role, jurisdictions or context of its own: on the new-tab page, those can only be set for
 * a whole group.
 */
export interface NewTabItem {
  id: string
  label: string
  path: string
  icon: PageIcon
  tabType: TabType
  requiredPermission?: PermissionCode
}

export interface NavContext extends Visitor {
  capabilityProfile?: CapabilityProfile | null
  siteKey?: string | null
}

/**
 * The id comes from the path: "/journal-entries/new" gives "journal-entries-new". `more` is spread
 * last, so it can replace that id or any other field. Being a `const`, this has to stand above the
 * catalogues that call it during loading.
 */
const page = (path: PagePath, more: Partial<NavItem> = {}): NavItem => {
  // When a page needs no permission, the key is left out altogether instead of being set to
  // undefined.
  const requiredPermission = permissionOf(path)
  return {
    id: path.slice(1).replaceAll('/', '-'),
    title: pageNameFor(path),
    url: path,
    icon: pageIconFor(path),
    ...(requiredPermission && { requiredPermission }),
    ...more,
  }
}

/** A page that menus offer once more, for one market or section. */
const section = (id: string, title: string, icon: PageIcon, url: `${PagePath}?${string}`): NavItem => ({
  id,
  title,
  url,
  icon,
})

/**
 * The key serves twice, as the start of the ids ("hk-overview") and as the context in the
 * addresses. The page for profits tax comes from outside because each market has its own.
 */
const localBusiness = (
  key: 'hk' | 'mo',
  label: string,
  workspaceContext: WorkspaceContextKey,
  profitsTax: NavItem,
): NavGroup => ({
  label,
  workspaceContext,
  items: [
    section(`${key}-overview`, '经营概览', 'chart-line-up', `/reports?context=${key}`),
    profitsTax,
    section(`${key}-settlement`, '资金结算', 'currency-circle-dollar', `/reconciliation?context=${key}`),
    section(`${key}-evidence`, '业务资料', 'folder-open', `/related-party-compliance?section=evidence&context=${key}`),
  ],
})

/** Business beyond the home market: the same pages, opened with the context of that market. */
const regional: readonly NavGroup[] = [
  {
    label: '跨境业务',
    workspaceContext: 'mainland_cross_border',
    items: [
      section(
        'cross-border-partners',
        '业务伙伴',
        'handshake',
        '/related-party-compliance?section=partners&context=cross-border',
      ),
      section(
        'cross-border-transactions',
        '交易往来',
        'arrows-left-right',
        '/related-party-compliance?section=transactions&context=cross-border',
      ),
      section('cross-border-settlement', '资金结算', 'currency-circle-dollar', '/reconciliation?context=cross-border'),
      section(
        'cross-border-evidence',
        '业务资料',
        'folder-open',
        '/related-party-compliance?section=evidence&context=cross-border',
      ),
    ],
  },
  localBusiness('hk', '香港业务', 'hong_kong_local', page('/hk-profits-tax-workpapers')),
  localBusiness('mo', '澳门业务', 'macau_local', page('/mo-complementary-tax-workpapers')),
]

/**
 * The order here is the order on screen. Labels double as keys: `SiteNavGroupLabels` picks groups
 * by them, so a label changed in one place only makes the group disappear from the regional sites.
 */
export const SidebarNavCatalogue: readonly NavGroup[] = [
  {
    label: '工作台',
    items: [
      page('/employee', { role: 'employee' }),
      ...[page('/dashboard'), page('/calendar-todos'), page('/agent', { badge: 'NEW' })],
    ],
  },
  {
    label: '记账中心',
    items: [page('/journal-entries'), page('/invoices'), page('/reconciliation'), page('/finance-checks')],
  },
  { label: '账簿报表', items: [page('/ledger'), page('/custom-ledgers'), page('/reports'), page('/period-end')] },
  { label: '税法合规', items: [page('/tax'), page('/legal'), page('/payroll'), page('/expense-claims')] },
  ...regional,
  { label: '进销存', workspaceContext: 'inventory', items: [page('/inventory')] },
]

/**
 * Used twice, as the footer and as the system group of the new-tab page, so an entry added here
 * appears in both.
 */
export const BottomNavItems: readonly NavItem[] = [page('/audit-logs'), page('/audit-snapshots'), page('/settings')]

/**
 * Copies only what a new tab needs; badge, role, jurisdictions and context of the item are
 * dropped. An address that `tabFor` finds no tab for opens as a report.
 */
const newTab = ({ id, title, url, icon, requiredPermission }: NavItem): NewTabItem => ({
  id,
  label: title,
  path: url,
  icon,
  tabType: tabFor(url)?.type ?? 'reports',
  ...(requiredPermission && { requiredPermission }),
})

/**
 * A page may stand in two groups, as the calendar does, so an id is unique only within its group.
 */
const newTabGroups: readonly NavGroup[] = [
  { label: '工作台', items: [page('/dashboard'), page('/calendar-todos'), page('/agent'), page('/skills')] },
  {
    label: '记账中心',
    items: [
      page('/journal-entries/new', { id: 'journal-entry-new' }),
      page('/journal-entries'),
      page('/invoices'),
      page('/reconciliation'),
    ],
  },
  {
    label: '账簿报表',
    items: [page('/finance-checks'), page('/ledger'), page('/custom-ledgers'), page('/reports'), page('/period-end')],
  },
  {
    label: '税法合规',
    items: [
      page('/tax'),
      page('/calendar-todos'),
      page('/legal'),
      page('/payroll'),
      page('/expense-claims'),
      page('/tax-filing-forms'),
    ],
  },
  ...regional,
  { label: '系统', items: BottomNavItems },
]

/**
 * Spreading the group keeps its `workspaceContext`, which the filter needs to hide regional
 * groups.
 */
export const NewTabCatalogue: readonly NavGroup<NewTabItem>[] = newTabGroups.map((group) => ({
  ...group,
  items: group.items.map(newTab),
}))

/** A regional site keeps to its own market's groups. */
const SiteNavGroupLabels: Readonly<Record<string, readonly string[]>> = {
  hk: ['工作台', '记账中心', '账簿报表', '香港业务', '系统'],
  mo: ['工作台', '记账中心', '账簿报表', '澳门业务', '系统'],
}

/**
 * Both the group filter and the sidebar's item test use this, so a group and its entries are
 * judged by the same capabilities.
 */
function contextTest({ jurisdiction, capabilityProfile }: NavContext) {
  const workspace = resolveWorkspaceCapabilities(jurisdiction, capabilityProfile)
  const holds: Record<WorkspaceContextKey, boolean> = {
    mainland_cross_border: workspace.crossBorderEnabled,
    hong_kong_local: workspace.hongKongLocalEnabled,
    macau_local: workspace.macauLocalEnabled,
    inventory: workspace.inventoryEnabled,
  }
  // The jurisdiction returned is the resolved one, so it is there even for a context that names
  // none.
  return {
    jurisdiction: workspace.jurisdiction,
    // No key means no condition, and the entry is for everyone.
    allows: (key: WorkspaceContextKey | undefined) => key === undefined || holds[key],
  }
}

/**
 * A context without permissions counts as having none: entries that need a code are hidden, the
 * others stay.
 */
const permits = (context: NavContext, code: PermissionCode | undefined) =>
  code === undefined || hasPermission(context.permissions ?? [], code)

function filterGroups<Item>(
  groups: readonly NavGroup<Item>[],
  context: NavContext,
  keeps: (item: Item) => boolean,
): NavGroup<Item>[] {
  // No site, or one that isn't in the table, yields undefined, and then every label passes.
  const labels = SiteNavGroupLabels[context.siteKey ?? '']
  const { allows } = contextTest(context)
  // Groups are sorted out first, then their items; the last step removes groups that have become
  // empty, so no heading stands alone.
  return groups
    .filter((group) => (labels?.includes(group.label) ?? true) && allows(group.workspaceContext))
    .map((group) => ({ ...group, items: group.items.filter(keeps) }))
    .filter((group) => group.items.length > 0)
}

/**
 * All four conditions must hold. An entry with a role shows only for exactly that role: the
 * employee page is missing for a visitor without one, while the rest of its group stays.
 */
export function filterNavGroups(groups: readonly NavGroup[], context: NavContext): NavGroup[] {
  const { allows, jurisdiction } = contextTest(context)
  return filterGroups(
    groups,
    context,
    (item) =>
      (item.jurisdictions?.includes(jurisdiction) ?? true) &&
      (item.role === undefined || item.role === context.role) &&
      allows(item.workspaceContext) &&
      permits(context, item.requiredPermission),
  )
}

/**
 * Role and jurisdiction play no part here, since the entries don't carry them.
 */
export const filterNewTabGroups = (groups: readonly NavGroup<NewTabItem>[], context: NavContext) =>
  filterGroups(groups, context, (item) => permits(context, item.requiredPermission))

/** The footer belongs to every site: only what the member may do decides. */
export const filterFooterNavItems = (items: readonly NavItem[], context: NavContext): NavItem[] =>
  items.filter((item) => permits(context, item.requiredPermission))
