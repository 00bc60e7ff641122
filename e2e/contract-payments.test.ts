import { expect } from '@playwright/test'
import { accountingDay } from '#domain/dates.ts'
import { found, person, signIn } from './people.ts'
import { test } from './product.ts'
import { bookkeeperOf } from './vouchers.ts'

test('proves a payment of a contract by its voucher, until that is taken back', async ({ product, page }) => {
  const owner = await person(product, 'contracts@example.com')
  const company = await found(owner, '杭州禾木家居')
  const day = accountingDay(new Date())
  const { post } = await bookkeeperOf(owner, company)
  await post({ date: day, description: '支付仓库押金', debit: '5602', credit: '1002', amount: '3000.00' })
  const draft = {
    title: '仓库租赁合同',
    contractType: 'rental',
    partyA: '杭州禾木家居',
    counterpartyName: '捷运仓储',
    amount: '3000',
    status: 'active',
    paymentPlan: [{ sequenceNo: 1, label: '押金', amount: '3000', expectedDate: day, direction: 'payable' }],
  }
  const saving = { arguments: { draft }, idempotency_key: crypto.randomUUID() }
  const { action_plan: plan } = await owner('/api/agent/tools/apply_contract_upsert/invoke', saving, company)
  const { action_plan: saved } = await owner(`/api/agent/action-plans/${plan.id}/confirm`, {}, company)

  const address = `/legal?tab=contracts&contractId=${saved.output_payload.contract_id}`
  await signIn(page, 'contracts@example.com', address)
  const payment = page.getByRole('row', { name: /^押金/ })
  await expect(payment).toContainText('会计 0%')
  await page.getByRole('button', { name: '分配此证据' }).click()
  await page.getByRole('button', { name: '确认并更新履约进度' }).click()
  await expect(payment).toContainText('会计 100%')

  const { entries } = await owner('/api/journal-entries', undefined, company)
  await owner(`/api/journal-entries/${entries[0].id}/unpost`, {}, company)
  await page.goto(address)
  await expect(payment).toContainText('会计 0%')
})
