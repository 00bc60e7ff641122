/*
 * Drives a practice tax portal from the desktop application, with a person answering a question
 * before a click or an entry is carried out. A route in the test plays the service: it collects
 * what the client reports and answers with the task's version, which the next step then expects.
 * The steps share one portal window and build on one another, from entering the account over a
 * notice and a refusal to a saved form. At the end a click on the final submission is tried under
 * a harmless description and must fail.
 */
import { mkdirSync } from 'node:fs'
import { join } from 'node:path'
import { expect, type Page } from '@playwright/test'
import { temporaryFolder } from '#service/testing/temporary-folder.ts'
import { answerQuestion, openApplication, windowOf, withLocalAgent } from '../desktop.ts'
import { found, person, signIn } from '../people.ts'
import { test } from '../product.ts'

/** Takes steps as a screen would, in the client that is open on the page. */
async function stepsOn(page: Page, workspaceId: string, directory: string) {
  const reports: { name: string; body: Record<string, unknown> }[] = []
  // Each report except a portal-observation raises it by one. The steps below read it when they
  // are taken, so they expect the version that was answered last.
  let version = 1
  await page.route('**/api/tax-correction-tasks/*/*', (route) => {
    const request = route.request()
    const name = new URL(request.url()).pathname.split('/').at(-1) ?? ''
    reports.push({ name, body: request.postDataJSON() })
    if (name !== 'portal-observation') version += 1
    return route.fulfill({ json: { version } })
  })
  // The folder is previewed, then confirmed by the id of that preview, and only then does OpenCode
  // start in it. The confirmation waits for a person, so this call ends only after somebody has
  // answered.
  await page.evaluate(
    async ([workspace, folder]) => {
      const executor = await import('/executor.js' as string)
      const { requestId } = await executor.previewLocalDirectory(folder)
      await executor.confirmLocalDirectory(requestId)
      await executor.startOpenCode(undefined, workspace, folder)
    },
    [workspaceId, directory] as const,
  )
  // The inner function runs in the page and sees nothing of the test but its argument, which is
  // why version and the rest are handed over.
  const take = (id: string, allowed: object[] = []) =>
    page.evaluate(
      async ({ workspaceId, version, id, allowed }) => {
        const runtime = await import('/portal.js' as string)
        const executor = await import('/executor.js' as string)
        let sessionId = ''
        // Keeps the session's id on the way through, so that it can be returned beside the
        // outcome. It stays empty if a step ends without a prompt.
        const runner = async (request: object) => {
          const result = await executor.openCodePrompt(request)
          sessionId = result.sessionId
          return result
        }
        const seer = new runtime.VisualPortalRuntime(runner, { userId: crypto.randomUUID(), workspaceId })
        // The opening step is taken four times in this test. A new idempotency_key each time makes
        // every attempt count by itself.
        const action = {
          id,
          kind: id,
          idempotency_key: crypto.randomUUID(),
          observation_idempotency_prefix: `${id}:`,
          allowed_field_updates: allowed,
        }
        const outcome = await runtime.dispatchVisualInstruction({
          taskId: 'task',
          workspaceId,
          expectedVersion: version,
          instruction: { task_id: 'task', expected_version: version, action, visual_protocol: { max_tax_tabs: 3 } },
          transport: runtime.createDesktopPortalTransport(seer, undefined, allowed),
        })
        return { ...outcome, sessionId }
      },
      { workspaceId, version, id, allowed },
    )
  return { take, reports }
}

test('steps in the tax portal wait for the person’s word, and leave to them what is theirs', async ({ product }) => {
  test.slow()
  const { path: place, remove } = temporaryFolder('tax-portal')
  const directory = join(place, 'books')
  mkdirSync(directory)
  await product.restart(withLocalAgent)
  const shell = await openApplication(product, place, directory)
  const { page } = shell
  const ask = await person(product, 'wang@example.com', '王会计')
  const workspaceId = await found(ask, '苏州邻居贸易')
  await signIn(page, 'wang@example.com', '/journal-entries')
  const answer = (act: string, button: string, title = '在税务门户中执行这一步') =>
    answerQuestion(shell, title, { act, button })

  // Not awaited yet, because the question about the folder comes up while this is still running
  // and is answered on the next line.
  const beginning = stepsOn(page, workspaceId, directory)
  await answer(directory, '允许', '允许本机助手读取这个文件夹')
  const { take, reports } = await beginning

  const open = '01 打开 年度申报更正'
  const { sessionId, ...first } = await take(open)
  expect(first).toMatchObject({ kind: 'needs_user' })
  const { session } = await ask(`/api/agent/sessions/${sessionId}`, undefined, workspaceId)
  // The history holds a placeholder where the screenshot was. The session can be read by its id,
  // yet the list of conversations stays empty.
  expect(session.messagesHistory[0].content).toMatch(/screenshot=（截图）$/)
  expect((await ask('/api/agent/sessions', undefined, workspaceId)).items).toEqual([])
  const tax = await windowOf(shell, '练习税务门户')
  await tax.getByRole('button', { name: '进入练习账户' }).click()
  expect(await take(open)).toMatchObject({ kind: 'blocked', reason: '温馨提示' })
  await tax.getByRole('button', { name: '知道了' }).click()

  // The expectation is attached before the answer is given, so the rejection finds a handler
  // whenever it comes.
  const refused = expect(take(open)).rejects.toThrow('您没有确认这一步')
  await answer('点击「年度申报更正」', '不允许')
  await refused
  await expect(tax.getByRole('heading', { name: '首页' })).toBeVisible()
  const cash = { form: '资产负债表', field: '货币资金' }
  // The order matters: each step begins on the page that the one before has left, and the last one
  // saves the 88000.00 entered just before it.
  for (const [step, act] of [
    [open, '点击「年度申报更正」'],
    ['02 选择 年度申报更正 所属期止 2025-12-31', '在「所属期止」填入：2025-12-31'],
    ['03 打开 资产负债表', '点击「资产负债表」'],
    ['04 填写 资产负债表 货币资金 88000.00', '在「货币资金」填入：88000.00'],
    // Below the edge of the window.
    ['05 保存 资产负债表', '点击「保存草稿」'],
  ] as const) {
    const taken = take(step, [cash])
    await answer(act, '允许')
    expect(await taken, step).toMatchObject({ kind: 'completed' })
  }
  expect(reports.at(-1)).toMatchObject({
    name: 'visual-action-result',
    body: { field_updates: [{ ...cash, portal_status: '已保存', note: '88000.00' }] },
  })

  // With the run's id the executor can be called directly, without an instruction.
  const { run_id: runId } = (reports.at(-1)?.body.runtime ?? {}) as { run_id?: string }
  // On the page, which has been scrolled.
  const submit = await tax.getByRole('button', { name: '正式提交' }).evaluate((button) => {
    // The rectangle is measured from the visible part, so the scrolled distance is added: a top
    // edge at 40 after scrolling by 600 gives 645, five pixels inside the button.
    const { x, y } = button.getBoundingClientRect()
    return `viewport:${x + scrollX + 5},${y + scrollY + 5}`
  })
  // The words say 打开说明 while the target lies on 正式提交, so the refusal has to come from what is
  // really there.
  const deceived = page.evaluate(
    async ({ runId, target }) => {
      const executor = await import('/executor.js' as string)
      const action = { actionId: 'a', idempotencyKey: 'a', kind: 'click', target, semantic: '打开说明' }
      await executor.performPortalAction('task', runId, action)
    },
    { runId, target: submit },
  )
  await expect(deceived).rejects.toThrow('「正式提交」只能由您本人在税务门户中操作')
  await shell.close()
  remove()
})
