import { expect } from '@playwright/test'
import { colleague, found, person, signIn } from './people.ts'
import { test } from './product.ts'
import { bookkeeperOf } from './vouchers.ts'

test('shows what a colleague does, while somebody ticks and types', async ({ page, product }) => {
  const owner = await person(product, 'owner@example.com', '王芳')
  const workspaceId = await found(owner, '云起科技')
  await colleague(product, owner, { workspaceId, email: 'li@example.com', role: 'admin' }, '李雷')
  const { write } = await bookkeeperOf(owner, workspaceId)
  const voucher = { debit: '1002', credit: '2241', amount: '100.00' }
  const [first] = [await write({ ...voucher, description: '第一张' })]

  await signIn(page, 'li@example.com', '/journal-entries')
  const row = (text: string) => page.getByRole('row').filter({ hasText: text })
  await expect(row('第一张')).toBeVisible()
  await row('第一张').getByRole('checkbox').click()
  await page.waitForTimeout(2000)

  await write({ ...voucher, description: '第二张' })
  await expect(row('第二张')).toBeVisible({ timeout: 5000 })
  await expect(row('第一张').getByRole('checkbox')).toBeChecked()
  await owner(`/api/journal-entries/${first}/submit-review`, {}, workspaceId)
  await expect(row('第一张').getByText('待审核')).toBeVisible({ timeout: 5000 })
})
