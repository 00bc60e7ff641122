/*
 * Takes one company through a bank reconciliation: vouchers are posted over the API, then the page
 * adds the account, imports a statement, matches it, and makes and saves the reconciliation. Books
 * and statement differ on purpose by a cheque and a fee, so the balances agree only after both are
 * adjusted. The figures in the statement, the vouchers and the closing balance depend on each
 * other and have to be changed together.
 */
import { expect } from '@playwright/test'
import { found, person, signIn } from './people.ts'
import { test } from './product.ts'
import { bookkeeperOf, lastYear, openLastYear } from './vouchers.ts'

/**
 * Three entries and a line of totals, which must not be imported as a fourth. The quoted amounts
 * contain commas, so splitting at commas alone would break them.
 */
const statement = `某某银行交易明细
交易日期,摘要,对方户名,支出金额,收入金额
${lastYear}-11-03,货款,杭州客户,,"1,000.00"
${lastYear}-11-18,办公用品,文具店,400.00,
${lastYear}-11-30,手续费,某某银行,5.00,
合计,,,405.00,"1,000.00"
`

test('proves that books and bank agree, from an empty page to the record that is kept', async ({ product, page }) => {
  const owner = await person(product, 'bank@example.com')
  const company = await found(owner, '杭州禾木家居')
  await openLastYear(owner, company)
  const { post } = await bookkeeperOf(owner, company)
  // The books end at 1,000.00 - 400.00 - 200.00 = 400.00, while the bank ends at 595.00.
  await post({ date: `${lastYear}-11-03`, description: '收到货款', debit: '1002', credit: '5001', amount: '1000.00' })
  await post({
    date: `${lastYear}-11-17`,
    description: '购买办公用品',
    debit: '5602',
    credit: '1002',
    amount: '400.00',
  })
  await post({ date: `${lastYear}-11-29`, description: '开出支票', debit: '5602', credit: '1002', amount: '200.00' })

  await signIn(page, 'bank@example.com', '/reconciliation')
  await page.getByText('添加银行账户').first().click()
  await page.getByLabel('账户名称').fill('基本户')
  await page.getByLabel('银行名称').fill('某某银行')
  await page.getByLabel('银行账号').fill('6222000011112222')
  await page.getByRole('combobox', { name: '对应银行存款科目' }).click()
  await page.getByRole('option', { name: /1002/ }).click()
  await page.getByRole('button', { name: '添加', exact: true }).click()

  await page.getByRole('button', { name: '导入银行流水' }).click()
  // A locator is looked up anew at each use, so this one also serves the dialogs that open later.
  const dialog = page.getByRole('dialog')
  const file = { name: '明细.csv', mimeType: 'text/csv', buffer: Buffer.from(statement) }
  await dialog.getByLabel('选择银行账户').selectOption('基本户 - 某某银行')
  await dialog.locator('input[type=file]').setInputFiles(file)
  await dialog.getByRole('button', { name: '开始导入' }).click()
  await expect(dialog.getByText(/成功: 3 条/)).toBeVisible()
  await page.keyboard.press('Escape')
  await page.getByRole('button', { name: '自动匹配' }).click()
  // The receipt and the office supplies match, although the latter were booked a day before the
  // bank's date. The fee has no voucher, and the cheque no line in the statement.
  await expect(page.getByText(/共匹配 2 条流水/)).toBeVisible()

  await page.getByRole('button', { name: '生成调节表' }).click()
  await dialog.getByRole('combobox', { name: '银行账户' }).click()
  await page.getByRole('option').click()
  await dialog.getByLabel('开始日期').fill(`${lastYear}-11-01`)
  await dialog.getByLabel('结束日期').fill(`${lastYear}-11-30`)
  // What the bank holds: 1,000.00 less 400.00 and its fee. The cheque hasn't reached it, the fee isn't booked yet.
  await dialog.getByLabel(/银行对账单余额/).fill('595.00')
  await dialog.getByRole('button', { name: '生成调节表' }).click()
  await expect(dialog.getByText('调节成功！调节后余额一致')).toBeVisible()
  // Both sides reach the same sum: the books 400.00 - 5.00 for the fee, the bank 595.00 - 200.00
  // for the cheque. Hence two rows.
  await expect(dialog.getByRole('row', { name: /调节后余额 .*395\.00/ })).toHaveCount(2)
  await dialog.getByRole('button', { name: '保存调节记录' }).first().click()
  await expect(page.getByText('调节记录已保存')).toBeVisible()
  await page.keyboard.press('Escape')
  await page.getByRole('tab', { name: '对账历史' }).click()
  await page.getByRole('button', { name: '查看详情' }).click()
  // The one item is the cheque over 200.00, read from the saved record and not from the form.
  await expect(dialog.getByText('企业已付，银行未付 (1笔)')).toBeVisible()
})
