import type { Page, Request } from '@playwright/test'
import { accountingDay } from '#domain/dates.ts'
import { headerFor, pages } from '#domain/pages.ts'
import { followTo, foundAtWork, person } from './people.ts'
import { fetchNothingAhead, type Product } from './product.ts'

export const ownerOfAll = 'pages@example.com'

/** Every path that shows something by itself. */
export const addresses = [...pages.entries()]
  .filter(
    ([path, { screen }]) => !path.includes(':') && (!screen || (screen === 'elsewhere' && /^.settings/.test(path))),
  )
  .map(([path]) => path)

/** What visitors see without an account. */
export const entrances = ['/auth', '/register', '/forgot-password']

/** A company of which most pages have something to show. */
export async function fillCompany(product: Product) {
  const ask = await person(product, ownerOfAll, '陈会计')
  const company = await foundAtWork(product, ask, ownerOfAll)
  const write = (path: string, body: object) => ask(`/api/${path}`, body, company)
  const today = accountingDay(new Date())
  const start_date = `${today.slice(0, 4)}-01-01`
  const { id: employee_id } = await write('employees', { name: '陈思远', department: '财务部', hire_date: start_date })
  await write('employees', { name: '王雅琴', department: '销售部', hire_date: start_date })
  const wage = { employee_id, gross_salary: '18500', social_insurance: '1942.50', housing_fund: '2220' }
  await write('payroll-records', { ...wage, period: today.slice(0, 7) })
  const deduction = { employee_id, monthly_amount: '2000', start_date }
  await write('special-deductions', { ...deduction, deduction_type: 'child_education' })
  await write('employee-tax-deductions', { ...deduction, deduction_type: 'housing_loan', monthly_amount: '1000' })
  return { ask, company }
}

/** Waits until the page has asked for nothing more for a moment, and shows no sign of loading. */
export function settling(page: Page) {
  const asked = new Set<Request>()
  let news = 0
  page.on('request', (request) => {
    news += 1
    asked.add(request)
  })
  for (const end of ['requestfinished', 'requestfailed'] as const)
    page.on(end as 'requestfinished', (request) => {
      news += 1
      asked.delete(request)
    })
  return async () => {
    for (let told = -1; told !== news || asked.size > 0; ) {
      told = news
      await page.evaluate(standStill)
    }
  }
}

/** Runs in the page, until several pictures of it have shown no sign of loading. */
async function standStill() {
  for (let quiet = 0; quiet < 3; ) {
    await new Promise((drawn) => requestAnimationFrame(() => requestAnimationFrame(drawn)))
    const front = document.querySelector<HTMLElement>('[data-agent-page-surface=active]') ?? document.body
    const isLoading = front.querySelector('[data-slot=skeleton], [data-slot=loading-indicator]') !== null
    quiet = isLoading ? 0 : quiet + 1
  }
}

/** What stays, by the reason for it. */
const exceptions: Readonly<Record<string, RegExp>> = {
  'a visitor has no session yet': /^(signing in|\/auth|\/register|\/forgot-password): error .* 401 /,
  'has a column for every account below the chosen one': /^\/multi-column-ledger: a table scrolls sideways/,
  'a phone names the types of accounts by their codes': /^\/accounts: says "profit_loss"/,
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
async function whatIsHeard(name: string) {
  const isLed = () => document.activeElement?.closest('h1, [data-agent-page-surface=active], [role=dialog]')
  // It comes with or after the last picture.
  for (let picture = 0; picture < 60 && !isLed(); picture++) await new Promise(requestAnimationFrame)
  return [
    !document.title.startsWith(`${name} - `) && `is called "${document.title}"`,
    !isLed() && `has the focus on ${document.activeElement?.outerHTML.slice(0, 80)}`,
  ].filter((fault) => fault !== false)
}

/** Opens pages in one window as people do, those seen before stay behind the one in front, and notes what is wrong. */
export async function walkThrough(page: Page) {
  await fetchNothingAhead(page)
  const settled = settling(page)
  const faults = new Set<string>()
  let place = 'signing in'
  const note = (fault: string) => {
    const told = `${place}: ${fault}`
    if (!Object.values(exceptions).some((known) => known.test(told))) faults.add(told)
  }
  page.on('pageerror', ({ message }) => note(`error "${message}"`))
  page.on('console', (message) => message.type() === 'error' && note(`error "${message.text()}"`))
  const arrive = async (at: string) => {
    place = at
    await settled()
  }
  const see = async () => {
    const { text, wide } = await page.evaluate(whatIsSeen)
    for (const [word] of text.matchAll(forMachines)) note(`says "${word}"`)
    for (const name of wide) note(`${name} scrolls sideways`)
  }
  const open = async (path: string) => {
    place = path
    await followTo(page, path)
    await settled()
    await see()
    if (entrances.includes(path)) return
    const { name } = headerFor(new URL(page.url()).pathname)
    for (const fault of await page.evaluate(whatIsHeard, name)) note(fault)
  }
  return { open, arrive, see, note, faults }
}
