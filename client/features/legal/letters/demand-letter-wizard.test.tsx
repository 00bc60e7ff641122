/*
 * Drives the wizard as a user would, against a served set of answers, and checks both what the
 * screen shows and what was sent. The first test walks all three steps to the stored letter, the
 * second looks at a company outside the mainland, and the third fills the form from an overdue
 * debt. Since savePdf is replaced, no PDF is drawn here: only the file name is recorded.
 */
import { screen } from '@testing-library/react'
import { expect, it, vi } from 'vitest'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { json, serve } from '#client/core/testing/service.ts'
import { accountingDay, addDays } from '#domain/dates.ts'
import { DemandLetterWizard } from './demand-letter-wizard.tsx'

/**
 * Mocks are moved above the imports, so the array that the factory uses has to be hoisted with
 * them.
 */
const saved = vi.hoisted(() => [] as string[])
vi.mock('#client/core/files/export-table.ts', () => ({ savePdf: async (name: string) => saved.push(name) }))

const press = (name: string) => screen.getByRole('button', { name })
const advice = {
  recommendation: { title: '申请支付令', description: '最快', cost: '¥50.00' },
  limitation_info: { reminder: '三年' },
}

it('freezes the interest at the preview, and keeps the letter with the figures that it demands', async () => {
  const sent = serve({
    'GET /api/demand-letters/legal-path': () => json(advice),
    'POST /api/demand-letters/generate': () => json({ content: '# 催款函\n\n请付款', interest: '100.00' }),
    'POST /api/demand-letters': () =>
      json({ id: 'l1', debt_amount: '10100.00', limitation_deadline: '2029-12-23', has_lapsed: false }),
  })
  const { user } = openScreen(<DemandLetterWizard onClose={() => undefined} />)
  await user.click(press('下一步'))
  // One message for each field that the first step demands: debtor, principal and reason.
  expect(screen.getAllByText('请填写此项')).toHaveLength(3)
  const type = (label: RegExp, text: string) => user.type(screen.getByLabelText(label), text)
  await type(/^债务方名称/, '甲公司')
  await type(/^欠款本金/, '10,000')
  await type(/^欠款原因/, '货款')
  expect(screen.queryByText('请填写此项')).toBeNull()
  // Typed key by key: the second point is refused, which leaves 3.65 and later sends 0.0365.
  await type(/^年利率/, '3.6.5')
  // The start is counted back from today, so the sum holds on whichever day the test runs: 10,000
  // × 0.0365 × 100 / 365 = 100.00.
  await type(/^利息起算日/, addDays(accountingDay(new Date()), -100))
  expect(screen.getByText(/≈ ¥100.00 \(按 ACT\/365 计算，仅供参考\)/)).toBeTruthy()
  expect(await screen.findByText('推荐维权路径：申请支付令')).toBeTruthy()

  await user.click(press('下一步'))
  await user.click(screen.getByRole('radio', { name: '第2封：正式警告' }))
  await user.click(press('生成预览'))
  expect(await screen.findByText('本金：¥10,000.00 + 利息：¥100.00')).toBeTruthy()
  await user.click(press('下载 PDF 并保存'))
  // The record is sent only after the file has been written, so the last request has to be waited
  // for.
  await vi.waitFor(() => expect(sent.at(-1)?.path).toBe('/api/demand-letters'))
  expect(sent.at(-1)?.body).toMatchObject({
    principal: '10,000',
    interest: '100.00',
    interest_rate: '0.0365',
    letter_number: 2,
    generated_content: '# 催款函\n\n请付款',
  })
  expect(saved).toEqual(['催款函_甲公司_第2封'])
})

// No answers are needed: without a principal the legal path isn't asked for, and without
// permissions neither are the bank accounts.
it('says first that it is about renminbi where the company keeps other money', () => {
  serve({})
  const company = { jurisdiction_profile: { jurisdiction: 'HK', functional_currency: 'HKD' } }
  const { container } = openScreen(<DemandLetterWizard onClose={() => undefined} />, [], { company })
  expect(container.textContent).toMatch(/^依据中国内地法律，金额为人民币/)
  expect(screen.getByLabelText(/^欠款本金（人民币元）/)).toBeTruthy()
})

it('takes over what is overdue by contract', async () => {
  const debt = {
    obligation_id: 'd1',
    debtor_name: '厦门浪屿',
    contract_title: '茶具经销合同',
    contract_number: 'HT-9',
    amount: '400.00',
    due_date: '2026-12-01',
    last_due_date: '2027-02-01',
  }
  // It has no account type, so it is chosen as the first account in yuan and not as the basic one.
  const account = { id: 'b', bank_name: '工商银行杭州分行', account_number: '1202020209900012345', currency: 'CNY' }
  const sent = serve({
    'GET /api/bank-accounts': () => json([{ ...account, account_holder: '禾木家居有限公司' }]),
    'GET /api/demand-letters/debts': () => json({ debts: [debt] }),
    'GET /api/demand-letters/legal-path': () => json(advice),
  })
  const { user } = openScreen(<DemandLetterWizard onClose={() => undefined} />, ['entries:view'])
  await user.click(await screen.findByRole('combobox', { name: '从逾期应收款带入' }))
  await user.click(await screen.findByRole('option', { name: /厦门浪屿 · ¥400.00/ }))
  expect(screen.getByLabelText(/^债务方名称/)).toHaveProperty('value', '厦门浪屿')
  // Interest starts on the day after the debt fell due.
  expect(screen.getByLabelText(/^利息起算日/)).toHaveProperty('value', '2026-12-02')
  // The order of the parameters is the order in which the query is put together in
  // useDemandLetterLegalPath.
  await vi.waitFor(() =>
    expect(sent.at(-1)?.path).toContain('due_date=2026-12-01&last_due_date=2027-02-01&interest_start_date=2026-12-02'),
  )
  await user.click(press('下一步'))
  expect(screen.getByText('¥400.00 · 厦门浪屿')).toBeTruthy()
  expect(screen.getByLabelText(/^收款账号/)).toHaveProperty('value', account.account_number)
})
