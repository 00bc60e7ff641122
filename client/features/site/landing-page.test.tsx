// @vitest-environment-options { "url": "http://example.com/landing" }
import { screen, within } from '@testing-library/react'
import { beforeEach, expect, it, vi } from 'vitest'
import { json, serve } from '#client/core/testing/service.ts'

// Static imports would run before these two lines. The dynamic ones below come after them, so
// modules that read the environment while loading see the stubbed values.
vi.stubEnv('VITE_PRODUCT_DOMAIN', 'example.com')
vi.stubEnv('VITE_CONTACT_MAIL', 'hello@example.com')
const { openScreen } = await import('#client/core/testing/open-screen.tsx')
const { AuthProvider } = await import('#client/core/auth/auth-provider.tsx')
const { LandingNav } = await import('./nav/landing-nav.tsx')
const { default: LandingPage } = await import('./landing-page.tsx')
const { default: RegionalLandingPage } = await import('./regional-landing-page.tsx')

const open = (page: React.ReactNode, path = '/landing') => openScreen(<AuthProvider>{page}</AuthProvider>, [], { path })
/**
 * Waits for the link to appear, so each call has to be awaited; `headline` looks at once and
 * throws if the heading isn't there.
 */
const link = (name: string | RegExp) => screen.findByRole<HTMLAnchorElement>('link', { name })
const headline = () => screen.getByRole('heading', { level: 1 })

// Storage and cookies outlive a single test. A leftover would make the next visitor look known,
// signed in or set to another language.
beforeEach(() => {
  localStorage.clear()
  // biome-ignore lint/suspicious/noDocumentCookie: it stands for what the app host has left
  document.cookie = 'has_auth=; max-age=0; path=/'
})

it('is whole while the service is away', async () => {
  // No route is served, so the page has to stand on its built-in texts.
  serve({})
  open(<LandingPage />)
  expect(headline().getAttribute('aria-label')).toBe('财法务一体化智能管理，让经营风险与资金流一目了然')
  expect(await screen.findByText('5 分钟上手')).toBeTruthy()
  expect((await link('Zelmora 应用')).textContent).toContain('产品应用')
  expect((await link('联系我们')).href).toBe('mailto:hello@example.com')
  expect(screen.queryByRole('link', { name: '商务合作' })).toBeNull()
  expect(screen.queryByRole('link', { name: 'GitHub' })).toBeNull()
  expect(localStorage.getItem('zelm_has_visited')).toBe('1')
  // The questions are told by the full-width question mark that ends their names. All fifteen have
  // to start closed.
  expect(screen.getAllByRole('button', { expanded: false, name: /？$/ })).toHaveLength(15)
})

it('shows what operators have written, with their line breaks', async () => {
  // The doubled backslash sends the two characters `\n` and not a real line break. The page has to
  // turn them into a break, which the heading's label gives as a space: `账清楚， 心里有数`.
  const hero = {
    headline: '账清楚，\\n心里有数',
    subheadline: '',
    cta_primary: '免费试用',
    cta_secondary: '查看演示视频',
    trust_note: '数据归您',
  }
  const trustBar = { enabled: true, label: '他们在用', companies: ['云杉科技'] }
  const testimonials = { items: [{ name: '陈会计', company: '云杉科技', content: '月结快了两天。', rating: 4 }] }
  const stats = { items: [{ value: '12', label: '个城市' }] }
  serve({ 'GET /api/public/landing-page': () => json({ hero, trustBar, testimonials, stats }) })
  open(<LandingPage />)
  // The built-in headline may stand until the answer has come, so the label is polled, for at most
  // 20 seconds.
  await vi.waitFor(() => expect(headline().getAttribute('aria-label')).toBe('账清楚， 心里有数'), 20_000)
  expect((await link('免费试用')).pathname).toBe('/register')
  // A button of this name is there although the served `cta_secondary` reads 查看演示视频.
  expect(screen.getByRole('button', { name: '查看文档' })).toBeTruthy()
  expect(screen.getByText('数据归您')).toBeTruthy()
  expect(within(await screen.findByRole('region', { name: '他们在用' })).getByText('云杉科技')).toBeTruthy()
  expect(screen.getByText('月结快了两天。')).toBeTruthy()
  expect(screen.getByRole('img', { name: '4 星' })).toBeTruthy()
  expect(screen.getByText('个城市')).toBeTruthy()
})

it('knows on the website who is signed in to the app', async () => {
  // No route tells who is signed in, so the cookie alone has to turn the call into 进入应用 and lead
  // it to the app's host.
  serve({})
  // biome-ignore lint/suspicious/noDocumentCookie: it stands for what the app host has left
  document.cookie = 'has_auth=1; path=/'
  open(<LandingPage />)
  expect((await link('Zelmora 应用')).textContent).toContain('进入应用')
  expect((await screen.findByTestId<HTMLAnchorElement>('final-workspace-cta')).href).toBe(
    'https://app.example.com/dashboard',
  )
  // The sign-in links stay, even for a visitor who has the cookie.
  expect(screen.getAllByRole('link', { name: '登录' }).length).toBeGreaterThan(0)
})

it('speaks the language that visitors of a region choose, and follows one chosen elsewhere', async () => {
  // The served headline is bait: the regional page has texts of its own, and the last check proves
  // that it didn't ask for these.
  const sent = serve({ 'GET /api/public/landing-page': () => json({ hero: { headline: '内地的标题' } }) })
  const { user } = open(<RegionalLandingPage siteKey="hk" />)
  const page = screen.getByTestId('regional-landing-page-hk')
  expect(page.lang).toBe('zh-CN')
  const [choice] = screen.getAllByRole('combobox', { name: '语言' })
  if (choice) await user.selectOptions(choice, 'English')
  // `page` was looked up before the choice. If the switch replaced the element instead of updating
  // it, this one would still say `zh-CN`.
  expect([page.lang, page.dataset.regionLocale]).toEqual(['en-US', 'en-US'])
  expect(headline().textContent).toContain('profits tax')
  expect(localStorage.getItem('zelm_regional_language:hk')).toBe('en-US')
  expect(document.title).toMatch(/ \| Zelmora Hong Kong$/)
  // First comes a language that the region has, then one that it lacks. After `fr` the page still
  // has to read `zh-TW`, so an unknown code changes nothing.
  for (const lang of ['zh-TW', 'fr']) {
    dispatchEvent(new CustomEvent('language-change', { detail: { lang } }))
    await vi.waitFor(() => expect(page.lang).toBe('zh-TW'))
  }
  expect(sent.filter(({ path }) => path.includes('landing-page'))).toEqual([])
})

it('leads from other pages back to the sections, and connects ahead only once', async () => {
  serve({})
  // Two bars are mounted at once, and the second must not add another preconnect link to the head.
  const { user } = open(
    <>
      <LandingNav />
      <LandingNav />
    </>,
    '/download',
  )
  expect(document.head.querySelectorAll('[data-landing-app-preconnect]')).toHaveLength(1)
  // Away from the landing page the link needs the full path, as a bare `#features` would point
  // into `/download`.
  expect(screen.getAllByRole('link', { name: '功能特点' })[0]?.getAttribute('href')).toBe('/landing#features')
  const [sites] = screen.getAllByRole('button', { name: '站点导航' })
  if (sites) await user.click(sites)
  const menu = await screen.findAllByRole('menu')
  const items = within(menu[0] ?? document.body).getAllByRole<HTMLAnchorElement>('menuitem')
  // Cutting off the domain leaves the prefix: `app.example.com` gives `app.`, and the website
  // itself gives an empty text. The order of the sites is checked as well.
  expect(items.map(({ href }) => new URL(href).hostname.replace('example.com', ''))).toEqual([
    '',
    'app.',
    'docs.',
    'api.',
    'us.',
    'hk.',
    'mo.',
  ])
  await user.keyboard('{Escape}')
  expect(sites?.getAttribute('aria-expanded')).toBe('true')
})

it('leads the keyboard through the list of sites', async () => {
  serve({})
  const { user } = open(<LandingNav />)
  await user.click(screen.getAllByRole('button', { name: '站点导航' })[0] as HTMLElement)
  const rows = await within(screen.getAllByRole('menu')[0] as HTMLElement).findAllByRole('menuitem')
  rows[0]?.focus()
  // Each key starts from where the one before it ended, so the order counts. With seven rows End
  // goes to index 6, ArrowDown wraps round to 0, and ArrowUp wraps back to 6.
  const walk = [
    ['{ArrowDown}', 1],
    ['{End}', rows.length - 1],
    ['{ArrowDown}', 0],
    ['{ArrowUp}', rows.length - 1],
    ['{Home}', 0],
  ] as const
  for (const [key, place] of walk) {
    await user.keyboard(key)
    // The key is passed as the message, so a failure names the step that went wrong.
    expect(rows.indexOf(document.activeElement as HTMLElement), key).toBe(place)
  }
})
