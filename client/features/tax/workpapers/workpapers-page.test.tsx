/*
 * Drives the Hong Kong and Macau pages through a rendered screen and checks both what is shown and
 * what is sent. Each test hands serve its answers by method and path, and can search the requests
 * it returns after the clicks. The clock is fixed before each test, because the forms derive their
 * starting days and years from today.
 */
import { screen, within } from '@testing-library/react'
import { beforeEach, expect, it, vi } from 'vitest'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { json, serve } from '#client/core/testing/service.ts'
import HkProfitsTaxWorkpapersPage from './hk-profits-tax-workpapers-page.tsx'
import MoComplementaryTaxWorkpapersPage from './mo-complementary-tax-workpapers-page.tsx'

beforeEach(() => {
  // Only Date is faked. Timers stay real, so the waiting done by the find queries and the user
  // events still moves on.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2027-04-02T04:00:00Z') })
  // Vitest runs a function returned from beforeEach as cleanup after the test, which gives the
  // next one a real clock to start from.
  return () => vi.useRealTimers()
})

const hongKong = { jurisdiction_profile: { jurisdiction: 'HK', functional_currency: 'HKD' } }
const macau = { jurisdiction_profile: { jurisdiction: 'MO', functional_currency: 'MOP' } }
const [hkPath, moPath] = ['/api/hk-profits-tax-workpapers', '/api/mo-complementary-tax-workpapers']
const accountant = ['tax:view', 'tax:workpapers']

/**
 * Two of these in one list share the year 2025-26 and so count as twins. The profit of -1200.50
 * against an assessable figure of 0.00 is what brings up the sum warning on their cards.
 */
const hk = (id: string, status: string) => ({
  id,
  status,
  year_of_assessment: '2025-26',
  accounts_period_end: '2026-03-31',
  profit_before_tax_hkd: '-1200.50',
  tax_adjustments_hkd: '0.00',
  assessable_profits_or_adjusted_loss_hkd: '0.00',
  loss_brought_forward_hkd: '0.00',
  two_tier_election: 'elected',
  workpaper_currency: 'HKD',
  rule_version: '利得税规则 2026.1',
  created_at: '2026-12-24T02:05:00Z',
})

// The first row has the right jurisdiction but the wrong currency, so it fails on the currency
// alone. The second fails on both.
it.each([
  ['another currency', HkProfitsTaxWorkpapersPage, { jurisdiction: 'HK', functional_currency: 'CNY' }, '香港利得税'],
  [
    'the mainland',
    MoComplementaryTaxWorkpapersPage,
    { jurisdiction: 'CN', functional_currency: 'CNY' },
    '澳门所得补充税',
  ],
])('asks for nothing in a company with %s', (_, Page, jurisdiction_profile, name) => {
  const sent = serve({})
  openScreen(<Page />, accountant, { company: { jurisdiction_profile } })
  expect(screen.getByRole('status').textContent).toBe(`当前主体不适用${name}工作底稿。`)
  // Showing the notice isn't enough: the list must not have been requested either.
  expect(sent).toEqual([])
})

it('begins a Hong Kong workpaper with the last year, whose name follows the day until it is typed', async () => {
  const sent = serve({ [`GET ${hkPath}`]: () => json({ workpapers: [] }), [`POST ${hkPath}`]: () => json({}) })
  const { user } = openScreen(<HkProfitsTaxWorkpapersPage />, accountant, { company: hongKong })
  await screen.findByText('尚未建立年度工作底稿。')
  await user.click(screen.getByRole('button', { name: '新建工作底稿' }))
  const year = (): HTMLInputElement => screen.getByLabelText(/课税年度/)
  expect(year().value).toBe('2026-27')
  const day = screen.getByLabelText(/账目期末/)
  await user.clear(day)
  await user.type(day, '2026-03-31')
  // The year was never typed, so it follows the new day back from 2026-27 to 2025-26.
  expect(year().value).toBe('2025-26')
  await user.click(screen.getByRole('button', { name: '创建审阅底稿' }))
  // The amounts were left alone and go out as the '0' they started with. The conversion entry is
  // expected too, although the test fills in nothing for it.
  expect(sent.find(({ method }) => method === 'POST')?.body).toEqual({
    year_of_assessment: '2025-26',
    accounts_period_end: '2026-03-31',
    profit_before_tax_hkd: '0',
    tax_adjustments_hkd: '0',
    assessable_profits_or_adjusted_loss_hkd: '0',
    loss_brought_forward_hkd: '0',
    two_tier_election: 'not_elected',
    foreign_currency_conversion: { accounts_currency: 'HKD' },
  })
})

it('registers evidence only for drafts, and tells what a reviewer still misses', async () => {
  const workpapers = [hk('a', 'under_review'), hk('b', 'draft')]
  // Holds one reason that has a label and one that has none, to check that an unknown reason is
  // still listed under its raw name.
  const review = {
    ...workpapers[0],
    evidence: [{ id: 'e', evidence_role: 'auditor_report', content_sha256: 'f'.repeat(64) }],
    ixbrl_readiness: { status: 'incomplete', reasons: ['unsupported_taxonomy_adapter', 'something_new'] },
  }
  serve({
    [`GET ${hkPath}`]: () => json({ workpapers }),
    [`GET ${hkPath}/a`]: () => json(review),
    [`POST ${hkPath}/a/export-index`]: () => json({ evidence: [{}] }),
  })
  const { user } = openScreen(<HkProfitsTaxWorkpapersPage />, accountant, { company: hongKong })
  const buttons = (name: string) => screen.findAllByRole('button', { name })
  const isDisabled = (button: HTMLElement) => (button as HTMLButtonElement).disabled
  // In list order: the first workpaper is under review and its button is disabled, the second is a
  // draft. The export on the next line stays open for both.
  expect((await buttons('登记证据索引')).map(isDisabled)).toEqual([true, false])
  expect((await buttons('导出哈希索引')).map(isDisabled)).toEqual([false, false])
  expect(screen.getAllByText('申请两级制（须补充关联主体声明）')).toHaveLength(2)
  expect(screen.getAllByText(/合计为 -1,200.50.*不符/)).toHaveLength(2)
  // The time of creation appears on a card only when another workpaper has the same year, so two
  // matches mean that both were recognised as twins.
  expect(screen.getAllByText(/创建$/)).toHaveLength(2)
  await user.click((await buttons('查看审阅详情'))[0] as HTMLElement)
  const dialog = within(await screen.findByRole('dialog'))
  await dialog.findByText('尚未就绪；请完成以下审阅待办。')
  const lines = dialog.getAllByRole('listitem').map(({ textContent }) => textContent)
  expect(lines).toEqual(['未安装受支持的分类法适配器', 'something_new', `审计报告 · ${'f'.repeat(64)}`])
})

it('sends the year in which a Macau period ends, and remembers the role of the last evidence', async () => {
  const workpaper = {
    id: 'm',
    status: 'draft',
    income_year: 2025,
    accounts_period_end: '2025-12-31',
    accounting_profit_mop: '1.00',
    tax_adjustments_mop: '0.00',
    taxable_income_mop: '1.00',
    workpaper_currency: 'MOP',
    annual_rule_version: '所得补充税规则 2026.1',
  }
  const sent = serve({
    [`GET ${moPath}`]: () => json({ workpapers: [workpaper] }),
    [`POST ${moPath}`]: () => json(workpaper),
    [`POST ${moPath}/m/evidence`]: () => json({}),
  })
  const { user } = openScreen(<MoComplementaryTaxWorkpapersPage />, accountant, { company: macau })
  const press = async (name: string) => user.click(await screen.findByRole('button', { name }))
  await press('新建工作底稿')
  await user.type(screen.getByLabelText(/澳门地址核验说明/), '租约')
  await press('创建审阅底稿')
  // The form has no field for income_year. It is expected to be the year of the period end, so
  // 2026-12-31 gives 2026.
  expect(sent.find(({ method }) => method === 'POST')?.body).toMatchObject({
    income_year: 2026,
    accounts_period_end: '2026-12-31',
  })
  await press('登记证据索引')
  await user.click(screen.getByRole('combobox', { name: /证据角色/ }))
  await user.click(screen.getByRole('option', { name: '负责会计师证明' }))
  await user.type(screen.getByLabelText(/受控来源编号/), '2026/118')
  await user.type(screen.getByLabelText(/SHA-256/), 'A'.repeat(64))
  await press('保存哈希索引')
  // The hash was typed in capitals and is expected in lower case. The retention day is expected
  // although nobody typed it.
  expect(sent.find(({ path }) => path.endsWith('/evidence'))?.body).toMatchObject({
    evidence_role: 'accountant_attestation',
    content_sha256: 'a'.repeat(64),
    retention_until: '2033-12-31',
  })
  await press('登记证据索引')
  // Opening the dialog again mounts it anew, so the role can only have survived in the state of
  // the page around it.
  expect(screen.getByRole('combobox', { name: /证据角色/ }).textContent).toBe('负责会计师证明')
})
