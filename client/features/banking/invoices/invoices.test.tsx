import { act, fireEvent, screen, waitFor, within } from '@testing-library/react'
import { createRoot } from 'react-dom/client'
import { Route, Routes } from 'react-router'
import { afterAll, beforeAll, expect, it, test } from 'vitest'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { json, pathsOf, type SentRequest, serve } from '#client/core/testing/service.ts'
import { Toaster } from '#client/ui/toaster.tsx'
import type { BusinessVatInvoice } from '#domain/banking/invoices/invoice.ts'
import InvoiceReconciliationPage from '../settlement/invoice-reconciliation-page.tsx'
import ReconciliationReportsPage from '../settlement/reconciliation-reports-page.tsx'
import { invoiceRecord } from './invoice-export.ts'
import { fileNameFromUrl, originalPreviewKind } from './invoice-original.ts'
import InvoicePage from './invoice-page.tsx'
import RegisterPage from './invoices-page.tsx'
import NewInvoicePage from './new-invoice-page.tsx'
import StatisticsPage from './statistics-page.tsx'
import { trendPoints } from './trend-points.ts'

const all = ['invoices:view', 'invoices:create', 'invoices:configure', 'entries:create']
const path = '/api/business-vat-invoices'

const invoice = (id: string, changes: Partial<BusinessVatInvoice> = {}): BusinessVatInvoice => ({
  id,
  direction: 'output',
  invoice_type: 'vat_special',
  invoice_format: 'fully_digital',
  invoice_code: '',
  invoice_number: `2633200000000000000${id}`,
  invoice_identifier: `2633200000000000000${id}`,
  issue_date: '2026-03-05',
  buyer_name: `客户${id}`,
  buyer_tax_number: null,
  buyer_address: null,
  buyer_bank: null,
  seller_name: '杭州禾木',
  seller_tax_number: null,
  seller_address: null,
  seller_bank: null,
  amount_excl_tax: '1000.00',
  tax_rate: '13.00',
  tax_amount: '130.00',
  amount_incl_tax: '1130.00',
  remarks: null,
  status: 'normal',
  has_entry: false,
  linked_entries: [],
  tax_rates: ['13.00'],
  is_cross_year_reversal: false,
  reversed_by_number: null,
  attachment_url: null,
  ...changes,
})

const press = (user: ReturnType<typeof openScreen>['user'], name: string | RegExp) =>
  screen.findByRole('button', { name }).then((button) => user.click(button))

// Once for all, as in the product: it keeps what draws the messages.
const messages = createRoot(document.body.appendChild(document.createElement('div')))
beforeAll(() => messages.render(<Toaster />))
afterAll(() => messages.unmount())

it('goes on below the first invoices, and makes vouchers of those chosen once it knows what new suppliers deliver', async () => {
  const invoices = [
    invoice('1'),
    invoice('2', { has_entry: true }),
    invoice('3', { status: 'void' }),
    invoice('4', { is_cross_year_reversal: true }),
    invoice('5'),
  ]
  const sent = serve({
    [`GET ${path}`]: ({ path }) => {
      const offset = Number(new URLSearchParams(path.split('?')[1]).get('offset'))
      return json({ items: offset === 0 ? invoices.slice(0, 4) : invoices.slice(offset - 1), total: 5 })
    },
    [`POST ${path}/new-suppliers`]: () =>
      json({ suppliers: [{ seller_name: '宁波元器件', invoices: 2, amount: '226.00', account_id: null }] }),
    'GET /api/accounts': () =>
      json([{ id: 'a1', code: '1405', name: '库存商品', balance_direction: 'debit', is_leaf: true, is_active: true }]),
    [`POST ${path}/batch-create-entries`]: () =>
      json({ success: [{}], failed: [{ error: '期间已结账，请先反结账' }], skipped: [] }),
  })
  const { user } = openScreen(<RegisterPage />, all)
  await press(user, '加载更多发票')
  expect(await screen.findAllByRole('checkbox', { name: /^选择发票/ })).toHaveLength(5)
  await user.click(within(screen.getByRole('table')).getByRole('checkbox', { name: '全选当前页' }))
  await press(user, '批量生成凭证 (2)')
  await user.click(await screen.findByRole('combobox', { name: '宁波元器件的科目' }))
  await user.click(await screen.findByRole('option', { name: /库存商品/ }))
  await press(user, '生成凭证')
  await screen.findByText(/成功: 1, 失败: 1, 跳过: 0。期间已结账/)
  expect(sent.find(({ path }) => path.endsWith('/batch-create-entries'))?.body).toEqual({
    invoice_ids: ['1', '5'],
    supplier_accounts: [{ seller_name: '宁波元器件', account_id: 'a1' }],
  })
})

it('says that a load has failed instead of inviting to enter the invoices again', async () => {
  serve({ [`GET ${path}`]: () => json({}, 403) })
  openScreen(<RegisterPage />, all)
  await screen.findByRole('status', { name: '没有查看发票的权限' })
  expect(screen.queryByText('暂无发票记录')).toBeNull()
})

it('keeps an import going that was closed, then tells of its end and shows what came', async () => {
  let answer: (response: Response) => void = () => undefined
  const sent = serve({
    [`GET ${path}`]: () => json({ items: [], total: 0 }),
    [`POST ${path}/batch-import`]: () =>
      new Promise((resolve) => {
        answer = resolve
      }),
  })
  const { user } = openScreen(<RegisterPage />, all)
  await user.click((await screen.findAllByRole('button', { name: '批量导入' }))[0] as HTMLElement)
  await screen.findByRole('dialog')
  const choose = (name: string) => user.upload(screen.getByLabelText('选择 ZIP 压缩包'), new File(['x'], name))
  await choose('发票.ZIP')
  await press(user, '开始导入')
  await waitFor(() => expect(pathsOf(sent)).toContain(`POST ${path}/batch-import`))
  await user.keyboard('{Escape}')
  const asked = sent.length
  await act(async () => answer(json({ success: [{}], duplicates: [], failed: [] })))
  await screen.findByText('成功导入 1 张，重复跳过 0 张，导入失败 0 个')
  expect(screen.queryByRole('dialog')).toBeNull()
  await waitFor(() => expect(sent.length).toBeGreaterThan(asked))
})

const openInvoice = (answer: () => Response, permissions = all) => {
  const sent = serve({
    [`GET ${path}/7`]: answer,
    'POST /api/storage/upload': () => json({ url: '/uploads/invoices/a.pdf' }),
    [`PUT ${path}/7`]: () => json({}),
    [`POST ${path}/7/void`]: () => json({}),
    'GET /api/invoice-payments': () => json({ payments: [] }),
  })
  const page = (
    <Routes>
      <Route path="/invoices/:id" element={<InvoicePage />} />
    </Routes>
  )
  return { sent, ...openScreen(page, permissions, { path: '/invoices/7' }) }
}

test.each([
  { status: 404, says: '发票不存在' },
  { status: 403, says: '没有查看发票的权限' },
])('an invoice answered $status says "$says"', async ({ status, says }) => {
  openInvoice(() => json({}, status))
  // It is asked for once more, a second later.
  await screen.findByText(says)
})

test.each([
  { name: 'a normal invoice', changes: {}, mayBook: true, mayUpload: true },
  { name: 'a red one across years', changes: { is_cross_year_reversal: true }, mayBook: false, mayUpload: true },
  { name: 'a void one', changes: { status: 'void' as const }, mayBook: false, mayUpload: false },
  {
    name: 'a booked one',
    changes: { linked_entries: [{ entry_id: 'e', entry_number: '', entry_date: '' }] },
    mayBook: false,
    mayUpload: true,
  },
])('$name is offered what can be done with it', async ({ changes, mayBook, mayUpload }) => {
  openInvoice(() => json(invoice('7', changes)))
  await screen.findByText('基本信息')
  expect(screen.queryByRole('button', { name: '生成会计凭证' }) !== null).toBe(mayBook)
  expect(screen.queryByRole('button', { name: '上传原件' }) !== null).toBe(mayUpload)
})

it('refuses what is no original, and ties one to the invoice', async () => {
  const { sent } = openInvoice(() => json(invoice('7')))
  const chooser = await screen.findByLabelText('选择发票原件文件')
  const fileOf = (name: string, size: number) => new File([new Uint8Array(size)], name)
  const choose = (file: File) => fireEvent.change(chooser, { target: { files: [file] } })
  choose(fileOf('发票.webp', 1))
  await screen.findByText('不支持的文件格式')
  choose(fileOf('发票.pdf', 10_485_761))
  await screen.findByText('文件过大')
  expect(sent.filter(({ method }) => method !== 'GET')).toEqual([])
  choose(fileOf('发票.PDF', 10_485_760))
  await screen.findByText('发票原件已保存')
  expect(sent.find(({ method }) => method === 'PUT')?.body).toEqual({ attachment_url: '/uploads/invoices/a.pdf' })
})

it('saves amounts that a spreadsheet adds up', () => {
  const { 不含税金额: net, 税额: tax, 价税合计: gross } = invoiceRecord(invoice('v1'))
  expect([net, tax, gross].map(({ value }) => value)).toEqual([1000, 130, 1130])
})

it('names a file and its kind from its address', () => {
  const address = '/uploads/invoices/%E5%8F%91%E7%A5%A8.PNG?sig=1'
  expect([fileNameFromUrl(address), fileNameFromUrl('/'), fileNameFromUrl('/a%')]).toEqual(['发票.PNG', '/', 'a%'])
  expect([address, '/a.webp', '/a.ofd?x=.png'].map(originalPreviewKind)).toEqual(['image', 'image', 'file'])
})

const mainland = { company: { jurisdiction_profile: { jurisdiction: 'CN' } } }

it('sends a new invoice only once its fields are right, without the code that its format has not', async () => {
  const sent: SentRequest[] = serve({
    [`POST ${path}`]: () => json(invoice('1')),
    'GET /api/tax-policies': () => json({ policies: [] }),
  })
  const writes = () => sent.filter(({ method }) => method !== 'GET')
  const { user } = openScreen(<NewInvoicePage />, all, mainland)
  const type = async (label: string | RegExp, text: string) => user.type(screen.getByLabelText(label), text)
  await type(/发票代码/, '12345678901')
  await press(user, '保存发票记录')
  await screen.findByText('发票代码必须是12位数字')
  expect(writes()).toEqual([])
  await user.click(screen.getByRole('combobox', { name: /票据格式/ }))
  await user.click(screen.getByRole('option', { name: /数电票/ }))
  await type(/发票号码（20位）/, '26332000001000000037')
  await type(/购方名称/, '合肥暖巷超市')
  await type(/销方名称/, '杭州禾木')
  await type(/不含税金额/, '0.5')
  expect(screen.getByLabelText('价税合计（自动计算）')).toHaveProperty('value', '0.57')
  await press(user, '保存发票记录')
  await waitFor(() => expect(writes()).toHaveLength(1))
  expect(writes()[0]?.body).toMatchObject({ tax_amount: '0.07', amount_incl_tax: '0.57', tax_rate: '13' })
  expect(writes()[0]?.body).not.toHaveProperty('invoice_code')
  expect(writes()[0]?.body).not.toHaveProperty('remarks')
})

it.each([NewInvoicePage, RegisterPage, StatisticsPage, InvoiceReconciliationPage, ReconciliationReportsPage])(
  'offers nothing to a company elsewhere that can only be refused',
  (Page) => {
    openScreen(<Page />, all, { company: { jurisdiction_profile: { jurisdiction: 'HK' } } })
    screen.getByText('此入口用于中国内地增值税发票')
    expect(screen.queryByRole('button', { name: /录入|批量导入|保存|对账|生成|筛选/ })).toBeNull()
  },
)

it('corrects a mistyped invoice by what has changed alone, and voids one after a question', async () => {
  const mistyped = invoice('7', { tax_amount: '130.01', amount_incl_tax: '1130.01', invoice_number: '2'.repeat(20) })
  const { user, sent } = openInvoice(() => json(mistyped), [...all, 'entries:view'])
  await press(user, '编辑')
  const buyer = await screen.findByLabelText(/购方名称/)
  expect(screen.getByLabelText('税额（自动计算）')).toHaveProperty('value', '130.01')
  await user.clear(buyer)
  await user.type(buyer, '合肥暖巷超市')
  await press(user, '保存更正')
  await screen.findByText('发票已更正')
  expect(sent.find(({ method }) => method === 'PUT')?.body).toEqual({ buyer_name: '合肥暖巷超市' })
  await press(user, '作废')
  const question = within(await screen.findByRole('alertdialog'))
  await user.click(question.getByRole('button', { name: '作废' }))
  await waitFor(() => expect(pathsOf(sent)).toContain(`POST ${path}/7/void`))
})

it('deducts nothing for a small-scale taxpayer', async () => {
  const totals = { count: 2, total_excl_tax: '1000.00', total_tax: '10.00', total_incl_tax: '1010.00' }
  const summary = { output: totals, input: { ...totals, total_tax: '99.00' } }
  serve({ [`GET ${path}/statistics`]: () => json({ summary, trend: [], tax_rate_distribution: [] }) })
  openScreen(<StatisticsPage />, all, { company: { taxpayer_type: 'small_scale' } })
  await screen.findByText('小规模纳税人不抵扣进项税额')
  expect(screen.queryByText('销项税额 - 进项税额')).toBeNull()
})

it('leaves out the tax payable while one side has no invoices', async () => {
  const output = { count: 2, total_excl_tax: '1000.00', total_tax: '130.00', total_incl_tax: '1130.00' }
  serve({ [`GET ${path}/statistics`]: () => json({ summary: { output }, trend: [], tax_rate_distribution: [] }) })
  openScreen(<StatisticsPage />, all)
  await screen.findByText('暂无进项发票数据')
  expect(screen.queryByText('应交增值税')).toBeNull()
})

it('draws a month once, from the oldest to the newest', () => {
  const row = (month: string, direction: 'output' | 'input', total_incl_tax: string) => ({
    month,
    direction,
    total_incl_tax,
    total_tax: '0.00',
  })
  expect(
    trendPoints([row('2026-02', 'input', '5.00'), row('2026-01', 'output', '7.00'), row('2026-01', 'input', '1.00')]),
  ).toEqual([
    { month: '2026-01', output: 7, input: 1 },
    { month: '2026-02', output: 0, input: 5 },
  ])
})
