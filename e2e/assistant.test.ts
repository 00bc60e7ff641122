/*
 * Follows the assistant beside the pages, from a sentence or a file to a booked voucher. Each test
 * founds its own company, signs in and opens the assistant. What is proposed appears as a plan,
 * and nothing is booked until somebody confirms it, so the tests look at the plan first and at the
 * table of vouchers after it. Others cover the space the assistant leaves to the page and where
 * the keyboard's focus goes.
 */
import { readFile } from 'node:fs/promises'
import { expect } from '@playwright/test'
import { found, openWorkingAssistant, person, signIn } from './people.ts'
import { test } from './product.ts'

test('a sentence becomes a voucher once it is confirmed, also after a reload and a lost connection', async ({
  page,
  product,
}) => {
  await found(await person(product, 'wang@example.com', '王会计'), '苏州邻居贸易')
  await signIn(page, 'wang@example.com', '/journal-entries')
  await page.getByRole('button', { name: '打开页面助手' }).click()
  const prompt = page.getByLabel('向 AI 助手提问')
  await prompt.fill('支付办公费 300 元，今天，无附件')
  await prompt.press('Enter')
  const plan = page.getByRole('region', { name: 'Agent 行动计划' })
  await page.getByRole('button', { name: '切换到“规划”并继续' }).click()
  await expect(plan).toContainText('借¥300.00 5602 管理费用')

  // The first plan is left unconfirmed, and the same sentence is sent again in a new conversation,
  // this time without a network.
  await page.getByRole('button', { name: '新对话' }).click()
  await page.context().setOffline(true)
  await prompt.fill('支付办公费 300 元，今天，无附件')
  await prompt.press('Enter')
  await expect(page.getByRole('alert').filter({ hasText: /网络/ })).toBeVisible()
  await page.context().setOffline(false)
  // A sentence that could not be sent returns to the prompt, so Enter is enough to send it again.
  await expect(prompt).toHaveValue('支付办公费 300 元，今天，无附件')
  await prompt.press('Enter')
  await expect(plan).toContainText('借¥300.00 5602 管理费用')
  // Two plans have been made by now, and still no voucher exists.
  await expect(page.getByText('还没有凭证')).toBeVisible()

  // The plan has to come back from the service after this, and its button has to work as before.
  await page.reload()
  await plan.getByRole('button', { name: '确认记账' }).click()
  await expect(plan).toContainText('凭证已写入凭证管理')
  await expect(page.getByRole('row', { name: /支付办公费/ })).toContainText('¥300.00')

  // A second tab shows the same conversation, including what is asked in the first one while both
  // are open.
  const second = await page.context().newPage()
  await second.goto('/journal-entries')
  await expect(second.getByRole('log')).toContainText('凭证已写入凭证管理')
  await prompt.fill('怎么结账')
  await prompt.press('Enter')
  await expect(second.getByRole('log')).toContainText('关闭会计期间')
})

test('a dropped invoice becomes a voucher with its paper, and no other conversation gets it', async ({
  page,
  product,
}) => {
  await found(await person(product, 'wu@example.com', '吴会计'), '测试公司')
  await signIn(page, 'wu@example.com', '/journal-entries')
  await openWorkingAssistant(page)

  // Offline before the drop, so that the upload fails and the file stays in the list with a button
  // to try again.
  await page.context().setOffline(true)
  const invoice = await readFile('service/file-formats/samples/invoice.xml', 'utf8')
  // The event needs a DataTransfer that lives in the page. A handle keeps it there, since such an
  // object can't be carried over as plain data.
  const dataTransfer = await page.evaluateHandle((text) => {
    const carried = new DataTransfer()
    carried.items.add(new File([text], 'invoice.xml', { type: 'text/xml' }))
    return carried
  }, invoice)
  await page.getByRole('log').dispatchEvent('drop', { dataTransfer })
  const files = page.getByRole('list', { name: '附件' })
  await expect(files.getByRole('alert')).toContainText('网络')
  await page.context().setOffline(false)
  await files.getByRole('button', { name: '重新上传 invoice.xml' }).click()
  await expect(files.getByRole('alert')).toBeHidden()
  const send = page.getByRole('button', { name: '发送' })
  await send.click()

  const plan = page.getByRole('region', { name: 'Agent 行动计划' })
  await expect(plan).toContainText('附件1 张（invoice.xml）')
  // Pastes a file, with text beside it unless the text is empty. Both go into one event, as a real
  // clipboard would bring them.
  const paste = (text: string) =>
    page.getByLabel('向 AI 助手提问').evaluate((prompt, beside) => {
      const clipboardData = new DataTransfer()
      clipboardData.items.add(new File(['%PDF-1.7'], 'copied.pdf', { type: 'application/pdf' }))
      if (beside) clipboardData.setData('text/plain', beside)
      prompt.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }))
    }, text)
  // Copied cells come with a picture of them.
  await paste('办公费 300')
  await expect(files).toBeHidden()
  await paste('')
  await expect(files).toContainText('copied.pdf')
  await expect(send).toBeEnabled()
  // The file was attached but never sent. It must not follow into the new conversation, where
  // there is then nothing to send.
  await page.getByRole('button', { name: '新对话' }).click()
  await expect(files).toBeHidden()
  await expect(send).toBeDisabled()
})

test('in a small window the sidebar folds while the assistant is open, and comes back after it', async ({
  page,
  product,
}) => {
  await found(await person(product, 'wang@example.com', '王会计'), '苏州邻居贸易')
  await page.setViewportSize({ width: 1024, height: 800 })
  await signIn(page, 'wang@example.com', '/journal-entries')
  const sidebar = page.locator('[data-collapsible]')
  const toggle = page.getByRole('button', { name: '切换侧边栏' })
  await page.getByRole('button', { name: '打开页面助手' }).click()
  await expect(sidebar).toHaveAttribute('data-state', 'collapsed')
  // Opened by hand, the sidebar stays open beside the assistant. It is folded again so that
  // closing the assistant has something to bring back.
  await toggle.click()
  await expect(sidebar).toHaveAttribute('data-state', 'expanded')
  await toggle.click()
  await expect(sidebar).toHaveAttribute('data-state', 'collapsed')
  await page.getByRole('complementary').getByRole('button', { name: '关闭页面助手' }).click()
  await expect(sidebar).toHaveAttribute('data-state', 'expanded')
})

test('a wide table keeps all its columns and its first row in sight beside the assistant', async ({
  page,
  product,
}) => {
  const owner = await person(product, 'wang@example.com', '王会计')
  const company = await found(owner, '苏州邻居贸易')
  await owner('/api/employees/batch', { employees: [{ name: '张三', hire_date: '2026-08-05' }] }, company)
  await page.setViewportSize({ width: 1440, height: 900 })
  await signIn(page, 'wang@example.com', '/payroll')
  await page.getByRole('button', { name: '打开页面助手' }).click()
  await page.getByLabel('向 AI 助手提问').waitFor()
  const [head, first] = [page.getByRole('row').first(), page.getByRole('row', { name: /张三/ })]
  // The gap between the header's lower edge and the row's upper one: a header at 200 with a height
  // of 40 and a row at 240 give 0. While either isn't drawn the result is undefined, and the poll
  // goes on.
  const space = async () => {
    const [above, below] = await Promise.all([head.boundingBox(), first.boundingBox()])
    return above && below ? Math.round(below.y - above.y - above.height) : undefined
  }
  await expect.poll(space).toBe(0)
  const widths = await head.getByRole('columnheader').evaluateAll((cells) => cells.map((cell) => cell.clientWidth))
  // Columns squeezed to almost nothing would still count as present, so the narrowest one is
  // measured.
  expect(Math.min(...widths)).toBeGreaterThan(30)
})

test('its shortcut leads into the prompt and back to where somebody was', async ({ page, product }) => {
  await found(await person(product, 'wang@example.com', '王会计'), '苏州邻居贸易')
  await signIn(page, 'wang@example.com', '/journal-entries')
  const search = page.getByRole('searchbox').first()
  await search.focus()
  const prompt = page.getByLabel('向 AI 助手提问')
  // The first round may meet an assistant that is still loading, the second one finds it there.
  // The focus must move the same way in both.
  for (const _ of ['loading', 'loaded']) {
    await page.keyboard.press('Control+Shift+A')
    await expect(prompt).toBeFocused()
    await page.keyboard.press('Control+Shift+A')
    await expect(search).toBeFocused()
  }
  await page.keyboard.press('Control+Shift+A')
  await expect(prompt).toBeFocused()
  // The first Escape belongs to the open list and closes nothing else. Only the second one leaves
  // the assistant.
  await page.getByRole('combobox', { name: '选择 AI 工作方式' }).click()
  await page.keyboard.press('Escape')
  await expect(page.getByRole('option')).toHaveCount(0)
  await expect(prompt).toBeVisible()
  await page.keyboard.press('Escape')
  await expect(search).toBeFocused()
})

test('what is corrected is booked once, and of three payments the one that failed is booked later', async ({
  page,
  product,
}) => {
  await found(await person(product, 'wang@example.com', '王会计'), '苏州邻居贸易')
  await signIn(page, 'wang@example.com', '/journal-entries')
  await openWorkingAssistant(page)
  const plans = page.getByRole('region', { name: 'Agent 行动计划' })
  // Waits for the expected number of plans before giving the last, as otherwise the plan before it
  // could be taken for the answer.
  const say = async (words: string, count: number) => {
    await page.getByLabel('向 AI 助手提问').fill(words)
    await page.getByLabel('向 AI 助手提问').press('Enter')
    await expect(plans).toHaveCount(count)
    return plans.last()
  }
  const confirm = page.getByRole('button', { name: '确认记账' })

  await say('支付办公费 300 元，今天，无附件', 1)
  // The correction makes a second plan and retires the first, which leaves a single button to
  // confirm.
  const corrected = await say('改成 500 元', 2)
  await expect(corrected).toContainText('借¥500.00 5602 管理费用')
  await expect(plans.first()).toContainText('已由新方案取代')
  await confirm.click()
  await expect(corrected).toContainText('凭证已写入凭证管理')

  // Three payments in one plan, of which the third falls in a year without periods. Confirming
  // books the other two and tells why this one failed.
  const batch = await say('今天收到货款 800 元，支付快递费 20 元，2020年1月5日支付房租 3000 元，无附件', 3)
  await expect(batch).toContainText('凭证 3：2020 年的会计期间尚未初始化')
  await confirm.click()
  await expect(batch).toContainText('期间未初始化')
  // Concerns only the payment that is left. Had the whole batch been proposed again, 800 and 20
  // would appear twice below.
  await say('日期改为今天', 4)
  await confirm.click()
  await expect(plans.last()).toContainText('凭证已写入凭证管理')
  for (const amount of ['¥500.00', '¥800.00', '¥20.00', '¥3,000.00']) {
    await expect(page.getByRole('row').filter({ hasText: amount })).toHaveCount(1)
  }
  // One corrected voucher and three from the batch make four.
  await expect(page.getByRole('row').filter({ hasText: /记-\d{6}-/ })).toHaveCount(4)
})
