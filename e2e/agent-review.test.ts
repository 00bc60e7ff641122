/*
 * Sends a contract to the agent as a text attachment, once without a network and once with it, and
 * then reads the review that comes back. The failed attempt must raise an alert and keep the
 * attachment in place, so the second press needs no new upload. The report is opened from the
 * conversation log and is first a region beside it; narrowing the same window turns it into a
 * dialog, which must close and open again.
 */
import { expect } from '@playwright/test'
import { found, person, signIn } from './people.ts'
import { test } from './product.ts'

/**
 * The clause on 5% a day without a cap is the one the report must quote, so its wording here and
 * in the expectations below has to change together.
 */
const contract = `采购合同
甲方：杭州禾木家居贸易有限公司
乙方：台州塑之源模具有限公司
第一条 标的：模具一套，总价人民币 100000 元。
第二条 违约责任：甲方逾期付款的，每日按合同总价的 5% 支付违约金，上不封顶。`

test('a contract that was cut off on its way is reviewed later, and its report stands beside the conversation', async ({
  page,
  product,
}) => {
  await found(await person(product, 'wang@example.com', '王会计'), '杭州禾木')
  await page.setViewportSize({ width: 1440, height: 900 })
  await signIn(page, 'wang@example.com', '/agent')
  const file = { name: '采购合同.txt', mimeType: 'text/plain', buffer: Buffer.from(contract) }
  await page.getByLabel('上传附件').setInputFiles(file)
  const files = page.getByRole('list', { name: '附件' })
  const send = page.getByRole('button', { name: '发送' })
  await expect(send).toBeEnabled()

  // The connection goes only after the send button is enabled, so it is the sending that fails and
  // not the choosing of the file.
  await page.context().setOffline(true)
  await send.click()
  await expect(page.getByRole('alert').filter({ hasText: '网络' })).toBeVisible()
  await expect(files).toContainText('采购合同.txt')
  await page.context().setOffline(false)
  await send.click()
  await expect(files).toBeHidden()

  const log = page.getByRole('log')
  await log.getByRole('button', { name: '查看审查详情' }).click()
  const report = page.getByRole('complementary', { name: '合同审查报告' })
  await expect(report).toContainText('每日按合同总价的 5% 支付违约金')
  // A screen's height is for the conversation, not for bars above it.
  expect((await log.getByText('采购合同.txt').boundingBox())?.y).toBeLessThan(200)

  // There is no reload here: the report that is already open has to change its form by itself.
  await page.setViewportSize({ width: 390, height: 844 })
  const dialog = page.getByRole('dialog', { name: '合同审查报告' })
  await expect(dialog).toContainText('每日按合同总价的 5% 支付违约金')
  await page.keyboard.press('Escape')
  await expect(dialog).toBeHidden()
  await log.getByRole('button', { name: '查看审查详情' }).click()
  await expect(dialog).toBeVisible()
})
