import { screen } from '@testing-library/react'
import { expect, it, test } from 'vitest'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { json, serve } from '#client/core/testing/service.ts'
import MobileInvoicePage from './mobile-invoice-list.tsx'

const invoice = {
  id: '7',
  direction: 'input',
  invoice_type: 'vat_electronic',
  invoice_identifier: '26332000000147358020',
  status: 'normal',
  issue_date: '2026-12-24',
  buyer_name: '杭州禾木',
  seller_name: '德清小莫干民宿',
  amount_excl_tax: '985.22',
  tax_rate: '1.50',
  tax_rates: ['1.50'],
  tax_amount: '14.78',
  amount_incl_tax: '1000.00',
  linked_entries: [],
  attachment_url: null,
}

it('opens an invoice from the list, with the rate as it is', async () => {
  serve({
    'GET /api/business-vat-invoices': () => json({ items: [invoice], total: 1 }),
    'GET /api/business-vat-invoices/7': () => json(invoice),
  })
  const { user } = openScreen(<MobileInvoicePage />, ['invoices:view'], { path: '/invoices' })
  const row = await screen.findByRole('link', { name: '德清小莫干民宿，¥1,000.00' })
  expect(row.textContent).toContain('税率 1.5%')
  await user.click(row)
  await screen.findByText('销售方信息')
  expect(screen.queryByText('购买方信息')).toBeNull()
})

test.each([
  ['normal', ['invoices:configure'], /请上传开具方提供的原始文件/, 1],
  ['normal', [], /请联系工作区管理员上传原件/, 0],
  ['reversed', ['invoices:configure'], /需要先恢复为正常/, 0],
])('an invoice that is %s, for somebody with %j: %s', async (status, permissions, text, buttons) => {
  serve({
    'GET /api/business-vat-invoices': () => json({ items: [], total: 0 }),
    'GET /api/business-vat-invoices/7': () => json({ ...invoice, status }),
  })
  openScreen(<MobileInvoicePage />, permissions, { path: '/invoices/detail?id=7' })
  await screen.findByText(text)
  expect(screen.queryAllByRole('button', { name: '上传原件' })).toHaveLength(buttons)
})
