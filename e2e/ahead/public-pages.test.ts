/*
 * Checks the pages that visitors see without signing in. The first test walks the sites side by
 * side, one window each, and looks at every listed page in each language and width for
 * accessibility violations and sideways scrolling. The others each hold one behaviour of these
 * pages: figures that appear on scrolling, the light theme of the front page, and a form that
 * isn't lost by going back.
 */
import { expect, type Page } from '@playwright/test'
import type { SiteLocale } from '#domain/sites.ts'
import { axeScript } from '../axe.ts'
import { test } from '../product.ts'
import { openSites } from '../sites.ts'

/** Each window stays on one site, whose scripts it then has at hand. */
const tours: readonly { site: string; locales: readonly SiteLocale[]; paths: readonly string[] }[] = [
  {
    site: '',
    locales: ['zh-CN'],
    paths: ['/landing', '/download', '/request', '/terms', '/privacy', '/small-business-accounting'],
  },
  { site: 'us', locales: ['en-US', 'zh-CN'], paths: ['/landing'] },
  { site: 'hk', locales: ['zh-TW', 'zh-CN', 'en-US'], paths: ['/landing'] },
  { site: 'mo', locales: ['zh-TW', 'zh-CN', 'en-US'], paths: ['/landing'] },
]

/**
 * The order counts. faultsOf doesn't load the page for 1024 but resizes what 1440 left open;
 * placed first, 1024 would judge whatever was open before.
 */
const widths = [1440, 1024, 390]

test('the public pages can be read by everybody, in each language and width', async ({ browser, product }) => {
  test.slow()
  const at = await openSites(product)
  const tour = async ({ site, locales, paths }: (typeof tours)[number]) => {
    const page = await browser.newPage({ baseURL: at(site) })
    await page.addInitScript(axeScript)
    const faults: string[] = []
    for (const locale of locales) {
      // Something small from the same address, which has the same storage.
      await page.goto('/health')
      // Each site has a key of its own, such as zelm_regional_language:us, and the choice must be
      // stored before the page that reads it is opened.
      const language = { key: `zelm_regional_language:${site}`, locale }
      // The function runs in the page and can't see the variables here, so they travel as its
      // argument.
      await page.evaluate(({ key, locale }) => localStorage.setItem(key, locale), language)
      for (const path of paths)
        for (const fault of await faultsOf(page, path)) faults.push(`${site}${path} ${locale} ${fault}`)
    }
    await page.close()
    return faults
  }
  expect((await Promise.all(tours.map(tour))).flat()).toEqual([])
})

async function faultsOf(page: Page, path: string): Promise<string[]> {
  const faults: string[] = []
  for (const width of widths) {
    // The width is set before the page loads, so that 390 is a fresh start on a phone and not a
    // shrunken desktop.
    await page.setViewportSize({ width, height: 900 })
    // What fits one of the wider windows must go on to fit the other; a phone begins by itself.
    if (width !== 1024) await page.goto(path)
    await page.getByRole('heading', { level: 1 }).waitFor()
    // The demo arrives separately from the heading; without this wait the look could come before
    // it is there.
    if (path === '/landing') await page.locator('[data-demo-site]').waitFor()
    for (const fault of await page.evaluate(faultsSeen)) faults.push(`${width}: ${fault}`)
  }
  return faults
}

/** Runs in the page. */
async function faultsSeen(): Promise<string[]> {
  // What depends on the width follows with the next picture.
  await new Promise((drawn) => requestAnimationFrame(() => requestAnimationFrame(drawn)))
  // At a width of 390, content that reaches 400 makes the document wider than its window.
  const isWide = document.documentElement.scrollWidth > innerWidth
  const { violations } = await window.axe.run({ resultTypes: ['violations'] })
  return [
    ...(isWide ? ['scrolls sideways'] : []),
    ...violations.flatMap(({ id, nodes }) => nodes.map(({ html }) => `${id}: ${html.slice(0, 150)}`)),
  ]
}

test('the figures of the front page are there on a phone', async ({ page }) => {
  // Motion is allowed explicitly, because figures that come in with an animation are the ones that
  // could stay away.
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
  // The theme is read at once, without waiting, and again when the heading is there: neither
  // moment may show the stored dark one.
  expect(await theme()).toBe('light')
  await page.getByRole('heading', { level: 1 }).waitFor()
  expect(await theme()).toBe('light')
  await page.getByRole('link', { name: '登录' }).first().click()
  await page.getByLabel('邮箱').waitFor()
  // Here the class may change a little after the form appears, so it is asked for until it fits.
  await expect.poll(theme).toBe('dark')
})

test('a half-typed request outlives the back button', async ({ page }) => {
  await page.goto('/landing')
  await page.getByRole('link', { name: '提交合作需求' }).first().click()
  const name = page.getByRole('textbox', { name: /联系人姓名/ })
  await name.fill('周雨桐')
  const question = page.waitForEvent('dialog')
  // Going back can't finish while the browser's question is open, so it isn't awaited. Dismissing
  // the question calls the navigation off, and the rejection that may follow is expected.
  void page.goBack().catch(() => undefined)
  await (await question).dismiss()
  await expect(name).toHaveValue('周雨桐')
})
