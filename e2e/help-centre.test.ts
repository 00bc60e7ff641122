import { expect } from '@playwright/test'
import { found, makeOperator, person, signIn } from './people.ts'
import { test } from './product.ts'

test('readers without scripts find, rate and ask, and learn of a maintenance on the page that they work on', async ({
  browser,
  page,
  product,
}) => {
  const editor = await person(product, 'editor@example.com')
  await found(await person(product, 'reader@example.com'), '云起科技')
  await makeOperator(product, 'editor@example.com')
  await editor('/api/admin/help/faqs', {
    question: '怎么打印凭证封面？',
    answer: '在凭证管理中选择“打印封面”。',
    category: '打印',
    site_key: 'hk',
    is_popular: false,
    is_published: true,
    sort_order: 0,
  })

  const context = await browser.newContext({ baseURL: product.url, javaScriptEnabled: false, locale: 'zh-CN' })
  const help = await context.newPage()
  await help.goto('/guides/ledger.html?site=hk')
  await help.getByRole('searchbox').fill('打印凭证封面')
  await help.getByRole('searchbox').press('Enter')
  await help.getByRole('link', { name: '怎么打印凭证封面？' }).click()
  await expect(help.getByText('在凭证管理中选择“打印封面”。')).toBeVisible()
  await help.getByRole('button', { name: '没用' }).click()
  await expect(help.getByRole('status')).toHaveText('感谢您的反馈。')
  await help.getByLabel('标题').fill('封面能加公司标志吗')
  await help.getByLabel('内容').fill('客户要求。')
  await help.getByRole('button', { name: '提交反馈' }).click()
  await expect(help.getByRole('status')).toContainText('反馈已收到')
  expect(help.url()).toContain('site=hk')
  await expect
    .poll(async () => (await editor('/api/admin/help/faqs')).faqs)
    .toMatchObject([{ view_count: 1, not_helpful_count: 1 }])

  await signIn(page, 'editor@example.com')
  await page.getByRole('link', { name: '公告' }).click()
  await page.getByRole('button', { name: '新建公告' }).click()
  await page.getByRole('textbox', { name: '标题' }).fill('今晚 22:00 维护')
  await page.getByRole('textbox', { name: '内容' }).fill('请先保存。\n23:00 恢复。')
  await page.getByRole('button', { name: '发布' }).click()
  await page.getByRole('button', { name: '置顶 今晚 22:00 维护' }).click()
  await expect(page.getByRole('button', { name: '取消置顶 今晚 22:00 维护' })).toBeVisible()

  const reader = await (await browser.newContext({ baseURL: product.url, locale: 'zh-CN' })).newPage()
  await signIn(reader, 'reader@example.com', '/journal-entries')
  await reader.getByRole('complementary', { name: '置顶公告' }).getByRole('button', { name: /今晚/ }).click()
  await expect(reader.getByRole('dialog')).toContainText('23:00 恢复。')
  await reader.keyboard.press('Escape')
  const kept = reader.waitForResponse('**/api/auth/profile/settings')
  await reader.getByRole('button', { name: '关闭公告' }).click()
  await kept
  await reader.reload()
  await reader.getByRole('button', { name: '通知 1 条未读' }).click()
  await expect(reader.getByRole('complementary', { name: '置顶公告' })).toHaveCount(0)
  await reader.getByRole('button', { name: /今晚 22:00 维护/ }).click()
  await expect(reader.getByRole('dialog')).toContainText('23:00 恢复。')
})
