import { screen, waitFor, within } from '@testing-library/react'
import { expect, it } from 'vitest'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { json, serve } from '#client/core/testing/service.ts'
import { annualBonus } from '#domain/payroll/registers/annual-bonus.ts'
import { dividends } from '#domain/payroll/registers/dividends.ts'
import { laborFees } from '#domain/payroll/registers/labor-fees.ts'
import { pensionPayments } from '#domain/payroll/registers/pension-payments.ts'
import { IncomeRegister } from './income-register.tsx'

const manager = ['payroll:view', 'payroll:manage', 'payroll:post', 'classified_income:view', 'classified_income:manage']
const employees = [{ id: '7f1f36a2-7a53-4a3e-9c26-0d4c0ce6ba01', name: '王芳', department: '研发部', status: 'active' }]
const staff = { 'GET /api/employees': () => json({ employees, pagination: { total_pages: 1 } }) }

it('tells the tax while an amount is typed, and what is missing before anything is sent', async () => {
  const sent = serve({
    ...staff,
    'GET /api/dividend-payments': () => json({ dividends: [], has_more: false }),
    'POST /api/dividend-payments': () => json({ id: 'a' }),
  })
  const { user } = openScreen(<IncomeRegister register={dividends} />, manager)
  await screen.findByText(/暂无分红记录/)
  await user.click(screen.getByRole('button', { name: '新增分红' }))
  const dialog = within(screen.getByRole('dialog'))
  expect(dialog.queryByText(/代扣个税/)).toBeNull()
  await user.type(dialog.getByLabelText(/^分红金额/), '333.33')
  expect(dialog.getByText('¥66.67')).toBeTruthy()
  await user.click(dialog.getByRole('button', { name: '创建' }))
  await dialog.findByText('请填写股东姓名')
  await user.type(dialog.getByLabelText(/^股东姓名/), '李雷')
  await user.click(dialog.getByRole('button', { name: '创建' }))
  const body = { shareholder_name: '李雷', dividend_amount: '333.33' }
  await waitFor(() => expect(sent.find(({ method }) => method === 'POST')?.body).toMatchObject(body))
})

it('shows the voucher before a bonus is posted, anew when its day changes the tax, and offers nothing for what stands in the books', async () => {
  const bonus = { employee_name: '王芳', bonus_amount: '36000.00', income_tax: '1080.00', net_bonus: '34920.00' }
  const bonuses = [
    { id: 'a', ...bonus, tax_method: 'separate', status: 'draft' },
    { id: 'b', ...bonus, tax_method: 'combined', status: 'posted' },
  ]
  const sent = serve({
    ...staff,
    'GET /api/annual-bonus': () => json({ bonuses, has_more: false }),
    'POST /api/annual-bonus/a/post': ({ body }) =>
      (body as { income_tax?: string }).income_tax === '1570.00'
        ? json({ id: 'a' })
        : json({ code: 'INCOME_TAX_CHANGED', message: '请核对', figures: { income_tax: '1570.00' } }, 409),
  })
  const { user } = openScreen(<IncomeRegister register={annualBonus} />, manager)
  await user.click(await screen.findByRole('button', { name: '过账 王芳' }))
  const question = within(screen.getByRole('alertdialog'))
  expect(question.getByText('借：管理费用').nextSibling?.textContent).toBe('¥36,000.00')
  await user.click(question.getByRole('button', { name: '确认过账' }))
  await question.findAllByText('¥1,570.00')
  await user.click(question.getByRole('button', { name: '确认过账' }))
  await waitFor(() => expect(screen.queryByRole('alertdialog')).toBeNull())
  const bodies = sent.flatMap(({ method, body }) => (method === 'POST' ? body : []))
  expect(bodies).toEqual(
    ['1080.00', '1570.00'].map((income_tax) => ({
      payment_date: expect.stringMatching(/^\d{4}-\d{2}-\d{2}$/),
      income_tax,
    })),
  )
})

it('fills in who is chosen from the directory, and tells no tax that only the whole year decides', async () => {
  const records = [
    { id: employees[0]?.id, name: '韩梅', id_card_no: '11010519491231002X' },
    { id: '7f1f36a2-7a53-4a3e-9c26-0d4c0ce6ba02', name: '李雷', id_card_no: null },
  ]
  serve({
    ...staff,
    'GET /api/labor-persons': () => json({ records }),
    'GET /api/labor-fee-payments': () => json({ records: [], has_more: false }),
  })
  const { user } = openScreen(<IncomeRegister register={laborFees} />, manager)
  await user.click(await screen.findByRole('button', { name: '新增记录' }))
  const choose = async (name: RegExp) => {
    await user.click(screen.getByRole('combobox', { name: /目录/ }))
    await user.click(await screen.findByRole('option', { name }))
  }
  const typed = () => [/^收款人姓名/, /^身份证号/].map((name) => screen.getByLabelText<HTMLInputElement>(name).value)
  await choose(/韩梅/)
  expect(typed()).toEqual(['韩梅', '11010519491231002X'])
  await choose(/李雷/)
  expect(typed()).toEqual(['李雷', ''])
  await user.type(screen.getByLabelText(/^含税金额/), '30000')
  expect(screen.getByText('30%（速扣2,000.00）')).toBeTruthy()
  await user.click(screen.getByRole('switch'))
  expect(screen.queryByText('代扣税额')).toBeNull()
})

it('takes a pension of an earlier year', async () => {
  const sent = serve({
    ...staff,
    'GET /api/pension-payments': () => json({ records: [], has_more: false }),
    'POST /api/pension-payments': () => json({}),
  })
  const { user } = openScreen(<IncomeRegister register={pensionPayments} />, manager)
  await user.click(await screen.findByRole('button', { name: '新增年金领取' }))
  const month = screen.getByRole('textbox', { name: /^所属期/ })
  await user.clear(month)
  await user.type(month, '2024-3')
  await user.type(screen.getByLabelText(/^领取人姓名/), '韩梅')
  await user.type(screen.getByLabelText(/^月度领取金额/), '4000')
  await user.click(screen.getByRole('button', { name: '创建' }))
  await waitFor(() => expect(sent.find(({ method }) => method === 'POST')?.body).toMatchObject({ period: '2024-03' }))
})
