import { expect, type Page, test } from '@playwright/test'
import { type Product, startProduct } from './product.ts'

let product: Product
test.beforeAll(async () => {
  product = await startProduct()
})
test.afterAll(() => product.stop())

const password = '一个相当长的密码'

/** Registers somebody; the answer asks the service in their name. */
async function person(email: string) {
  let token = ''
  const ask = async (path: string, body?: object, workspace = '') => {
    const headers = {
      'content-type': 'application/json',
      authorization: `Bearer ${token}`,
      'x-workspace-id': workspace,
    }
    const request = { method: body ? 'POST' : 'GET', headers, body: JSON.stringify(body) }
    const response = await fetch(product.url + path, request)
    expect(response.ok, await response.clone().text()).toBe(true)
    return response.json()
  }
  await ask('/api/auth/send-register-code', { email })
  const [code] = /\d{6}/.exec(await product.mailTo(email)) ?? []
  await ask('/api/auth/register', { email, password, name: '测试', code, terms_accepted: true })
  token = (await ask('/api/auth/login', { email, password })).accessToken
  return ask
}

async function signIn(page: Page, email: string) {
  await page.goto(`${product.url}/auth?redirect=/journal-entries`)
  await page.getByLabel('邮箱').fill(email)
  await page.getByLabel('密码', { exact: true }).fill(password)
  await page.getByRole('button', { name: '登录', exact: true }).click()
  await expect(page.getByRole('button', { name: /^通知/ })).toBeVisible()
}

test("a reviewer's decision is on the author's screen at once and leads to the voucher", async ({ page }) => {
  const owner = await person('owner@example.com')
  const { workspace } = await owner('/api/workspaces', { name: '云起', jurisdiction_profile: { jurisdiction: 'CN' } })
  const { roles } = await owner('/api/workspace-roles', undefined, workspace.id)
  const role = roles.find(({ name }: { name: string }) => name === 'finance_specialist')
  await owner('/api/invitations/send', { email: 'li@example.com', role_id: role.id }, workspace.id)
  const [, token = ''] = /token=([^\s&]+)/.exec(await product.mailTo('li@example.com')) ?? []
  const author = await person('li@example.com')
  await author('/api/invitations/accept', { token })
  const accounts: { id: string; code: string }[] = await author('/api/accounts', undefined, workspace.id)
  const idOf = (code: string) => accounts.find((account) => account.code === code)?.id
  const lines = [
    { account_id: idOf('1002'), debit: '100', credit: '' },
    { account_id: idOf('5001'), debit: '', credit: '100' },
  ]
  const voucher = { date: new Date().toISOString().slice(0, 10), description: '销售台灯', lines }
  const { id } = await author('/api/journal-entries', voucher, workspace.id)
  await author(`/api/journal-entries/${id}/submit-review`, {}, workspace.id)

  const line = page.waitForEvent('websocket')
  await signIn(page, 'li@example.com')
  await line
  await page.waitForLoadState('networkidle')
  await owner(`/api/journal-entries/${id}/reject`, { reason: '缺少发票' }, workspace.id)
  // Far less than the minute after which the count is read anyway.
  await expect(page.getByRole('button', { name: '通知 1 条未读' })).toBeVisible({ timeout: 5000 })
  await page.getByRole('button', { name: /^通知/ }).click()
  await page.getByRole('button', { name: /缺少发票/ }).click()
  await expect(page.getByRole('dialog', { name: /凭证详情/ }).getByText('已拒绝')).toBeVisible()
  await expect(page.getByText('全部已读')).toHaveCount(0)
  await page.keyboard.press('Escape')
  await expect(page.getByRole('button', { name: '通知', exact: true })).toBeVisible()
})

test('the client starts without a network and shows what was last seen', async ({ page, context }) => {
  const owner = await person('offline@example.com')
  await owner('/api/workspaces', { name: '离线公司', jurisdiction_profile: { jurisdiction: 'CN' } })
  await signIn(page, 'offline@example.com')
  await page.evaluate(async () => {
    await navigator.serviceWorker.ready
    // As after a repair, which the worker outlives.
    for (const name of await caches.keys()) await caches.delete(name)
  })
  await page.goto(`${product.url}/accounts`)
  await expect(page.getByText('库存现金')).toBeVisible()
  await page.waitForLoadState('networkidle')

  await context.setOffline(true)
  await page.goto(`${product.url}/accounts`)
  await expect(page.getByText('库存现金')).toBeVisible()
  const health = await page.evaluate(() =>
    fetch('/health').then(
      () => 'answered',
      () => 'out of reach',
    ),
  )
  expect(health).toBe('out of reach')
  await context.setOffline(false)
})
