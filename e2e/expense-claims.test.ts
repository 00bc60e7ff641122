import { expect } from '@playwright/test'
import { fillRegistration, found, invite, person, signIn } from './people.ts'
import { test } from './product.ts'

test.use({ viewport: { width: 390, height: 844 }, hasTouch: true })

test('an invited employee begins with a claim, and gets the money back', async ({ page, browser, product }) => {
  const owner = await person(product, 'owner@example.com', '王芳')
  const workspaceId = await found(owner, '远行有限公司')
  const link = await invite(product, owner, { workspaceId, email: 'guest@example.com', role: 'employee' })

  await page.goto(link.pathname + link.search)
  await page.getByRole('button', { name: '注册新账号接受邀请' }).click()
  await fillRegistration(page, product, 'guest@example.com')
  await expect(page.getByRole('heading', { level: 1 })).toHaveText('员工中心')
  await page.getByRole('button', { name: '菜单' }).click()
  const menu = page.getByRole('dialog', { name: '全部功能' }).getByRole('link')
  await expect(menu).toHaveText(['员工中心', '费控报销', '设置', '帮助中心'])
  await menu.filter({ hasText: '费控报销' }).click()

  await page.getByRole('link', { name: '新建报销', exact: true }).click()
  await page.getByLabel('报销主题').fill('上海出差')
  await page.getByRole('button', { name: '添加费用' }).click()
  await page.getByLabel('金额').fill('553.5')
  await page.getByRole('button', { name: '差旅费' }).click()
  await page.getByRole('button', { name: '保存', exact: true }).click()
  await page.getByRole('button', { name: '保存草稿' }).click()
  await page.getByRole('link', { name: '上海出差' }).click()
  await page.getByRole('button', { name: '提交审批' }).click()
  await expect(page.getByText('已提交审批')).toBeVisible()

  const desk = await (await browser.newContext({ viewport: { width: 1440, height: 900 }, hasTouch: false })).newPage()
  await signIn(desk, 'owner@example.com', '/expense-claims')
  for (const step of ['通过', '确认报销']) {
    await desk.getByText('上海出差').click()
    await desk.getByRole('dialog').getByRole('button', { name: step, exact: true }).click()
    await expect(desk.getByRole('dialog')).toBeHidden()
  }
  await page.reload()
  await expect(page.getByText('已报销', { exact: true }).last()).toBeVisible()
})
