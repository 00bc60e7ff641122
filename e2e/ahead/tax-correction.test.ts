/*
 * Takes one correction of a yearly tax return through the desktop application: creating the task
 * in the conversation, binding a workbook, working through the steps of a practice portal,
 * recording receipts and sealing the audit snapshot. On the way it meets a missing login, a notice
 * in front of the form, a shutdown in the middle of a question and an expired session. After each
 * of these the task must say what stops it and then go on. The helpers share the current shell and
 * page, which are replaced after the shutdown, so they look them up when called.
 */
import { mkdirSync } from 'node:fs'
import { join } from 'node:path'
import { expect } from '@playwright/test'
import { correctionWorkbook } from '#service/testing/corrections.ts'
import { temporaryFolder } from '#service/testing/temporary-folder.ts'
import { answerQuestion, openApplication, windowOf, withLocalAgent } from '../desktop.ts'
import { found, person, signIn } from '../people.ts'
import { test } from '../product.ts'

const minutes = 60_000

/** Runs in the service before anything else: what it does then happens so much later. */
const later = (by: number): Record<string, string> => {
  // Both ways of asking for the present are moved: Date.now and new Date() without arguments. A
  // date built from given values stays as it is, so stored times are still read correctly.
  const shift = `const now = Date.now; Date.now = () => now() + ${by}
    globalThis.Date = new Proxy(Date, { construct: (Of, given, as) => Reflect.construct(Of, given.length ? given : [Date.now()], as) })`
  // NODE_OPTIONS is split at spaces, so the script has to be encoded to remain a single option.
  return { NODE_OPTIONS: `--import=data:text/javascript,${encodeURIComponent(shift)}` }
}

async function workbook() {
  // These figures come back later: 6000.35 - 5000.10 gives the change in tax of ¥1,000.25, and the
  // 10 for the balance sheet returns as 10.00 in the list left for the person.
  const file = await correctionWorkbook({
    申报映射: [
      ['A100000', '应纳所得税额', '25000', '30000.05', '账簿'],
      ['A100000', '八、实际应纳所得税额', '5000.10', '6000.35', '应纳所得税额减免后'],
      ['资产负债表', '预付款项', '0', '10', '账簿'],
    ],
  })
  const mimeType = 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet'
  return { name: file.name, mimeType, buffer: Buffer.from(await file.arrayBuffer()) }
}

test('a tax correction goes from its workbook to the sealed snapshot, whatever happens on the way', async ({
  product,
}) => {
  test.slow()
  const { path: place, remove } = temporaryFolder('tax-correction')
  // The same folders are used for both starts of the application, so what it keeps there outlives
  // the shutdown.
  const directory = join(place, 'books')
  mkdirSync(directory)
  await product.restart(withLocalAgent)
  const open = () => openApplication(product, place, directory)
  let shell = await open()
  let { page } = shell
  const ask = await person(product, 'wang@example.com', '王会计')
  const workspaceId = await found(ask, '深圳邻居贸易')
  const company = `/api/workspaces/${workspaceId}`
  await ask(company, { registered_address: '广东省深圳市南山区科技路 1 号' }, workspaceId, 'PATCH')
  await ask(`${company}/tax-location/confirm`, {}, workspaceId)
  await signIn(page, 'wang@example.com', '/agent')

  // A function and not a fixed locator, because page becomes another one after the restart.
  const panel = () => page.getByRole('region', { name: '报税更正任务' })
  const press = (name: string) => panel().getByRole('button', { name, exact: true }).click()
  const say = async (text: string) => {
    const prompt = page.getByLabel('输入消息')
    await prompt.fill(text)
    // A file that is still on its way keeps the words back.
    await expect(async () => {
      await prompt.press('Enter')
      await expect(prompt).toHaveValue('', { timeout: 1000 })
    }).toPass()
  }

  // This one is bound to the first page and serves only until the restart.
  const confirm = page.getByRole('button', { name: '确认执行' })
  await say('创建 2025 年度报税更正任务')
  await confirm.click()
  // The button must be gone before the next request, or the second click could land on the first
  // confirmation.
  await expect(confirm).toHaveCount(0)
  await page
    .locator('input[type=file]')
    .first()
    .setInputFiles(await workbook())
  await say('绑定底稿')
  await confirm.click()
  await expect(confirm).toHaveCount(0)
  await page.getByRole('link', { name: '打开任务' }).last().click()

  await press('载入已通过检查的底稿')
  await expect(panel().getByText('税额变化')).toContainText('¥1,000.25')
  await press('确认底稿并生成门户队列')

  const current = () => panel().getByRole('list', { name: '门户步骤' }).locator('[aria-current=step]')
  /** Takes the step in hand, which needs the person's word, or stops for this reason. */
  const take = async (step: string, reason?: string) => {
    // Asserting the step before pressing makes a skipped or repeated step fail here, under its
    // name.
    await expect(current()).toContainText(step)
    await press('执行当前视觉步骤')
    // Without a reason the step is expected to reach the person's question, which is answered;
    // with one, no question is awaited and the panel must show what is in the way.
    if (!reason) return answerQuestion(shell, '在税务门户中执行这一步')
    await expect(panel().getByRole('status').filter({ hasText: reason }).first()).toBeVisible({ timeout: 60_000 })
  }
  const startAgent = async () => {
    await page.getByRole('button', { name: '启动本地 Harness' }).click()
    await expect(page.getByText('已连接', { exact: true })).toBeVisible()
    await page.keyboard.press('Escape')
  }
  const resume = () => press('我已处理阻塞层，重新检查当前步骤')
  const signInToPortal = async () => {
    const tax = await windowOf(shell, '练习税务门户')
    await tax.getByRole('button', { name: '进入练习账户' }).click()
    return tax
  }

  // The first press goes without take, since a folder must be chosen and allowed and the agent
  // started before any step can run.
  await press('执行当前视觉步骤')
  await page.getByRole('button', { name: '选择工作目录' }).click()
  await page.getByRole('button', { name: '确认仅允许读取' }).click()
  await answerQuestion(shell, '允许本机助手读取这个文件夹')
  await startAgent()
  // The same step is tried three times: stopped by the missing login, then by the notice, and then
  // carried out.
  await take('年度申报更正', '尚未认证')
  let tax = await signInToPortal()
  await resume()
  await take('年度申报更正', '温馨提示')
  await tax.getByRole('button', { name: '知道了' }).click()
  await resume()
  await take('年度申报更正')

  await expect(current()).toContainText('所属期止')
  await press('执行当前视觉步骤')
  // The question is awaited but left unanswered, so the shutdown falls in the middle of a step.
  await windowOf(shell, '在税务门户中执行这一步')
  // The machine dies while it waits for the person's word.
  const address = page.url()
  await shell.close()
  // The service comes back with its clock 11 minutes ahead, as if the machine had been off for so
  // long.
  await product.restart({ ...withLocalAgent, ...later(11 * minutes) })
  shell = await open()
  page = shell.page
  await page.goto(address)
  await press('执行当前视觉步骤')
  await startAgent()
  await take('所属期止', '尚未认证')
  tax = await signInToPortal()
  await tax.getByRole('button', { name: '知道了' }).click()
  await resume()
  // The portal starts afresh after the new login, so the steps begin with the one that was already
  // done before the shutdown.
  for (const step of ['年度申报更正', '所属期止', '打开 A100000', '应纳所得税额']) await take(step)

  await expect(current()).toContainText('实际应纳所得税额')
  // So long without a click that the login has expired, and what was filled in is lost.
  await tax.clock.setSystemTime(Date.now() + 31 * minutes)
  await take('实际应纳所得税额', '尚未认证')
  await signInToPortal()
  await tax.getByRole('button', { name: '知道了' }).click()
  await resume()
  // The lost entries are made again from the first step, and the list now goes on to the saving.
  const again = ['年度申报更正', '所属期止', '打开 A100000', '应纳所得税额', '实际应纳所得税额', '保存 A100000']
  for (const step of again) await take(step)

  await expect(panel().getByRole('status')).toContainText('资产负债表 预付款项 10.00')
  await expect(panel().getByText('税额变化').locator('..')).toContainText('¥1,000.25')
  await press('我已核对，交由本人正式提交')
  /** With a picture of the portal before the person has pressed this there, and one after that. */
  const record = async (what: string, number: string, pressed: string) => {
    await panel().getByPlaceholder(number, { exact: true }).fill('2026-0001')
    for (const name of [`${what}前截图`, `${what}后截图`]) {
      // The picture is taken at its turn in the loop, so the first shows the portal before the
      // press and the second after it.
      const buffer = await tax.screenshot()
      await panel()
        .getByLabel(`选择${name}`)
        .setInputFiles({ name: `${name}.png`, mimeType: 'image/png', buffer })
      // The picture must have arrived before the portal is pressed, since that state can't be
      // photographed afterwards.
      await expect(panel().getByRole('img', { name })).toBeVisible()
      if (name.includes('前')) await tax.getByRole('button', { name: pressed }).click()
    }
  }
  await record('提交', '提交回执号', '正式提交')
  await press('登记提交回执')
  await record('受理', '受理号', 'A100000')
  await press('登记已受理结果')
  // The quarterly step is expected only once the yearly return is registered as accepted.
  await take('季度预缴申报')
  await expect(panel().getByText('季度申报是否开放更正已由门户实际核查为：可用')).toBeVisible()
  await press('归档审计快照')
  await expect(panel().getByText('清单散列')).toBeVisible({ timeout: 60_000 })

  // The application is closed first, so that nothing still works in the folder when it is removed.
  await shell.close()
  remove()
})
