/*
 * Checks the page of the assistant with its list of conversations: that address and opened
 * conversation follow each other, and that folders, search and archiving work on the list. Both
 * tests begin with enter, which creates the conversations through the API and then signs in. Its
 * ids come in the order of the names, so a test can expect an exact id in the address.
 */
import { expect, type Page } from '@playwright/test'
import { followTo, found, person, signIn } from './people.ts'
import { type Product, test } from './product.ts'

const list = (page: Page) => page.getByRole('complementary', { name: 'AI 助手' })
/**
 * Exact, so that 年报 doesn't also find 去年的年报.
 */
const row = (page: Page, name: string) => list(page).getByRole('button', { name, exact: true })
const isOpen = (page: Page, name: string) => expect(row(page, name)).toHaveAttribute('aria-current', 'true')

/** Somebody with these conversations, the last one the newest. */
async function enter(page: Page, product: Product, names: readonly string[], path = '/agent') {
  const owner = await person(product, 'wang@example.com', '王会计')
  const company = await found(owner, '苏州邻居贸易')
  const ids: string[] = []
  // One after the other and not in parallel, because the order of creation decides which is
  // newest.
  for (const custom_name of names) {
    ids.push((await owner('/api/agent/sessions', { custom_name }, company)).session.id)
  }
  await signIn(page, 'wang@example.com', path)
  return { ids, write: (address: string, body?: object) => owner(address, body, company) }
}

test('the address leads to a conversation, and follows to whichever is opened', async ({ page, product }) => {
  const { ids } = await enter(page, product, ['年报', '工资', '发票'], '/journal-entries')
  const [first, second, third] = ids
  await page.getByRole('tab', { name: /凭证管理/ }).waitFor()
  await page.goto(`/agent?session=${first}`)
  await isOpen(page, '年报')
  await row(page, '工资').click()
  await expect(page).toHaveURL(new RegExp(`session=${second}&chat=`))
  await followTo(page, `/agent?session=${third}`)
  await isOpen(page, '发票')
  await expect(page).toHaveURL(new RegExp(`session=${third}&chat=`))

  // Beside another page somebody goes on to another conversation; this one's address knows when it is back.
  await page.getByRole('tab', { name: /经营概览/ }).click()
  await page.getByRole('button', { name: '打开页面助手' }).click()
  await page.getByRole('button', { name: '新对话' }).click()
  await expect(page).toHaveURL(/dashboard/)
  await page.getByRole('tab', { name: /AI 助手/ }).click()
  // The conversation just begun has no id in the address yet, and the earlier one must be gone
  // from it.
  await expect(page).toHaveURL(/\/agent$/)
  await expect(page.getByRole('complementary', { name: '页面助手' })).toBeHidden()

  await row(page, '年报').click()
  await expect(page).toHaveURL(new RegExp(`session=${first}`))
  // Here new=1 wins over the session beside it: both leave the address, task=t stays, and no row
  // is marked as open.
  await followTo(page, `/agent?new=1&session=${second}&task=t`)
  await expect(page).toHaveURL(/\/agent\?task=t$/)
  await expect(list(page).locator('[aria-current]')).toHaveCount(0)
  await page.getByRole('button', { name: '页面助手：转到输入框' }).click()
  await expect(page.getByRole('textbox', { name: '输入消息' })).toBeFocused()
  await row(page, '工资').click()
  // The pattern ends after chat, so opening a conversation must also have dropped the task.
  await expect(page).toHaveURL(new RegExp(`/agent\\?session=${second}&chat=[^&]+$`))
})

test('conversations are kept in folders, found again, and put away together', async ({ page, product }) => {
  const { ids, write } = await enter(page, product, ['去年的年报', '工资', '发票'])
  const folder = (name: string) => list(page).getByRole('region', { name, exact: true })
  await list(page).getByRole('button', { name: '添加' }).click()
  await page.getByRole('menuitem', { name: '新建文件夹' }).click()
  await page.getByLabel('请输入文件夹名称').fill('税务')
  await page.getByRole('button', { name: '确定' }).click()
  await expect(folder('税务')).toContainText('暂无会话')

  await row(page, '去年的年报').hover()
  await page.getByRole('button', { name: '去年的年报 会话操作' }).click()
  await page.getByRole('menuitem', { name: '移至“税务”' }).click()
  await expect(folder('税务').getByRole('button', { name: '去年的年报', exact: true })).toBeVisible()
  await row(page, '工资').dragTo(folder('税务').getByRole('button', { name: '税务 1' }))
  // The count is part of the folder's label, so the 2 shows that the dragged conversation has
  // arrived.
  await expect(folder('税务').getByRole('button', { name: '税务 2' })).toBeVisible()

  // However many have come since, a folder shows its own.
  for (let count = 0; count < 51; count++) await write('/api/agent/sessions', { custom_name: `新 ${count}` })
  await page.reload()
  await expect(folder('税务').getByRole('button', { name: '去年的年报', exact: true })).toBeVisible()
  // The 51 new ones and 发票, the one of the first three that was never filed.
  await expect(folder('未分类').getByRole('button', { name: '未分类 52' })).toBeVisible()
  // Being older than the 51, it lies beyond what the list loads at first and appears after asking
  // for earlier ones.
  await expect(row(page, '发票')).toBeHidden()
  await list(page).getByRole('button', { name: '加载更早会话' }).click()
  await expect(row(page, '发票')).toBeVisible()

  await list(page).getByRole('button', { name: '搜索会话' }).click()
  await page.getByRole('searchbox', { name: '搜索会话' }).fill('年报')
  await expect(list(page).locator('[data-session-row]')).toHaveText(['去年的年报'])
  await page.keyboard.press('Escape')

  // Opened so that the archiving below hits the conversation on show; the address must then fall
  // back to /agent.
  await row(page, '工资').click()
  await expect(page).toHaveURL(new RegExp(`session=${ids[1]}`))
  await list(page).getByRole('button', { name: '管理会话' }).click()
  // Folds the folder, which leaves the two conversations under 税务 as the ones that selecting all
  // takes in: 2 and not 54.
  await folder('未分类').getByRole('button', { name: '未分类 52' }).click()
  await list(page).getByRole('button', { name: '全选' }).click()
  await expect(list(page)).toContainText('已选 2 项')
  await list(page).getByRole('button', { name: '归档', exact: true }).click()
  // Under the mouse it stays, above the box in which people write.
  const told = page.getByText('批量归档完成')
  // The mouse is kept on the message so that it is still there when both boxes are measured.
  await told.hover()
  const [message, box] = await Promise.all([told.boundingBox(), page.getByRole('form', { name: '提问' }).boundingBox()])
  // The lower edge of the message must lie above the upper edge of the form. If either isn't
  // drawn, the comparison fails too.
  expect(message && message.y + message.height).toBeLessThan(box?.y ?? 0)
  await expect(folder('税务')).toContainText('暂无会话')
  await expect(page).toHaveURL(/\/agent$/)
  await list(page).getByRole('tab', { name: '归档' }).click()
  await expect(list(page).locator('[data-session-row]')).toHaveCount(2)
})
