/*
 * Measures the page search against the real catalogue of pages: whatever a menu, page or setting
 * is called has to turn up among the first five matches. Names come from the same lists that the
 * app draws, so a new entry is tested without being added here. A table of everyday words covers
 * synonyms, and the last case guards the opposite side, that ordinary bookkeeping words don't fill
 * the list with pages.
 */
import { beforeAll, describe, expect, it } from 'vitest'
import { canOpen } from '#client/shell/menus/menu.ts'
import { providePages } from '#client/shell/pages.ts'
import { matchPageShortcuts } from '#client/shell/search/page-shortcuts.ts'
import { DefaultChart } from '#domain/bookkeeping/default-chart.ts'
import { BottomNavItems, filterNavGroups, type NavItem, SidebarNavCatalogue } from '#domain/navigation.ts'
import { pageAround, pageNameFor, pages } from '#domain/pages.ts'
import { pathnameOf } from '#domain/paths.ts'
import { permissionsOfRole } from '#domain/permissions.ts'
import { workspacePages } from './pages.ts'
import { accountSettings, preferences, workspaceSettings } from './settings/sections.ts'

beforeAll(() => providePages(workspacePages))

const owner = {
  role: 'owner',
  permissions: permissionsOfRole('owner'),
  jurisdiction: 'CN',
  capabilityProfile: { cross_border_enabled: true, inventory_enabled: true },
}
/**
 * The visitor's fields replace the owner's, so a case names only what differs.
 */
const firstFive = (typed: string, visitor: object = owner) =>
  matchPageShortcuts(typed, { ...owner, ...visitor }).slice(0, 5)

/** The search itself, and menus of phones, by whose names people find what stands there. */
const noGoals = ['/search', '/bookkeeping', '/tax-hub', '/more', '/qr-scan']

describe('among the first five results', () => {
  it.each(['CN', 'HK', 'MO'])('stands whatever menus offer in %s, by the name that they use', (jurisdiction) => {
    // Only mainland China keeps the owner's capability profile; the other two are tested with
    // none.
    const visitor = { ...owner, jurisdiction, ...(jurisdiction !== 'CN' && { capabilityProfile: null }) }
    const menu = filterNavGroups(SidebarNavCatalogue, visitor).flatMap(({ items }) => items)
    const offered = [...menu, ...BottomNavItems].filter(({ url }) => canOpen(url, visitor))
    // Another title counts as well, provided that it leads to the same page.
    const isFound = ({ title, url }: NavItem) =>
      firstFive(title, visitor).some((found) => found.title === title || pathnameOf(found.path) === pathnameOf(url))
    // An empty menu would pass the next check without testing anything. That check compares lists,
    // so a failure prints the missing titles.
    expect(offered.length).toBeGreaterThan(10)
    expect(offered.filter((item) => !isFound(item)).map(({ title }) => title)).toEqual([])
  })

  it('stands each page and each setting by its name', () => {
    // Leaves out addresses that can't be opened by name alone: “/journal-entries/:id” falls out by
    // its colon, others by their ending. Pages that pageAround assigns to another page fall out
    // too.
    const goals = [...pages.keys()].filter(
      (path) =>
        path in workspacePages &&
        !/:|detail$|workpapers$/.test(path) &&
        pageAround(path) === path &&
        !noGoals.includes(path),
    )
    const settings = [accountSettings, workspaceSettings, preferences].flatMap((group) => group.settings)
    const names = [...goals.map(pageNameFor), ...settings.map(({ label }) => label)]
    expect(names.length).toBeGreaterThan(50)
    expect(names.filter((name) => !firstFive(name).some(({ title }) => title === name))).toEqual([])
  })

  // Words may come in either order: “损益结转” and “结转 损益” both have to lead to the period end.
  it.each([
    ['利润表', '/reports'],
    ['资产负债表', '/reports'],
    ['损益结转', '/period-end'],
    ['结转 损益', '/period-end'],
    ['工资条', '/payroll'],
    ['劳动合同', '/payroll'],
    ['修改密码', '/settings/account/security'],
    ['密码', '/settings/account/security'],
    ['银行账户', '/reconciliation'],
    ['余额调节表', '/reconciliation-reports'],
    ['汇率', '/settings/workspace/accounting'],
    ['邀请', '/settings/workspace/members'],
    ['企业认证', '/settings/workspace/view'],
    ['税率', '/settings/workspace/accounting'],
    ['菜单顺序', '/settings'],
    ['年终奖', '/payroll'],
    ['重新开启', '/period-end'],
    ['切换公司', '/settings/workspace/general'],
    ['报税提醒', '/settings/workspace/tax-calendar'],
    ['暗色', '/settings'],
    ['合同审查', '/legal'],
    ['汇算清缴', '/tax'],
    ['审计日志', '/audit-logs'],
    ['薪酬管理', '/payroll'],
    ['法务中心', '/legal'],
    ['会计科目', '/accounts'],
    ['人工记账', '/journal-entries/new'],
    ['凭证列表', '/journal-entries'],
    ['工作台', '/dashboard'],
    ['智能记账', '/agent'],
    ['发票勾选确认', '/invoices/reconciliation'],
    ['总账', '/ledger'],
    ['科目余额表', '/trial-balance'],
    ['高级税务', '/tax-advanced'],
    ['税务日历', '/tax-calendar'],
    ['申诉中心', '/appeals'],
    ['库存', '/inventory'],
  ])('stands for “%s” the page %s', (typed, wanted) =>
    expect(firstFive(typed).map(({ path }) => pathnameOf(path))).toContain(wanted),
  )

  it('is room left for accounts and amounts, which stand below the pages', () => {
    const words = [...DefaultChart.map(({ name }) => name), '房租', '手续费', '押金', '1200', '100201']
    // The list is cut at five, so more than four means that it is full. Four pages pass, and five
    // fail.
    expect(words.filter((word) => firstFive(word).length > 4)).toEqual([])
  })
})
