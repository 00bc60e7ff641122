/*
 * Tests the phone's claim form and detail page, the cleaning of typed amounts, and the draft that
 * the phone form shares with the other claims page. The screen tests serve canned answers by
 * method and path, open a screen with a list of permissions and then act through its visible
 * labels. Calling cleanup and opening the screen again stands for a lost page, so whatever
 * survives must have been kept outside React's state. Counters and flags in the enclosing test let
 * an answer fail at first and succeed later.
 */
import { act, cleanup, screen, waitFor, within } from '@testing-library/react'
import { userEvent } from '@testing-library/user-event'
import { beforeEach, expect, it, test, vi } from 'vitest'
import { probeConnection } from '#client/core/offline/connection.ts'
import { appSyncManager } from '#client/core/offline/sync-manager.ts'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { drawPictures } from '#client/core/testing/pictures.ts'
import { json, serve } from '#client/core/testing/service.ts'
import { Toaster } from '#client/ui/toaster.tsx'
import ExpenseClaims from '../expense-claims-page.tsx'
import { cleanAmount } from './claim-item-panel.tsx'
import MobileExpenseClaimDetail from './mobile-claim-detail.tsx'
import MobileNewExpenseClaim from './mobile-new-claim.tsx'

// Answers come by the same way, progress or not.
vi.mock('#client/core/request/fetch-with-progress.ts', () => ({
  fetchWithProgress: (url: string, init: RequestInit) => fetch(url, init),
}))

const travel = { id: '0197a000-0000-7000-8000-000000000001', name: 'travel', display_name: '差旅费' }
const all = ['expense:view', 'expense:create', 'expense:approve', 'entries:view']
const refusal = (code: string, status: number) => json({ code, message: code }, status)

// Keeps what one test leaves in session storage from reaching the next.
beforeEach(() => sessionStorage.clear())

// Only the first point counts: 12.3.4 loses its second one, which joins 3 and 4. Letters, the
// thousands comma and 元 are dropped, a leading point gets no zero before it, and empty input stays
// empty.
test.each([
  ['12.3.4', '12.34'],
  ['a1,200.50元', '1200.50'],
  ['.5', '.5'],
  ['', ''],
])('%j is cleaned to %j', (typed, amount) => expect(cleanAmount(typed)).toBe(amount))

it('keeps a photographed receipt through a lost connection and a lost page, and saves the claim under one key', async () => {
  drawPictures()
  // Only the first upload is refused, which gives the retry button something to recover from.
  let uploads = 0
  // Collects the idempotency key of each save in order. The first save is refused with 503 and the
  // later ones are accepted.
  const saves: (string | undefined)[] = []
  const sent = serve({
    'GET /api/expense-claims': () => json({ claims: [], total: 0 }),
    'GET /api/expense-categories': () => json({ categories: [travel] }),
    'POST /api/storage/upload': () => {
      uploads += 1
      return uploads === 1 ? refusal('UNAVAILABLE', 503) : json({ url: '/uploads/documents/1.jpg' })
    },
    'POST /api/agent/chat': () =>
      json({
        answer: '',
        prefilled_item: { amount: '980.00', expense_date: '', description: '住宿', invoice_number: '' },
        suggested_category_id: travel.id,
        suggested_category_name: '差旅费',
      }),
    'POST /api/expense-claims': ({ headers }) => {
      saves.push(headers.get('idempotency-key') ?? undefined)
      return saves.length === 1 ? refusal('UNAVAILABLE', 503) : json({ id: 'c', claim_number: 'BX-1' })
    },
  })
  const form = (
    <>
      <MobileNewExpenseClaim />
      <Toaster />
    </>
  )
  const open = () => openScreen(form, all, { path: '/expense-claims/create' })
  const { user } = open()
  await user.type(screen.getByLabelText('报销主题'), '上海出差')
  await user.click(screen.getByRole('button', { name: '添加费用' }))
  await user.upload(screen.getByLabelText('选择发票文件'), new File(['abc'], 'hotel.png', { type: 'image/png' }))
  // The button appears once the first upload has failed. Pressing it sends the kept file again,
  // and the AI reading follows from the upload that succeeds.
  await user.click(await screen.findByRole('button', { name: '重试' }))
  await screen.findByText('AI 识别完成：差旅费')
  // The canned answer states no confidence, and the button shows 0% for it.
  await user.click(screen.getByRole('button', { name: 'AI 推荐：差旅费 (0%)' }))
  screen.getByText('已采用 AI 推荐')

  // The page is lost while the item's panel is still open and unsaved. The query after reopening
  // doesn't wait, so panel and amount must be back at once.
  cleanup()
  open()
  expect(screen.getByLabelText('金额 CNY')).toHaveProperty('value', '980.00')
  await user.click(screen.getByRole('button', { name: '保存' }))
  const save = () => user.click(screen.getByRole('button', { name: '保存草稿 (¥980.00)' }))
  await save()
  await waitFor(() => expect(saves).toHaveLength(1))
  await save()
  await screen.findByText('报销草稿已保存，提交审核后才会进入审批')
  // Both attempts must carry the same key, by which a service can tell a repeated save from a
  // second claim. The key is first checked to exist, because two missing keys would be equal too.
  expect(saves[0]).toBeTruthy()
  expect(saves[1]).toBe(saves[0])
  // Takes the body of the last request if it has one, and otherwise that of the last POST, as when
  // a GET has followed the save.
  expect(sent.at(-1)?.body ?? sent.findLast(({ method }) => method === 'POST')?.body).toMatchObject({
    title: '上海出差',
    items: [{ amount: '980.00', category_id: travel.id, attachment_urls: ['/uploads/documents/1.jpg'] }],
  })
  // A successful save leaves an empty form behind.
  expect(screen.getByLabelText('报销主题')).toHaveProperty('value', '')
})

it('keeps a receipt photographed without a network with its saved item, and sends it once the network is back', async () => {
  drawPictures()
  let isReachable = false
  const saves: unknown[] = []
  // The flag is read at each request and not when the routes are set up, so switching it later
  // brings back the upload and the health check together.
  const reachable = (answer: () => Response) => () => (isReachable ? answer() : refusal('UNAVAILABLE', 503))
  serve({
    'GET /api/expense-categories': () => json({ categories: [travel] }),
    'GET /health': reachable(() => json({})),
    'POST /api/storage/upload': reachable(() => json({ url: '/uploads/documents/2.jpg' })),
    'POST /api/agent/chat': () => json({ answer: '', prefilled_item: { amount: '1.00', description: '误读' } }),
    'POST /api/expense-claims': ({ body }) => {
      saves.push(body)
      return json({ id: 'c', claim_number: 'BX-2' })
    },
  })
  const form = (
    <>
      <MobileNewExpenseClaim />
      <Toaster />
    </>
  )
  const { user } = openScreen(form, all, { path: '/expense-claims/create' })
  const press = async (name: string) => user.click(await screen.findByRole('button', { name }))
  await user.type(screen.getByLabelText('报销主题'), '上海出差')
  await press('添加费用')
  await user.upload(screen.getByLabelText('选择发票文件'), new File(['abc'], 'taxi.png', { type: 'image/png' }))
  await screen.findByText('照片已保留，联网后自动上传')
  // Amount and category are entered by hand. A reading would answer 1.00 and 误读, so the 45
  // expected at the end shows that a late upload doesn't overwrite what was typed.
  await user.type(screen.getByLabelText('金额 CNY'), '45')
  await press('差旅费')
  await press('保存')
  await screen.findByText('照片待上传')

  cleanup()
  openScreen(form, all, { path: '/expense-claims/create' })
  // With a receipt still waiting, pressing save brings a notice and sends no claim, as the empty
  // list of saves confirms.
  await press('保存草稿 (¥45.00)')
  await screen.findByText('还有 1 张发票没有上传')
  expect(saves).toEqual([])

  // The app must count itself offline first, so that the probe brings a real change back to
  // online. The photo then goes up without a press on 重试.
  await waitFor(() => expect(appSyncManager.isNetworkOnline()).toBe(false))
  isReachable = true
  await act(probeConnection)
  await waitFor(() => expect(screen.queryByText('照片待上传')).toBeNull())
  await press('保存草稿 (¥45.00)')
  await waitFor(() => expect(saves).toHaveLength(1))
  expect(saves[0]).toMatchObject({ items: [{ amount: '45', attachment_urls: ['/uploads/documents/2.jpg'] }] })
})

it('says at the field what a claim lacks, which gets the focus', async () => {
  serve({ 'GET /api/expense-categories': () => json({ categories: [travel] }) })
  const { user } = openScreen(<MobileNewExpenseClaim />, all, { path: '/expense-claims/create' })
  const press = async (name: string) => user.click(await screen.findByRole('button', { name }))
  await press('添加费用')
  await press('差旅费')
  await press('保存')
  // A field points to its message through aria-describedby. Equal ids therefore show two things at
  // once: the message belongs to the field, and that field has the focus.
  expect(screen.getByText('请输入有效金额').id).toBe(document.activeElement?.getAttribute('aria-describedby'))
  await user.type(screen.getByLabelText('金额 CNY'), '45')
  await press('保存')
  // The item is valid by now and its panel can be saved; the missing title comes up only when the
  // claim itself is saved.
  await press('保存草稿 (¥45.00)')
  expect(screen.getByText('请输入报销主题').id).toBe(document.activeElement?.getAttribute('aria-describedby'))
})

it('takes no file that is no invoice', async () => {
  const sent = serve({ 'GET /api/expense-categories': () => json({ categories: [travel] }) })
  openScreen(
    <>
      <MobileNewExpenseClaim />
      <Toaster />
    </>,
    all,
    { path: '/expense-claims/create' },
  )
  // By default user-event drops files that the input's accept attribute excludes, and notes.txt
  // would never reach the form's own check.
  const user = userEvent.setup({ applyAccept: false })
  await user.click(screen.getByRole('button', { name: '添加费用' }))
  await user.upload(screen.getByLabelText('选择发票文件'), new File(['abc'], 'notes.txt', { type: 'text/plain' }))
  await screen.findByText('不支持的文件格式')
  // With nothing but GET requests, neither an upload nor a reading can have begun.
  expect(sent.every(({ method }) => method === 'GET')).toBe(true)
})

it('lets either form go on with what was typed in the other', async () => {
  serve({
    'GET /api/expense-claims': () => json({ claims: [], total: 0 }),
    'GET /api/expense-categories': () => json({ categories: [travel] }),
  })
  const { user } = openScreen(<MobileNewExpenseClaim />, all, { path: '/expense-claims/create' })
  await user.type(screen.getByLabelText('报销主题'), '上海出差')
  cleanup()
  openScreen(<ExpenseClaims />, all, { path: '/expense-claims?new=claim' })
  // The field is found by its value, so this step already fails if the draft did not come over.
  // The added 二 then has to make the way back, turning 上海出差 into 上海出差二.
  await user.type(await screen.findByDisplayValue('上海出差'), '二')
  await user.type(screen.getByLabelText('部门'), '销售部')
  cleanup()
  openScreen(<MobileNewExpenseClaim />, all, { path: '/expense-claims/create' })
  expect(screen.getByLabelText('报销主题')).toHaveProperty('value', '上海出差二')
})

/**
 * The answer on which the detail tests build. It has no status, so each of them must add one.
 */
const claim = {
  id: 'a',
  claim_number: 'BX-1',
  title: '上海出差',
  applicant_id: 'u1',
  total_amount: '980.00',
  currency: 'CNY',
  created_at: '2026-12-20T02:00:00Z',
  items: [],
  approval_records: [],
}

// For a draft the applicant counts: u1 gets both buttons and u2 none, even with can_decide. A
// submitted or approved claim offers buttons only with can_decide, and a rejected one offers none
// even then.
test.each([
  [{ status: 'draft' }, ['删除', '提交审批']],
  [{ status: 'draft', applicant_id: 'u2', can_decide: true }, []],
  [{ status: 'submitted' }, []],
  [{ status: 'submitted', can_decide: true }, ['驳回', '通过']],
  [{ status: 'approved' }, []],
  [{ status: 'approved', can_decide: true }, ['确认付款']],
  [{ status: 'rejected', can_decide: true }, []],
])('%j offers %j', async (facts, names) => {
  serve({ 'GET /api/expense-claims/a': () => json({ ...claim, ...facts }) })
  openScreen(<MobileExpenseClaimDetail />, all, { path: '/expense-claims/detail?id=a' })
  // The heading appears only with the loaded claim. Without this wait, the cases that expect no
  // buttons would pass before anything was drawn.
  await screen.findByText('费用明细')
  const foot = document.querySelector<HTMLElement>('[data-page-foot]')
  // A claim without actions may have no foot at all, which counts as an empty list.
  const buttons = foot ? within(foot).queryAllByRole('button') : []
  expect(buttons.map(({ ariaLabel, textContent }) => ariaLabel ?? textContent)).toEqual(names)
})

it('rejects only for a reason, and keeps that while the panel is closed', async () => {
  const sent = serve({
    'GET /api/expense-claims/a': () => json({ ...claim, status: 'submitted', can_decide: true }),
    'POST /api/expense-claims/a/reject': () => json({ ...claim, status: 'rejected' }),
  })
  const { user } = openScreen(
    <>
      <MobileExpenseClaimDetail />
      <Toaster />
    </>,
    all,
    { path: '/expense-claims/detail?id=a' },
  )
  const press = async (name: string) => user.click(await screen.findByRole('button', { name }))
  await press('驳回')
  // Confirming without a reason must bring the message and no request. The last check looks at the
  // first POST, so one sent here with another body would fail it.
  await press('确认驳回')
  await screen.findByText('请输入驳回原因')
  // The blanks around the reason must be gone from the request. Nothing is typed after the panel
  // has been cancelled and opened again, so the second confirmation succeeds only if the text was
  // kept.
  await user.type(screen.getByLabelText('驳回原因'), ' 缺少发票 ')
  await press('取消')
  await press('驳回')
  await press('确认驳回')
  await screen.findByText('已驳回')
  // Texts are matched whole, so 已驳回 above can't be satisfied by the longer notice that must be
  // absent here.
  expect(screen.queryByText('报销单已驳回')).toBeNull()
  expect(sent.find(({ method }) => method === 'POST')?.body).toEqual({ reason: '缺少发票' })
})
