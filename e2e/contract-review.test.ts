import { expect } from '@playwright/test'
import { contractFile, contractTexts } from '#service/legal/review/samples/files.ts'
import { found, person, signIn } from './people.ts'
import { test } from './product.ts'

test('has a contract reviewed, asks about it and takes the report along', async ({ product, page }) => {
  await found(await person(product, 'review@example.com'), '杭州禾木家居贸易有限公司')
  await signIn(page, 'review@example.com', '/legal?tab=review')
  await page.getByRole('radio', { name: '甲方立场' }).click()
  const contract = await contractFile(contractTexts[0] ?? '', 'pdf')
  const upload = { name: contract.name, mimeType: contract.type, buffer: Buffer.from(await contract.arrayBuffer()) }
  await page.getByLabel('选择合同文件').setInputFiles(upload)

  await expect(page.getByText(/关键条款分析（6 项）/)).toBeVisible()
  await page.getByRole('combobox', { name: '验收条款的风险等级' }).click()
  await page.getByRole('option', { name: '注意' }).click()
  await expect(page.getByText('已调整 1 项风险等级')).toBeVisible()
  await page.getByRole('textbox', { name: '追问' }).fill('违约金怎么改？')
  await page.keyboard.press('Enter')
  await expect(page.getByText(/每日万分之五/).nth(1)).toBeVisible()
  await page.getByRole('button', { name: '确认审查' }).click()
  await expect(page.getByRole('button', { name: /采购合同.*已确认/ })).toBeVisible()

  const saved = page.waitForEvent('download')
  await page.getByRole('button', { name: '下载报告' }).click()
  expect((await saved).suggestedFilename()).toMatch(/^contract-review-棉麻四件套采购合同\.pdf-.*\.pdf$/)
  await page.reload()
  await expect(page.getByText('违约金怎么改？')).toBeVisible()
})
