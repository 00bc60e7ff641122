import { screen, waitFor, within } from '@testing-library/react'
import { beforeEach, expect, it } from 'vitest'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { json, pathsOf, type SentRequest, serve } from '#client/core/testing/service.ts'
import { Toaster } from '#client/ui/toaster.tsx'
import type { ExpenseClaimDetail } from '#domain/expenses/api.ts'
import ExpenseClaims from './expense-claims-page.tsx'

const claim: ExpenseClaimDetail = {
  id: 'a',
  claim_number: 'BX-1',
  title: '上海出差',
  description: null,
  department: null,
  applicant_id: 'u2',
  applicant_name: '王磊',
  applicant_email: 'wang@example.com',
  total_amount: '800.00',
  currency: 'CNY',
  status: 'submitted',
  reject_reason: null,
  can_decide: true,
  created_at: '2026-12-20T02:00:00Z',
  submitted_at: '2026-12-20T02:00:00Z',
  approved_at: null,
  reimbursed_at: null,
  journal_entry_id: null,
  items: [
    {
      id: 'i',
      category_id: 'travel',
      category_name: '差旅费',
      expense_date: '2026-12-18',
      amount: '800.00',
      description: '住宿',
      invoice_number: null,
      attachment_urls: ['/uploads/default/1.pdf'],
    },
  ],
  approval_records: [],
}
const claims = [
  claim,
  { ...claim, id: 'b', claim_number: 'BX-2', applicant_id: 'u1', status: 'draft', can_decide: false },
  { ...claim, id: 'c', claim_number: 'BX-3', applicant_id: 'u1', status: 'draft', can_decide: false },
  { ...claim, id: 'd', claim_number: 'BX-4', can_decide: false },
  { ...claim, id: 'e', claim_number: 'BX-5', status: 'approved' },
]
const categories = [{ id: '0197a000-0000-7000-8000-000000000001', name: 'travel', display_name: '差旅费' }]
const all = ['expense:view', 'expense:create', 'expense:approve']

const page = (
  <>
    <ExpenseClaims />
    <Toaster />
  </>
)
let sent: SentRequest[]
const refused = json({ code: 'X', message: '已被他人处理' }, 409)
beforeEach(() => {
  sent = serve({
    'GET /api/expense-claims': () => json({ claims, total: claims.length }),
    'GET /api/expense-claims/a': () => json(claim),
    'GET /api/expense-categories': () => json({ categories }),
    'POST /api/expense-claims/a/reject': () => json({ ...claim, status: 'rejected' }),
    'POST /api/expense-claims/b/submit': () => json(claim),
    'POST /api/expense-claims/c/submit': () => refused.clone(),
    'POST /api/expense-claims': () => json({ ...claim, id: 'c', claim_number: 'BX-9' }),
  })
})

it('offers for many claims at once what the person may do with each', async () => {
  const { user } = openScreen(page, all, { path: '/expense-claims' })
  await screen.findByText('BX-5')
  await user.click(screen.getAllByRole('checkbox', { name: '全选当前页' })[0] as HTMLElement)
  expect(screen.getByText('已选 3 项 / 可选 3 项')).toBeTruthy()
  expect(screen.getByRole('button', { name: '批量通过 (1)' })).toBeTruthy()
  expect(screen.getByRole('button', { name: '批量删除草稿 (2)' })).toBeTruthy()
  await user.click(screen.getByRole('button', { name: '批量提交审核 (2)' }))
  await screen.findByText('批量提交审核完成：成功 1 条，失败 1 条')
  expect(screen.getByText(/已被他人处理/)).toBeTruthy()
  expect(screen.getByText('已选 3 项 / 可选 3 项'), 'they stay ticked for the next step').toBeTruthy()
})

it('opens the claim that a link names, with its invoices, and rejects it only for a reason', async () => {
  const { user } = openScreen(page, all, { path: '/expense-claims?claim_id=a' })
  const dialog = within(await screen.findByRole('dialog'))
  expect((await dialog.findByRole('link', { name: '发票附件' })).getAttribute('href')).toBe('/uploads/default/1.pdf')
  await user.click(dialog.getByRole('button', { name: '驳回' }))
  expect(dialog.queryByLabelText('审批备注（选填）')).toBeNull()
  await user.type(dialog.getByLabelText('驳回原因'), '  ')
  await user.click(dialog.getByRole('button', { name: '确认驳回' }))
  expect(pathsOf(sent).filter((path) => path.startsWith('POST'))).toEqual([])
  await user.type(dialog.getByLabelText('驳回原因'), '缺少发票')
  await user.keyboard('{Escape}')
  await user.click(screen.getByRole('button', { name: '继续编辑' }))
  await user.click(dialog.getByRole('button', { name: '确认驳回' }))
  await waitFor(() => expect(screen.queryByRole('dialog')).toBeNull())
  expect(sent.find(({ method }) => method === 'POST')?.body).toEqual({ reason: '缺少发票' })
})

it('books what was paid back on the day that somebody names', async () => {
  sent = serve({
    'GET /api/expense-claims': () => json({ claims, total: claims.length }),
    'GET /api/expense-claims/e': () => json({ ...claim, id: 'e', status: 'approved' }),
    'GET /api/expense-categories': () => json({ categories }),
    'POST /api/expense-claims/e/reimburse': () => json({ ...claim, status: 'reimbursed' }),
  })
  const { user } = openScreen(page, all, { path: '/expense-claims?claim_id=e' })
  const day = await screen.findByRole('textbox', { name: /付款日期/ })
  await user.clear(day)
  expect(screen.getByRole('button', { name: '确认报销' })).toHaveProperty('disabled', true)
  await user.type(day, '2026-11-30')
  await user.click(screen.getByRole('button', { name: '确认报销' }))
  await waitFor(() => expect(screen.queryByRole('dialog')).toBeNull())
  expect(sent.find(({ method }) => method === 'POST')?.body).toEqual({ payment_date: '2026-11-30' })
})

it('keeps what is typed, and leaves a draft where submitting fails', async () => {
  const { user } = openScreen(page, all, { path: '/expense-claims' })
  await screen.findByText('BX-5')
  const open = () => user.click(screen.getByRole('button', { name: '新建报销单' }))
  await open()
  await user.type(screen.getByLabelText(/标题/), '培训')
  await user.click(screen.getByRole('button', { name: '提交审核' }))
  expect(await screen.findAllByText('请至少填写一项费用')).toBeTruthy()
  await user.keyboard('{Escape}')
  await open()
  expect(screen.getByLabelText(/标题/)).toHaveProperty('value', '培训')
  await user.type(screen.getByLabelText(/金额/), '10.5')
  expect(screen.getByText('¥10.50')).toBeTruthy()
  await user.click(screen.getByRole('combobox', { name: /费用类别/ }))
  await user.click(screen.getByRole('option', { name: '差旅费' }))
  await user.click(screen.getByRole('button', { name: '添加' }))
  await user.click(screen.getByRole('button', { name: '提交审核' }))
  await waitFor(() => expect(screen.queryByRole('dialog')).toBeNull())
  const posts = sent.filter(({ method }) => method === 'POST')
  expect(posts.map(({ path }) => path)).toEqual(['/api/expense-claims', '/api/expense-claims/c/submit'])
  expect(posts[0]?.body).toMatchObject({ title: '培训', items: [{ amount: '10.5', category_id: categories[0]?.id }] })
})

it('gives a company categories to choose from before its first claim is written', async () => {
  let known: object[] = []
  sent = serve({
    'GET /api/expense-claims': () => json({ claims: [], total: 0 }),
    'GET /api/expense-categories': () => json({ categories: known }),
    'POST /api/expense-categories/initialize': () => {
      known = categories
      return json({ categories })
    },
  })
  const { user } = openScreen(page, all, { path: '/expense-claims?new=claim' })
  await user.click(await screen.findByRole('combobox', { name: /费用类别/ }))
  expect(await screen.findByRole('option', { name: '差旅费' })).toBeTruthy()
  expect(pathsOf(sent).filter((path) => path.startsWith('POST'))).toHaveLength(1)
})

it('opens a saved draft to be written on, and asks before it drops that', async () => {
  const draft = { ...claim, id: 'b', claim_number: 'BX-2', applicant_id: 'u1', status: 'draft' }
  sent = serve({
    'GET /api/expense-claims': () => json({ claims, total: claims.length }),
    'GET /api/expense-claims/b': () => json(draft),
    'GET /api/expense-categories': () => json({ categories }),
    'PUT /api/expense-claims/b': () => json(draft),
  })
  const { user } = openScreen(page, all, { path: '/expense-claims?claim_id=b' })
  await user.click(await screen.findByRole('button', { name: '编辑' }))
  const title = await screen.findByLabelText(/标题/)
  expect(title).toHaveProperty('value', '上海出差')
  await user.type(title, '二')
  await user.keyboard('{Escape}')
  await user.click(await screen.findByRole('button', { name: '继续编辑' }))
  await user.click(screen.getByRole('button', { name: '保存草稿' }))
  await waitFor(() => expect(screen.queryByRole('dialog')).toBeNull())
  expect(sent.find(({ method }) => method === 'PUT')?.body).toMatchObject({
    title: '上海出差二',
    items: [{ amount: '800.00', description: '住宿', attachment_urls: ['/uploads/default/1.pdf'] }],
  })
})
