/*
 * Opens the public pages as a visitor would, on one host and on a host for each regional site, and
 * gathers what is wrong with them as lists of texts that should be empty. One part follows the
 * links of the front pages and compares where they end with what their words promise. Another runs
 * axe on the pages in several languages and widths. The remaining tests look at single behaviours,
 * such as the theme or a half-filled form. For many hosts the product is restarted with a client
 * built once for this file.
 */
import { spawnSync } from 'node:child_process'
import { createRequire } from 'node:module'
import { type BrowserContext, expect, type Page } from '@playwright/test'
import type { AxeResults } from 'axe-core'
import type { SiteLocale } from '#domain/sites.ts'
import { temporaryFolder } from '#service/testing/temporary-folder.ts'
import { root } from '../tools/setup.mjs'
import { found, person, signIn } from './people.ts'
import { type Product, test } from './product.ts'

/**
 * Browsers resolve names under `localhost` to this machine, so the sites need no entries in a
 * hosts file.
 */
const domain = 'zelmora.localhost'
const email = 'sites@example.com'

/** A client that knows all sites. */
function buildClient(outDir: string): void {
  // Vite writes `VITE_` variables into the client while building, so the domain can't be changed
  // by a later restart.
  const env = { ...process.env, VITE_PRODUCT_DOMAIN: domain, VITE_CONTACT_MAIL: 'hello@example.com' }
  // With a folder of its own, no other build is in the way.
  const command = ['vite', 'build', '--logLevel', 'warn', '--outDir', outDir, '--emptyOutDir', '--bypass-lock']
  expect(spawnSync('npx', command, { cwd: root, env, stdio: 'inherit' }).status).toBe(0)
}

// One after the other, so that the client is built but once.
test.describe.configure({ mode: 'default' })
const client = temporaryFolder('sites-client')
test.beforeAll(() => buildClient(client.path))
test.afterAll(client.remove)

/** The same product at one address for each site, all on this machine. */
async function openSites(product: Product) {
  // A restart spends the product, so the tests after this one don't inherit these settings.
  await product.restart({ CLIENT_DIR: client.path, COOKIE_DOMAIN: domain, HELP_HOST: `docs.${domain}` })
  const { port } = new URL(product.url)
  // An empty name gives the bare domain without a leading dot; `us` gives `us.` before it.
  return (name: string) => `http://${name && `${name}.`}${domain}:${port}`
}

interface State {
  isSignedIn: boolean
  /** On which site the link stands. */
  site: string
}

const signInPage = /欢迎回来|Sign in/
const firstPages: Record<string, RegExp> = {
  us: /\/us-tax\/intake$/,
  // Nobody here has a company in these places.
  hk: /\/workspace\/select$/,
  mo: /\/workspace\/select$/,
}

/** What a link's words promise: the title of a page or, where people work, its address. */
const promises: readonly [words: RegExp, page: RegExp | ((state: State) => RegExp)][] = [
  [/^(Zelmora )?(官网|官網|website)/, /财法务一体化智能管理/],
  [/^(美国站|美國站|US site)/, /US tax|美国税务/],
  [/^(香港站|Hong Kong site)/, /profits tax|香港公司/],
  [/^(澳门站|澳門站|Macau site)/, /complementary tax|澳[门門]公司/],
  [/^Zelmora( US| Hong Kong| Macau)?$/, ({ site }) => headlines[site] ?? /财法务一体化/],
  [/^Zelmora (应用|應用|app)/, ({ isSignedIn }) => (isSignedIn ? /\/dashboard$/ : signInPage)],
  [/API/, /"status":"ok"|ok/],
  [/帮助|說明中心|文档中心|文件中心|^查看文档|Help center|ocumentation/, /有什么可以帮您/],
  [/下载|下載|Download/, /下载/],
  [/提交合作需求|合作需求|what you need/, /进入业务现场/],
  [/小微企业智能记账/, /小微企业/],
  [/历史入口/, /地区站点/],
  [/隐私说明|AI 数据控制|隱私說明|AI 資料控制|privacy controls|AI data controls/, /隐私控制/],
  [/服务条款|服務條款|Terms/, /协议|条款/],
  [/隐私政策|隱私政策|Privacy/, /隐私政策/],
  [/数据安全|資料安全|Data security/, /数据安全/],
  [/注册|註冊|Sign up/, /创建账户|Create/],
  [/登录|登入|Log in/, ({ isSignedIn }) => (isSignedIn ? /\/dashboard$/ : signInPage)],
  [/立即开始/, ({ isSignedIn, site }) => (isSignedIn ? firstPage(site) : /创建账户/)],
  [/进入工作区|進入工作區|Open workspace/, ({ isSignedIn, site }) => (isSignedIn ? firstPage(site) : signInPage)],
  [/工作[区區]|工作流程|workspace|workflow/, ({ isSignedIn, site }) => (isSignedIn ? firstPage(site) : signInPage)],
]
/**
 * Stands after `promises`, which is fine because the functions there read it when a link is
 * judged, not when the list is made.
 */
const headlines: Record<string, RegExp> = { us: /US tax/, hk: /香港公司/, mo: /澳門公司/ }
const firstPage = (site: string) => firstPages[site] ?? /\/dashboard$/

interface FoundLink {
  words: string
  href: string
}

async function linksOn(page: Page): Promise<FoundLink[]> {
  // The links are read once, so the footer has to be there before.
  await page.getByRole('contentinfo').waitFor()
  const sites = page.getByRole('banner').getByRole('button', { name: /站点导航|站點導覽|Sites/ })
  // The links to the other sites stand in a menu and become visible only when it is open. On a
  // page without that button the step is left out.
  if (await sites.isVisible()) {
    await sites.click()
    await page.getByRole('menu').waitFor()
  }
  const all = await page.locator('a[href]:visible').evaluateAll((links) =>
    links.map((link) => ({
      words: (link.querySelector('.sr-only')?.textContent ?? link.textContent ?? '').trim(),
      href: (link as HTMLAnchorElement).href,
    })),
  )
  // The same words with the same address count once; the same words with another address stay a
  // link of their own.
  return [...new Map(all.map((link) => [link.words + link.href, link])).values()]
}

/** Empty when the link leads where its words say. */
async function faultOf(
  context: BrowserContext,
  from: string,
  { words, href }: FoundLink,
  state: State,
): Promise<string> {
  // A link to a section of the same front page promises no other page, so it is judged by whether
  // that section is scrolled into view.
  const isHere = href.startsWith(`${from}/landing#`)
  const page = await context.newPage()
  try {
    // As somebody who follows the link, not as somebody who types its address.
    await page.goto(href, { referer: `${from}/landing` })
    if (isHere) {
      const section = page.locator(new URL(href).hash)
      await expect(section).toBeInViewport()
      return ''
    }
    // The first pattern that fits decides, so the order of `promises` matters: "API documentation"
    // would fit both `/API/` and the help pages, and is judged as the former.
    const promise = promises.find(([known]) => known.test(words))?.[1]
    if (!promise) return `"${words}" promises nothing that this test knows`
    const expected = typeof promise === 'function' ? promise(state) : promise
    // Heading and address in one text let a promise name either. The address comes last and
    // without its query, so a pattern such as `/\/dashboard$/` can hold on to the end.
    const seen = async () => `${await page.locator('h1, pre').first().textContent()} ${page.url().replace(/\?.*/, '')}`
    // While a page redirects, reading it may fail. That counts as an empty text and is tried
    // again.
    await expect.poll(() => seen().catch(() => ''), { timeout: 15_000 }).toMatch(expected)
    return ''
  } catch {
    // Also reached when the page doesn't load or the section stays out of view, so a broken link
    // becomes a line in the list and doesn't end the test.
    return `"${words}" on ${from} leads to ${page.url()}`
  } finally {
    await page.close()
  }
}

/** The fronts share most of their links, and each is followed once. */
async function faultsOn(context: BrowserContext, from: string, state: State, followed: Set<string>): Promise<string[]> {
  const page = await context.newPage()
  await page.goto(`${from}/landing`)
  // The left side is read before `add` runs, and `add` returns the same set: 3 < 4 for a new link,
  // 4 < 4 for a repeated one. Mail links stop at the first condition and are never noted.
  const isNew = ({ words, href }: FoundLink) =>
    !href.startsWith('mailto:') && followed.size < followed.add(words + href).size
  const links = (await linksOn(page)).filter(isNew)
  await page.close()
  const faults: string[] = []
  // Four of these share one list. Nothing is awaited between looking at `link` and taking it with
  // `pop`, so no two get the same link.
  const next = async () => {
    for (let link = links.pop(); link; link = links.pop()) faults.push(await faultOf(context, from, link, state))
  }
  await Promise.all([next(), next(), next(), next()])
  return faults.filter(Boolean)
}

test('every link of the front pages ends where its words say, on many hosts and on one', async ({
  browser,
  product,
}) => {
  test.slow()
  const owner = await person(product, email)
  await found(owner, '杭州禾木')
  const look = async (origins: Record<string, string>, home: string) => {
    for (const isSignedIn of [false, true]) {
      const context = await browser.newContext({ locale: 'zh-CN', reducedMotion: 'reduce', baseURL: home })
      // Shared by all sites but new for each sign-in state, because the same link may lead
      // elsewhere once somebody is signed in. A link that several sites share is judged for the
      // first of them.
      const followed = new Set<string>()
      // The session belongs to the context, so the pages opened later for the links have it too.
      if (isSignedIn) await signIn(await context.newPage(), email)
      for (const [site, origin] of Object.entries(origins))
        expect
          .soft(await faultsOn(context, origin, { isSignedIn, site }, followed), `signed in: ${isSignedIn}`)
          .toEqual([])
      await context.close()
    }
  }
  // Has to come before `openSites`, which restarts the product for many hosts. `main` has no entry
  // in `firstPages` or `headlines`, so the general page and headline are expected.
  await look({ main: product.url }, product.url)
  const at = await openSites(product)
  await look({ website: at(''), app: at('app'), us: at('us'), hk: at('hk'), mo: at('mo') }, at('app'))
})

test('American taxes open on their own site, for the company at hand', async ({ browser, product }) => {
  const owner = await person(product, email)
  await found(owner, 'First LLC', 'US')
  const second = await found(owner, 'Second LLC', 'US')
  const at = await openSites(product)
  const context = await browser.newContext({ baseURL: at('app') })
  const page = await context.newPage()
  // Names the second company on purpose: a site that just took the first one would fail below.
  await signIn(page, email, `/payroll?workspaceId=${second}`)
  await page.getByRole('button', { name: '查看属地税务说明' }).click()
  await page.waitForURL(`${at('us')}/us-tax/intake**`)
  await expect(page.getByRole('link', { name: /^Second LLC/ })).toBeVisible()
  await context.close()
})

/**
 * Three pairs written out and two sites in three languages each make nine.
 */
const languages: readonly [site: string, locale: SiteLocale][] = [
  ['', 'zh-CN'],
  ['us', 'en-US'],
  ['us', 'zh-CN'],
  ...['hk', 'mo'].flatMap((site) =>
    (['zh-TW', 'zh-CN', 'en-US'] as const).map((locale): [string, SiteLocale] => [site, locale]),
  ),
]

const otherPages = ['/download', '/request', '/terms', '/privacy', '/small-business-accounting']

test('the public pages can be read by everybody, in each language and width', async ({ browser, product }) => {
  test.slow()
  const at = await openSites(product)
  const axe = createRequire(import.meta.url).resolve('axe-core')
  const look = async (site: string, locale: SiteLocale, width: number, path = '/landing') => {
    const context = await browser.newContext({ reducedMotion: 'reduce', viewport: { width, height: 900 } })
    // Loaded before the page's own scripts, which puts `axe` on `window` for the check below.
    await context.addInitScript({ path: axe })
    // The language has to be in storage before the page first reads it. The key ends in the site's
    // name, or in the colon for the bare domain.
    await context.addInitScript(
      ([key = '', value = '']) => localStorage.setItem(key, value),
      [`zelm_regional_language:${site}`, locale],
    )
    const page = await context.newPage()
    await page.goto(at(site) + path)
    await page.getByRole('heading', { level: 1 }).waitFor()
    // The front page is checked only with its demo in place, or faults inside the demo would go
    // unseen.
    if (path === '/landing') await page.locator('[data-demo-site]').waitFor()
    const faults = await page.evaluate(async () => {
      const { axe } = window as unknown as { axe: { run: () => Promise<AxeResults> } }
      // Content wider than the window means that the reader has to scroll sideways, which axe
      // doesn't report here.
      const isWide = document.documentElement.scrollWidth > innerWidth
      const { violations } = await axe.run()
      return [
        ...(isWide ? ['scrolls sideways'] : []),
        ...violations.flatMap(({ id, nodes }) => nodes.map(({ html }) => `${id}: ${html.slice(0, 150)}`)),
      ]
    })
    await context.close()
    return faults.map((fault) => `${site}${path} ${locale} ${width}: ${fault}`)
  }
  const pages = [
    ...languages.map(([site, locale]) => [site, locale, '/landing'] as const),
    ...otherPages.map((path) => ['', 'zh-CN', path] as const),
  ]
  const faults: string[] = []
  // Nine front pages and five others in three widths make 42 looks. The widths of one page run
  // together, the pages one after the other.
  for (const [site, locale, path] of pages)
    faults.push(...(await Promise.all([1440, 1024, 390].map((width) => look(site, locale, width, path)))).flat())
  expect(faults).toEqual([])
})

test('the figures of the front page are there on a phone', async ({ page }) => {
  await page.setViewportSize({ width: 390, height: 844 })
  await page.goto('/landing')
  await page.getByText('申报截止前开始提醒').scrollIntoViewIfNeeded()
  // Scrolls on like a reader does, so that figures which wait for scrolling get their chance to
  // appear.
  await page.mouse.wheel(0, 300)
  await expect(page.getByText('7 天', { exact: true })).toBeVisible()
})

test('the front page is light, and the chosen theme holds again behind it', async ({ page }) => {
  await page.addInitScript(() => localStorage.setItem('zelm_theme_mode', 'dark'))
  const theme = () => page.locator('html').getAttribute('class')
  await page.goto('/landing')
  // Checked before the heading is there and again after, so that neither the first sight nor the
  // finished page may be dark.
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
  // The wait starts before going back, so the question can't be missed. Going back isn't awaited,
  // since it can't finish while the question is open; awaiting it here would block the test.
  const question = page.waitForEvent('dialog')
  void page.goBack().catch(() => undefined)
  // Dismissing means staying, so the form and its text must still be there.
  await (await question).dismiss()
  await expect(name).toHaveValue('周雨桐')
})
