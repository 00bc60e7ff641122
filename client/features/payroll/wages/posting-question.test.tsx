import { screen } from '@testing-library/react'
import { expect, it } from 'vitest'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { json, serve } from '#client/core/testing/service.ts'
import type { PayrollRecord } from '#domain/payroll/wages/api.ts'
import { PostingQuestion } from './posting-question.tsx'

it('names day, month of tax and sum before wages are posted, anew for another day, and books what was shown', async () => {
  const sent: unknown[] = []
  serve({
    'POST /api/payroll-records/payment': ({ body }) => {
      const { payment_date = '2027-01-10' } = body as { payment_date?: string }
      const isLater = payment_date > '2026-12-31'
      return json({
        payment_date,
        tax_month: payment_date.slice(0, 7),
        cost: isLater ? 'in its month' : 'with payment',
        gross_salary: '12000.00',
        income_tax: isLater ? '165.00' : '15.00',
        net_salary: '11835.00',
        without_opening: isLater ? [] : ['王芳', '李雷', '韩梅', '赵云'],
      })
    },
    'POST /api/payroll-records/post': ({ body }) => {
      sent.push(body)
      return json({ posted_count: 1, entry_number: '记-202612-0001' })
    },
  })
  const records = [{ id: 'w', period: '2026-12' }] as PayrollRecord[]
  const nothing = () => undefined
  const { user } = openScreen(
    <PostingQuestion period="2026-12" records={records} onDone={nothing} onClose={nothing} />,
    ['payroll:post'],
  )
  expect(await screen.findByText(/12月31日计提工资，1月10日发放工资/)).toBeTruthy()
  expect(screen.getByText('2027-01')).toBeTruthy()
  const day = screen.getByRole('textbox', { name: /发放日期/ })
  await user.clear(day)
  await user.type(day, '2026-12-31')
  expect(await screen.findByText('¥15.00')).toBeTruthy()
  expect(screen.getByText(/王芳、李雷、韩梅等 4 人.*请先在员工档案中填写/)).toBeTruthy()
  await user.click(screen.getByRole('button', { name: '过账' }))
  expect(sent).toMatchObject([{ payment_date: '2026-12-31', income_tax: '15.00' }])
})

it('keeps the day to be put right where the service refuses it', async () => {
  serve({
    'POST /api/payroll-records/payment': ({ body }) => {
      const { payment_date = '2026-12-31' } = body as { payment_date?: string }
      if (payment_date > '2027') return json({ code: 'VALIDATION_ERROR', message: '还没有到，请检查日期' }, 422)
      const sums = { gross_salary: '1.00', income_tax: '0.00', net_salary: '1.00' }
      return json({ ...sums, payment_date, tax_month: '2026-12', cost: 'with payment', without_opening: [] })
    },
  })
  const records = [{ id: 'w', period: '2026-12' }] as PayrollRecord[]
  const nothing = () => undefined
  const { user } = openScreen(
    <PostingQuestion period="2026-12" records={records} onDone={nothing} onClose={nothing} />,
    ['payroll:post'],
  )
  const day = await screen.findByRole('textbox', { name: /发放日期/ })
  await user.clear(day)
  await user.type(day, '2062-12-31')
  expect(await screen.findByText('还没有到，请检查日期')).toBeTruthy()
  expect(screen.getByRole('button', { name: '过账' })).toHaveProperty('disabled', true)
  await user.clear(day)
  await user.type(day, '2026-12-30')
  expect(await screen.findByText('2026-12')).toBeTruthy()
})
