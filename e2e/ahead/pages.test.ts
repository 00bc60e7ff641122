import { type Browser, expect, type Page } from '@playwright/test'
import type { AxeResults, RunOptions } from 'axe-core'
import { addresses, ownerOfAll as email, entrances, fillCompany, walkThrough } from '../all-pages.ts'
import { axeScript } from '../axe.ts'
import { signIn } from '../people.ts'
import { test } from '../product.ts'

const windows = 3

interface Look {
  size: { width: number; height: number }
  colorScheme: 'light' | 'dark'
}
const looks: readonly [Look, Look] = [
  { size: { width: 1440, height: 900 }, colorScheme: 'light' },
  { size: { width: 1024, height: 768 }, colorScheme: 'dark' },
]

test('every page can be read, fits its window and says nothing to developers', async ({ product, browser }) => {
  test.slow()
  await fillCompany(product)
  // Each window has a part of the pages: those behind the one in front slow down the look at it.
  const part = Math.ceil(addresses.length / windows)
  const found = await Promise.all(
    Array.from({ length: windows }, (_, window) =>
      tour(browser, product.url, addresses.slice(window * part, (window + 1) * part)),
    ),
  )
  expect(found.flat().sort()).toEqual([])
})

async function tour(browser: Browser, baseURL: string, paths: readonly string[]): Promise<string[]> {
  const page = await browser.newPage({ baseURL })
  await page.addInitScript(axeScript)
  const { open, arrive, see, note, faults } = await walkThrough(page)
  let [worn, other] = looks
  const wear = async () => {
    await page.setViewportSize(worn.size)
    await page.emulateMedia({ colorScheme: worn.colorScheme })
  }
  /** Each page is opened in one look and seen in both; the next one begins in the other. */
  const look = async (path: string) => {
    await open(path)
    for (const fault of await violations(page, rules)) note(fault)
    ;[worn, other] = [other, worn]
    await wear()
    await arrive(path)
    await see()
    // All but the colours is the same in both.
    for (const fault of await violations(page, ['color-contrast'])) note(fault)
  }
  await wear()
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
  try {
    return await window.axe.run('body', options)
  } finally {
    for (const putBack of behind) putBack()
  }
}

async function violations(page: Page, runOnly: string[]): Promise<string[]> {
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
