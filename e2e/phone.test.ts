import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, type Page } from '@playwright/test'
import { phoneWindow, putPhoneBridgeOn } from '../tools/phone-shell/shell.ts'
import { followTo, found, person, signIn } from './people.ts'
import { test } from './product.ts'

test.use(phoneWindow)

const email = 'li@example.com'
const bar = (page: Page) => page.getByRole('navigation', { name: '底部导航' })
const goTo = (page: Page, name: string) => bar(page).getByRole('link', { name }).click()

test('the way back closes what lies on top before it leaves a page, and typed text stays', async ({
  product,
  page,
}) => {
  await found(await person(product, email, '李会计'), '苏州邻居贸易')
  const shell = await putPhoneBridgeOn(page)
  await signIn(page, email)
  const heading = page.getByRole('heading', { level: 1 })
  await expect(heading).toContainText('李会计')

  await page.getByRole('button', { name: '菜单' }).click()
  await expect(page.getByRole('dialog', { name: '全部功能' })).toBeVisible()
  await shell.pressBack()
  await expect(page.getByRole('dialog')).toHaveCount(0)
  await page.getByRole('button', { name: '打开全局搜索' }).click()
  const search = page.getByPlaceholder('搜索功能、凭证、科目...')
  await expect(search).toBeFocused()
  await search.press('Enter')
  await expect(search, 'the keyboard leaves the room to what was found').not.toBeFocused()
  await shell.pressBack()
  await expect(page.getByRole('dialog')).toHaveCount(0)

  await page.getByRole('button', { name: '快速记账' }).click()
  await page.getByRole('button', { name: '新建凭证' }).click()
  await expect(heading).toHaveText('新建凭证')
  const summary = page.getByLabel('摘要').first()
  await summary.fill('去苏州的车票')
  await page.setViewportSize({ width: 844, height: 390 })
  await shell.pressBack()
  await expect(heading).toContainText('李会计')
  await page.setViewportSize({ width: 390, height: 844 })
  for (const name of ['日历待办', 'AI 助手', '经营概览']) {
    if ((await bar(page).count()) === 0) await page.getByRole('button', { name: '返回' }).click()
    await goTo(page, name)
  }
  await followTo(page, '/journal-entries/new')
  await expect(summary).toHaveValue('去苏州的车票')
})

test('a voucher outlives the app, and is saved once though its answer was lost', async ({ product, context }) => {
  const owner = await person(product, email, '李会计')
  const company = await found(owner, '苏州邻居贸易')
  const page = await context.newPage()
  await putPhoneBridgeOn(page)
  await signIn(page, email, '/journal-entries/new')
  await page.getByLabel('摘要').first().fill('去苏州的车票')
  await page.getByRole('combobox', { name: '第 1 行科目' }).click()
  // Enter leads from field to field.
  for (const text of ['5602', '', '55.5', '', '1001', '', '', '55.5']) {
    await page.keyboard.type(text)
    await page.keyboard.press('Enter')
  }
  // The service has it, but the answer gets lost, and the system ends the app.
  const isTaken = new Promise<void>((done) =>
    page.route('**/api/journal-entries', async (route) => {
      if (route.request().method() !== 'POST') return route.fallback()
      await route.fetch()
      done()
    }),
  )
  await page.getByRole('button', { name: '保存凭证' }).click()
  await isTaken
  await page.close()

  const again = await context.newPage()
  await putPhoneBridgeOn(again)
  await again.goto('/journal-entries/new')
  const summary = again.getByLabel('摘要').first()
  await expect(summary).toHaveValue('去苏州的车票')
  await again.getByRole('button', { name: '保存凭证' }).click()
  await again.waitForURL(/journal-entries\?id=/)
  const { total } = await owner('/api/journal-entries', undefined, company)
  expect(total).toBe(1)
  await again.goto('/journal-entries/new')
  await expect(summary).toHaveValue('')
})

test('a tapped push opens its record in its own company, and a photo goes to the assistant', async ({
  product,
  page,
}) => {
  const owner = await person(product, email, '李会计')
  const home = await found(owner, '苏州邻居贸易')
  const other = await found(owner, '杭州禾木家居')
  const shell = await putPhoneBridgeOn(page)
  // The tap that starts the app.
  const data = { type: 'period_closed', workspace_id: other }
  await page.addInitScript((id) => localStorage.setItem('zelm_workspace_id', id), home)
  await signIn(page, email)
  await expect(page.getByTitle('切换工作区')).toHaveText('苏州邻居贸易')
  await page.getByRole('button', { name: '打开全局搜索' }).click()
  await expect(page.getByPlaceholder('搜索功能、凭证、科目...')).toBeFocused()
  await shell.tapPush(data)
  await expect(page.getByRole('dialog'), 'nothing covers what was opened').toHaveCount(0)
  await expect(page.getByTitle('切换工作区')).toHaveText('杭州禾木家居')
  await expect(page.getByRole('heading', { level: 1 })).toHaveText('期末处理')

  await goTo(page, '经营概览')
  await page.getByRole('button', { name: '快速记账' }).click()
  await page.getByRole('button', { name: '拍照识别发票' }).click()
  await expect(page.getByRole('heading', { level: 1 }), 'a closed camera leads nowhere').toContainText('李会计')
  shell.answers.picture = join(product.folder, 'receipt.png')
  writeFileSync(shell.answers.picture, Buffer.from(smallestPicture, 'base64'))
  await page.getByRole('button', { name: '快速记账' }).click()
  await page.getByRole('button', { name: '拍照识别发票' }).click()
  await expect(page.getByText(/photo-\d+\.jpg/).first()).toBeVisible()
})

const smallestPicture =
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg=='
