import { screen, within } from '@testing-library/react'
import { expect, it, vi } from 'vitest'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { json, serve } from '#client/core/testing/service.ts'
import type { IitFiling } from '#domain/payroll/filings/api.ts'
import IitFilingsTab from './iit-filings-tab.tsx'

const filing: IitFiling = {
  id: 'f1',
  period: '2026-11',
  employee_count: 2,
  total_gross: '30000.00',
  total_tax: '900.05',
  unpaid_tax: '300.05',
  filing_status: 'pending',
  filed_at: null,
  paid_at: '2026-12-10',
}

function open(filings: () => IitFiling[], permissions = ['payroll:view', 'payroll:manage', 'payroll:post']) {
  vi.setSystemTime('2026-12-24T04:00:00Z')
  const sent = serve({
    'GET /api/iit-filings': () => json(filings()),
    'POST /api/iit-filings/f1/pay': ({ body }) =>
      (body as { amount: string }).amount === filings()[0]?.unpaid_tax
        ? json(filings()[0])
        : json({ code: 'CHANGED_MEANWHILE', message: '应缴金额已变为 ¥400.00，请刷新后重新确认' }, 409),
  })
  const payments = () => sent.filter(({ method }) => method === 'POST').map(({ body }) => body)
  return { ...openScreen(<IitFilingsTab />, permissions), payments }
}

it('pays what is left of the tax, and shows the new amount first when that has changed', async () => {
  let unpaid_tax = '300.05'
  const { user, payments } = open(() => [{ ...filing, unpaid_tax }])
  await user.click(await screen.findByRole('button', { name: '2026-11 的更多操作' }))
  await user.click(screen.getByRole('menuitem', { name: '缴款' }))
  const dialog = within(screen.getByRole('dialog', { name: '缴纳 2026-11 代扣个税' }))
  expect(dialog.getByText('应缴金额：¥300.05')).toBeTruthy()
  unpaid_tax = '400.00'
  await user.click(dialog.getByRole('button', { name: '确认缴款并生成凭证' }))
  await dialog.findByText('应缴金额：¥400.00')
  await user.click(dialog.getByRole('button', { name: '确认缴款并生成凭证' }))
  await vi.waitFor(() => expect(screen.queryByRole('dialog')).toBeNull())
  expect(payments()).toEqual([
    { payment_date: '2026-12-24', amount: '300.05' },
    { payment_date: '2026-12-24', amount: '400.00' },
  ])
})

it('offers only what may still be done, and tells of tax that was paid too much', async () => {
  const { user } = open(() => [{ ...filing, filing_status: 'filed', unpaid_tax: '-50.00' }], ['payroll:view'])
  await user.click(await screen.findByRole('button', { name: '2026-11' }))
  const details = within(await screen.findByRole('dialog', { name: '个税申报详情' }))
  expect(details.getByText('¥450.03')).toBeTruthy()
  expect(details.getByText('¥50.00')).toBeTruthy()
  expect(details.getAllByRole('button').map(({ textContent }) => textContent)).toEqual(['关闭'])
})

it('asks only for what other months haven’t paid already', async () => {
  const { user, payments } = open(() => [{ ...filing, set_off_tax: '300.00' }])
  await user.click(await screen.findByRole('button', { name: '2026-11 的更多操作' }))
  await user.click(screen.getByRole('menuitem', { name: '缴款' }))
  expect(await screen.findByText('应缴金额：¥0.05')).toBeTruthy()
  expect(screen.getByText('待缴 ¥300.05，抵减其他月份多缴的 ¥300.00')).toBeTruthy()
  await user.click(screen.getByRole('button', { name: '确认缴款并生成凭证' }))
  await vi.waitFor(() => expect(payments()).toEqual([{ payment_date: '2026-12-24', amount: '0.05' }]))
})
