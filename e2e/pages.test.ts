import { createRequire } from 'node:module'
import { type Browser, type BrowserContextOptions, expect, type Page } from '@playwright/test'
import type { AxeResults, RunOptions } from 'axe-core'
import { addresses, ownerOfAll as email, entrances, fillCompany, walkThrough } from './all-pages.ts'
import { signIn } from './people.ts'
import { test } from './product.ts'

// Pictures of each step would cost more than the steps, and the faults say where they are.
test.use({ trace: 'off' })

const wideLight = { viewport: { width: 1440, height: 900 } }
const narrowDark = { viewport: { width: 1024, height: 768 }, colorScheme: 'dark' } as const

test('every page can be read, fits its window and says nothing to developers', async ({ product, browser }) => {
  test.slow()
  await fillCompany(product)
  // Each window has half of the pages: those behind the one in front slow down the look at it.
  const middle = addresses.length / 2
  const found = await Promise.all(
    [addresses.slice(0, middle), addresses.slice(middle)].flatMap((paths) =>
      [wideLight, narrowDark].map((window) => tour(browser, { ...window, baseURL: product.url }, paths)),
    ),
  )
  expect(found.flat().sort()).toEqual([])
})

async function tour(browser: Browser, options: BrowserContextOptions, paths: readonly string[]): Promise<string[]> {
  const page = await browser.newPage(options)
  await page.addInitScript({ path: createRequire(import.meta.url).resolve('axe-core') })
  const { open, arrive, note, faults } = await walkThrough(page)
  const look = async (path: string) => {
    await open(path)
    // All but the colours is the same in both themes.
    for (const fault of await violations(page, options.colorScheme === 'dark')) note(fault)
  }
  await page.goto('/auth')
  for (const path of entrances) await look(path)
  await signIn(page, email, '/journal-entries')
  await arrive('signed in')
  for (const path of paths) await look(path)
  await page.close()
  return [...faults]
}

/** Takes all that is written on a control for its name, such as the figures of a day in the calendar. */
const exempt = { 'label-content-name-mismatch': { enabled: false } }
const rules = ['wcag2a', 'wcag2aa', 'wcag21a', 'wcag21aa', 'wcag22aa']

/** Runs in the page. What lies behind the front is away meanwhile, since it would be walked through as well. */
async function lookAtTheFront(options: RunOptions): Promise<AxeResults> {
  const behind = [...document.querySelectorAll('[data-agent-page-surface=inactive]')].map((surface) => {
    const place = new Comment()
    surface.replaceWith(place)
    return () => place.replaceWith(surface)
  })
  const { axe } = window as unknown as { axe: { run: (within: string, options: RunOptions) => Promise<AxeResults> } }
  try {
    return await axe.run('body', options)
  } finally {
    for (const putBack of behind) putBack()
  }
}

async function violations(page: Page, onlyColours: boolean): Promise<string[]> {
  const runOnly = onlyColours ? ['color-contrast'] : rules
  const { violations: found } = await page.evaluate(lookAtTheFront, {
    runOnly,
    rules: exempt,
    resultTypes: ['violations' as const],
  })
  return found.flatMap(({ id, nodes }) =>
    nodes.map(({ html, any }) =>
      id === 'color-contrast'
        ? `contrast ${any[0]?.data.contrastRatio} of "${html.replace(/<[^>]*>/g, '')}"`
        : `${id} at ${html.slice(0, 160)}`,
    ),
  )
}
