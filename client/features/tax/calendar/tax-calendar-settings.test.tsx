import { screen } from '@testing-library/react'
import { expect, it } from 'vitest'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { json, serve } from '#client/core/testing/service.ts'
import type { TaxCalendarConfig, TaxCalendarRule } from '#domain/tax/calendar/api.ts'
import type { FilerType } from '#domain/tax/filings.ts'
import TaxCalendarSettings from './tax-calendar-settings.tsx'

const rule = (id: string, applies_to: FilerType[], category: TaxCalendarRule['category'] = 'monthly') => ({
  id,
  display_name: `税种${id}`,
  category,
  applies_to,
  registered_only: false,
  description: '',
})
/**
 * 甲 applies to everyone, as its list is empty; 丙 is the only special rule, so the special card is
 * empty whenever 丙 does not apply.
 */
const rules = [rule('甲', []), rule('乙', ['small_scale', 'general']), rule('丙', ['individual'], 'special')]
const config = (rule_id: string): TaxCalendarConfig => ({
  id: `c-${rule_id}`,
  workspace_id: 'w1',
  rule_id,
  enabled: true,
  channels: ['in_app', 'email'],
  remind_days: [7, 3, 1],
})

function open(
  configs: TaxCalendarConfig[],
  company: object,
  permissions = ['tax:view', 'tax:configure', 'tax:manage'],
) {
  // The PATCH path holds the id 'c-甲' percent-encoded, as it appears in the URL. The GET answers
  // are fixed, so a write does not change what a later fetch returns.
  const sent = serve({
    'GET /api/tax-calendar/rules': () => json({ rules }),
    'GET /api/tax-calendar/configs': () => json({ configs }),
    'POST /api/tax-calendar/configs': () => json(config('乙')),
    'PATCH /api/tax-calendar/configs/c-%E7%94%B2': () => json(config('甲')),
  })
  return { ...openScreen(<TaxCalendarSettings />, permissions, { company }), sent }
}
/**
 * Leaves out the reads, so the tests compare only the writes, in the order they were sent.
 */
const changes = (sent: ReturnType<typeof open>['sent']) =>
  sent.filter(({ method }) => method !== 'GET').map(({ method, body }) => [method, body])

it('counts only what concerns the company, and changes one filing at a time', async () => {
  // 丙 was switched on while the company was an individual business.
  const { user, sent } = open([config('甲'), config('丙')], { taxpayer_type: 'small_scale' })
  // Waits for the lists to load. The query accepts a single match only, so it would also fail if
  // 丙, whose config is on too, drew its own reminder line.
  expect(await screen.findByText('提前 7/3/1 天提醒')).toBeTruthy()
  expect(screen.queryByText('税种丙')).toBeNull()
  expect(screen.getByText('暂无适用项')).toBeTruthy()
  // One of two applicable rules is on, so there is something left to enable. Counting 丙 as well
  // would give 2 of 2 and disable the button.
  expect(screen.getByRole<HTMLButtonElement>('button', { name: '全部启用' }).disabled).toBe(false)
  await user.click(screen.getByRole('switch', { name: '税种乙' }))
  // The served configs never gain 乙, so its switch is expected to read off even after the POST.
  await screen.findByRole('switch', { name: '税种乙', checked: false })
  await user.click(screen.getByRole('switch', { name: '税种甲邮件提醒' }))
  // 乙 had no config and is created; 甲 has one, so its email switch patches the channels that
  // remain.
  expect(changes(sent)).toEqual([
    ['POST', { rule_id: '乙' }],
    ['PATCH', { channels: ['in_app'] }],
  ])
})

it('shows an individual business its own filings, whatever kind of taxpayer it is', async () => {
  // The entity type decides over the taxpayer type here: 乙 covers small_scale and is still absent.
  open([], { taxpayer_type: 'small_scale', entity_type: 'individual_business' })
  expect(await screen.findByText('税种丙')).toBeTruthy()
  expect(screen.queryByText('税种乙')).toBeNull()
  expect(screen.getByText('开始配置')).toBeTruthy()
})

it('shows everything to a company that has not told its type, and lets viewers change nothing', async () => {
  open([], { taxpayer_type: null }, ['tax:view'])
  expect(await screen.findByText('未设置纳税人类型')).toBeTruthy()
  // Three rules without configs give three switches and no channel switches, all of them disabled
  // for a viewer.
  expect(screen.getAllByRole<HTMLButtonElement>('switch').map(({ disabled }) => disabled)).toEqual([true, true, true])
  expect(screen.queryByRole('button', { name: '全部启用' })).toBeNull()
})
