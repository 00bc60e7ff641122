/*
 * Goes through a bookkeeper's work with keys alone: signing in, writing a voucher, reviewing and
 * posting it, and closing the period. After each action it checks where the focus is, because
 * somebody without a mouse is lost once it falls back to the document. The vouchers posted at the
 * start and on the way are what the closing has to carry over.
 */
import { expect, type Locator, type Page } from '@playwright/test'
import { found, password, person } from './people.ts'
import { test } from './product.ts'
import { bookkeeperOf, openLastYear, lastYear as year } from './vouchers.ts'

test('books, reviews and closes without a mouse, and the focus stays where the work is', async ({ product, page }) => {
  const owner = await person(product, 'keys@example.com')
  const company = await found(owner, '杭州禾木家居')
  await openLastYear(owner, company)
  const { post } = await bookkeeperOf(owner, company)
  await post({ date: `${year}-01-10`, description: '销售商品', debit: '1002', credit: '5001', amount: '1000.00' })
  const { keyboard } = page

  await page.goto('/auth?redirect=/journal-entries')
  await expect(page).toHaveTitle('登录 - Zelmora')
  const email = page.getByLabel('邮箱')
  // Enter in an empty form must lead back to the first field at fault, with the reason as its
  // description.
  await email.focus()
  await keyboard.press('Enter')
  await expect(email).toBeFocused()
  await expect(email).toHaveAccessibleDescription('请输入有效的邮箱地址')
  await keyboard.type('keys@example.com')
  await keyboard.press('Escape')
  const secret = page.getByLabel('密码', { exact: true })
  await secret.fill('不是这个')
  await keyboard.press('Enter')
  await expect(secret).toHaveAccessibleDescription('邮箱或密码错误')
  await expect(secret).toBeFocused()
  await secret.fill(password)
  await keyboard.press('Enter')
  await expect(page).toHaveTitle('凭证管理 - 杭州禾木家居 - Zelmora')
  await expect(page.getByRole('heading', { level: 1, name: '凭证管理' })).toBeFocused()

  await press(page.getByRole('button', { name: /新建(第一张)?凭证/ }).first())
  const summary = page.getByLabel('摘要', { exact: true })
  await expect(summary).toBeFocused()
  // Leaves the summary empty on purpose, so that saving fails further down and has to return here.
  await keyboard.press('Enter')
  // Enter moves on from each field, four to a line: 1002 has 300 in the third and 5001 has 300 in
  // the fourth, so both sides come to 300.
  for (const text of ['1002', '', '300', '', '5001', '', '', '300']) {
    await keyboard.type(text)
    await keyboard.press('Enter')
  }
  await keyboard.press('Control+Enter')
  await expect(summary).toBeFocused()
  await expect(summary).toHaveAccessibleDescription('请填写凭证摘要')
  await keyboard.type('收到货款')
  await keyboard.press('Control+Enter')
  await expect(page.getByRole('dialog', { name: /凭证详情/ })).toBeVisible()
  await keyboard.press('Escape')

  const row = page.getByRole('row', { name: /收到货款/ })
  for (const [step, status] of [
    ['提交', '待审核'],
    ['通过', '已审核'],
    ['过账', '已过账'],
  ] as const) {
    await press(row.getByRole('button', { name: step }))
    await expect(row).toContainText(status)
    // The button just pressed belongs to the step that is over. The focus must still be on
    // something in this row.
    await expect(row.locator(':focus')).toHaveCount(1)
  }

  await keyboard.press('Control+k')
  await expect(page.getByRole('dialog').getByRole('combobox')).toBeFocused()
  await keyboard.type('期末处理')
  // Enter picks from the results, so there has to be at least one before it is pressed.
  await expect(page.getByRole('dialog').getByRole('status')).toHaveText(/^[1-9]\d* 条结果$/)
  await keyboard.press('Enter')
  await expect(page.getByRole('heading', { level: 1 })).toBeFocused()
  await closePeriod(page, `${year}年第1季度`)
})

/** A key that comes before a button is ready is lost. */
async function press(button: Locator) {
  await expect(button).toBeEnabled()
  await button.press('Enter')
}

async function closePeriod(page: Page, name: string) {
  // Counts a focused element inside the page in front. If the focus has dropped to the body, the
  // count is 0.
  const isAtWork = () => expect(page.locator('[data-agent-page-surface=active] :focus')).toHaveCount(1)
  const asked = page.getByRole('region', { name: '必需' })
  await expect(page.getByRole('heading', { name: `当前会计期间：${name}` })).toBeVisible()
  await press(asked.getByRole('button', { name: '损益结转' }))
  await expect(page.getByText(/损益结转成功，凭证号: \S+/).first()).toBeVisible()
  await expect(asked.getByRole('button', { name: '损益结转' })).toBeHidden()
  await isAtWork()
  const open = asked.getByRole('button', { name: /^继续/ })
  // Each press may lead away from this tab, so the tab is opened again before counting. With two
  // left, the counts expected are 1 and then 0.
  for (let left = await open.count(); left > 0; left -= 1) {
    await press(open.first())
    await page.getByRole('tab', { name: '期末处理' }).press('Enter')
    await expect(open).toHaveCount(left - 1)
  }
  await press(page.getByRole('button', { name: '关闭会计期间' }))
  await expect(page.getByRole('heading', { name: `当前会计期间：${name}` })).toBeHidden()
  await isAtWork()
}
