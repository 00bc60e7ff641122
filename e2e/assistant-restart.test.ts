/*
 * Checks that an answer outlives the page that asked for it and the service that was working on
 * it. A scripted model answers by the place of the request, and the length of asked tells how far
 * the work has come.
 */
import { expect } from '@playwright/test'
import { heldBack, officeCost, openModel } from './model.ts'
import { found, openWorkingAssistant, person, signIn } from './people.ts'
import { test } from './product.ts'

test('answers arrive after a closed page, which the news tells, and after a restart of the service', async ({
  page,
  product,
}) => {
  test.slow()
  const { thought, speak } = heldBack(officeCost())
  // Never settles, so the third request is still open when the service restarts. The fourth gets
  // the last answer.
  const never = new Promise<object>(() => {})
  const answers = [thought, { content: '请确认。' }, never, { content: '一切正常。' }]
  const { asked, close, settings } = await openModel((_, place) => answers[place])
  await found(await person(product, 'zhao@example.com', '赵会计'), '测试公司')
  await product.restart(settings)
  await signIn(page, 'zhao@example.com', '/journal-entries')
  // Beside a page, later on the assistant's own.
  const prompt = page.getByRole('textbox', { name: /向 AI 助手提问|输入消息/ })
  const ask = async (question: string) => {
    await prompt.fill(question)
    await prompt.press('Enter')
  }
  await openWorkingAssistant(page)
  await ask('今天支付办公费 300 元，无附件')
  await expect.poll(() => asked.length).toBe(1)
  await page.getByRole('button', { name: '新对话' }).click()
  await page.goto('about:blank')
  // Only now, with the page gone, is the first answer let go. The second request shows that the
  // work went on without a page.
  speak()
  await expect.poll(() => asked.length).toBe(2)
  await page.goto('/journal-entries')
  await page.getByRole('button', { name: '通知 1 条未读' }).click()
  await page.getByRole('button', { name: /凭证草稿已准备好/ }).click()
  await expect(page.getByRole('log')).toContainText(/5602\s*管理费用\s*300.00/)
  await expect(page.getByRole('button', { name: '确认记账' })).toBeVisible()

  await ask('账簿有问题吗？')
  await expect.poll(() => asked.length).toBe(3)
  await product.restart(settings)
  await expect(page.getByText(/连接中断。已保存您的问题/).first()).toBeVisible()
  // Nobody has asked again: the interrupted question reaches the model once more after the
  // restart.
  await expect.poll(() => asked.length, { timeout: 30_000 }).toBe(4)
  const answer = page.getByText('一切正常。')
  // The page may hear of the answer by itself before anybody presses.
  await page
    .getByRole('button', { name: '重新连接' })
    .click({ timeout: 5_000 })
    .catch(() => undefined)
  await expect(answer).toBeVisible()
  await page.reload()
  await expect(answer).toBeVisible({ timeout: 30_000 })
  // The model got the question twice, but the conversation must show it once.
  await expect(page.getByText('账簿有问题吗？')).toHaveCount(1)
  close()
})
