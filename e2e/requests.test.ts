/*
 * Sends a public request twice because the first answer gets lost, then signs in as an operator to
 * see that one request and one notification came of it. The operator follows the notification to
 * the request and saves a note there.
 */
import { expect } from '@playwright/test'
import { found, makeOperator, person, signIn } from './people.ts'
import { test } from './product.ts'

test('a request whose answer was lost arrives once, and whoever follows it up is led to it', async ({
  browser,
  page,
  product,
}) => {
  await found(await person(product, 'sales@example.com'), '云起科技')
  await makeOperator(product, 'sales@example.com')

  // A context of its own keeps the visitor apart from the operator's session. It is made by hand,
  // so it needs the product's address passed in.
  const visitor = await (await browser.newContext({ baseURL: product.url, locale: 'zh-CN' })).newPage()
  await visitor.goto('/request?campaign=expo')
  await visitor.getByLabel('联系人姓名').fill('周雨桐')
  await visitor.getByLabel('公司名称').fill('宁波海岚百货有限公司')
  await visitor.getByLabel('联系电话').fill('13800001111')
  await visitor.getByLabel('需求描述').fill('三家门店的流水每天手工录入。')
  await visitor.getByRole('checkbox').check()
  await visitor.route(
    '**/api/public/inquiries',
    async (route) => {
      // The request reaches the service and is carried out there; dropping the answer makes it
      // look failed to the visitor. With `times: 1` the second press goes through untouched.
      await route.fetch()
      await route.abort()
    },
    { times: 1 },
  )
  const send = visitor.getByRole('button', { name: '提交合作需求' })
  await send.click()
  await expect(visitor.getByRole('alert')).toContainText('网络连接失败')
  await send.click()
  await expect(visitor.getByRole('heading', { name: '已收到你的合作需求' })).toBeVisible()

  await signIn(page, 'sales@example.com', '/journal-entries')
  await page.getByRole('button', { name: '通知 1 条未读' }).click()
  await page.getByText('收到新的合作需求').click()
  await expect(page.getByText('周雨桐 · 宁波海岚百货有限公司')).toBeVisible()
  await expect(page.getByRole('button', { name: '周雨桐' })).toHaveCount(1)
  await page.getByRole('textbox', { name: '内部跟进备注' }).fill('周五回电')
  await page.getByRole('button', { name: '保存跟进信息' }).click()
  await expect(page.getByText('跟进信息已保存')).toBeVisible()
  // After a reload the note can't come from what was typed into the form.
  await page.reload()
  await expect(page.getByRole('textbox', { name: '内部跟进备注' })).toHaveValue('周五回电')
})
