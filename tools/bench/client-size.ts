import { type BrowserContext, type BrowserContextOptions, chromium, type Page } from '@playwright/test'

export interface Person {
  email: string
  password: string
}

interface MeasuredPage {
  name: string
  path: string
  usable: string
  aim: number
  device?: BrowserContextOptions
  leave?: (page: Page, person: Person) => Promise<void>
}

/** In this order; what stands in `usable` is there when a person can begin. */
const pages: readonly MeasuredPage[] = [
  { name: 'sign-in', path: '/auth', usable: 'input[type=password]', aim: 150, leave: signIn },
  { name: 'the figures of the home page', path: '/dashboard', usable: 'main :text("本月营收"):visible', aim: 300 },
  {
    name: 'the figures of a phone’s first page',
    path: '/dashboard',
    usable: 'main :text("本月收支概览"):visible',
    aim: 290,
    device: { viewport: { width: 390, height: 844 }, hasTouch: true, isMobile: true },
  },
  { name: 'the vouchers', path: '/journal-entries', usable: 'main tbody tr:visible', aim: 300 },
  { name: 'a new voucher', path: '/journal-entries/new', usable: 'main input:visible', aim: 300 },
]

/** Compressed kilobytes of script that a first visit has loaded when the page can be used. */
export async function scriptSizes(url: string, person: Person, executablePath: string) {
  const browser = await chromium.launch({ executablePath })
  const measured: { name: string; aim?: number | undefined; kilobytes: number | undefined }[] = []
  let visitor: BrowserContext | undefined
  for (const { name, path, usable, aim, leave, device } of pages) {
    // The same person each time, with nothing in the browser's cache.
    visitor = await browser.newContext({ ...device, locale: 'zh-CN', storageState: await visitor?.storageState() })
    visitor.setDefaultTimeout(60_000)
    const page = await visitor.newPage()
    const kilobytes = await kilobytesUntil(page, `${url}${path}`, usable).catch(() => undefined)
    measured.push({ name, aim, kilobytes })
    if (kilobytes) await leave?.(page, person)
  }
  await browser.close()
  return measured
}

async function kilobytesUntil(page: Page, address: string, usable: string): Promise<number> {
  // What the client fetches ahead when it has nothing else to do makes nobody wait.
  await page.addInitScript({ content: 'window.requestIdleCallback = () => 0' })
  await page.goto(address, { waitUntil: 'commit' })
  await page.locator(usable).first().waitFor()
  const bytes = await page.evaluate(() =>
    (performance.getEntriesByType('resource') as PerformanceResourceTiming[])
      .filter(({ name }) => name.endsWith('.js'))
      .reduce((sum, { encodedBodySize }) => sum + encodedBodySize, 0),
  )
  return bytes / 1000
}

export async function signIn(page: Page, { email, password }: Person): Promise<void> {
  await page.getByLabel('邮箱', { exact: true }).fill(email)
  await page.locator('input[type=password]').fill(password)
  await page.keyboard.press('Enter')
  await page.waitForURL((address) => address.pathname !== '/auth')
}
