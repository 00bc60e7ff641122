import { expect } from '@playwright/test'
import { accountingDay, addDays, type Day } from '#domain/dates.ts'
import { found, person, signIn } from './people.ts'
import { test } from './product.ts'

const company = '杭州禾木家居贸易有限公司'
const customer = '厦门浪屿优选商贸有限公司'

const textFile = (name: string, text: string) => ({ name, mimeType: 'text/plain', buffer: Buffer.from(text) })

const sale = (first: Day, second: Day) => `茶具礼盒销售合同
合同编号：XS-2026-7
甲方（卖方）：${company}
乙方（买方）：${customer}
第一条 货物
甲方向乙方供应茶具礼盒，合同总金额为人民币贰万元整（¥20,000.00）。
第二条 付款
乙方应于${first}前向甲方支付预付款12,000.00元。
乙方应于${second}前向甲方支付尾款8,000.00元。
第三条 违约责任
乙方逾期付款的，每逾期一日按合同总金额的3%向甲方支付违约金。
第四条 争议解决
争议由乙方所在地人民法院管辖。
`

test('follows a contract from its file to the letter that asks for the rest', async ({ product, page }) => {
  const owner = await person(product, 'legal@example.com')
  const id = await found(owner, company)
  const today = accountingDay(new Date())
  const [first, second] = [addDays(today, -40), addDays(today, -10)]
  const accounts: { id: string; code: string }[] = await owner('/api/accounts', undefined, id)
  await owner(
    '/api/bank-accounts',
    {
      account_name: '基本户',
      bank_name: '招商银行',
      account_number: '571900886610902',
      account_type: 'basic',
      currency: 'CNY',
      ledger_account_id: accounts.find(({ code }) => code === '1002')?.id,
    },
    id,
  )

  await signIn(page, 'legal@example.com', '/reconciliation')
  const dialog = page.getByRole('dialog')
  await page.getByRole('button', { name: '导入银行流水' }).click()
  await dialog.getByLabel('选择银行账户').selectOption('基本户 - 招商银行')
  const line = `交易日期,支出金额,收入金额,对方户名,摘要\n${first},,12000,${customer},预付款`
  await dialog.locator('input[type=file]').setInputFiles(textFile('明细.csv', line))
  await dialog.getByRole('button', { name: '开始导入' }).click()
  await expect(dialog.getByText(/成功: 1 条/)).toBeVisible()

  const contract = textFile('销售合同.txt', sale(first, second))
  await page.goto('/legal?tab=contracts')
  await page.getByRole('button', { name: '上传第一份合同' }).click()
  await page.getByLabel('合同文件').setInputFiles(contract)
  await expect(page.getByLabel('对方名称')).toHaveValue(customer)
  await page.getByRole('button', { name: '保存合同并生成提醒' }).click()
  const row = page.getByRole('row', { name: /茶具礼盒销售合同/ })
  await expect(row).toContainText('逾期 40 天 · 应收 ¥12,000.00')

  await row.getByText('茶具礼盒销售合同').click()
  await dialog.getByRole('button', { name: '分配此证据' }).first().click()
  await page.getByRole('button', { name: '确认并更新履约进度' }).click()
  await expect(dialog.getByRole('row', { name: /^预付款/ })).toContainText('资金 100%')
  await page.keyboard.press('Escape')
  await expect(row).toContainText('逾期 10 天 · 应收 ¥8,000.00')

  await row.getByRole('button', { name: /^催款/ }).click()
  await expect(dialog.getByLabel(/^欠款本金/)).toHaveValue('8,000.00')
  await dialog.getByRole('button', { name: '下一步' }).click()
  await dialog.getByRole('button', { name: '生成预览' }).click()
  const letter = page.waitForEvent('download')
  await dialog.getByRole('button', { name: '下载 PDF 并保存' }).click()
  expect((await letter).suggestedFilename()).toBe(`催款函_${customer}_第1封.pdf`)
  await expect(page.getByText(/催款函已保存，时效截止日/)).toBeVisible()
  await page.keyboard.press('Escape')

  await page.getByRole('tab', { name: '合同审查' }).click()
  await page.getByRole('radio', { name: '甲方立场' }).click()
  await page.getByLabel('选择合同文件').setInputFiles(contract)
  await expect(page.getByText('争议由乙方所在地人民法院管辖。')).toBeVisible()
})
