/*
 * Checks how a chat pursues a long-term goal against a model whose answers the test decides. The
 * browser's clock is under the test's control, so the regular looks at a goal happen when
 * lookAfterGoal moves it on. The list asked records what reached the model, and its length shows
 * whether a chat went on when it shouldn't have.
 */
import { expect, type Page } from '@playwright/test'
import { officeCost, openModel } from './model.ts'
import { found, person, signIn } from './people.ts'
import { type Product, test } from './product.ts'

/**
 * Person and company are created before the product restarts with the model's settings. The clock
 * is installed before the first page loads, so that the page's timers run on it. The result is a
 * function that reads from the API as the owner of that company.
 */
async function enter(page: Page, product: Product, settings: Record<string, string>) {
  const owner = await person(product, 'wang@example.com', '王会计')
  const company = await found(owner, '苏州邻居贸易')
  await product.restart(settings)
  await page.clock.install()
  await signIn(page, 'wang@example.com', '/journal-entries')
  await page.goto('/agent')
  return (path: string) => owner(path, undefined, company)
}

async function setGoal(page: Page, objective: string) {
  await page.getByRole('button', { name: '添加', exact: true }).last().click()
  await page.getByRole('menuitem', { name: '目标' }).click()
  await page.getByRole('button', { name: '设置长期目标' }).click()
  await page.getByLabel('Token 预算（可选）').fill('200000')
  await page.getByLabel('目标内容').fill(objective)
  await page.getByRole('button', { name: '开始' }).click()
}

/** An open chat looks after its goal four times a minute. */
async function lookAfterGoal(page: Page) {
  // The wait is set up first, because moving the clock sets off the request at once. The 15_000 ms
  // are a quarter of a minute, one look.
  const read = page.waitForResponse(/\/goal$/)
  await page.clock.fastForward(15_000)
  await read
}

const turns = (page: Page) => page.getByText(/按目标自动继续/)

async function expectAllTurns(page: Page) {
  // Each attempt moves the clock by one look and then waits a second at most, so a count that is
  // still short leads to another look and not to a long wait.
  await expect(async () => {
    await lookAfterGoal(page)
    await expect(turns(page)).toHaveCount(3, { timeout: 1000 })
  }).toPass()
}

/** Each showing of the page reads the goal anew. */
async function changeTabs(page: Page, times: number) {
  // Behind another window a page is drawn so slowly that each press takes seconds.
  await page.bringToFront()
  for (let count = 0; count < times; count++) {
    await page.getByRole('tab', { name: /经营概览/ }).click()
    // Waiting for the goal to be read makes sure that each showing has done its work before the
    // tab changes again.
    const read = page.waitForResponse(/\/goal$/)
    await page.getByRole('tab', { name: /AI 助手/ }).click()
    await read
  }
}

async function ask(page: Page, question: string) {
  await page.getByRole('textbox', { name: '输入消息' }).fill(question)
  await page.getByRole('textbox', { name: '输入消息' }).press('Enter')
}

test('a goal goes on three times by itself, in two windows and through twenty changes of tab', async ({
  page,
  context,
  product,
}) => {
  // Triples the time allowed, for two windows and more than twenty changes of tab.
  test.slow()
  // The answer holds the length of the message, which tells answers apart: 还差什么？ has five
  // characters and so brings 有进展：5.
  const { asked, close, settings } = await openModel(({ content }) =>
    content.includes('核对发票') ? undefined : { content: `有进展：${content.length}` },
  )
  await enter(page, product, settings)
  await setGoal(page, '完成十二月对账')
  // The address must name the conversation before the second window opens the same one.
  await expect(page).toHaveURL(/session=/)
  const other = await context.newPage()
  await other.clock.install()
  await other.goto(page.url())
  await changeTabs(page, 20)
  await expectAllTurns(page)
  await expectAllTurns(other)
  await expect(page.getByText('<objective>')).toHaveCount(0)

  // The window that is left would take over, and its person's own words don't begin another round.
  await page.goto('/journal-entries')
  await ask(other, '还差什么？')
  await expect(other.getByRole('button', { name: '停止运行' })).toBeHidden()
  await expect(other.getByText('有进展：5')).toBeVisible()
  await lookAfterGoal(other)
  // Three turns of the goal and one question of the person. A second window acting on its own, or
  // a new round after the question, would make it more.
  expect(asked).toHaveLength(4)
  await other.close()

  // Nothing after a stop, whoever shows the chat.
  await page.goto('/agent?new=1')
  await setGoal(page, '核对发票')
  // The stop is pressed only after the model has been asked for the fifth time, so that it meets a
  // running answer.
  await expect.poll(() => asked.length).toBe(5)
  await page.getByRole('button', { name: '停止运行' }).click()
  await expect(page.getByText('已停止生成')).toBeVisible()
  await changeTabs(page, 5)
  await page.reload()
  await expect(page.getByText('进行中的目标')).toBeVisible()
  await lookAfterGoal(page)
  // Still five after changes of tab, a reload and another look, although the goal is shown as in
  // progress.
  expect(asked).toHaveLength(5)
  close()
})

test('a goal waits for its person, and books nothing twice', async ({ page, product }) => {
  // The result of a tool is echoed as text; anything else gets the same office cost again, so each
  // further turn of the goal proposes it anew.
  const { asked, close, settings } = await openModel(({ role, content }) =>
    role === 'tool' ? { content } : officeCost(),
  )
  const read = await enter(page, product, settings)
  await setGoal(page, '支付办公费 300 元，今天，无附件')
  const confirm = page.getByRole('button', { name: '确认记账' })
  await expect(confirm).toBeVisible()
  await lookAfterGoal(page)
  // The look just taken has added no question: while the confirmation is open, the goal doesn't go
  // on.
  expect(asked).toHaveLength(2)

  await confirm.click()
  await expect(page.getByText(/没有新的进展/)).toHaveCount(2)
  await expectAllTurns(page)
  await expect(confirm).toBeHidden()
  // One entry, though the model was given the chance to propose it in more than one turn.
  expect((await read('/api/journal-entries')).entries).toHaveLength(1)
  close()
})
