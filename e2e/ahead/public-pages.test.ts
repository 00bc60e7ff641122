import { createRequire } from 'node:module'
import { expect } from '@playwright/test'
import type { AxeResults } from 'axe-core'
import type { SiteLocale } from '#domain/sites.ts'
import { test } from '../product.ts'
import { openSites } from '../sites.ts'

const languages: readonly [site: string, locale: SiteLocale][] = [
  ['', 'zh-CN'],
  ['us', 'en-US'],
  ['us', 'zh-CN'],
  ...['hk', 'mo'].flatMap((site) =>
    (['zh-TW', 'zh-CN', 'en-US'] as const).map((locale): [string, SiteLocale] => [site, locale]),
  ),
]

const otherPages = ['/download', '/request', '/terms', '/privacy', '/small-business-accounting']

const widths = [1440, 1024, 390]

test('the public pages can be read by everybody, in each language and width', async ({ browser, product }) => {
  test.slow()
  const at = await openSites(product)
  const axe = createRequire(import.meta.url).resolve('axe-core')
  const look = async ([site, locale, path]: (typeof pages)[number]) => {
    const context = await browser.newContext()
    await context.addInitScript({ path: axe })
    await context.addInitScript(
      ([key = '', value = '']) => localStorage.setItem(key, value),
      [`zelm_regional_language:${site}`, locale],
    )
    const page = await context.newPage()
    const faults: string[] = []
    for (const width of widths) {
      await page.setViewportSize({ width, height: 900 })
      // What fits one of the wider windows must go on to fit the other; a phone begins by itself.
      if (width !== 1024) await page.goto(at(site) + path)
      await page.getByRole('heading', { level: 1 }).waitFor()
      if (path === '/landing') await page.locator('[data-demo-site]').waitFor()
      for (const fault of await page.evaluate(faultsSeen)) faults.push(`${site}${path} ${locale} ${width}: ${fault}`)
    }
    await context.close()
    return faults
  }
  const pages = [
    ...languages.map(([site, locale]) => [site, locale, '/landing'] as const),
    ...otherPages.map((path) => ['', 'zh-CN', path] as const),
  ]
  const faults: string[] = []
  const tour = async () => {
    for (let next = pages.pop(); next; next = pages.pop()) faults.push(...(await look(next)))
  }
  await Promise.all([tour(), tour(), tour()])
  expect(faults).toEqual([])
})

/** Runs in the page. */
async function faultsSeen(): Promise<string[]> {
  // What depends on the width follows with the next picture.
  await new Promise((drawn) => requestAnimationFrame(() => requestAnimationFrame(drawn)))
  const { axe } = window as unknown as { axe: { run: () => Promise<AxeResults> } }
  const isWide = document.documentElement.scrollWidth > innerWidth
  const { violations } = await axe.run()
  return [
    ...(isWide ? ['scrolls sideways'] : []),
    ...violations.flatMap(({ id, nodes }) => nodes.map(({ html }) => `${id}: ${html.slice(0, 150)}`)),
  ]
}

test('the figures of the front page are there on a phone', async ({ page }) => {
  await page.emulateMedia({ reducedMotion: 'no-preference' })
  await page.setViewportSize({ width: 390, height: 844 })
  await page.goto('/landing')
  await page.getByText('申报截止前开始提醒').scrollIntoViewIfNeeded()
  await page.mouse.wheel(0, 300)
  await expect(page.getByText('7 天', { exact: true })).toBeVisible()
})

test('the front page is light, and the chosen theme holds again behind it', async ({ page }) => {
  await page.addInitScript(() => localStorage.setItem('zelm_theme_mode', 'dark'))
  const theme = () => page.locator('html').getAttribute('class')
  await page.goto('/landing')
  expect(await theme()).toBe('light')
  await page.getByRole('heading', { level: 1 }).waitFor()
  expect(await theme()).toBe('light')
  await page.getByRole('link', { name: '登录' }).first().click()
  await page.getByLabel('邮箱').waitFor()
  await expect.poll(theme).toBe('dark')
})

test('a half-typed request outlives the back button', async ({ page }) => {
  await page.goto('/landing')
  await page.getByRole('link', { name: '提交合作需求' }).first().click()
  const name = page.getByRole('textbox', { name: /联系人姓名/ })
  await name.fill('周雨桐')
  const question = page.waitForEvent('dialog')
  void page.goBack().catch(() => undefined)
  await (await question).dismiss()
  await expect(name).toHaveValue('周雨桐')
})
