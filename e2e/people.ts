import { expect, type Page } from '@playwright/test'
import type { JurisdictionCode } from '#domain/jurisdictions/index.ts'
import { runCommand } from './commands.ts'
import type { Product } from './product.ts'

export const password = '一个相当长的密码'

/** Somebody with an account; what is returned asks the service in their name, and writes where it is given a body. */
export async function person(product: Product, email: string, name = '测试') {
  let token = ''
  const ask = async (path: string, body?: object, workspaceId = '', method = body ? 'POST' : 'GET') => {
    const headers = {
      'content-type': 'application/json',
      authorization: `Bearer ${token}`,
      'x-workspace-id': workspaceId,
    }
    const request = { method, headers, body: JSON.stringify(body) }
    const response = await fetch(product.url + path, request)
    expect(response.ok, await response.clone().text()).toBe(true)
    return response.json()
  }
  await ask('/api/auth/send-register-code', { email })
  const code = await mailedCode(product, email)
  await ask('/api/auth/register', { email, password, name, code, terms_accepted: true })
  token = (await ask('/api/auth/login', { email, password })).accessToken
  return ask
}
type Ask = Awaited<ReturnType<typeof person>>

const mailedCode = async (product: Product, email: string): Promise<string> =>
  /\d{6}/.exec(await product.mailTo(email))?.[0] ?? ''

/** Founds a company, of whose profile the home page asks nothing more, and gives its id. */
export async function found(owner: Ask, name: string, jurisdiction: JurisdictionCode = 'CN'): Promise<string> {
  const { workspace } = await owner('/api/workspaces', { name, jurisdiction_profile: { jurisdiction } })
  const { id } = workspace
  await owner(`/api/workspaces/${id}`, { settings: { setup_completed: true } }, id, 'PATCH')
  return id
}

/** A company with a year of books, for somebody who has none yet; gives its id. */
export async function foundAtWork(product: Product, owner: Ask, email: string): Promise<string> {
  await runCommand('seed', product, '500', '--email', email)
  const [{ id }] = await owner('/api/workspaces')
  return id
}

interface Invitation {
  workspaceId: string
  email: string
  role: 'admin' | 'finance_specialist' | 'employee'
}

/** Makes somebody an operator of the product, and gives what the command tells. */
export function makeOperator(product: Product, email: string): Promise<string> {
  product.spend()
  return runCommand('operator', product, email)
}

/** The address to which the mailed invitation leads. */
export async function invite(product: Product, owner: Ask, { workspaceId, email, role }: Invitation): Promise<URL> {
  const { roles } = await owner('/api/workspace-roles', undefined, workspaceId)
  const { id } = roles.find(({ name }: { name: string }) => name === role)
  await owner('/api/invitations/send', { email, role_id: id }, workspaceId)
  const [link = ''] = /http\S+/.exec(await product.mailTo(email)) ?? []
  return new URL(link)
}

/** Somebody who has followed an invitation into the company. */
export async function colleague(product: Product, owner: Ask, invitation: Invitation, name?: string): Promise<Ask> {
  const { searchParams } = await invite(product, owner, invitation)
  const ask = await person(product, invitation.email, name)
  await ask('/api/invitations/accept', { token: searchParams.get('token') })
  return ask
}

/** Opens the assistant in the mode in which it may propose what is to be written. */
export async function openWorkingAssistant(page: Page): Promise<void> {
  await page.getByRole('button', { name: '打开页面助手' }).click()
  await page.getByRole('combobox', { name: '选择 AI 工作方式' }).click()
  await page.getByRole('option', { name: '执行' }).click()
}

/** Fills in the registration that is open on the page, with the code from the mail. */
export async function fillRegistration(page: Page, product: Product, email: string): Promise<void> {
  await page.getByLabel('显示名称').fill('李会计')
  await page.getByLabel('邮箱').fill(email)
  await page.getByLabel('密码', { exact: true }).fill(password)
  await page.getByLabel('确认密码').fill(password)
  await page.getByRole('checkbox').check()
  await page.getByRole('button', { name: '获取验证码' }).click()
  await page.getByLabel('验证码').waitFor()
  await page.getByLabel('验证码').fill(await mailedCode(product, email))
  await page.getByRole('button', { name: '完成注册' }).click()
}

export async function fillSignIn(page: Page, email: string, typed = password): Promise<void> {
  await page.getByLabel('邮箱').fill(email)
  await page.getByLabel('密码', { exact: true }).fill(typed)
  await page.getByRole('button', { name: '登录', exact: true }).click()
}

const past = (page: Page) => page.waitForURL(({ pathname }) => pathname !== '/auth')

/** Signs in as people do, and goes on to the page at the path. */
export async function signInByHand(page: Page, email: string, path: string): Promise<void> {
  await page.goto(`/auth?redirect=${encodeURIComponent(path)}`)
  await fillSignIn(page, email)
  await past(page)
}

/** Opens the page at the path, or where people usually begin, in the name of somebody who has signed in before. */
export async function signIn(page: Page, email: string, path = '/auth'): Promise<void> {
  // Something small from the same address, which has the same storage.
  await page.goto('/health')
  await page.evaluate(
    async (person) => {
      const headers = { 'content-type': 'application/json' }
      const answer = await fetch('/api/auth/login', { method: 'POST', headers, body: JSON.stringify(person) })
      const { accessToken, refreshToken } = await answer.json()
      localStorage.setItem('zelm_access_token', accessToken)
      localStorage.setItem('zelm_refresh_token', refreshToken)
    },
    { email, password },
  )
  await page.goto(path)
  await past(page)
}

/** Opens a page as its link does, without loading the client anew. */
export const followTo = (page: Page, path: string) =>
  page.evaluate((to) => {
    history.pushState(null, '', to)
    dispatchEvent(new PopStateEvent('popstate'))
  }, path)
