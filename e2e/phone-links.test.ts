import { expect, type Page } from '@playwright/test'
import { BlockerCatalogue } from '#domain/blockers.ts'
import { accountingDay } from '#domain/dates.ts'
import { PageShortcutCatalogue } from '#domain/page-index.ts'
import type { SearchHit } from '#domain/search/api.ts'
import { phoneWindow, putPhoneBridgeOn } from '../tools/phone-shell/shell.ts'
import { fillCompany, ownerOfAll, settling } from './all-pages.ts'
import { followTo, signIn } from './people.ts'
import { test } from './product.ts'

test.use(phoneWindow)

const front = (page: Page) => page.locator('[data-agent-page-surface=active]')

test('on a phone every push, obstacle and hit of the search leads to what it speaks of', async ({ product, page }) => {
  test.slow()
  const { ask, company } = await fillCompany(product)
  const read = (path: string) => ask(`/api/${path}`, undefined, company)
  await ask('/api/expense-categories/initialize', {}, company)
  const { categories } = await read('expense-categories')
  const today = accountingDay(new Date())
  const item = { category_id: categories[0].id, expense_date: today, amount: '98.00', description: '车票' }
  const claim = await ask('/api/expense-claims', { title: '上海出差', items: [item] }, company)
  const hits = async (words: string): Promise<SearchHit[]> => {
    const { groups } = await read(`search?limit=1&q=${encodeURIComponent(words)}`)
    return groups.flatMap(({ results }: { results: SearchHit[] }) => results)
  }
  const found = (await Promise.all(['手续费', '库存现金', '仓库租赁', '上海出差'].map(hits))).flat()
  expect(new Set(found.map(({ type }) => type)).size, 'kinds of records').toBe(5)
  const voucher = found.find(({ type }) => type === 'journal_entry')
  const contract = found.find(({ type }) => type === 'contract')
  const { tasks } = await read('tax-calendar/tasks')

  const shell = await putPhoneBridgeOn(page)
  const settled = settling(page)
  await signIn(page, ownerOfAll)
  const heading = page.locator('header h1').first()
  const home = await heading.innerText()

  const pushes: [Record<string, string>, string, string?][] = [
    [{ type: 'journal_entry_created', entry_id: voucher?.id ?? '' }, '凭证详情', voucher?.title],
    [{ type: 'tax_filing_reminder', taskId: tasks[0].id }, '日历待办', tasks[0].title],
    [{ type: 'ai_bookkeeping_complete' }, 'AI 助手'],
    [{ type: 'expense_claim_submitted', claim_id: claim.id }, '报销详情', '上海出差'],
    [{ type: 'contract_reminder', contract_id: contract?.id ?? '' }, '法律事务', contract?.title],
    [{ type: 'policy_submission_rejected' }, '经营合规'],
    [{ type: 'period_closed' }, '期末处理'],
    [{ type: 'verification_decided' }, '视图设置'],
    [{ type: 'member_joined' }, '设置', ownerOfAll],
    [{ type: 'appeal_decided' }, '算法申诉'],
  ]
  for (const [data, title, text] of pushes) {
    await shell.tapPush(data)
    await expect.soft(heading, data.type).toHaveText(title)
    if (text) await expect.soft(page.getByText(text).filter({ visible: true }).first(), data.type).toBeVisible()
  }

  const open = async (path: string) => {
    await followTo(page, path)
    await settled()
  }
  for (const { href, title } of found) {
    await open(href)
    const name = title.split(' ').at(-1) ?? title
    const shown = page.getByText(name).or(page.locator(`input[value*="${name}"]`))
    await expect.soft(shown.filter({ visible: true }).first(), href).toBeVisible()
  }
  const settings = Object.values(BlockerCatalogue).flatMap((entry) =>
    'settingsPath' in entry ? (entry.settingsPath ?? []) : [],
  )
  const shortcuts = PageShortcutCatalogue.filter(({ jurisdictions: places }) => !places || places.includes('CN'))
  const pages = new Set([...settings, ...shortcuts.map(({ path }) => path)].filter((path) => path !== '/help'))
  for (const path of pages) {
    await open(path)
    await expect.soft(front(page).getByRole('alert').filter({ hasText: '无法' }), path).toHaveCount(0)
    if (path !== '/dashboard') await expect.soft(heading, path).not.toHaveText(home)
    expect.soft(await front(page).innerText(), path).not.toBe('')
  }
})
