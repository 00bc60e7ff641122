import { screen } from '@testing-library/react'
import { beforeEach, expect, it, vi } from 'vitest'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { json, serve } from '#client/core/testing/service.ts'
import { campaignIn } from './campaign.ts'
import PublicInquiryPage from './request-page.tsx'

// `void` matters: Vitest takes a function returned from beforeEach as a cleanup to call, and a spy
// is a function.
beforeEach(() => void vi.spyOn(console, 'error').mockImplementation(() => undefined))

/**
 * The blank `campaign` has to be passed over, so the slug sent is "spring".
 */
const path = '/request?source=poster&campaign=%20&campaign_slug=spring'

it('keeps what was typed when an answer is lost, and sends it again as the same request', async () => {
  let tries = 0
  const sent = serve({
    'POST /api/public/inquiries': () => {
      tries += 1
      // A TypeError is how fetch reports a lost connection.
      if (tries === 1) throw new TypeError('Failed to fetch')
      return json({}, 200)
    },
  })
  const { user } = openScreen(<PublicInquiryPage />, [], { path })
  const submit = () => user.click(screen.getByRole('button', { name: '提交合作需求' }))
  await user.type(screen.getByRole('textbox', { name: /联系电话/ }), ' 1380 ')
  await submit()
  for (const text of [
    '请填写联系人姓名',
    '请填写公司名称',
    '请填写有效联系电话',
    '请描述你希望解决的业务问题',
    '请先同意我们联系你沟通需求',
  ])
    expect(await screen.findByText(text)).toBeTruthy()
  // The checks stop the submit before any request is made.
  expect(sent).toEqual([])

  await user.click(screen.getByRole('radio', { name: /FDE/ }))
  await user.type(screen.getByRole('textbox', { name: /联系人姓名/ }), ' 周雨桐')
  await user.type(screen.getByRole('textbox', { name: /公司名称/ }), '海岚')
  // Typed behind the ' 1380 ' from before, so the joined number in the body shows that the refused
  // submit kept the text.
  await user.type(screen.getByRole('textbox', { name: /联系电话/ }), '0001111')
  await user.type(screen.getByRole('textbox', { name: /需求描述/ }), '对账')
  await user.click(screen.getByRole('checkbox', { name: /我同意/ }))
  await submit()
  expect((await screen.findByRole('alert')).textContent).toContain('网络连接失败')
  await submit()
  expect(await screen.findByRole('heading', { name: '已收到你的合作需求' })).toBe(document.activeElement)
  const [first, second] = sent
  // The equal key is what marks the second request as a repeat of the first.
  expect(second?.headers.get('idempotency-key')).toBe(first?.headers.get('idempotency-key'))
  expect(second?.body).toEqual({
    inquiry_type: 'fde_delivery',
    contact_name: ' 周雨桐',
    company_name: '海岚',
    contact_phone: ' 1380 0001111',
    contact_email: '',
    contact_channel: '',
    start_timing: '',
    project_stage: '',
    budget_range: '',
    description: '对账',
    contact_consent: true,
    source: 'poster',
    campaign_slug: 'spring',
  })

  await user.click(screen.getByRole('button', { name: '继续提交新的需求' }))
  expect(screen.getByRole<HTMLInputElement>('radio', { name: /AI 化转型/ }).checked).toBe(true)
  expect(screen.getByRole('checkbox', { name: /我同意/ }).getAttribute('aria-checked')).toBe('false')
  expect(screen.getByRole<HTMLInputElement>('textbox', { name: /公司名称/ }).value).toBe('')
})

// `campaign` wins over `campaign_slug`, 150 characters are cut to 100, " c " is trimmed to "c",
// and a blank value leaves its key out.
it.each([
  ['campaign=a&campaign_slug=b', { campaign_slug: 'a' }],
  [`source=${'x'.repeat(150)}&invite_code=%20c%20`, { source: 'x'.repeat(100), invite_code: 'c' }],
  ['source=%20', {}],
])('reads %s', (address, campaign) => {
  expect(campaignIn(new URLSearchParams(address))).toEqual(campaign)
})
