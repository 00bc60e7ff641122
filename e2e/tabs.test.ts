import { expect, type Page } from '@playwright/test'
import { followTo, found, person, signIn } from './people.ts'
import { type Product, test } from './product.ts'

const openTabs = (page: Page) => page.getByRole('tablist', { name: '已打开的标签页' }).getByRole('tab')

async function enterNewCompany(page: Page, product: Product) {
  const owner = await person(product, 'wang@example.com', '王会计')
  await found(owner, '苏州邻居贸易')
  await signIn(page, 'wang@example.com')
  return owner
}

test('Enter never opens what was found for other words', async ({ page, product }) => {
  await enterNewCompany(page, product)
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
  product,
}) => {
  await found(await enterNewCompany(page, product), '无锡隔壁食品')
  const tab = (name: string) => openTabs(page).filter({ hasText: name })
  await page.getByRole('button', { name: '打开新标签页' }).click()
  await page.getByRole('menuitem', { name: '新建凭证' }).click()
  const summary = page.getByLabel('摘要', { exact: true })
  await summary.fill('十二月房租')

  await page.getByRole('button', { name: '账簿查询' }).click()
  await expect(page).toHaveURL(/\/ledger\?tab=balance$/)
  await expect(summary).toBeHidden()
  await page.keyboard.press('Control+k')
  await page.getByRole('combobox', { name: '全局搜索' }).fill('会计科目')
  await page.getByRole('option', { name: '科目管理', exact: true }).click()
  await expect(page).toHaveURL(/\/accounts$/)

  await followTo(page, '/payroll/nowhere')
  await expect(page.getByText('抱歉，页面不存在')).toBeVisible()
  await tab('科目管理').click()
  await expect(page).toHaveURL(/\/accounts$/)
  await expect(page.getByText('抱歉，页面不存在')).toBeHidden()

  await page.getByRole('button', { name: /王会计/ }).click()
  await page.getByRole('menuitem', { name: '切换工作区' }).click()
  await expect(page.getByRole('heading', { name: '选择工作区' })).toBeVisible()
  for (const wayOut of ['进入工作区：无锡隔壁食品', '退出登录']) {
    await page.getByRole('button', { name: wayOut }).click()
    await expect(page.getByText('标签页「新建凭证」有未保存的更改。')).toBeVisible()
    await page.getByRole('button', { name: '继续编辑' }).click()
  }
  await page.goBack()
  await tab('新建凭证').click()
  await page.getByRole('button', { name: '取消', exact: true }).click()
  await page.getByRole('button', { name: '继续编辑' }).click()
  await expect(summary).toHaveValue('十二月房租')

  await tab('账簿查询').click({ button: 'right' })
  await page.getByRole('menuitem', { name: '关闭其他标签' }).click()
  await page.getByRole('button', { name: '继续编辑' }).click()
  await expect(tab('科目管理')).toHaveCount(0)
  await page.getByRole('button', { name: '关闭标签 新建凭证' }).click()
  await page.getByRole('button', { name: '放弃更改' }).click()
  await page.reload()
  await expect(tab('账簿查询')).toHaveAttribute('aria-selected', 'true')
  await expect(openTabs(page)).toHaveCount(2)

  await page.getByRole('button', { name: '打开新标签页' }).click()
  await page.getByRole('menuitem', { name: '新建凭证' }).click()
  await summary.fill('写错了')
  await page.getByRole('button', { name: '取消', exact: true }).click()
  await page.getByRole('button', { name: '放弃更改' }).click()
  await expect(page).toHaveURL(/\/journal-entries$/)
  await tab('新建凭证').click()
  await expect(summary).toHaveValue('')

  // Saved behind another page, it makes room like any other, and calls nobody back.
  await summary.fill('十二月水电')
  await page.keyboard.press('Tab')
  for (const text of ['1122', '', '100', '', '5001', '', '', '100']) {
    await page.keyboard.type(text)
    await page.keyboard.press('Enter')
  }
  await page.route('**/api/journal-entries', async (route) => {
    await expect(summary).toBeHidden()
    await route.continue()
  })
  const saved = page.waitForResponse('**/api/journal-entries')
  await page.getByRole('button', { name: '保存凭证' }).click()
  await tab('账簿查询').click()
  await saved
  await expect(page.getByText('凭证保存成功')).toBeVisible()
  await expect(page).toHaveURL(/\/ledger\?tab=balance$/)
  await tab('新建凭证').click()
  await expect(summary).toHaveValue('')
})

/** As on a slow computer: React waits between drawing a page and letting it run, and presses come in between. */
const slowReact = () => {
  const post = MessagePort.prototype.postMessage
  MessagePort.prototype.postMessage = function (this: MessagePort, ...message: unknown[]) {
    setTimeout(() => Reflect.apply(post, this, message), 100)
  }
}

/** Presses each entry and, before its page is at rest, the first one again; tells whose page has then come back. */
const pressInHaste = async ([first, ...others]: HTMLElement[]) => {
  const cameBack: (string | null)[] = []
  for (const entry of others) {
    entry.click()
    await new Promise((resolve) => setTimeout(resolve, 100))
    first?.click()
    await new Promise((resolve) => setTimeout(resolve, 250))
    if (first?.ariaCurrent !== 'page') cameBack.push(entry.textContent)
  }
  return cameBack
}

test('whoever presses through the sidebar in haste stays on the page pressed last', async ({ page, product }) => {
  await page.addInitScript(slowReact)
  await enterNewCompany(page, product)
  const entries = page
    .getByRole('navigation', { name: '主导航' })
    .getByRole('button')
    .filter({ hasNotText: '帮助中心' })
  await expect(entries.filter({ hasText: '进销存工作台' })).toBeVisible()
  expect(await entries.evaluateAll(pressInHaste)).toEqual([])
})

test('the sidebar shows the open entry in a low window, and the settings below it', async ({ page, product }) => {
  await page.setViewportSize({ width: 1280, height: 560 })
  await enterNewCompany(page, product)
  const entry = (name: string) => page.getByRole('navigation', { name: '主导航' }).getByRole('button', { name })
  await expect(entry('设置')).toBeInViewport({ ratio: 1 })
  await expect(entry('操作日志')).not.toBeInViewport()
  await page.goto('/audit-logs')
  await expect(entry('操作日志')).toBeInViewport({ ratio: 1 })
  await expect(entry('设置')).toBeInViewport({ ratio: 1 })
})

test('tabs are sorted by dragging, and a drag opens none', async ({ page, product }) => {
  await enterNewCompany(page, product)
  for (const name of ['账簿查询', '进销存工作台']) await page.getByRole('button', { name, exact: true }).click()
  const tab = (name: string) => openTabs(page).filter({ hasText: name })
  const names = () => openTabs(page).allInnerTexts()
  const [first = '', second = '', third = ''] = await names()
  const [from, to] = await Promise.all([tab(second).boundingBox(), tab(first).boundingBox()])
  if (!from || !to) throw new Error('the tabs are not shown')
  const drag = async (x: number) => {
    await page.mouse.move(from.x + 20, from.y + 10)
    await page.mouse.down()
    await page.mouse.move(x, to.y + 10, { steps: 5 })
  }
  // Also where the pointer is still over the tab when it goes back.
  for (const x of [from.x + 35, to.x + 10]) {
    await drag(x)
    await page.keyboard.press('Escape')
    await page.mouse.up()
    expect(await names()).toEqual([first, second, third])
    await expect(tab(third)).toHaveAttribute('aria-selected', 'true')
  }
  await drag(to.x + 10)
  await page.mouse.up()
  expect(await names()).toEqual([second, first, third])
  await expect(tab(third)).toHaveAttribute('aria-selected', 'true')
})

test('a typed name is asked about before another section of the settings takes its place', async ({
  page,
  product,
}) => {
  await enterNewCompany(page, product)
  await page.goto('/settings')
  await page.getByLabel('显示名称').fill('王小明')
  await page.getByRole('button', { name: '通知设置' }).click()
  await page.getByRole('alertdialog').getByRole('button', { name: '继续编辑' }).click()
  await expect(page.getByLabel('显示名称')).toHaveValue('王小明')
})
