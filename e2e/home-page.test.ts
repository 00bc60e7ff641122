import { expect } from '@playwright/test'
import { readSettings } from '#service/core/settings.ts'
import { openProductDatabase } from '../tools/product-database.ts'
import { ensurePerson, fillWorkspace } from '../tools/sample/fill.ts'
import { password, person, signIn } from './people.ts'
import { type Product, test } from './product.ts'

const email = 'boss@example.com'

/** A company with a year of books, whose profile is complete. */
async function companyAtWork(product: Product): Promise<void> {
  const ask = await person(product, email, '林禾')
  const database = await openProductDatabase(readSettings({ DATA_DIR: product.folder }))
  const { id } = await ensurePerson(database, { email, password })
  const company = await fillWorkspace(database, id, { name: '杭州禾木家居贸易有限公司', vouchers: 500 }, new Date())
  await database.close()
  await ask(`/api/workspaces/${company}`, { settings: { setup_completed: true } }, company, 'PATCH')
}

test.use({ viewport: { width: 1440, height: 900 } })

test('the home page moves nothing while it fills, and asks nothing while another tab is in front', async ({
  page,
  product,
}) => {
  await companyAtWork(product)
  await page.clock.install()
  await page.addInitScript(() => {
    Object.assign(window, { shift: 0 })
    new PerformanceObserver((list) => {
      for (const entry of list.getEntries())
        Object.assign(window, { shift: Reflect.get(window, 'shift') + Reflect.get(entry, 'value') })
    }).observe({ type: 'layout-shift', buffered: true })
  })
  await signIn(page, email, '/journal-entries')
  const cards = page.getByRole('group', { name: '核心指标' })
  // After a second the page shows what has come by then; on a busy machine only a later visit has all of it in time.
  await expect(async () => {
    await page.goto('/dashboard')
    await expect(cards.getByRole('region')).toHaveCount(8)
    expect(await page.evaluate(() => Reflect.get(window, 'shift'))).toBeLessThan(0.1)
  }).toPass()
  const trend = page.locator('[data-ui=card]').filter({ hasText: '收支趋势' })
  await trend.evaluate((card) => card.scrollIntoView({ block: 'end' }))
  await expect(trend.locator('.recharts-area')).toHaveCount(2)

  const asked: string[] = []
  page.on('request', (request) => asked.push(new URL(request.url()).pathname))
  const questions = () => asked.filter((path) => /dashboard|daily_revenue|revenue-status|compliance/.test(path))
  await page.clock.fastForward('02:00')
  await expect.poll(questions).toContain('/api/rpc/get_dashboard_kpis')
  await page.getByRole('button', { name: '账簿查询' }).click()
  await expect(page.getByRole('tab', { name: '总账' })).toBeVisible()
  asked.length = 0
  await page.clock.fastForward('10:00')
  await page.evaluate(() => fetch('/health'))
  expect(questions()).toEqual([])
  await page.getByRole('tab', { name: '经营概览' }).click()
  await expect.poll(questions).toContain('/api/rpc/get_dashboard_kpis')
})
