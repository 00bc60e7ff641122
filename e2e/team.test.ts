import { type Browser, expect, type Page, test } from '@playwright/test'
import { type Product, startProduct } from './product.ts'

let product: Product
test.beforeAll(async () => {
  product = await startProduct()
})
test.afterAll(() => product.stop())

const password = '一个相当长的密码'

/** Registers somebody; the answer asks the service in their name. */
async function person(email: string, name: string) {
  let token = ''
  const ask = async (path: string, body?: object, workspace = '') => {
    const headers = {
      'content-type': 'application/json',
      authorization: `Bearer ${token}`,
      'x-workspace-id': workspace,
    }
    const method = body ? 'POST' : 'GET'
    const response = await fetch(product.url + path, { method, headers, body: JSON.stringify(body) })
    expect(response.ok, await response.clone().text()).toBe(true)
    return response.json()
  }
  await ask('/api/auth/send-register-code', { email })
  const [code] = /\d{6}/.exec(await product.mailTo(email)) ?? []
  await ask('/api/auth/register', { email, password, name, code, terms_accepted: true })
  token = (await ask('/api/auth/login', { email, password })).accessToken
  return ask
}

/** A company of one person, who has taken a colleague in as its administrator. */
async function company(name: string, ownerEmail: string, colleague: { email: string; name: string }) {
  const owner = await person(ownerEmail, '王芳')
  const { workspace } = await owner('/api/workspaces', { name, jurisdiction_profile: { jurisdiction: 'CN' } })
  const { roles } = await owner('/api/workspace-roles', undefined, workspace.id)
  const admin = roles.find((role: { name: string }) => role.name === 'admin')
  await owner('/api/invitations/send', { email: colleague.email, role_id: admin.id }, workspace.id)
  const [, token = ''] = /token=([^\s&]+)/.exec(await product.mailTo(colleague.email)) ?? []
  const accept = await person(colleague.email, colleague.name)
  await accept('/api/invitations/accept', { token })
  return owner
}

/** Signs in on a machine of their own and opens the company's profile for editing. */
async function editProfile(browser: Browser, email: string): Promise<Page> {
  const page = await (await browser.newContext()).newPage()
  await page.goto(`${product.url}/auth?redirect=${encodeURIComponent('/settings/workspace/general')}`)
  await page.getByLabel('邮箱').fill(email)
  await page.getByLabel('密码', { exact: true }).fill(password)
  await page.getByRole('button', { name: '登录', exact: true }).click()
  await page.getByRole('button', { name: '编辑', exact: true }).click()
  return page
}

const save = (page: Page) => page.getByRole('button', { name: '保存', exact: true }).click()

test('two colleagues edit one profile at once, until one of them may no longer', async ({ browser }) => {
  const owner = await company('云起科技', 'owner@example.com', { email: 'li@example.com', name: '李雷' })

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
  await mine.goto(`${product.url}/settings/workspace/members`)
  await mine.getByRole('combobox', { name: '李雷 的角色' }).click()
  await mine.getByRole('option', { name: '查看者' }).click()
  await expect(mine.getByText('角色已更新')).toBeVisible()
  await save(theirs)
  await expect(theirs.getByText('当前角色没有该操作的权限')).toBeVisible()
  const [saved] = await owner('/api/workspaces')
  expect(saved.legal_representative).toBe('王芳')
})

test('somebody picks an address by keyboard, and is led out when removed meanwhile', async ({ browser }) => {
  await company('远山贸易', 'boss@example.com', { email: 'han@example.com', name: '韩梅' })

  const theirs = await editProfile(browser, 'han@example.com')
  await theirs.getByRole('combobox', { name: /按省/ }).first().click()
  for (const region of ['北京市', '东城区', '东华门街道']) {
    await expect(theirs.getByRole('option', { name: region, selected: true })).toBeVisible()
    await theirs.keyboard.press('Enter')
  }
  await expect(theirs.getByRole('textbox', { name: /登记住所/ })).toHaveValue('北京市东城区东华门街道')

  const mine = await editProfile(browser, 'boss@example.com')
  await mine.goto(`${product.url}/settings/workspace/members`)
  await mine.getByRole('button', { name: '移除 韩梅' }).click()
  await mine.getByRole('button', { name: '移除', exact: true }).click()
  await expect(mine.getByText('成员已移除')).toBeVisible()
  await save(theirs)
  await expect(theirs.getByText('您已不能访问工作区「远山贸易」')).toBeVisible()
  await expect(theirs.getByText('您还没有任何工作区')).toBeVisible()
})
