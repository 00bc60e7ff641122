import { expect } from '@playwright/test'
import writeWorkbook from 'write-excel-file/node'
import { found, person, signIn } from './people.ts'
import { test } from './product.ts'

/** As other programs write a table of balances: titles above, a heading in two rows, totals on the accounts above. */
const balances = [
  ['科目余额表'],
  ['编制单位：杭州禾木', null, '2025年12月'],
  ['科目代码', '科目名称', '本期发生额', null, '期末余额', null],
  [null, null, '借方', '贷方', '借方', '贷方'],
  [1001, '库存现金', 300, 120, 1234.5, null],
  [1002, '银行存款', 9000, 8000, 98765.5, null],
  [1122, '应收账款—西湖家居', 0, 0, 12000, null],
  [1122, '应收账款—钱塘贸易', 0, 0, 8000.1, null],
  [1405, '库存商品', 0, 0, 40000, null],
  [2202, '应付账款', 0, 0, null, 30000.1],
  [3001, '实收资本', 0, 0, null, 130000],
  ['合计', null, 9300, 8120, 160000.1, 160000.1],
]

test('takes over the balances of another program from its own workbook', async ({ product, page }) => {
  const owner = await person(product, 'books@example.com')
  await found(owner, '杭州禾木家居')
  await signIn(page, 'books@example.com', '/opening-balances')

  await page.getByRole('button', { name: '从其他账套导入' }).click()
  const dialog = page.getByRole('dialog', { name: '导入期初余额' })
  await dialog.getByRole('textbox', { name: '建账基准日' }).fill('2025-12-31')
  const file = {
    name: '科目余额表.xlsx',
    mimeType: 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet',
    buffer: await writeWorkbook(balances).toBuffer(),
  }
  await dialog.locator('input[type=file]').setInputFiles(file)
  await dialog.getByRole('button', { name: '解析文件' }).click()
  await expect(dialog.getByText('借贷平衡: 借方 ¥160,000.10 = 贷方 ¥160,000.10')).toBeVisible()
  await dialog.getByRole('button', { name: '确认导入' }).click()

  await expect(dialog).toBeHidden()
  await expect(page.getByRole('textbox', { name: '1122 应收账款 借方余额' })).toHaveValue('20,000.10')
  await page.getByRole('button', { name: '从其他账套导入' }).click()
  await expect(dialog.getByRole('button', { name: '选择 .xlsx 或 CSV 文件' })).toBeEnabled()
})
