import { expect, type Page, test } from '@playwright/test'
import { type Product, startProduct } from './product.ts'

let product: Product
test.beforeAll(async () => {
  product = await startProduct()
})
test.afterAll(() => product.stop())

async function register(page: Page) {
  await page.goto(`${product.url}/register`)
  await page.getByLabel('显示名称').fill('王会计')
  await page.getByLabel('邮箱').fill('wang@example.com')
  await page.getByLabel('密码', { exact: true }).fill('一个相当长的密码')
  await page.getByLabel('确认密码').fill('一个相当长的密码')
  await page.getByRole('checkbox').check()
  await page.getByRole('button', { name: '获取验证码' }).click()
  await page.getByLabel('验证码').waitFor()
  const [code = ''] = /\d{6}/.exec(await product.mailTo('wang@example.com')) ?? []
  await page.getByLabel('验证码').fill(code)
  await page.getByRole('button', { name: '完成注册' }).click()
  await page.getByRole('button', { name: '创建新工作区' }).click()
  await page.getByLabel(/工作区名称/).fill('苏州邻居贸易')
  await page.getByRole('button', { name: '创建并进入工作区' }).click()
  await page.getByRole('button', { name: '稍后填写', exact: true }).click()
}

test('Enter never opens what was found for other words', async ({ page }) => {
  await register(page)
  const words = page.getByRole('combobox', { name: '全局搜索' })
  await page.getByRole('button', { name: '打开全局搜索' }).click()
  await words.fill('1002')
  const found = page.getByRole('option', { name: /1002 银行存款/ })
  await expect(found).toBeVisible()

  let answer = () => {}
  const answered = new Promise<void>((resolve) => {
    answer = resolve
  })
  await page.route('**/api/search?*', async (route) => {
    await answered
    await route.continue()
  })
  await words.fill('1001')
  await words.press('Enter')
  await expect(words).toBeVisible()
  answer()
  await expect(page.getByRole('option', { name: /1001 库存现金/ })).toHaveAttribute('aria-selected', 'true')
  await words.press('Enter')
  await expect(page).toHaveURL(/\/accounts\?id=/)
})

test('an interrupted voucher is still there after the ledger, a search and a look at the other companies', async ({
  page,
}) => {
  await register(page)
  const tab = (name: string) => page.getByRole('tab', { name: new RegExp(name) })
  await page.getByRole('button', { name: '打开新标签页' }).click()
  await page.getByRole('menuitem', { name: '新建凭证' }).click()
  const summary = page.getByLabel('摘要', { exact: true })
  await summary.fill('十二月房租')

  await page.getByRole('button', { name: '账簿查询' }).click()
  await expect(page).toHaveURL(/\/ledger$/)
  await expect(summary).toBeHidden()
  await page.keyboard.press('Control+k')
  await page.getByRole('combobox', { name: '全局搜索' }).fill('会计科目')
  await page.getByRole('option', { name: '会计科目', exact: true }).click()
  await expect(page).toHaveURL(/\/accounts$/)

  await page.getByRole('button', { name: /王会计/ }).click()
  await page.getByRole('menuitem', { name: '切换工作区' }).click()
  await expect(page.getByRole('heading', { name: '选择工作区' })).toBeVisible()
  await page.goBack()
  await tab('新建凭证').click()
  await expect(summary).toHaveValue('十二月房租')

  await tab('总账').click({ button: 'right' })
  await page.getByRole('menuitem', { name: '关闭其他标签' }).click()
  await page.getByRole('button', { name: '继续编辑' }).click()
  await expect(tab('科目管理')).toHaveCount(0)
  await page.getByRole('button', { name: '关闭标签 新建凭证' }).click()
  await page.getByRole('button', { name: '放弃更改' }).click()
  await page.reload()
  await expect(tab('总账')).toHaveAttribute('aria-selected', 'true')
  await expect(page.getByRole('tab')).toHaveCount(2)
})
