import { screen } from '@testing-library/react'
import { beforeEach, expect, it, vi } from 'vitest'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { json, serve } from '#client/core/testing/service.ts'
import { Toaster } from '#client/ui/toaster.tsx'
import { AppealButton } from './appeal-button.tsx'
import AppealsPage from './appeals-page.tsx'

beforeEach(() => void vi.spyOn(console, 'error').mockImplementation(() => undefined))

const appeal = (id: string, more: object) => ({
  id,
  subject: `申诉 ${id}`,
  description: '说明',
  appeal_type: 'price',
  created_at: new Date().toISOString(),
  ...more,
})
const open = (page: React.ReactNode) =>
  openScreen(
    <>
      {page}
      <Toaster />
    </>,
    ['appeal:view', 'appeal:manage'],
  )
const press = (name: string) => screen.findByRole('button', { name })

it('shows each appeal with its reply, and asks anew for a state', async () => {
  const appeals = [
    appeal('1', { status: 'investigating' }),
    appeal('2', { status: 'rejected', resolution: '算法没有错。', resolved_at: '2026-12-24T02:00:00Z' }),
  ]
  const sent = serve({ 'GET /api/algorithm-appeals': () => json({ appeals, total: 2 }) })
  const { user } = open(<AppealsPage />)
  expect(await screen.findByText('算法没有错。')).toBeTruthy()
  expect(screen.getAllByText('处理结果：')).toHaveLength(1)
  expect(screen.getAllByText('price')).toHaveLength(2)
  await user.click(screen.getByRole('tab', { name: '已驳回' }))
  await vi.waitFor(() => expect(sent.at(-1)?.path).toContain('status=rejected'))
})

it('tells a failed list from an empty one', async () => {
  serve({ 'GET /api/algorithm-appeals': () => json({ code: 'X', message: '坏了' }, 422) })
  open(<AppealsPage />)
  expect(await press('重试')).toBeTruthy()
  expect(screen.queryByText('暂无申诉记录')).toBeNull()
})

it('keeps what was typed until it has been sent, and shows at its field what is wrong', async () => {
  const issues = [{ path: 'description', message: '详细描述太短' }]
  const answers = [
    json({ code: 'VALIDATION_ERROR', message: '请检查', issues }, 422),
    json(appeal('1', { status: 'pending' })),
  ]
  const sent = serve({
    'GET /api/algorithm-appeals': () => json({ appeals: [], total: 0 }),
    'POST /api/algorithm-appeals': () => answers.shift() ?? json({}),
  })
  const { user } = open(<AppealsPage />)
  await user.click(await press('提交第一个申诉'))
  await user.type(screen.getByRole('textbox', { name: /问题标题/ }), '税算错了')
  await user.click(screen.getAllByRole('button', { name: '提交申诉' }).at(-1) as HTMLElement)
  expect(await screen.findByText('请填写标题和详细描述')).toBeTruthy()
  await user.click(await press('取消'))
  await user.click(await press('提交第一个申诉'))
  expect(screen.getByRole<HTMLInputElement>('textbox', { name: /问题标题/ }).value).toBe('税算错了')
  await user.type(screen.getByRole('textbox', { name: /详细描述/ }), '多扣了')
  expect(screen.getByText('3 / 2000 字符')).toBeTruthy()
  await user.click(screen.getAllByRole('button', { name: '提交申诉' }).at(-1) as HTMLElement)
  expect(await screen.findByText('详细描述太短')).toBeTruthy()
  await user.click(screen.getAllByRole('button', { name: '提交申诉' }).at(-1) as HTMLElement)
  expect(await screen.findByText('申诉已提交')).toBeTruthy()
  const body = { workspace_id: 'w1', appeal_type: 'other', subject: '税算错了', description: '多扣了' }
  expect(sent.find(({ method }) => method === 'POST')?.body).toEqual(body)
})

it('names the conversation in an appeal against its answer', async () => {
  const sent = serve({ 'POST /api/algorithm-appeals': () => json(appeal('1', {})) })
  const { user } = open(<AppealButton conversationId="c1" />)
  await user.click(await press('提交申诉'))
  await user.type(await screen.findByRole('textbox', { name: /问题标题/ }), '税算错了')
  await user.type(screen.getByRole('textbox', { name: /详细描述/ }), '多扣了')
  await user.click(screen.getAllByRole('button', { name: '提交申诉' }).at(-1) as HTMLElement)
  await vi.waitFor(() =>
    expect(sent[0]?.body).toMatchObject({ related_conversation_id: 'c1', appeal_type: 'ai_chat_inappropriate' }),
  )
})
