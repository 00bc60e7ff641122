/*
 * Checks that the demo of each site agrees with itself: the same figure everywhere, sums that add
 * up, no trace of another market and no link to a missing page. shownOn renders the modules of a
 * site in both layouts and flattens them to one line of text, and most tests search that text with
 * patterns through valuesIn. The patterns are therefore tied to the wording of the demos, and a
 * changed label needs its pattern changed too.
 */
import { render } from '@testing-library/react'
import { MemoryRouter } from 'react-router'
import { expect, it } from 'vitest'
import { sumOf, toCents } from '#domain/money.ts'
import type { SiteLocale } from '#domain/sites.ts'
import { demoConfigFor } from './demo-config-for.ts'
import { DemoMobileLayout } from './pages/demo-mobile-layout.tsx'
import { DemoPageLayout } from './pages/demo-page-layout.tsx'
import { type DemoSiteKey, findDemoModule } from './records.ts'
import { EnterpriseIntegrationSection } from './sections/enterprise-integration-section.tsx'
import { ProductEntryPointsSection } from './sections/product-entry-points-section.tsx'

const sites: DemoSiteKey[] = ['main', 'us', 'hk', 'mo']
const locales: SiteLocale[] = ['zh-CN', 'zh-TW', 'en-US']
const nothing = () => undefined

/**
 * Puts spaces around each element, since plain textContent would run a label and its value
 * together. Neighbouring text nodes are joined without one, because React splits a phrase such as
 * `{count} files` into two nodes.
 */
const textOf = (element: Element): string =>
  [...element.childNodes].map((part) => (part instanceof Element ? ` ${textOf(part)} ` : part.textContent)).join('')

/** All that a site's demo shows on its pages, in the window and on the phone. */
async function shownOn(site: DemoSiteKey): Promise<string> {
  const config = await demoConfigFor(site)
  const page = { activeTaskIndex: null, onSelectTask: nothing, onAction: nothing }
  const { container, unmount } = render(
    config.modules.map((module) => (
      <div key={module.id}>
        <DemoPageLayout module={module} demoConfig={config} {...page} />
        <DemoMobileLayout module={module} config={config} onAction={nothing} />
      </div>
    )),
  )
  // Some pages have tiles that their form leaves out: another form would bring them to light.
  const tiles = config.modules.flatMap(({ metrics }) => metrics.map(({ label, value, note }) => [label, value, note]))
  // The patterns expect single spaces, so the doubled ones that textOf leaves are folded here.
  const text = [textOf(container), ...tiles.flat()].join(' ').replaceAll(/\s+/g, ' ')
  unmount()
  return text
}

/**
 * Drops the whole match and takes the group that was filled, as each wording in a pattern has a
 * group of its own: 'Accounts 12' gives [undefined, '12'] and so '12'. A '0' is found too, being a
 * non-empty string. matchAll throws on a pattern without the g flag.
 */
const valuesIn = (text: string, pattern: RegExp): string[] =>
  [...text.matchAll(pattern)].map(([, ...groups]) => groups.find(Boolean) ?? '')

const marketFacts = {
  accounts: /(\d+) accounts|Accounts (\d+)/g,
  'missing evidence': /Evidence gaps (\d+)|Missing items (\d+)|(\d+) gap\b/g,
  'unreviewed lines': /Unreviewed (\d+)|(\d+) open lines/g,
  adjustments: /Adjustments (\d+)|(\d+) items human/g,
  'evidence coverage': /Evidence coverage ([\d.]+%)|([\d.]+%) evidence coverage/g,
  evidence: /Evidence items (\d+)|(\d+) files/g,
  'unmatched receipts': /Resolve (\d+) unmatched|(\d+) open payer/g,
}
/**
 * Each pattern gathers the wordings of one fact. The lookbehind in revenue keeps 主营业务收入 out. The
 * lookahead after 待审核 refuses numbers that run into a hyphen: in '待审核 2025-01' neither 2025 nor
 * the shorter 202 can match, because \d* reaches on to the hyphen.
 */
const facts: Record<DemoSiteKey, Record<string, RegExp>> = {
  main: {
    cash: /现金及等价物 ¥([\d,.]+)|货币资金 ([\d,.]+)/g,
    revenue: /(?<!业务)收入 ¥([\d,.]+)/g,
    expenses: /支出 ¥([\d,.]+)/g,
    profit: /毛利润 ¥([\d,.]+)/g,
    margin: /毛利率 ([\d.]+%)/g,
    'posted vouchers': /本月已过账 (\d+)|已过账凭证 (\d+)/g,
    'vouchers to review': /(\d+) 张凭证待审核|待审核 (\d+)(?!\d*-)/g,
    drafts: /AI 草稿 (\d+)|(\d+) 张 AI 草稿|生成凭证 (\d+)/g,
    'unmatched lines': /(\d+) 条银行流水未匹配|未匹配 (\d+)|未匹配银行流水 (\d+)|剩余 (\d+) 笔|收付款待确认 (\d+)/g,
    'receipts to confirm': /收款 (\d+) 笔|(\d+) 笔收款待确认/g,
    'match rate': /匹配率 (\d+%)/g,
    'filings of the week': /本周 (\d+) 项/g,
    'risky contracts': /高风险条款 (\d+)|高风险 (\d+)/g,
    'claims to approve': /待审批 (\d+)|(\d+) 笔报销待审批/g,
    members: /成员 (\d+)|(\d+) 位成员/g,
  },
  us: {
    documents: /Documents (\d+)|Uploaded (\d+)|(\d+) files fingerprinted/g,
    'parsed documents': /(\d+) processed|Parsed (\d+)/g,
    'owner statements': /Classify (\d+)|Needs review (\d+)|(\d+) statements/g,
    'linked lines': /Source links (\d+)|(\d+) linked lines/g,
  },
  hk: marketFacts,
  mo: marketFacts,
}

it.each(sites)('tells each figure of the demo of %s alike wherever it stands', async (site) => {
  const text = await shownOn(site)
  for (const [fact, pattern] of Object.entries(facts[site])) {
    const values = valuesIn(text, pattern)
    // A figure found once would agree with itself and prove nothing, and a pattern that no longer
    // matches fails here as well.
    expect(values.length, `${fact} stands in several places`).toBeGreaterThan(1)
    expect([...new Set(values)], fact).toHaveLength(1)
  }
})

it('adds up as books do', async () => {
  const text = await shownOn('main')
  // Takes the first amount with two decimals after the label, in bigint cents, so sums compare
  // exactly. The label goes into the pattern unescaped.
  const amount = (label: string) => toCents(valuesIn(text, new RegExp(`${label} ¥?(-?[\\d,]+\\.\\d\\d)`, 'g'))[0] ?? '')
  expect(amount('本月收入') - amount('本月支出')).toBe(amount('毛利润'))
  // Counts in tenths of a percent and cuts off the rest: a profit of 30 on 80 gives 30000 / 80 =
  // 375, so 37.5%. A whole percentage is expected without a decimal.
  expect(text).toContain(`毛利率 ${Number((amount('毛利润') * 1000n) / amount('本月收入')) / 10}%`)
  expect(amount('货币资金') + amount('应收账款')).toBe(amount('资产总计'))
  expect(amount('应付账款') + amount('所有者权益')).toBe(amount('负债和权益总计'))
  expect(amount('资产总计')).toBe(amount('负债和权益总计'))
  expect(amount('5001 主营业务收入') + amount('2221 应交税费')).toBe(amount('借 1002 银行存款'))
  expect(sumOf(['尾号 6021', '尾号 3378', '支付平台商户余额'].map(amount))).toBe(amount('现金及等价物'))
  const [lines = 0, unmatched = 0] = [/共 (\d+) 条流水/g, /未匹配 (\d+)/g].map((count) =>
    Number(valuesIn(text, count)[0]),
  )
  // With 12 lines and 3 unmatched the page must say 75%. The quotient is not rounded, so the
  // figures have to divide evenly.
  expect(text).toContain(`匹配率 ${((lines - unmatched) / lines) * 100}%`)
  // Each row of an employee holds gross, tax and net, in that order.
  for (const [, gross = '', tax = '', net = ''] of text.matchAll(/演示员工. ([\d,.]+) ([\d,.]+) ([\d,.]+)/g)) {
    expect(toCents(gross) - toCents(tax)).toBe(toCents(net))
  }
  // The calendar's weeks begin on Monday: with 27 under 一, the 31st falls on Friday and the new
  // month starts on Saturday.
  expect(text).toMatch(/一 二 三 四 五 六 日 27 28 29 30 31 1 2/)
})

it.each(['hk', 'mo'] as const)('counts what is unmatched at the bank of %s', async (site) => {
  const text = await shownOn(site)
  const [receipts, charges, unmatched] = [/(\d+) open payer/g, /(\d+) charge/g, /Unmatched (\d+)/g].map((pattern) =>
    Number(valuesIn(text, pattern)[0]),
  )
  // 3 open payers and 2 charges would call for 5 unmatched.
  expect((receipts ?? 0) + (charges ?? 0)).toBe(unmatched)
})

/**
 * Words, currencies and taxes that would give away another market. The pattern of main minds upper
 * and lower case, the other three do not.
 */
const others: Record<DemoSiteKey, RegExp> = {
  main: /Hong Kong|Macau|香港|澳门|HK|MOP|US\$/,
  us: /Hong Kong|Macau|HK|MOP|¥|profits tax/i,
  hk: /Macau|MOP|M\/1|complementary|¥/i,
  mo: /Hong Kong|HK|profits.tax|offshore|FPS|basis period|¥/i,
}

it.each(sites)('names no other market on the pages of %s', async (site) => {
  const { modules, pages, mobilePages, ...shell } = await demoConfigFor(site)
  // JSON.stringify leaves functions out, so searchLabel is called by hand. Labels, urls and
  // subtitles are added in case a layout does not show them.
  const names = [shell.searchLabel(''), ...modules.flatMap(({ label, url, subtitle }) => [label, url, subtitle])]
  expect([await shownOn(site), JSON.stringify(shell), ...names].join(' ')).not.toMatch(others[site])
})

it.each(locales)('says nothing of a single market in the sections that all sites share, in %s', (locale) => {
  const { container } = render(
    <MemoryRouter>
      <ProductEntryPointsSection locale={locale} />
      <EnterpriseIntegrationSection locale={locale} />
    </MemoryRouter>,
  )
  // Names stand in simplified and traditional script because the test runs in each locale.
  expect(container.textContent).not.toMatch(/Hong Kong|Macau|香港|澳門|澳门|HKD|MOP|profits tax|利得/i)
})

it.each(sites)('leads nowhere but to pages of its own on %s', async (site) => {
  const { modules, switcherModuleIds, sidebarGroups, mobileNavItems } = await demoConfigFor(site)
  const entries = sidebarGroups.flatMap(({ items }) => items)
  // The inner flatMap drops actions without a target, as an empty array adds nothing.
  const targets = modules.flatMap(({ actions }) => actions.flatMap(({ targetId }) => targetId ?? []))
  const named = [...switcherModuleIds, ...targets, ...[...entries, ...mobileNavItems].map(({ moduleId }) => moduleId)]
  // The ids are compared because findDemoModule answers an unknown id with the first module, so a
  // dead link would still find something.
  for (const id of named) expect(findDemoModule(id, modules).id).toBe(id)
  for (const { label, moduleId } of entries) expect(findDemoModule(moduleId, modules).sidebarLabel).toBe(label)
  expect(mobileNavItems).toHaveLength(5)
  expect(findDemoModule('no-such-page', modules)).toBe(modules[0])
  for (const { id, todos, actions, metrics, capabilities } of modules) {
    const sizes = [todos, actions, metrics, capabilities].map(({ length }) => length)
    // In the order of the line above: account has 1, 3, 3, 3, the dashboard 2, 8, 4, 4 and any
    // other page 2, 4, 4, 4.
    expect(sizes, id).toEqual(id === 'account' ? [1, 3, 3, 3] : [2, id === 'dashboard' ? 8 : 4, 4, 4])
  }
})
