import { copyFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect } from '@playwright/test'
import { accountingDay } from '#domain/dates.ts'
import { phoneWindow, putPhoneBridgeOn } from '../tools/phone-shell/shell.ts'
import { fillCompany, ownerOfAll } from './all-pages.ts'
import { found, person, signIn } from './people.ts'
import { test } from './product.ts'

test.use(phoneWindow)

test('a waiting voucher is approved with three taps, and the list finds its place again', async ({ product, page }) => {
  await fillCompany(product)
  await putPhoneBridgeOn(page)
  await signIn(page, ownerOfAll)
  await page.getByRole('link', { name: /待审核凭证/ }).click()
  const vouchers = page.getByRole('list', { name: '凭证' }).getByRole('link')
  await vouchers.first().click()
  await page.getByRole('button', { name: '审核通过' }).click()
  await expect(page.getByRole('button', { name: '过账' })).toBeVisible()

  await page.getByRole('button', { name: '返回' }).click()
  await page.getByRole('tab', { name: '全部' }).click()
  await expect(page.getByText(/^共 \d+ 条$/)).toBeVisible()
  const top = (await vouchers.first().getAttribute('aria-label')) ?? ''
  await page.mouse.move(200, 600)
  await page.mouse.wheel(0, 4000)
  await expect(page.getByRole('link', { name: top, exact: true })).toHaveCount(0)
  // The rows change while the list moves: the one that is pressed is found by its name.
  const name = (await vouchers.nth(12).getAttribute('aria-label')) ?? ''
  await page.getByRole('link', { name, exact: true }).click()
  await expect(page.getByRole('heading', { level: 1 })).toHaveText('凭证详情')
  await page.getByRole('button', { name: '返回' }).click()
  await expect(page.getByRole('link', { name, exact: true })).toBeInViewport()

  await page.getByRole('button', { name: '上一个期间' }).click()
  await page.getByPlaceholder('搜索凭证号或摘要').fill('没有这样的凭证')
  await expect(page.getByText('暂无凭证记录')).toBeVisible()
  await page.getByRole('button', { name: '更多操作' }).click()
  const thisMonth = accountingDay(new Date()).slice(0, 7)
  await expect(page.getByText(`统计：${thisMonth}-01 至 `), 'the page has the same month').toBeVisible()
  await page.getByRole('button', { name: '返回' }).click()
  for (const link of ['查看全部', /待审核凭证/]) {
    await page.getByRole('link', { name: '经营概览' }).click()
    await page.getByRole('link', { name: link }).click()
    await expect(vouchers.first(), 'the last search hides nothing of what a link names').toBeVisible()
  }
})

test('a photographed receipt outlives the app, and its claim is handed in', async ({ product, context }) => {
  const email = 'li@example.com'
  await found(await person(product, email, '李会计'), '苏州邻居贸易')
  const page = await context.newPage()
  const shell = await putPhoneBridgeOn(page)
  shell.answers.picture = join(product.folder, 'receipt.png')
  copyFileSync('client/public/zelmora.png', shell.answers.picture)
  await signIn(page, email, '/expense-claims/create')
  await page.getByLabel('报销主题').fill('上海出差')
  await page.getByRole('button', { name: '添加费用' }).click()
  await page.getByLabel('金额').fill('980')
  await page.getByRole('button', { name: /上传发票/ }).click()
  await page.getByRole('button', { name: '拍照', exact: true }).click()
  await expect(page.getByRole('img', { name: '附件 1' })).toBeVisible()
  await page.close()

  const again = await context.newPage()
  await putPhoneBridgeOn(again)
  await again.goto('/expense-claims/create')
  await expect(again.getByRole('img', { name: '附件 1' })).toBeVisible()
  await again.getByRole('button', { name: '差旅费' }).click()
  await again.getByRole('button', { name: '保存', exact: true }).click()
  await again.getByRole('button', { name: /^保存草稿/ }).click()
  await again.getByRole('link', { name: '上海出差，李会计' }).click()
  await again.getByRole('button', { name: '提交审批' }).click()
  await expect(again.getByRole('button', { name: '驳回' })).toBeVisible()
})
