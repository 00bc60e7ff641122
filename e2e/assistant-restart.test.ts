import { once } from 'node:events'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { expect } from '@playwright/test'
import { found, person, signIn } from './people.ts'
import { test } from './product.ts'

test('a question survives a restart of the service, and its answer stands in the conversation', async ({
  page,
  product,
}) => {
  // Thinks for ever about the first question, and answers when it is asked again.
  let questions = 0
  const model = createServer((_, response) => {
    questions++
    if (questions === 1) return
    response.setHeader('content-type', 'text/event-stream')
    response.end(`data: ${JSON.stringify({ choices: [{ delta: { content: '账簿一切正常。' } }] })}\n\ndata: [DONE]\n\n`)
  }).listen(0, '127.0.0.1')
  await once(model, 'listening')
  const { port } = model.address() as AddressInfo
  const settings = { AI_URL: `http://127.0.0.1:${port}/v1`, AI_MODELS: 'm1' }

  await found(await person(product, 'zhao@example.com', '赵会计'), '测试公司')
  await product.restart(settings)
  await signIn(page, 'zhao@example.com', '/journal-entries')
  await page.getByRole('button', { name: '打开页面助手' }).click()
  const prompt = page.getByLabel('向 AI 助手提问')
  await prompt.fill('账簿有问题吗？')
  await prompt.press('Enter')
  await expect.poll(() => questions).toBe(1)
  await product.restart(settings)
  await expect(page.getByText(/连接中断。已保存您的问题/).first()).toBeVisible()
  await expect.poll(() => questions, { timeout: 30_000 }).toBe(2)
  await page.getByRole('button', { name: '重新连接' }).click()
  const answer = page.getByText('账簿一切正常。')
  await expect(answer).toBeVisible()
  await page.reload()
  await expect(answer).toBeVisible()
  await expect(page.getByText('账簿有问题吗？')).toHaveCount(1)
  expect(questions).toBe(2)
  model.closeAllConnections()
  model.close()
})
