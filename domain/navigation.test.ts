/*
 * Checks what different visitors find in the sidebar, the footer and the new-tab page. The cases
 * vary jurisdiction, capabilities, site and permissions against the real catalogues, so renaming
 * or moving a group there shows up here.
 */
import { expect, test } from 'vitest'
import {
  BottomNavItems,
  filterFooterNavItems,
  filterNavGroups,
  filterNewTabGroups,
  type NavContext,
  NewTabCatalogue,
  SidebarNavCatalogue,
} from './navigation.ts'

const everywhere = ['工作台', '记账中心', '账簿报表', '税法合规']
const flags = { cross_border_enabled: true, inventory_enabled: true }

// The same flags open cross-border business for the mainland company but not for the Hong Kong
// one, which gets its local group instead. On the site "hk" the list of that site also removes tax
// and inventory, though the company has the latter enabled.
test.each<[string, NavContext, string[]]>([
  ['a mainland company', { jurisdiction: 'CN' }, everywhere],
  [
    'one with business abroad and a warehouse',
    { jurisdiction: 'CN', capabilityProfile: flags },
    [...everywhere, '跨境业务', '进销存'],
  ],
  ['a Hong Kong company', { jurisdiction: 'HK', capabilityProfile: flags }, [...everywhere, '香港业务', '进销存']],
  [
    'a Hong Kong company on its own site',
    { jurisdiction: 'HK', capabilityProfile: flags, siteKey: 'hk' },
    ['工作台', '记账中心', '账簿报表', '香港业务'],
  ],
  ['nobody in particular', {}, everywhere],
])('the menu of %s', (_, context, labels) => {
  expect(filterNavGroups(SidebarNavCatalogue, context).map((group) => group.label)).toEqual(labels)
})

// The system group comes last in the catalogue, hence `at(-1)`. It stays for a visitor without
// permissions, because the settings need none.
test('the audit pages are for those who may see them, on every site', () => {
  const auditor = { siteKey: 'hk', permissions: ['audit:view'] }
  const idsFor = (context: NavContext) => filterFooterNavItems(BottomNavItems, context).map((item) => item.id)
  expect(idsFor(auditor)).toEqual(['audit-logs', 'audit-snapshots', 'settings'])
  expect(idsFor({ siteKey: 'hk' })).toEqual(['settings'])
  const system = (context: NavContext) =>
    filterNewTabGroups(NewTabCatalogue, context)
      .at(-1)
      ?.items.map(({ id }) => id)
  expect(system(auditor)).toEqual(['audit-logs', 'audit-snapshots', 'settings'])
  expect(system({})).toEqual(['settings'])
})

// Two of these pages carry a query in their address, which the lookup of the tab type has to cope
// with.
test('the same page opens the same kind of tab from the menu as by its address', () => {
  const items = NewTabCatalogue.flatMap((group) => group.items)
  const kindOf = (id: string) => items.find((item) => item.id === id)?.tabType
  expect(['ledger', 'legal', 'cross-border-partners', 'hk-settlement'].map(kindOf)).toEqual([
    'ledger',
    'contract-review',
    'compliance',
    'reports',
  ])
})
