import { setTimeout } from 'node:timers/promises'
import { expect, type Page } from '@playwright/test'
import { found, foundAtWork, person, signIn } from './people.ts'
import { type Product, test } from './product.ts'

const email = 'boss@example.com'

/** A company with a year of books, whose profile is complete. */
async function companyAtWork(product: Product): Promise<void> {
  const ask = await person(product, email, '林禾')
  const company = await foundAtWork(product, ask, email)
  await ask(`/api/workspaces/${company}`, { settings: { setup_completed: true } }, company, 'PATCH')
}

/** It has its books still to open. */
async function companyAtItsBeginning(product: Product): Promise<void> {
  await found(await person(product, email, '林禾'), '杭州新禾贸易有限公司')
}

/** Adds up how much of the page moves by itself, and how far. */
const watchShifts = (page: Page) =>
  page.addInitScript(() => {
    Object.assign(window, { shift: 0 })
    new PerformanceObserver((list) => {
      for (const entry of list.getEntries())
        Object.assign(window, { shift: Reflect.get(window, 'shift') + Reflect.get(entry, 'value') })
    }).observe({ type: 'layout-shift', buffered: true })
  })

const shiftOn = (page: Page) => page.evaluate(() => Reflect.get(window, 'shift'))

/** Every answer takes a second, and some of them longer. */
async function answerLate(page: Page, isLastFirst: boolean): Promise<{ awaited: number }> {
  const questions = { asked: 0, awaited: 0 }
  await page.route(/\/api\//, async (route) => {
    const place = questions.asked++ % 10
    questions.awaited++
    await setTimeout(1000 + 150 * (isLastFirst ? 9 - place : place))
    await route.continue()
    questions.awaited--
  })
  return questions
}

const desk = { size: { width: 1440, height: 900 }, lastly: '核心指标' }
const phone = { size: { width: 390, height: 844 }, lastly: '快捷功能' }

const visits = [
  { company: 'a busy company', begin: companyAtWork, screen: desk, isLastFirst: false },
  { company: 'a busy company', begin: companyAtWork, screen: phone, isLastFirst: true },
  { company: 'a new company', begin: companyAtItsBeginning, screen: desk, isLastFirst: true },
  { company: 'a new company', begin: companyAtItsBeginning, screen: phone, isLastFirst: false },
]
for (const { company, begin, screen, isLastFirst } of visits)
  test(`the home page of ${company}, ${screen.size.width} wide, stands still while its answers are late`, async ({
    page,
    product,
  }) => {
    await begin(product)
    await page.setViewportSize(screen.size)
    await signIn(page, email, '/search')
    await watchShifts(page)
    const questions = await answerLate(page, isLastFirst)
    await page.goto('/dashboard')
    await expect(page.getByLabel(screen.lastly)).toBeVisible({ timeout: 60_000 })
    await expect.poll(() => questions.awaited).toBe(0)
    expect(await shiftOn(page)).toBeLessThan(0.05)
    await page.unrouteAll({ behavior: 'ignoreErrors' })
  })

test('the home page asks nothing while another tab is in front', async ({ page, product }) => {
  await companyAtWork(product)
  await page.setViewportSize(desk.size)
  await page.clock.install()
  await signIn(page, email, '/journal-entries')
  await page.goto('/dashboard')
  await expect(page.getByRole('group', { name: '核心指标' }).getByRole('region')).toHaveCount(8)
  const trend = page.locator('[data-ui=card]').filter({ hasText: '收支趋势' })
  await trend.evaluate((card) => card.scrollIntoView({ block: 'end' }))
  await expect(trend.locator('.recharts-area')).toHaveCount(2)

  const asked: string[] = []
  page.on('request', (request) => asked.push(new URL(request.url()).pathname))
  const questions = () => asked.filter((path) => /dashboard|daily_revenue|revenue-status|compliance/.test(path))
  await page.clock.fastForward('02:00')
  await expect.poll(questions).toContain('/api/rpc/get_dashboard_kpis')
  await page.getByRole('button', { name: '账簿查询' }).click()
  await expect(page.getByRole('tab', { name: '账簿查询' })).toBeVisible()
  asked.length = 0
  await page.clock.fastForward('10:00')
  await page.evaluate(() => fetch('/health'))
  expect(questions()).toEqual([])
  await page.getByRole('tab', { name: '经营概览' }).click()
  await expect.poll(questions).toContain('/api/rpc/get_dashboard_kpis')
})
