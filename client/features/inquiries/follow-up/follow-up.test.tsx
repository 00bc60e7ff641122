/*
 * Drives the inquiries page through its rendered controls against a served API and checks that a
 * typed note isn't lost. One test saves over a colleague's newer state, the other moves to another
 * row with a note half typed. Both rely on the page opening the first inquiry by itself, so they
 * type without choosing a row.
 */
import { screen, within } from '@testing-library/react'
import { beforeEach, expect, it, vi } from 'vitest'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { json, serve } from '#client/core/testing/service.ts'
import { Toaster } from '#client/ui/toaster.tsx'
import BusinessInquiriesPage from './inquiries-page.tsx'

// The void matters: Vitest runs a function returned from beforeEach as a cleanup, and the spy is
// itself a function.
beforeEach(() => void vi.spyOn(console, 'error').mockImplementation(() => undefined))

/**
 * The overrides are spread last, so they win over each default. The default updated_at is the
 * version the page starts from.
 */
const inquiry = (id: string, more: object = {}) => ({
  id,
  inquiry_type: 'fde_delivery',
  contact_name: `联系人 ${id}`,
  company_name: `公司 ${id}`,
  contact_phone: '13800001111',
  contact_email: null,
  contact_channel: '微信 haian',
  description: '对账',
  budget_range: '100k_300k',
  source: null,
  campaign_slug: null,
  status: 'new',
  admin_note: null,
  assigned_to: null,
  updated_at: '2026-12-24T02:00:00.000Z',
  ...more,
})
const note = () => screen.getByRole<HTMLTextAreaElement>('textbox', { name: '内部跟进备注' })

it("shows a colleague's note beside the typed one, and saves against the state that stands now", async () => {
  // One hour newer than the state the list hands out, so the first save is bound to be out of
  // date.
  const theirs = inquiry('a', { status: 'proposal', admin_note: '乙：要报价', updated_at: '2026-12-24T03:00:00.000Z' })
  // The PATCH accepts only the colleague's updated_at. Any other gets a 409 that carries the state
  // that stands now, which the page needs for its second try.
  const sent = serve({
    'GET /api/admin/inquiries': () => json({ inquiries: [inquiry('a'), inquiry('b')], total: 2, page: 1, limit: 50 }),
    'PATCH /api/admin/inquiries/a': ({ body }) =>
      (body as { updated_at: string }).updated_at === theirs.updated_at
        ? json({ ...theirs, updated_at: '2026-12-24T04:00:00.000Z' })
        : json({ code: 'CHANGED_MEANWHILE', message: '该需求刚被其他人更新，请核对后再保存', inquiry: theirs }, 409),
  })
  const { user } = openScreen(
    <>
      <BusinessInquiriesPage />
      <Toaster />
    </>,
  )
  expect(await screen.findByText('13800001111 · 微信 haian')).toBeTruthy()
  expect(screen.getByText('100k_300k')).toBeTruthy()
  expect(sent[0]?.path).toBe('/api/admin/inquiries')

  // The trailing blank is still in the field after the refused save, yet missing from both bodies
  // sent: the note is trimmed for sending, not while it is being edited.
  await user.type(note(), '甲：周五回电 ')
  const save = screen.getByRole('button', { name: /保存跟进信息/ })
  await user.click(save)
  expect(await screen.findByText('该需求刚被其他人更新，请核对后再保存')).toBeTruthy()
  expect(await screen.findByText(/已保存的内容：乙：要报价/)).toBeTruthy()
  expect(note().value).toBe('甲：周五回电 ')
  // Nothing is retyped or reloaded in between. This save can pass only if the page took updated_at
  // from the refusal.
  await user.click(save)
  expect(await screen.findByText('跟进信息已保存')).toBeTruthy()
  const saves = sent.filter(({ method }) => method === 'PATCH')
  // The status moves from new to proposal though nobody here touched it: an untouched field
  // follows the colleague's state, while the typed note is kept.
  expect(saves.map(({ body }) => body)).toEqual([
    { status: 'new', admin_note: '甲：周五回电', assigned_to: null, updated_at: '2026-12-24T02:00:00.000Z' },
    { status: 'proposal', admin_note: '甲：周五回电', assigned_to: null, updated_at: theirs.updated_at },
  ])
})

it('asks before another row takes the place of a half-typed note', async () => {
  serve({
    'GET /api/admin/inquiries': () => json({ inquiries: [inquiry('a'), inquiry('b')], total: 2, page: 1, limit: 50 }),
  })
  const { user } = openScreen(<BusinessInquiriesPage />)
  // Waits for the field, which appears once the list has arrived and its first inquiry has been
  // opened.
  await user.type(await screen.findByRole('textbox', { name: '内部跟进备注' }), '半句')
  const other = screen.getByRole('button', { name: '联系人 b' })
  await user.click(other)
  await user.click(within(await screen.findByRole('alertdialog')).getByRole('button', { name: '继续编辑' }))
  expect(note().value).toBe('半句')
  await user.click(other)
  await user.click(within(await screen.findByRole('alertdialog')).getByRole('button', { name: '放弃更改' }))
  expect(await screen.findByText('联系人 b · 公司 b')).toBeTruthy()
  // Empty because inquiry b has no note of its own; the discarded text must not carry over.
  expect(note().value).toBe('')
})
