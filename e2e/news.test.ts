import { expect } from '@playwright/test'
import { colleague, found, person, signIn } from './people.ts'
import { test } from './product.ts'
import { bookkeeperOf } from './vouchers.ts'

test.use({ serviceWorkers: 'allow' })

test("a reviewer's decision is on the author's screen at once and leads to the voucher", async ({ page, product }) => {
  const owner = await person(product, 'owner@example.com')
  const workspaceId = await found(owner, '云起')
  const invitation = { workspaceId, email: 'li@example.com', role: 'finance_specialist' } as const
  const author = await colleague(product, owner, invitation)
  const { write } = await bookkeeperOf(author, workspaceId)
  const id = await write({ description: '销售台灯', debit: '1002', credit: '5001', amount: '100' })
  await author(`/api/journal-entries/${id}/submit-review`, {}, workspaceId)

  const line = page.waitForEvent('websocket')
  await signIn(page, 'li@example.com', '/journal-entries')
  await line
  await page.waitForLoadState('networkidle')
  await owner(`/api/journal-entries/${id}/reject`, { reason: '缺少发票' }, workspaceId)
  // Far less than the minute after which the count is read anyway.
  await expect(page.getByRole('button', { name: '通知 1 条未读' })).toBeVisible()
  await page.getByRole('button', { name: /^通知/ }).click()
  await page.getByRole('button', { name: /缺少发票/ }).click()
  await expect(page.getByRole('dialog', { name: /凭证详情/ }).getByText('已拒绝')).toBeVisible()
  await expect(page.getByText('全部已读')).toHaveCount(0)
  await page.keyboard.press('Escape')
  await expect(page.getByRole('button', { name: '通知', exact: true })).toBeVisible()
})

test('after a change of company the client starts without a network, and the first voucher can be typed', async ({
  page,
  context,
  product,
}) => {
  const owner = await person(product, 'offline@example.com')
  for (const company of ['离线甲公司', '离线乙公司']) await found(owner, company)
  await signIn(page, 'offline@example.com', '/journal-entries')
  const countFiles = () =>
    page.evaluate(async () => {
      const names = (await caches.keys()).filter((name) => name.includes('precache'))
      return (await Promise.all(names.map(async (name) => (await (await caches.open(name)).keys()).length))).at(0) ?? 0
    })
  await page.evaluate(() => navigator.serviceWorker.ready)
  const files = await countFiles()
  // As after a repair, which the worker outlives.
  await page.evaluate(async () => {
    for (const name of await caches.keys()) await caches.delete(name)
  })
  for (const company of ['离线甲公司', '离线乙公司']) {
    const accounts = page.waitForResponse(/\/api\/accounts$/)
    await page.goto('/workspace/select')
    await page.getByRole('button', { name: `进入工作区：${company}` }).click()
    await accounts
  }
  await page.waitForLoadState('networkidle')
  await expect.poll(countFiles, { timeout: 60_000 }).toBe(files)

  await context.setOffline(true)
  await page.goto('/journal-entries/new')
  await expect(page).toHaveTitle(/离线乙公司/)
  await page.getByLabel('摘要', { exact: true }).fill('断网时的房租')
  await page.keyboard.press('Tab')
  for (const text of ['1122', '', '100', '', '5001', '', '', '100']) {
    await page.keyboard.type(text)
    await page.keyboard.press('Enter')
  }
  await page.getByRole('button', { name: '保存凭证' }).click()
  await expect(page.getByRole('status').filter({ hasText: '离线模式' })).toContainText('1 条待同步')
  const health = await page.evaluate(() =>
    fetch('/health').then(
      () => 'answered',
      () => 'out of reach',
    ),
  )
  expect(health).toBe('out of reach')
  await context.setOffline(false)
  await expect(page.getByRole('row', { name: /断网时的房租/ })).toHaveCount(1)
})
