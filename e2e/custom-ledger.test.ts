import { expect } from '@playwright/test'
import { found, person, signIn } from './people.ts'
import { test } from './product.ts'
import { bookkeeperOf } from './vouchers.ts'

test('makes a ledger from a template, changes it, and writes over nobody’s later version', async ({
  product,
  page,
  context,
}) => {
  const owner = await person(product, 'ledgers@example.com')
  const company = await found(owner, '杭州禾木家居')
  const { post } = await bookkeeperOf(owner, company)
  await post({ description: '销售商品', debit: '1002', credit: '5001', amount: '1200.00' })

  await signIn(page, 'ledgers@example.com', '/custom-ledgers')
  await page.getByRole('button', { name: '新建个性账本' }).first().click()
  const dialog = page.getByRole('dialog')
  await dialog.getByRole('button', { name: '预览现金流稳定性' }).click()
  await expect(dialog.getByText('¥1,200.00').first()).toBeVisible()
  await dialog.getByRole('textbox', { name: '个性账本名称' }).fill('现金月报')
  await dialog.getByRole('button', { name: '保存草稿并确认' }).click()
  await dialog.getByRole('button', { name: '确认执行' }).click()
  await dialog.getByRole('button', { name: '查看新建个性账本' }).click()
  await expect(page.getByText('¥1,200.00').first()).toBeVisible()

  await page.getByRole('button', { name: '编辑这个账本' }).click()
  await expect(page.getByRole('textbox', { name: '名称', exact: true })).toHaveValue('现金月报')
  const elsewhere = await context.newPage()
  await elsewhere.goto(page.url())

  const saveAs = async (editor: typeof page, name: string) => {
    await editor.getByRole('textbox', { name: '名称', exact: true }).fill(name)
    await editor.getByRole('button', { name: '保存并查看改动' }).click()
  }
  await expect(elsewhere.getByRole('textbox', { name: '名称', exact: true })).toHaveValue('现金月报')
  await saveAs(page, '现金周报')
  await page.getByRole('button', { name: '确认执行' }).click()
  await expect(page.getByRole('button', { name: '打开账本' })).toBeVisible()

  await saveAs(elsewhere, '旧的月报')
  await expect(elsewhere.getByText(/已被保存为第 2 版，您编辑的是第 1 版/).first()).toBeVisible()
  const { views } = await owner('/api/custom-ledger-views', undefined, company)
  expect(views).toMatchObject([{ name: '现金周报', latest_version: 2 }])
})
