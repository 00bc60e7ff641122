/*
 * Follows the links of the front pages as a visitor would and compares where they end with what
 * their words say. A table maps words to a title or an address, partly depending on whether the
 * visitor is signed in and on which site the link stands. Links are gathered from each front page,
 * split into jumps within the page and addresses elsewhere, and the latter are visited in one
 * window per host. A map of known ends, shared by one visitor's windows, saves opening an address
 * again. The last test checks that the company at hand comes along to the American site.
 */
import { type BrowserContext, expect, type Page } from '@playwright/test'
import { groupBy } from '#domain/groups.ts'
import { found, person, signInByHand } from '../people.ts'
import { test } from '../product.ts'
import { openSites } from '../sites.ts'

const email = 'sites@example.com'

interface State {
  isSignedIn: boolean
  /** On which site the link stands. */
  site: string
}

const signInPage = /欢迎回来|Sign in/
/**
 * Where somebody signed in starts on a site that isn't the ordinary one; firstPage falls back to
 * the dashboard for the others.
 */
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
 * The table above reads this and firstPage inside functions that run when a link is judged, by
 * which time both are defined. Used directly in the table they would fail while the module loads.
 */
const headlines: Record<string, RegExp> = { us: /US tax/, hk: /香港公司/, mo: /澳門公司/ }
const firstPage = (site: string) => firstPages[site] ?? /\/dashboard$/

interface FoundLink {
  words: string
  href: string
}

/**
 * The links of the site menu exist for this check only while the menu is open, so it is opened
 * first where the page has one.
 */
async function linksOn(page: Page): Promise<FoundLink[]> {
  await page.getByRole('contentinfo').waitFor()
  const sites = page.getByRole('banner').getByRole('button', { name: /站点导航|站點導覽|Sites/ })
  if (await sites.isVisible()) {
    await sites.click()
    await page.getByRole('menu').waitFor()
  }
  // Text for screen readers wins over the visible text, and href is read as a property because
  // that gives the full address even for a relative link.
  const all = await page.locator('a[href]:visible').evaluateAll((links) =>
    links.map((link) => ({
      words: (link.querySelector('.sr-only')?.textContent ?? link.textContent ?? '').trim(),
      href: (link as HTMLAnchorElement).href,
    })),
  )
  // Links count as the same only when words and address both agree. Two wordings for one address
  // are two promises, and both are checked.
  return [...new Map(all.map((link) => [link.words + link.href, link])).values()]
}

/** Where links have led one visitor, by their address. */
type Ends = Map<string, string>

/** Empty when the link leads where its words say. */
async function faultOf(
  page: Page,
  { words, href }: FoundLink,
  state: State & { from: string; ends: Ends },
): Promise<string> {
  // The first line that matches decides, so the order of the table matters: words with both API
  // and 文档中心 are held to the API line, which stands higher.
  const promise = promises.find(([known]) => known.test(words))?.[1]
  if (!promise) return `"${words}" promises nothing that this test knows`
  const expected = typeof promise === 'function' ? promise(state) : promise
  // A known end is used only if it keeps this promise; otherwise the address is opened again.
  if (expected.test(state.ends.get(href) ?? '')) return ''
  try {
    // As somebody who follows the link, not as somebody who types its address.
    await page.goto(href, { referer: `${state.from}/landing`, waitUntil: 'commit' })
    // The query is cut off so that patterns ending in $ can match: /dashboard?x=1 is seen as
    // /dashboard. The pre is for answers that are plain text and have no heading.
    const seen = async () => `${await page.locator('h1, pre').first().textContent()} ${page.url().replace(/\?.*/, '')}`
    // Reading can fail while one page gives way to another. That counts as nothing seen yet, and
    // the poll goes on for up to 15 seconds.
    await expect.poll(() => seen().catch(() => ''), { timeout: 15_000 }).toMatch(expected)
    state.ends.set(href, await seen())
    return ''
  } catch {
    return `"${words}" on ${state.from} leads to ${page.url()}`
  }
}

async function faultsOn(context: BrowserContext, from: string, state: State, ends: Ends): Promise<string[]> {
  const front = await context.newPage()
  await front.goto(`${from}/landing`)
  const links = (await linksOn(front)).filter(({ href }) => !href.startsWith('mailto:'))
  // A link within the front page has no other page to name, so it is judged by whether its target
  // scrolls into view.
  const isHere = ({ href }: FoundLink) => href.startsWith(`${from}/landing#`)
  for (const { href } of links.filter(isHere)) {
    await front.goto(href)
    await expect.soft(front.locator(new URL(href).hash), href).toBeInViewport()
  }
  await front.close()
  const faults: string[] = []
  // A window that stays on one host has the client's scripts at hand, and opens each address once.
  const visit = async (alike: readonly FoundLink[]) => {
    const page = await context.newPage()
    for (const link of alike) faults.push(await faultOf(page, link, { ...state, from, ends }))
    await page.close()
  }
  // Hosts are visited at the same time, but the links of one host one after another in the same
  // window.
  const others = groupBy(
    links.filter((link) => !isHere(link)),
    ({ href }) => new URL(href).host,
  )
  await Promise.all([...others.values()].map(visit))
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
    // Each visitor gets a new context and new ends, because the same address may lead elsewhere
    // once somebody is signed in.
    for (const isSignedIn of [false, true]) {
      const context = await browser.newContext({ baseURL: home })
      const ends: Ends = new Map()
      if (isSignedIn) await signInByHand(await context.newPage(), email, '/dashboard')
      for (const [site, origin] of Object.entries(origins))
        expect.soft(await faultsOn(context, origin, { isSignedIn, site }, ends), `signed in: ${isSignedIn}`).toEqual([])
      await context.close()
    }
  }
  // The name main is in none of the tables by site, so the ordinary headline and the dashboard are
  // expected. The sites get hosts of their own only after this look.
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
  // The address names the second company, so a site that just took the first one would be found
  // out.
  await signInByHand(page, email, `/payroll?workspaceId=${second}`)
  await page.getByRole('button', { name: '查看属地税务说明' }).click()
  await page.waitForURL(`${at('us')}/us-tax/intake**`)
  await expect(page.getByRole('link', { name: /^Second LLC/ })).toBeVisible()
  await context.close()
})
