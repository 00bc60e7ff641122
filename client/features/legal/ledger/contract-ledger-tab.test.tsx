/*
 * Drives the ledger tab through the screen as a user would, with `serve` answering its requests
 * from a table of method and path. `serve` returns the record of requests, kept in `sent`, and the
 * tests read it back to check what was asked for and stored. The shared table goes in before each
 * test; a test that needs other answers spreads it, overrides some entries and serves again. Where
 * such a test also looks at requests, it assigns the new record to `sent`, since `posts` reads
 * that variable.
 */
import { screen, waitFor, within } from '@testing-library/react'
import { useLocation } from 'react-router'
import { beforeEach, expect, it } from 'vitest'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { json, pathsOf, type SentRequest, serve } from '#client/core/testing/service.ts'
import { Toaster } from '#client/ui/toaster.tsx'
import { ContractLedgerTab } from './contract-ledger-tab.tsx'

const contract = {
  id: '0197a000-0000-7000-8000-00000000000a',
  title: '仓库租赁合同',
  contract_number: 'HT-2026-0001',
  contract_type: 'rental',
  party_a: '杭州禾木',
  party_b: '捷运仓储',
  amount: '10000.00',
  currency: 'USD',
  signed_date: null,
  effective_date: null,
  expiry_date: null,
  auto_renewal: false,
  renewal_notice_days: 30,
  status: 'active',
  alert_days: [30, 7],
  remark: null,
  file_url: null,
  updated_at: '2026-12-01T00:00:00.000Z',
}
const duty = {
  id: 'd',
  title: '首付款',
  obligation_type: 'payable',
  due_date: '2027-01-01',
  status: 'pending',
  planned_amount: '10000.00',
  currency: 'USD',
  allocation_summary: {},
  risk: null,
}
/**
 * Adds what the list row lacks. Seeing 王经理 on the screen therefore proves that the single contract
 * was read. The confirmed evidence belongs to the payment whose delete button a test expects to be
 * disabled.
 */
const detail = {
  ...contract,
  counterparty_contact: '王经理',
  versions: [],
  obligations: [{ ...duty, percentage: null, terms: null, evidence_links: [{ status: 'confirmed' }] }],
}
/**
 * The total of 3 differs from the single row that the list returns, so a 3 on the screen can't be
 * a count of rows.
 */
const counts = { total: 3, active: 2, expiring: 1, expired: 0 }
/**
 * The same plan `p1` is pending after the tool call and completed after the confirmation; its
 * payload names the contract it is about.
 */
const plan = (status: string, more: object = {}) => ({
  action_plan: { id: 'p1', status, output_payload: { contract_id: contract.id }, ...more },
})
const all = ['contracts:view', 'contracts:create', 'contracts:import', 'contracts:edit', 'contracts:delete']

const Address = () => <output>{useLocation().search}</output>
const open = (path = '/legal?tab=contracts', permissions = all) =>
  openScreen(
    <>
      <ContractLedgerTab />
      <Address />
      <Toaster />
    </>,
    permissions,
    { path },
  )

let sent: SentRequest[]
/**
 * A list request that carries `draft_id` gets no rows, while an ordinary one gets the shared
 * contract. The test of a lost answer drops this distinction, so that a lookup by draft finds
 * something.
 */
const answers = {
  'GET /api/contracts': ({ path }: SentRequest) =>
    json(path.includes('draft_id') ? { contracts: [], total: 0, counts } : { contracts: [contract], total: 1, counts }),
  'GET /api/contracts/expiring': () => json({ total: 0, within_week: 0, contracts: [] }),
  [`GET /api/contracts/${contract.id}`]: () => json(detail),
  [`GET /api/contracts/${contract.id}/attachments`]: () => json({ attachments: [] }),
  'GET /api/contract-reminders': () => json({ reminders: [] }),
  'GET /api/partners': () => json([]),
  'POST /api/agent/tools/apply_contract_upsert/invoke': () => json(plan('pending')),
  'POST /api/agent/action-plans/p1/confirm': () => json(plan('completed')),
}
beforeEach(() => {
  sent = serve(answers)
})
const posts = () => sent.filter(({ method }) => method === 'POST')

it('shows amounts in their currency, and the figures of all contracts', async () => {
  const { user } = open()
  expect(await screen.findByText('US$10,000.00')).toBeTruthy()
  expect(within(screen.getByText('合同总数').parentElement as HTMLElement).getByText('3')).toBeTruthy()
  await user.type(screen.getByRole('searchbox'), '租赁')
  await waitFor(() => expect(pathsOf(sent).some((path) => path.includes('q=%E7%A7%9F%E8%B5%81'))).toBe(true))
  // %E7%A7%9F is 租 and %E8%B5%81 is 赁; the lookahead matches the first without the second. A hit
  // would mean that the half-typed word had been sent.
  expect(pathsOf(sent).some((path) => /q=%E7%A7%9F(?!%E8%B5%81)/.test(path))).toBe(false)
})

it('offers a letter where somebody owes yuan, which letters demand', async () => {
  const next = { direction: 'receivable', amount: '9.00', due_date: '2026-01-01', last_due_date: '', days_late: 9 }
  // Both rows carry the same overdue debt and differ in currency, so the single button must belong
  // to the one in yuan.
  const owing = { ...contract, progress: { settled: 0, next } }
  const contracts = [owing, { ...owing, id: 'b', title: '茶具经销合同', currency: 'CNY' }]
  serve({ ...answers, 'GET /api/contracts': () => json({ contracts, total: 2, counts }) })
  open(undefined, [...all, 'demand_letter:manage'])
  await screen.findByText('茶具经销合同')
  expect(screen.getAllByRole('button', { name: /催款/ })).toHaveLength(1)
})

it('never takes a list that may not be read for an empty one', async () => {
  serve({ ...answers, 'GET /api/contracts': () => json({ code: 'FORBIDDEN', message: '没有权限' }, 403) })
  open()
  expect(await screen.findByText(/当前账号在这个工作区没有合同查看权限（403）.*合同总数未知/)).toBeTruthy()
  // Each of the four figures falls back to a dash, since a 0 would claim that there are no
  // contracts.
  expect(screen.getAllByText('—')).toHaveLength(4)
})

it('opens the contract that the address names, whatever the list holds, and saves only what was changed', async () => {
  sent = serve({
    ...answers,
    'GET /api/contracts': () => json({ contracts: [], total: 0, counts }),
    [`PUT /api/contracts/${contract.id}`]: () => json(contract),
  })
  const { user } = open(`/legal?tab=contracts&contract_id=${contract.id}&obligationId=d`)
  expect(await screen.findByText('王经理')).toBeTruthy()
  await user.click(await screen.findByRole('button', { name: '编辑' }))
  expect(screen.getByLabelText('乙方联系人')).toHaveProperty('value', '王经理')
  expect(screen.getByRole('button', { name: '删除付款节点 1' })).toHaveProperty('disabled', true)
  await user.type(screen.getByLabelText('备注'), '新')
  await user.click(screen.getByRole('button', { name: '保存' }))
  await screen.findByRole('button', { name: '编辑' })
  const body = sent.find(({ method }) => method === 'PUT')?.body
  expect(body).toMatchObject({ remark: '新', updated_at: contract.updated_at, amount: '10000.00' })
  // The payments were not touched, so they must be absent from the body rather than sent back as
  // they were.
  expect(body).not.toHaveProperty('payment_plan')
  await user.keyboard('{Escape}')
  expect(await screen.findByText('?tab=contracts')).toBeTruthy()
})

/**
 * Waits for the name field before it returns, so the caller may type at once. Tests that serve
 * after this call swap the answers under an open form.
 */
async function fillIn() {
  const view = open()
  await view.user.click(await screen.findByRole('button', { name: '新增' }))
  await view.user.click(screen.getByRole('menuitem', { name: '新增合同' }))
  await screen.findByLabelText(/合同名称/)
  return view
}
const save = () => screen.getByRole('button', { name: '保存合同并生成提醒' })

it("goes on from a colleague's change, and never saves it away", async () => {
  // The handler reads this at each request, so assigning it later is the colleague's change.
  let stored: object = detail
  const change = `PUT /api/contracts/${contract.id}` as const
  sent = serve({
    ...answers,
    [`GET /api/contracts/${contract.id}`]: () => json(stored),
    [change]: () => json({ code: 'CONFLICT', message: '合同刚被其他人修改' }, 409),
  })
  const { user } = open(`/legal?tab=contracts&contract_id=${contract.id}`)
  await user.click(await screen.findByRole('button', { name: '编辑' }))
  await user.type(screen.getByLabelText('备注'), '已续签')
  stored = { ...detail, party_b: '迅达仓储', updated_at: '2026-12-02T00:00:00.000Z' }
  await user.click(screen.getByRole('button', { name: '保存' }))
  // The field nobody typed in takes the stored value, while the typed remark stays. That the
  // colleague's value arrives shows the contract was read again after the 409.
  await waitFor(() => expect(screen.getByLabelText('乙方')).toHaveProperty('value', '迅达仓储'))
  expect(screen.getByLabelText('备注')).toHaveProperty('value', '已续签')
  await user.click(screen.getByRole('button', { name: '保存' }))
  await waitFor(() => expect(sent.filter(({ method }) => method === 'PUT')).toHaveLength(2))
  const body = sent.findLast(({ method }) => method === 'PUT')?.body
  // Carries the newer `updated_at`, so the retry builds on the colleague's version instead of the
  // one first read.
  expect(body).toMatchObject({ updated_at: '2026-12-02T00:00:00.000Z', party_b: '迅达仓储', remark: '已续签' })
  expect(body).not.toHaveProperty('payment_plan')
})

it('finds a partner while one types, and takes over what is known of it', async () => {
  const partnerOf = (id: string, name: string) => ({
    id,
    code: id,
    name,
    is_active: true,
    partner_type: 'supplier',
    unified_social_credit_code: '91330100MA2H00000X',
    contact_person: null,
    phone: '0571-1',
  })
  const all = [partnerOf('p1', '甲木业'), partnerOf('p2', '禾木家居')]
  let answer = () => {}
  const isFound = new Promise<void>((resolve) => {
    answer = resolve
  })
  sent = serve({
    ...answers,
    'GET /api/partners': async ({ path }) => {
      const search = new URL(path, 'http://here').searchParams.get('search') ?? ''
      // Holds back this one answer, so the earlier options are still on the screen when Enter is
      // pressed.
      if (search === '禾木') await isFound
      return json(all.filter(({ name }) => name.includes(search)))
    },
  })
  const { user } = await fillIn()
  const choice = screen.getByRole('combobox', { name: '从档案带入' })
  choice.focus()
  await user.keyboard('{ArrowDown}')
  expect(await screen.findByRole('option', { name: /甲木业/ })).toBeTruthy()
  await user.keyboard('禾木')
  // What still stands there was found for another text.
  await user.keyboard('{Enter}')
  // Enter must not pick 甲木业, which was found for the empty search and doesn't match 禾木.
  expect(screen.getByLabelText(/对方名称/)).toHaveProperty('value', '')
  answer()
  await waitFor(() =>
    expect(screen.getAllByRole('option').map(({ textContent }) => textContent)).toEqual(['禾木家居 · 供应商']),
  )
  await user.keyboard('{Enter}')
  expect(choice.textContent).toBe('禾木家居 · 供应商')
  // Focus has to return to the box, since the next Enter opens the list from there.
  expect(document.activeElement).toBe(choice)
  expect(screen.getByLabelText(/对方名称/)).toHaveProperty('value', '禾木家居')
  expect(screen.getByLabelText('联系方式')).toHaveProperty('value', '0571-1')
  await user.keyboard('{Enter}')
  await user.keyboard('没有')
  expect(await screen.findByText(/没有匹配的客户或供应商/)).toBeTruthy()
  await user.clear(screen.getByPlaceholderText('搜索客户或供应商'))
  await user.click(await screen.findByRole('option', { name: '手工填写' }))
  expect(choice.textContent).toBe('手工填写')
  expect(screen.getByLabelText(/对方名称/)).toHaveProperty('value', '禾木家居')
})

it('saves a new contract once, however often it is pressed', async () => {
  const { user } = await fillIn()
  await user.click(save())
  expect(await screen.findByText('请填写对方名称')).toBeTruthy()
  expect(posts()).toEqual([])
  await user.type(screen.getByLabelText(/合同名称/), '采购合同')
  await user.type(screen.getByLabelText(/对方名称/), '绵语')
  await user.dblClick(save())
  expect(await screen.findByText('合同及提醒已保存')).toBeTruthy()
  // One tool call and one confirmation for two presses; a second pair would store the contract
  // twice.
  expect(posts().map(({ path }) => path.split('/').at(-1))).toEqual(['invoke', 'confirm'])
  expect(posts()[0]?.body).toMatchObject({
    arguments: { mode: 'create', draft: { title: '采购合同', partyA: '杭州禾木', counterpartyName: '绵语' } },
  })
})

it('finds the contract that was saved though its answer was lost', async () => {
  const { user } = await fillIn()
  // Served after the form is open. The confirmation fails like a lost connection, and the list now
  // returns the contract even for a lookup by draft, as if the save had gone through.
  sent = serve({
    ...answers,
    'GET /api/contracts': () => json({ contracts: [contract], total: 1, counts }),
    'POST /api/agent/action-plans/p1/confirm': () => Promise.reject(new TypeError('Failed to fetch')),
  })
  await user.type(screen.getByLabelText(/合同名称/), '采购合同')
  await user.type(screen.getByLabelText(/对方名称/), '绵语')
  await user.click(save())
  expect(await screen.findByText('这份合同此前已经保存，已为您打开')).toBeTruthy()
  expect(await screen.findByText('合同详情')).toBeTruthy()
})

const read = {
  title: '识别的名称',
  contractType: 'service',
  partyA: '杭州禾木',
  counterpartyName: '塑之源',
  currency: 'CNY',
  autoRenewal: false,
  renewalNoticeDays: 30,
  alertDays: [30, 7],
  status: 'active',
  paymentPlan: [],
  attachment: { fileUrl: '/uploads/documents/a.pdf', fileName: 'a.pdf' },
  extraction: { sourceKind: 'file', confidence: 0.876, warnings: [] },
}

// A reading that is left as it came already has its pending plan, so confirming is enough. Typing
// over it makes the proposal differ from the form, and the form's content has to be invoked anew
// first.
it.each([
  ['what was read', '', ['confirm']],
  ['what was typed meanwhile', '我的名称', ['invoke', 'confirm']],
])('stores %s', async (_, typed, requests) => {
  const { user } = await fillIn()
  let arrive = () => {}
  const proposal = { ...plan('pending'), data: { draft: read, missingFields: [], warnings: [], candidates: [{}] } }
  sent = serve({
    ...answers,
    'POST /api/storage/upload': () => json({ url: '/uploads/documents/a.pdf', mimeType: 'application/pdf' }),
    'POST /api/contracts/ingestion/propose': () =>
      new Promise((resolve) => {
        // `arrive` does nothing until the request has come in. The wait for two posts below must
        // therefore precede the call, or the reading would never be answered.
        arrive = () => resolve(json(proposal))
      }),
  })
  await user.upload(screen.getByLabelText('合同文件'), new File(['%PDF'], 'a.pdf', { type: 'application/pdf' }))
  await screen.findByText('a.pdf')
  if (typed) await user.type(screen.getByLabelText(/合同名称/), typed)
  await waitFor(() => expect(posts()).toHaveLength(2))
  arrive()
  // 0.876 is shown as a whole percentage: 87.6 rounds to 88.
  expect(await screen.findByText('置信度 88%')).toBeTruthy()
  expect(screen.getByText('发现 1 份可能重复合同，保存前请核对合同编号。')).toBeTruthy()
  // The reading fills the fields left empty but gives way to what was typed while it ran.
  expect(screen.getByLabelText(/合同名称/)).toHaveProperty('value', typed || read.title)
  expect(screen.getByLabelText(/对方名称/)).toHaveProperty('value', read.counterpartyName)
  await user.click(save())
  await screen.findByText('合同及提醒已保存')
  // Skips the upload and the reading, which are the first two posts.
  expect(
    posts()
      .slice(2)
      .map(({ path }) => path.split('/').at(-1)),
  ).toEqual(requests)
})
