/*
 * Walks through the application on touch devices of several sizes and gathers what would leave a
 * person stuck: no way out, a wrong number of first headings, or a control that stays covered at
 * the end of a page. An owner tours once per device and an employee once on a phone, all at the
 * same time against one filled company. Each tour opens the entrances signed out, signs in, and
 * then looks at the addresses, also behind the button for more actions where there is one. Faults
 * are collected as text and compared once at the end, so one run shows them all.
 */
import { type Browser, type BrowserContextOptions, expect } from '@playwright/test'
import { addresses, entrances, fillCompany, ownerOfAll, walkThrough } from '../all-pages.ts'
import { colleague, signIn } from '../people.ts'
import { test } from '../product.ts'

const employee = 'employee@example.com'

interface Device extends BrowserContextOptions {
  name: string
  hasLargestLetters?: boolean
}

/**
 * What is given in more is spread last, so a device can replace any of the defaults, touch and
 * mobile included.
 */
const device = (name: string, width: number, height: number, more: Partial<Device> = {}): Device => ({
  name,
  viewport: { width, height },
  screen: { width, height },
  hasTouch: true,
  isMobile: true,
  ...more,
})
const devices: readonly Device[] = [
  device('phone', 390, 844),
  device('dark phone held sideways', 844, 390, { colorScheme: 'dark' }),
  device('tablet', 820, 1180),
  device('small phone with large letters', 360, 740, { colorScheme: 'dark', hasLargestLetters: true }),
]

test('on every phone and tablet each page has a way out, fits, and nothing covers its end', async ({
  product,
  browser,
}) => {
  test.slow()
  const { ask, company } = await fillCompany(product)
  await colleague(product, ask, { workspaceId: company, email: employee, role: 'employee' }, '林小雨')
  // The employee's tour stands first so that its faults can be taken apart from those of the
  // owner's devices.
  const [refused, ...faults] = await Promise.all([
    tour(browser, { ...device('employee', 390, 844), baseURL: product.url }, employee),
    ...devices.map((options) => tour(browser, { ...options, baseURL: product.url }, ownerOfAll)),
  ])
  // Most of these pages aren't for employees: the browser notes each refusal, and so does the client.
  const isRefusal = (fault: string) => /error "(Failed to load resource.* 403 |.*\[api-client\])/.test(fault)
  // Refusals are forgiven for the employee alone. The same 403 on an owner's device still fails
  // the test.
  expect([...faults.flat(), ...refused.filter((fault) => !isRefusal(fault))].sort()).toEqual([])
})

async function tour(browser: Browser, options: Device, email: string): Promise<string[]> {
  // The name and the letter size are ours; what remains is handed to the browser as options of its
  // context.
  const { name, hasLargestLetters, ...context } = options
  const page = await browser.newPage(context)
  // An init script runs before the page's own scripts, so the large letters hold from the first
  // load on.
  if (hasLargestLetters) await page.addInitScript(() => localStorage.setItem('zelm_font_size', 'large'))
  const { open, arrive, note, faults } = await walkThrough(page)
  await page.goto('/auth')
  for (const path of entrances) await open(path)
  await signIn(page, email)
  await arrive('signed in')
  const head = page.locator('header', { has: page.getByTitle('切换工作区') })
  const look = async () => {
    for (const fault of await page.evaluate(whatIsWrong)) note(fault)
  }
  for (const path of addresses) {
    await open(path)
    await look()
    const more = head.getByRole('button', { name: '更多操作' })
    if (!(await more.isVisible())) continue
    await more.click()
    await arrive(`${path} with more`)
    await look()
    // A page may open with its form, which lies above the way back; some lead to a page of the tab bar.
    const back = head.getByRole('button', { name: '返回' })
    // The dialog is asked about first, since the way back lies beneath it. When neither is there,
    // the next address is simply opened.
    if (await page.getByRole('dialog').isVisible()) await page.keyboard.press('Escape')
    else if (await back.isVisible()) await back.click()
  }
  await page.close()
  return [...faults].map((fault) => `${name}, ${fault}`)
}

/** Runs in the page. */
function whatIsWrong(): string[] {
  // Pages without the marked surface are judged by their whole body.
  const front = document.querySelector<HTMLElement>('[data-agent-page-surface=active]') ?? document.body
  const faults: string[] = []
  // With this option an element that keeps its place but has visibility hidden counts as unseen
  // too.
  const isSeen = (element: Element) => element.checkVisibility({ visibilityProperty: true })
  const ways = 'nav[aria-label=底部导航] a, nav[aria-label=主导航] a, button[aria-label=返回]'
  if (![...document.querySelectorAll(ways)].some(isSeen)) faults.push('has no way out')
  const titles = [...document.querySelectorAll('h1')].filter(isSeen)
  if (titles.length !== 1)
    faults.push(`has ${titles.length} first headings: ${titles.map((title) => title.textContent)}`)

  // An open dialog takes the place of the page: what lies behind it can't be touched anyway, so
  // its controls aren't asked about.
  const inFront = document.querySelector('[role=dialog][data-state=open]') ?? front
  // The browser cuts scrollTop down to the greatest value possible, so this brings whatever
  // scrolls to its end and leaves the rest alone.
  for (const element of [inFront, ...inFront.querySelectorAll('*')]) element.scrollTop = element.scrollHeight
  // A control is judged by the point at its centre. In a window 844 high, a centre at 400 lies
  // above the middle (422) and passes at once, while one at 800 must be what a finger meets there.
  const isReached = (element: Element) => {
    const { left, top, width, height } = element.getBoundingClientRect()
    const [x, y] = [left + width / 2, top + height / 2]
    // What stands higher can be scrolled from below whatever covers it.
    if (width < 2 || y < innerHeight / 2 || y > innerHeight || x < 0 || x > innerWidth) return true
    const hit = document.elementFromPoint(x, y)
    // A finger on a field for days meets the device's own field above it.
    const isSameField = hit?.closest('label') || (hit?.matches('input') && hit.parentElement?.contains(element))
    // Either may contain the other: the finger may meet an icon inside a button, or an element
    // around the control.
    return hit === null || element.contains(hit) || hit.contains(element) || Boolean(isSameField)
  }
  const controls = [...inFront.querySelectorAll('a, button:enabled, input:enabled')].filter(isSeen)
  for (const control of controls)
    if (!isReached(control)) faults.push(`"${control.ariaLabel ?? control.textContent}" is covered`)
  return faults
}
