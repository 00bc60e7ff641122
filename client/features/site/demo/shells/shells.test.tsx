/*
 * Drives the two demo widgets as a visitor would and judges them by roles, labels and pressed
 * states. The tests of `ProductExperienceDemo` run on real time with user-event. Those of
 * `HeroAppPreview` go through `openHero`, which puts fake timers in place, so they click with
 * `fireEvent` and move the clock by hand.
 */
import { act, cleanup, fireEvent, render, screen, within } from '@testing-library/react'
import userEvent from '@testing-library/user-event'
import { afterEach, expect, it, vi } from 'vitest'
import { demoConfigFor } from '../demo-config-for.ts'
import type { DemoSiteKey } from '../records.ts'
import { HeroAppPreview } from './hero-app-preview.tsx'
import { ProductExperienceDemo } from './product-experience-demo.tsx'

// Real timers have to come back after each test, or one that follows `openHero` would wait on a
// clock that nobody moves.
afterEach(() => {
  cleanup()
  vi.useRealTimers()
})

const button = (name: string | RegExp) => screen.getByRole('button', { name })
const isPressed = (name: string | RegExp) => button(name).getAttribute('aria-pressed')

it('keeps page and to-do while the visitor looks at the product on other devices', async () => {
  render(<ProductExperienceDemo siteKey="us" config={await demoConfigFor('us')} />)
  const user = userEvent.setup()
  expect([isPressed('Web app'), isPressed('Company overview')]).toEqual(['true', 'true'])
  await user.click(button('Upload documents'))
  screen.getByText(/\/us-tax\/intake#intake$/)
  await user.click(button('Open: Classify 2 owner statements'))
  // A string has to match the whole accessible name, so this also proves that the open task's
  // label has gained its suffix.
  expect(isPressed('Classify 2 owner statements，查看中')).toBe('true')
  await user.click(button('Desktop'))
  screen.getByText('Zelmora US Desktop · Document intake')
  expect(isPressed('Classify 2 owner statements，查看中')).toBe('true')
  await user.click(button('Add documents'))
  expect(isPressed('Classify 2 owner statements')).toBe('false')
})

it('marks a page on the phone only where its bar has it', async () => {
  render(<ProductExperienceDemo siteKey="main" config={await demoConfigFor('main')} />)
  const user = userEvent.setup()
  await user.click(button('月末结转'))
  await user.click(button('Mobile'))
  const bar = screen.getByRole('navigation', { name: '移动端主导航' })
  // 月末结转 has no place of its own in the phone's bar, so nothing there may be marked until 更多 is
  // opened.
  expect(bar.querySelector('[aria-current]')).toBeNull()
  screen.getByText('本月收支概览')
  await user.click(button('Mobile: 更多'))
  expect(isPressed('报表中心')).toBe('true')
  expect(bar.querySelector('[aria-current]')?.textContent).toBe('更多')
})

it('gives the place of a button that went with its page to the new page', async () => {
  render(<ProductExperienceDemo siteKey="main" config={await demoConfigFor('main')} />)
  // Enter opens another page and takes this button away with the old one. Without a deliberate
  // move the focus would drop to the body.
  button('AI 记账').focus()
  await userEvent.keyboard('{Enter}')
  expect(document.activeElement).toBe(screen.getByRole('group', { name: 'AI 助手' }))
})

/**
 * The config is awaited before the fake timers start, so its loading can't hang on a stopped
 * clock.
 */
async function openHero(site: DemoSiteKey, reduceMotion = false) {
  const config = await demoConfigFor(site)
  vi.useFakeTimers()
  const view = render(<HeroAppPreview reduceMotion={reduceMotion} config={config} />)
  return {
    ...view,
    calm: (isCalm: boolean) => view.rerender(<HeroAppPreview reduceMotion={isCalm} config={config} />),
    // One step is 4200 ms, so `wait(3)` moves the clock by 12,600 ms. `act` lets React apply the
    // changes before the next check.
    wait: (steps = 1) => act(() => vi.advanceTimersByTime(4200 * steps)),
    page: () => screen.getByRole('heading', { level: 2 }).textContent,
  }
}

it('steps through the pages with a tab until the visitor takes over', async () => {
  const { wait, page } = await openHero('main')
  expect(page()).toBe('首页看板')
  // Opening a to-do doesn't count as taking over: the next step still comes, and the notice goes
  // with the page.
  fireEvent.click(button('1 张凭证待审核'))
  screen.getByText('当前处理：', { exact: false })
  wait()
  expect(page()).toBe('AI 助手')
  expect(screen.queryByText('当前处理：', { exact: false })).toBeNull()
  // One step is already behind, so seven more make eight and lead back to the first page.
  wait(7)
  expect(page()).toBe('首页看板')

  const tabs = screen.getByRole('group', { name: '首页工作台模块切换' })
  expect(within(tabs).queryByText('税务中心')).toBeNull()
  // This page gets a tab when it is opened by hand, at index 5. From then on the clock must not
  // turn the page.
  fireEvent.click(button('打开页面：税务中心'))
  expect(within(tabs).getAllByRole('button').indexOf(within(tabs).getByText('税务中心'))).toBe(5)
  wait(3)
  expect(page()).toBe('税务中心')
})

it('waits while somebody goes through it by the keyboard', async () => {
  const { wait, page } = await openHero('hk')
  const todo = button('Confirm the basis-period close')
  // Answers for `:focus-visible` with the to-do button. Other selectors go through
  // `querySelectorAll`, which isn't mocked, so the stub doesn't call itself.
  const visible = vi.spyOn(Element.prototype, 'querySelector').mockImplementation(function (this: Element, selector) {
    return selector === ':focus-visible' ? todo : Element.prototype.querySelectorAll.call(this, selector).item(0)
  })
  wait(2)
  expect(page()).toBe('Company overview')
  visible.mockRestore()
  wait()
  expect(page()).toBe('AI assistant')
})

it('stands still for whoever asks for less motion, and begins when that is taken back', async () => {
  const { wait, page, calm } = await openHero('us', true)
  wait(2)
  expect(page()).toBe('Company overview')
  // Rerenders the same tree, so the rotation has to start from the changed prop and not from a new
  // mount.
  calm(false)
  wait()
  expect(page()).toBe('AI tax agent')
  button('Open product page: Document intake')
})
