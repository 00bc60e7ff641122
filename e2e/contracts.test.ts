import { expect } from '@playwright/test'
import { found, person, signIn } from './people.ts'
import { test } from './product.ts'

const lease = (number: number) =>
  `仓库租赁合同
合同编号：ZL-${number}
甲方：捷运仓储有限公司
乙方：远行有限公司
租金总额为人民币壹拾贰万元整（¥120,000.00）。
租赁期限自2026年1月1日起至2036年12月31日止。`

test('a company keeps its contracts from their files, and goes on where it has left', async ({ page, product }) => {
  const owner = await person(product, 'owner@example.com')
  await found(owner, '远行有限公司')
  const file = (name: string, text: string) => ({ name, mimeType: 'text/plain', buffer: Buffer.from(text) })
  await signIn(page, 'owner@example.com', '/legal?tab=contracts')

  await page.getByRole('button', { name: '上传第一份合同' }).click()
  await page.getByRole('textbox', { name: '备注' }).fill('原件在保险柜')
  await page.getByLabel('合同文件').setInputFiles(file('租赁.txt', lease(1)))
  await expect(page.getByLabel('对方名称')).toHaveValue('捷运仓储有限公司')
  await page.getByRole('button', { name: '保存合同并生成提醒' }).click()
  await page.getByText('仓库租赁合同').click()
  const sheet = page.getByRole('dialog')
  await expect(sheet.getByText('原件在保险柜')).toBeVisible()
  await sheet.getByRole('tab', { name: '文件' }).click()
  await expect(sheet.getByText('租赁.txt')).toBeVisible()
  await page.keyboard.press('Escape')

  await page.getByRole('button', { name: '批量上传' }).click()
  const files = [file('二.txt', lease(2)), file('报价单.txt', '报价单')]
  await page.getByLabel('合同文件').last().setInputFiles(files)
  await expect(page.getByText('识别进度：2/2')).toBeVisible()
  await page.reload()
  await page.getByRole('button', { name: '批量上传' }).click()
  await expect(page.getByText('失败：缺少合同名称、对方名称')).toBeVisible()
  await page.getByRole('button', { name: '核对' }).click()
  await expect(page.getByRole('dialog', { name: '核对录入内容' })).toContainText('合同编号ZL-2')
  await page.keyboard.press('Escape')
  await page.getByRole('button', { name: '确认录入' }).click()
  await expect(page.getByText('已录入')).toBeVisible()
  await page.keyboard.press('Escape')
  await expect(page.getByRole('row', { name: /ZL-[12]/ })).toHaveCount(2)
})
