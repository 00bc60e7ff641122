/*
 * Follows three people through their accounts in a browser: one who loses phone and password, one
 * who joins by invitation and signs in a computer by QR code, and one who leaves. Separate devices
 * are separate browser contexts, which share no cookies. Mails, codes and tokens are picked up
 * where the product shows or sends them, and each is used in a later step, so the order of steps
 * matters.
 */
import { type Browser, expect } from '@playwright/test'
import { TOTP } from 'otpauth'
import { fillRegistration, fillSignIn, found, invite, password, person, signIn } from './people.ts'
import { test } from './product.ts'

/**
 * A context of its own per page, so it starts signed out, like another device.
 */
const open = async (browser: Browser) => (await browser.newContext()).newPage()

test('a careful person adds a second factor, loses the phone and the password, and still gets in', async ({
  page,
  browser,
  product,
}) => {
  const email = 'careful@example.com'
  await found(await person(product, email), '谨慎有限公司')
  await signIn(page, email, '/settings?tab=security')
  await page.getByRole('button', { name: '启用', exact: true }).click()
  // The secret is read from the page in place of scanning it, and the code is computed just before
  // use because it holds for a short time only.
  const secret = (await page.locator('code').last().textContent()) ?? ''
  await page.getByRole('button', { name: '下一步' }).click()
  await page.getByLabel('验证码').fill(new TOTP({ secret }).generate())
  await page.getByRole('button', { name: '验证并启用' }).click()
  await page.getByText('请立即保存这些备用恢复码').waitFor()
  // The recovery codes have to be read before the dialog closes; afterwards the page tells only
  // how many are left.
  const backup = (await page.getByRole('dialog').getByRole('listitem').first().textContent()) ?? ''
  await page.getByRole('button', { name: '我已保存，关闭' }).click()
  await expect(page.getByText('剩余 10 个恢复码')).toBeVisible()

  const elsewhere = await open(browser)
  await elsewhere.goto('/forgot-password')
  await elsewhere.getByLabel('邮箱').fill(email)
  await elsewhere.getByRole('button', { name: '发送重置链接' }).click()
  await elsewhere.getByText('如果该邮箱已注册').waitFor()
  // Takes the first link in the mail up to the next white space. If there is none, new URL throws
  // in the next step and the test ends there.
  const [link = ''] = /http\S+/.exec(await product.mailTo(email)) ?? []
  // Only path and query are used, so the page opens on the server under test whatever host the
  // mail names.
  await elsewhere.goto(new URL(link).pathname + new URL(link).search)
  await elsewhere.getByLabel('新密码').fill('另一个相当长的密码')
  await elsewhere.getByLabel('确认密码').fill('另一个相当长的密码')
  await elsewhere.getByRole('button', { name: '重置密码' }).click()
  await expect(elsewhere.getByText('密码已重置，请登录')).toBeVisible()

  // The password from before the reset must no longer be accepted.
  await fillSignIn(elsewhere, email)
  await expect(elsewhere.getByText('邮箱或密码错误')).toBeVisible()
  await fillSignIn(elsewhere, email, '另一个相当长的密码')
  // The recovery code saved at the start stands in for the lost phone, since a new password
  // doesn't remove the second factor.
  await elsewhere.getByLabel('动态验证码或恢复码').fill(backup)
  await elsewhere.getByRole('button', { name: '验证并登录' }).click()
  await expect(elsewhere.getByText('新的备用恢复码（仅显示一次）')).toBeVisible()
  await elsewhere.waitForURL((url) => url.pathname !== '/auth')

  // The reset has ended the first session: the page there notices at its next request.
  await page.reload()
  await page.waitForURL(/\/auth\?/)
})

test('an invited colleague registers on the way, and lets a computer in by its code', async ({ browser, product }) => {
  const owner = await person(product, 'owner@example.com')
  const workspaceId = await found(owner, '邀请有限公司')
  const link = await invite(product, owner, { workspaceId, email: 'guest@example.com', role: 'finance_specialist' })

  const guest = await open(browser)
  await guest.goto(link.pathname + link.search)
  await guest.getByRole('button', { name: '注册新账号接受邀请' }).click()
  // The address comes from the invitation, without being typed.
  await expect(guest.getByLabel('邮箱')).toHaveValue('guest@example.com')
  await fillRegistration(guest, product, 'guest@example.com')
  await expect(guest.getByText('注册成功，已自动加入工作区')).toBeVisible()
  await expect(guest.getByText('智能推荐')).toBeVisible()

  const computer = await open(browser)
  // Listening starts before the click that causes the request; a quick answer could otherwise be
  // missed. The token is taken from this response because the page shows it only as an image.
  const initiated = computer.waitForResponse('**/api/auth/qr/initiate')
  await computer.goto(`/auth?redirect=${encodeURIComponent('/settings/account/profile')}`)
  await computer.getByRole('button', { name: '扫码登录' }).click()
  const { qrToken } = await (await initiated).json()
  await computer.getByAltText('扫码登录').waitFor()

  // The phone starts with the guest's stored cookies and local storage, and so is signed in
  // without a form.
  const phone = await browser.newContext({ storageState: await guest.context().storageState() })
  // Puts an object on window in place of the phone's native bridge, whose scan returns the text at
  // once. The function runs inside the browser and can't see qrToken, so the text is handed over
  // as its argument. It has to be added before the page is opened, to be there when the page's own
  // scripts run.
  await phone.addInitScript((scanned) => {
    const nothing = async () => undefined
    const preferences = { get: async () => null, set: nothing, remove: nothing }
    Object.assign(window, { zelmoraPhone: { platform: 'android', preferences, scanQrCode: async () => scanned } })
  }, `zelm://qr-login/${qrToken}`)
  const scanner = await phone.newPage()
  await scanner.goto('/settings?tab=security')
  await scanner.getByRole('button', { name: '扫描二维码' }).click()
  await expect(scanner.getByText('电脑端已登录成功')).toBeVisible()
  await expect(computer.getByText('guest@example.com')).toBeVisible()
  // The redirect given in the address at the start has survived the sign-in by code.
  expect(new URL(computer.url()).pathname).toBe('/settings/account/profile')
})

test('whoever works in no company can still take their data along and close the account', async ({ page, product }) => {
  // No company is founded for this person, which is the case under test.
  await person(product, 'leaving@example.com')
  await signIn(page, 'leaving@example.com')
  await page.getByRole('link', { name: '账户设置' }).click()
  await page.getByRole('button', { name: '数据与隐私' }).click()
  // As with the response above, the wait for the download begins before the click.
  const download = page.waitForEvent('download')
  await page.getByRole('button', { name: '下载数据副本' }).click()
  expect((await download).suggestedFilename()).toMatch(/^zelm-data-export-[\d-]+\.json$/)
  await page.getByRole('button', { name: '删除我的账户' }).click()
  await page.getByLabel('请输入 删除 以确认').fill('删除')
  await page.getByLabel('输入您的密码').fill(password)
  await page.getByRole('button', { name: '永久删除', exact: true }).click()
  await expect(page.getByText('账户已永久删除')).toBeVisible()
  await page.waitForURL('/landing')
  await page.getByRole('banner').getByRole('link', { name: '登录' }).click()
  // A deleted account gets the same answer as a wrong password.
  await fillSignIn(page, 'leaving@example.com')
  await expect(page.getByText('邮箱或密码错误')).toBeVisible()
})
