import { type Browser, expect, type Page } from '@playwright/test'
import { colleague, found, person, signIn } from './people.ts'
import { type Product, test } from './product.ts'

/** A company of one person, who has taken a colleague in as its administrator. */
async function company(product: Product, name: string, ownerEmail: string, admin: { email: string; name: string }) {
  const owner = await person(product, ownerEmail, '王芳')
  const workspaceId = await found(owner, name)
  await colleague(product, owner, { workspaceId, email: admin.email, role: 'admin' }, admin.name)
  return owner
}

/** Signs in on a machine of their own and opens the company's profile for editing. */
async function editProfile(browser: Browser, email: string): Promise<Page> {
  const page = await (await browser.newContext()).newPage()
  await signIn(page, email, '/settings/workspace/general')
  await page.getByRole('button', { name: '编辑', exact: true }).click()
  return page
}

const save = (page: Page) => page.getByRole('button', { name: '保存', exact: true }).click()

test('two colleagues edit one profile at once, until one of them may no longer', async ({ browser, product }) => {
  const owner = await company(product, '云起科技', 'owner@example.com', { email: 'li@example.com', name: '李雷' })

  const [mine, theirs] = await Promise.all([
    editProfile(browser, 'owner@example.com'),
    editProfile(browser, 'li@example.com'),
  ])
  await mine.getByLabel(/法定代表人/).fill('王芳')
  await theirs.getByLabel(/企业全称/).fill('杭州云起科技有限公司')
  await save(mine)
  await expect(mine.getByText('工作区信息已更新')).toBeVisible()
  await save(theirs)
  await expect(theirs.getByText('工作区信息已更新')).toBeVisible()
  await expect(theirs.getByLabel(/法定代表人/)).toHaveValue('王芳')
  await mine.reload()
  await expect(mine.getByLabel(/企业全称/)).toHaveValue('杭州云起科技有限公司')
  await expect(mine.getByLabel(/法定代表人/)).toHaveValue('王芳')

  await theirs.getByRole('button', { name: '编辑', exact: true }).click()
  await theirs.getByLabel(/法定代表人/).fill('李雷')
  await mine.goto('/settings/workspace/members')
  await mine.getByRole('combobox', { name: '李雷 的角色' }).click()
  await mine.getByRole('option', { name: '查看者' }).click()
  await expect(mine.getByText('角色已更新')).toBeVisible()
  await save(theirs)
  await expect(theirs.getByText('当前角色没有该操作的权限')).toBeVisible()
  const [saved] = await owner('/api/workspaces')
  expect(saved.legal_representative).toBe('王芳')
})

test('somebody picks an address by keyboard, and is led out when removed meanwhile', async ({ browser, product }) => {
  await company(product, '远山贸易', 'boss@example.com', { email: 'han@example.com', name: '韩梅' })

  const theirs = await editProfile(browser, 'han@example.com')
  await theirs.getByRole('combobox', { name: /按省/ }).first().click()
  for (const region of ['北京市', '东城区', '东华门街道']) {
    await expect(theirs.getByRole('option', { name: region, selected: true })).toBeVisible()
    await theirs.keyboard.press('Enter')
  }
  await expect(theirs.getByRole('textbox', { name: /登记住所/ })).toHaveValue('北京市东城区东华门街道')

  const mine = await editProfile(browser, 'boss@example.com')
  await mine.goto('/settings/workspace/members')
  await mine.getByRole('button', { name: '移除 韩梅' }).click()
  await mine.getByRole('button', { name: '移除', exact: true }).click()
  await expect(mine.getByText('成员已移除')).toBeVisible()
  await save(theirs)
  await expect(theirs.getByText('您已不能访问工作区「远山贸易」')).toBeVisible()
  await expect(theirs.getByText('您还没有任何工作区')).toBeVisible()
})

test('the editor of roles scrolls no further than its permissions', async ({ page, product }) => {
  await found(await person(product, 'owner@example.com'), '云起科技')
  await page.setViewportSize({ width: 1280, height: 600 })
  await signIn(page, 'owner@example.com', '/settings/workspace/members')
  await page.getByRole('button', { name: '新建角色' }).click()
  await page.getByLabel('角色代码').hover()
  await page.mouse.wheel(0, 20_000)
  await expect(page.getByRole('button', { name: '保存角色' })).toBeInViewport()
  await expect(page.getByRole('group', { name: /权限点/ })).toBeInViewport({ ratio: 0.3 })
})
