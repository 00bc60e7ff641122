import { createRequire } from 'node:module'
import { type Browser, type BrowserContextOptions, expect, type Page } from '@playwright/test'
import type { AxeResults } from 'axe-core'
import { headerFor } from '#domain/pages.ts'
import { addresses, ownerOfAll as email, fillCompany, settling } from './all-pages.ts'
import { signIn } from './people.ts'
import { test } from './product.ts'

/** What stays, by the reason for it. */
const exceptions: Readonly<Record<string, RegExp>> = {
  'a visitor has no session yet': /^(\/auth|signing in): error .* 401 /,
  'has a column for every account below the chosen one': /^\/multi-column-ledger: a table scrolls sideways/,
  'a phone names the types of accounts by their codes': /^\/accounts: says "profit_loss"/,
}

const entrances = ['/auth', '/register', '/forgot-password']
// Pictures of each step would cost more than the steps, and the faults say where they are.
test.use({ trace: 'off' })

const wideLight = { viewport: { width: 1440, height: 900 } }
const narrowDark = { viewport: { width: 1024, height: 768 }, colorScheme: 'dark' } as const
const phone = { viewport: { width: 390, height: 844 }, hasTouch: true, isMobile: true }

test('every page can be read, fits its window and says nothing to developers', async ({ product, browser }) => {
  test.slow()
  await fillCompany(product)
  const found = await Promise.all([
    tour(browser, { ...wideLight, baseURL: product.url }),
    tour(browser, { ...narrowDark, baseURL: product.url }),
    tour(browser, { ...phone, baseURL: product.url }),
  ])
  const faults = [...new Set(found.flat())].filter(
    (fault) => !Object.values(exceptions).some((known) => known.test(fault)),
  )
  expect(faults.sort()).toEqual([])
})

/** Opens every page in one window as people do: those seen before stay behind the one in front. */
async function tour(browser: Browser, options: BrowserContextOptions): Promise<string[]> {
  const page = await browser.newPage({ ...options, reducedMotion: 'reduce' })
  await page.addInitScript({ path: createRequire(import.meta.url).resolve('axe-core') })
  const settled = settling(page)
  const faults: string[] = []
  let address = ''
  const note = (fault: string) => faults.push(`${address}: ${fault}`)
  page.on('pageerror', ({ message }) => note(`error "${message}"`))
  page.on('console', (message) => message.type() === 'error' && note(`error "${message.text()}"`))

  const look = async (path: string) => {
    address = path
    await page.evaluate((to) => {
      history.pushState(null, '', to)
      dispatchEvent(new PopStateEvent('popstate'))
    }, path)
    await settled()
    const { text, wide } = await page.evaluate(whatIsSeen)
    for (const [word] of text.matchAll(forMachines)) note(`says "${word}"`)
    for (const name of wide) note(`${name} scrolls sideways`)
    // The colours are those of a desk, and all but them is the same in both themes.
    if (!options.isMobile) for (const fault of await violations(page, options.colorScheme === 'dark')) note(fault)
    if (addresses.includes(path))
      for (const fault of await page.evaluate(whatIsHeard, headerFor(new URL(page.url()).pathname).name)) note(fault)
  }
  await page.goto('/auth')
  for (const path of entrances) await look(path)
  address = 'signing in'
  await signIn(page, email, '/journal-entries')
  await settled()
  for (const path of addresses) await look(path)
  await page.close()
  return faults
}

/** Ids, paths and names such as `income_tax`. */
const forMachines =
  /[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}|\b[a-z\d]+(_[a-z\d]+)+\b|(?<![\w.:/])\/[a-z][\w-]*(\/[\w-]+)*/gi

/** Runs in the page. */
function whatIsSeen() {
  const front = document.querySelector<HTMLElement>('[data-agent-page-surface=active]') ?? document.body
  const isWider = (element: Element) => element.clientWidth > 0 && element.scrollWidth > element.clientWidth + 1
  const scrolls = (element: Element) => /auto|scroll/.test(getComputedStyle(element).overflowX)
  // A strip of tabs, sections or filters is made to be pushed.
  const strips = 'nav, [role=tablist], fieldset:has(> [aria-pressed]), textarea'
  const wide = [...front.querySelectorAll('*')].filter(
    (element) => isWider(element) && scrolls(element) && !element.matches(strips),
  )
  if (isWider(document.documentElement)) wide.push(document.documentElement)
  const nameOf = (element: Element) =>
    (element.querySelector('table') && !element.querySelector('h2') && 'a table') || 'the page'
  // biome-ignore lint/performance/useDomNodeTextContent: hidden words aren't read
  return { text: front.innerText, wide: wide.map(nameOf) }
}

/** Runs in the page: which it is, and whether the keyboard begins there. */
function whatIsHeard(name: string) {
  const at = document.activeElement
  const isLed = at?.matches('h1') || at?.closest('[data-agent-page-surface=active], [role=dialog]')
  return [
    !document.title.startsWith(`${name} - `) && `is called "${document.title}"`,
    !isLed && `has the focus on ${at?.outerHTML.slice(0, 80)}`,
  ].filter((fault) => fault !== false)
}

/** Takes all that is written on a control for its name, such as the figures of a day in the calendar. */
const exempt = { 'label-content-name-mismatch': { enabled: false } }
const rules = ['wcag2a', 'wcag2aa', 'wcag21a', 'wcag21aa', 'wcag22aa']

async function violations(page: Page, onlyColours: boolean): Promise<string[]> {
  const { violations: found } = await page.evaluate<AxeResults>(`axe.run(
    { include: ['body'], exclude: ['[data-agent-page-surface=inactive]'] },
    { runOnly: ${JSON.stringify(onlyColours ? ['color-contrast'] : rules)}, rules: ${JSON.stringify(exempt)}, resultTypes: ['violations'] },
  )`)
  return found.flatMap(({ id, nodes }) =>
    nodes.map(({ html, any }) =>
      id === 'color-contrast'
        ? `contrast ${any[0]?.data.contrastRatio} of "${html.replace(/<[^>]*>/g, '')}"`
        : `${id} at ${html.slice(0, 160)}`,
    ),
  )
}
