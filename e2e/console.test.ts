/*
 * Plays an operator and a customer at the same time, to see how what is done in the console
 * reaches somebody at work. Each has a browser context of their own, since two sessions in one
 * would replace each other. The first test bans a person. The second switches maintenance on and
 * off and suspends a company twice, while a voucher that was typed but not saved has to survive.
 */
import { expect } from '@playwright/test'
import { found, makeOperator, person, signIn } from './people.ts'
import { test } from './product.ts'

test('the first operator begins in the console, without a company, and bans somebody at work', async ({
  browser,
  page,
  product,
}) => {
  await person(product, 'boss@example.com', '周岚')
  await found(await person(product, 'guest@example.com', '李雷'), '云起科技')
  const told = await makeOperator(product, 'boss@example.com')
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
  // The ban shows as soon as the page is loaded again: the session no longer counts, and the guest
  // is back at the sign-in.
  await guest.reload()
  await guest.waitForURL(/\/auth/)

  // The operator has no company, yet can go to the main application and find the way back to the
  // console there.
  await page.getByRole('button', { name: '返回主应用' }).click()
  await page.getByRole('link', { name: '超管后台' }).click()
  await expect(page.getByRole('navigation', { name: '管理后台' })).toBeVisible()
})

test('maintenance stands before the pages and a suspension before the company, and nothing typed is lost', async ({
  browser,
  page,
  product,
}) => {
  await person(product, 'chief@example.com', '周岚')
  await found(await person(product, 'busy@example.com', '韩梅'), '星河贸易')
  await makeOperator(product, 'chief@example.com')
  const guest = await (await browser.newContext()).newPage()
  await signIn(guest, 'busy@example.com', '/journal-entries/new')
  const summary = guest.getByLabel('摘要', { exact: true })
  // Never saved, so it exists only in this page. The later checks for this value fail if a notice
  // throws the page away instead of covering it.
  await summary.fill('十二月房租')
  await signIn(page, 'chief@example.com')
  await page.getByRole('link', { name: '系统设置' }).click()
  const maintenance = page.getByRole('switch', { name: '维护模式' })

  await maintenance.click()
  await expect(page.getByText('维护中')).toBeVisible()
  const maintained = guest.getByRole('heading', { name: '系统维护中' })
  // What the page asks by itself may have told it already.
  await guest.getByRole('button', { name: '账簿查询' }).or(maintained).click()
  await expect(maintained).toBeVisible()
  // Signing out would lose the text, so the guest is asked first and chooses to stay.
  await guest.getByRole('button', { name: '退出登录' }).click()
  await guest.getByRole('button', { name: '继续编辑' }).click()
  await maintenance.click()
  await expect(page.getByText('维护中')).toBeHidden()
  await guest.getByRole('button', { name: '立即检查' }).click()
  await guest.getByRole('tab', { name: '新建凭证' }).click()
  await expect(summary).toHaveValue('十二月房租')

  await page.getByRole('link', { name: '租户', exact: true }).click()
  // Both helpers work on the list of companies and wait until it shows the new state, so the
  // guest's page is looked at only after the change.
  const suspend = async () => {
    await page.getByRole('button', { name: '星河贸易 的更多操作' }).click()
    await page.getByRole('menuitem', { name: '停用' }).click()
    await page.getByRole('button', { name: '确认' }).click()
    await expect(page.getByText('已停用', { exact: true })).toBeVisible()
  }
  const activate = async () => {
    await page.getByRole('button', { name: '启用' }).click()
    await page.getByRole('button', { name: '确认' }).click()
    await expect(page.getByText('已停用', { exact: true })).toBeHidden()
  }
  await suspend()
  // The guest has pressed nothing: the open page learns of the suspension by itself.
  await expect(guest.getByRole('heading', { name: '工作区已停用' })).toBeVisible()
  await activate()
  await guest.getByRole('button', { name: '立即检查' }).click()
  await expect(summary).toHaveValue('十二月房租')

  await suspend()
  // The clock has to be in place before the page loads, so that the timers started there obey it.
  await guest.clock.install()
  await guest.goto('/')
  await guest.waitForURL(/\/workspace\/select/)
  await expect(guest.getByRole('button', { name: '进入工作区：星河贸易' })).toBeDisabled()
  await expect(guest.getByText('该工作区已被平台停用，请联系客服')).toBeVisible()
  await activate()
  // Half a minute passes at once, and the page must notice the change without being loaded again.
  await guest.clock.fastForward(30_000)
  await expect(guest.getByRole('button', { name: '进入工作区：星河贸易' })).toBeEnabled()
})
