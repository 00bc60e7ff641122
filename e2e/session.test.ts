/*
 * Works in several tabs of one browser context, which share their cookies and storage, while
 * tokens lose their worth, the network goes away, the service restarts or somebody else signs in.
 * Vouchers are typed by keyboard and then looked for by their description in the list. The first
 * test checks that each arrives once and in the right company, the second that no data of one
 * person remains for the next.
 */
import { expect, type Page } from '@playwright/test'
import { found, person, signInByHand } from './people.ts'
import { test } from './product.ts'

async function enter(page: Page, company: string) {
  await page.goto('/workspace/select')
  await page.getByRole('button', { name: `进入工作区：${company}` }).click()
  await page.getByRole('button', { name: '凭证管理', exact: true }).click()
}

async function typeVoucher(page: Page, description: string) {
  await page.getByRole('main').getByRole('button', { name: '新建凭证', exact: true }).first().click()
  await page.getByLabel('摘要', { exact: true }).fill(description)
  await page.keyboard.press('Tab')
  // Two lines of four fields, with Enter leading to the next one and an empty text skipping a
  // field: 1122 gets 100 in the third field, 5001 gets 100 in the fourth.
  for (const text of ['1122', '', '100', '', '5001', '', '', '100']) {
    await page.keyboard.type(text)
    await page.keyboard.press('Enter')
  }
}
const save = (page: Page) => page.getByRole('button', { name: '保存凭证' }).click()
/** A saved voucher shows itself in full; this leads back to the list. */
async function backToList(page: Page) {
  await expect(page.getByRole('dialog')).toBeVisible()
  await page.keyboard.press('Escape')
}
/**
 * Asks for a full voucher number before the description, so a row without one doesn't count.
 */
const voucher = (page: Page, description: string) =>
  page.getByRole('row', { name: new RegExp(`记-\\d{6}-\\d{4}.*${description}`) })

/**
 * A refused connection counts as down and doesn't throw, so a poll can wait for either state.
 */
const isUp = (url: string) =>
  fetch(`${url}/health`).then(
    ({ ok }) => ok,
    () => false,
  )

// With this setting the `context` of `product.ts` also leaves `requestIdleCallback` as it is, so
// pages fetch ahead as usual here.
test.use({ serviceWorkers: 'allow' })

test('two tabs, two companies, a dead token, a pulled cable, a restart: every voucher arrives once, where it belongs', async ({
  context,
  product,
}) => {
  test.slow()
  const li = await person(product, 'li@example.com')
  for (const company of ['甲公司', '乙公司']) await found(li, company)
  const page = await context.newPage()
  await signInByHand(page, 'li@example.com', '/journal-entries')
  await typeVoucher(page, '甲的房租')

  const other = await context.newPage()
  await enter(other, '乙公司')
  await expect(other.getByText('还没有凭证')).toBeVisible()

  // No token that was signed before is worth anything now, in either tab.
  await product.restart({ TOKEN_SECRET: 'another secret of the service '.repeat(2) })
  // Listening starts after the restart, so sign-ins from before aren't counted.
  const renewals: string[] = []
  context.on('requestfinished', (request) => {
    if (/auth\/(session|refresh)/.test(request.url())) renewals.push(request.url())
  })
  // Both tabs find their token worthless at the same moment. Together they may finish at most two
  // session or refresh requests.
  await Promise.all([save(page), other.reload()])
  await backToList(page)
  await expect(voucher(page, '甲的房租')).toHaveCount(1)
  await expect(other.getByText('还没有凭证')).toBeVisible()
  expect(renewals.length).toBeLessThanOrEqual(2)

  await typeVoucher(page, '断网时的差旅')
  // This cuts off both tabs, as it holds for the whole context.
  await context.setOffline(true)
  await save(page)
  await expect(page.getByRole('status').filter({ hasText: '离线模式' })).toContainText('1 条待同步')
  await context.setOffline(false)
  await expect(voucher(page, '断网时的差旅')).toHaveCount(1)
  await expect(page.getByText('离线模式')).toBeHidden()

  await typeVoucher(page, '重启时的办公')
  // Not awaited, so that the voucher is saved while the service is down. The poll makes sure that
  // it has gone before the press.
  const restarting = product.restart()
  await expect.poll(() => isUp(product.url)).toBe(false)
  await save(page)
  await restarting
  // Saved at once or kept for later, as the moment has it; only a form that is still saving loses by being left.
  await expect(page.getByLabel('摘要', { exact: true })).toBeHidden()

  // The other tab chose its own company in the meantime, so this one enters its company anew
  // before counting.
  await enter(page, '甲公司')
  for (const description of ['甲的房租', '断网时的差旅', '重启时的办公']) {
    await expect(voucher(page, description)).toHaveCount(1, { timeout: 30_000 })
  }
  await expect(other.getByText('还没有凭证')).toBeVisible()
})

test('when somebody else signs in, no tab shows the data of the person before', async ({ context, product }) => {
  await found(await person(product, 'zhang@example.com'), '张的公司')
  await found(await person(product, 'wang@example.com'), '王的公司')
  const left = await context.newPage()
  await signInByHand(left, 'zhang@example.com', '/journal-entries')
  await typeVoucher(left, '张的秘密')
  await save(left)
  await backToList(left)
  await expect(voucher(left, '张的秘密')).toBeVisible()

  const page = await context.newPage()
  await page.goto('/')
  await page.getByRole('button', { name: /测试/ }).click()
  await page.getByRole('menuitem', { name: '退出登录' }).click()
  // Nothing is done in this tab between the sign-out and these checks: it has to learn of it from
  // the other one.
  await expect(left.getByText('张的秘密')).toBeHidden()
  await expect(left.getByRole('button', { name: '登录', exact: true })).toBeVisible()
  // Signing out on purpose must not look like a session that ran out.
  await expect(left.getByText('登录状态已过期')).toHaveCount(0)

  await signInByHand(page, 'wang@example.com', '/journal-entries')
  await expect(page.getByText('还没有凭证')).toBeVisible()
  await left.goto('/journal-entries')
  await expect(left.getByText('还没有凭证')).toBeVisible()
})
