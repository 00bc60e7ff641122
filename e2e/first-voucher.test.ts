import { expect, type Page } from '@playwright/test'
import { fillRegistration, found, person, signIn } from './people.ts'
import { test } from './product.ts'

/** Types a line from the account's field on; Enter leads from field to field. */
async function typeLine(page: Page, account: string, debit: string, credit: string) {
  for (const text of [account, '', debit, credit]) {
    await page.keyboard.type(text)
    await page.keyboard.press('Enter')
  }
}

test.use({ serviceWorkers: 'allow' })

test('a new company books its first sale, and finds it again after a restart', async ({ page, browser, product }) => {
  await page.goto('/register')
  await fillRegistration(page, product, 'li@example.com')
  await page.getByRole('button', { name: '创建新工作区' }).click()
  await page.getByLabel(/工作区名称/).fill('杭州云起科技')
  await page.getByRole('button', { name: '创建并进入工作区' }).click()
  await page.getByRole('button', { name: '稍后填写', exact: true }).click()
  await page.getByRole('button', { name: '凭证管理', exact: true }).click()

  await page
    .getByRole('button', { name: /新建(第一张)?凭证/ })
    .first()
    .click()
  await page.getByLabel('摘要', { exact: true }).fill('销售服务')
  await page.keyboard.press('Tab')
  await typeLine(page, '1122', '1130', '')
  await typeLine(page, '5001', '', '1000')
  await typeLine(page, '应交税费', '', '129.99')
  await expect(page.getByText('差额: 0.01')).toBeVisible()
  await expect(page.getByRole('button', { name: '保存凭证' })).toBeDisabled()
  await page.getByLabel('第 3 行贷方金额').fill('130')
  await page.getByRole('button', { name: '保存凭证' }).press('Enter')

  // The new voucher opens by itself, with a slip that is put right before it goes on.
  await expect(page.getByRole('dialog', { name: /凭证详情/ })).toBeVisible()
  await page.getByRole('button', { name: '编辑' }).click()
  await page.getByRole('textbox', { name: '摘要', exact: true }).fill('销售服务给首位客户')
  await page.getByRole('button', { name: '保存凭证' }).click()

  const row = page.getByRole('row', { name: /首位客户/ })
  await expect(row).toContainText('¥1,130.00')
  await expect(row).toContainText('草稿')
  await row.getByRole('button', { name: '提交' }).click()
  await row.getByRole('button', { name: '拒绝' }).click()
  await page.getByLabel('拒绝原因').fill('缺少合同')
  await page.getByRole('button', { name: '确认拒绝' }).click()
  await expect(row).toContainText('已拒绝')
  await row.getByRole('button', { name: '编辑' }).click()
  await expect(page.getByText('拒绝原因：缺少合同')).toBeVisible()
  await page.getByRole('button', { name: '保存凭证' }).click()
  for (const [step, status] of [
    ['提交', '待审核'],
    ['通过', '已审核'],
    ['过账', '已过账'],
  ]) {
    await row.getByRole('button', { name: step }).click()
    await expect(row).toContainText(status ?? '')
  }

  await page.goto('/ledger')
  await expect(page.getByRole('row', { name: /主营业务收入/ })).toContainText('¥1,000.00')

  // The connection fails before the next one is saved, which is put right before it is sent.
  await page.goto('/journal-entries/new')
  await page.getByLabel('摘要', { exact: true }).fill('提现')
  await page.keyboard.press('Enter')
  await typeLine(page, '1001', '500', '')
  await typeLine(page, '1002', '', '500')
  await page.context().setOffline(true)
  await page.keyboard.press('Enter')
  await page.getByRole('button', { name: '编辑新凭证“提现”' }).click()
  await page.getByRole('textbox', { name: '摘要', exact: true }).fill('提取备用金')
  await page.keyboard.press('Control+Enter')
  await expect(page.getByRole('region', { name: '待同步的凭证' })).toContainText('提取备用金')
  await page.context().setOffline(false)
  await expect(page.getByRole('row', { name: /提取备用金/ })).toContainText('草稿')
  await expect(page.getByRole('region', { name: '待同步的凭证' })).toBeHidden()

  await product.restart()
  await page.goto('/journal-entries')
  await expect(row).toContainText('已过账')

  const neighbour = await (await browser.newContext()).newPage()
  await found(await person(product, 'wang@example.com'), '苏州邻居贸易')
  await signIn(neighbour, 'wang@example.com', '/journal-entries')
  await expect(neighbour.getByText('还没有凭证')).toBeVisible()
  await neighbour.goto('/ledger')
  await expect(neighbour.getByText('暂无数据')).toBeVisible()
})
