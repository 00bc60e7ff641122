import { execFileSync } from 'node:child_process'
import { expect } from '@playwright/test'
import { found, person, signIn } from './people.ts'
import { test } from './product.ts'

test('the first operator begins in the console, without a company, and bans somebody at work', async ({
  browser,
  page,
  product,
}) => {
  await person(product, 'boss@example.com', '周岚')
  await found(await person(product, 'guest@example.com', '李雷'), '云起科技')
  const told = execFileSync('npx', ['tsx', 'tools/operator.ts', 'boss@example.com'], {
    env: { ...process.env, DATA_DIR: product.folder },
    encoding: 'utf8',
  })
  expect(told).toContain('/admin')

  const guest = await (await browser.newContext()).newPage()
  await signIn(guest, 'guest@example.com')
  await signIn(page, 'boss@example.com')
  await page.getByRole('link', { name: '用户', exact: true }).click()
  await page.getByPlaceholder('搜索邮箱或姓名...').fill('guest')
  await page.getByRole('button', { name: 'guest@example.com 的更多操作' }).click()
  await page.getByRole('menuitem', { name: '封禁' }).click()
  await page.getByRole('button', { name: '确认' }).click()
  await expect(page.getByText('已封禁', { exact: true })).toBeVisible()
  await guest.reload()
  await guest.waitForURL(/\/auth/)

  await page.getByRole('button', { name: '返回主应用' }).click()
  await page.getByRole('link', { name: '超管后台' }).click()
  await expect(page.getByRole('navigation', { name: '管理后台' })).toBeVisible()
})
