import { expect } from '@playwright/test'
import { found, person, signIn } from './people.ts'
import { test } from './product.ts'
import { bookkeeperOf } from './vouchers.ts'

test.use({ serviceWorkers: 'allow' })

test('a first visit fetches nothing ahead before the vouchers are there, and then suffices for a start without a network', async ({
  browser,
  context,
  product,
}) => {
  const email = 'first@example.com'
  const owner = await person(product, email)
  const company = await found(owner, '初见')
  const { write } = await bookkeeperOf(owner, company)
  await write({ description: '销售台灯', debit: '1002', credit: '5001', amount: '100' })
  await signIn(await context.newPage(), email, '/journal-entries')

  const newcomer = await browser.newContext({
    baseURL: product.url,
    locale: 'zh-CN',
    storageState: await context.storageState(),
  })
  const page = await newcomer.newPage()
  const asked: string[] = []
  newcomer.on('request', (request) => asked.push(new URL(request.url()).pathname))
  let answer = () => {}
  const isWanted = new Promise<void>((done) => (answer = done))
  await page.route('**/api/journal-entries?*', async (route) => {
    await isWanted
    await route.continue()
  })
  const list = page.waitForRequest('**/api/journal-entries?*')
  await page.goto('/journal-entries')
  await list
  await page.waitForLoadState('load')
  const needed = asked.length
  // Far longer than the pause after which the line counts as free.
  await page.waitForTimeout(4000)
  expect(asked.slice(needed).filter((path) => path.endsWith('.js'))).toEqual([])
  expect(await page.evaluate(async () => (await navigator.serviceWorker.getRegistrations()).length)).toBe(0)
  answer()
  await expect(page.getByRole('row', { name: /销售台灯/ })).toBeVisible()

  const opened = () => page.evaluate(() => performance.timeOrigin)
  const first = await opened()
  // As long as a visit that leaves the browser time for all files.
  const kept = () => caches.open('api-cache').then(async (cache) => (await cache.keys()).map(({ url }) => url).join())
  await expect.poll(() => page.evaluate(kept), { timeout: 60_000 }).toMatch(/journal-entries.*page_size/)
  await page.waitForLoadState('networkidle')
  expect(await opened(), 'the page was not reloaded under its worker').toBe(first)
  await newcomer.setOffline(true)
  await page.reload()
  await expect(page.getByRole('row', { name: /销售台灯/ })).toBeVisible()
  await newcomer.close()
})
