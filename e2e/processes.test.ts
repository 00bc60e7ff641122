/*
 * Runs the product with two processes, kills one, sends another into an endless loop, and keeps
 * saving exchange rates through the page meanwhile. A model's answer is held back across the first
 * replacement, to see that it still reaches the reader. At the end the references that the service
 * kept are compared with those that were typed.
 */
import { expect } from '@playwright/test'
import { heldBack, openModel } from './model.ts'
import { found, openWorkingAssistant, person, signIn } from './people.ts'
import { test } from './product.ts'

/** With this signal a process begins to compute and never ends. */
const halting = "process.on('SIGUSR2',()=>{for(;;);})"

test('one process ends and another halts: what people do arrives once, and both are replaced', async ({
  page,
  product,
}) => {
  test.slow()
  const { thought, speak } = heldBack({ content: '一切正常。' })
  const { asked, close, settings } = await openModel(() => thought)
  const zhao = await person(product, 'zhao@example.com', '赵会计')
  const company = await found(zhao, '测试公司')
  // Through `NODE_OPTIONS` the signal handler is loaded into the Node processes that the service
  // starts, without a change to its code.
  await product.restart({ ...settings, PROCESSES: '2', NODE_OPTIONS: `--import=data:text/javascript,${halting}` })
  await signIn(page, 'zhao@example.com', '/settings/workspace/accounting')
  await openWorkingAssistant(page)
  const prompt = page.getByRole('textbox', { name: /向 AI 助手提问|输入消息/ })
  await prompt.fill('账簿有问题吗？')
  await prompt.press('Enter')
  await expect.poll(() => asked.length).toBe(1)

  const references: string[] = []
  const saveRate = async () => {
    // A number of its own, `水单 1`, `水单 2` and so on, makes a lost or doubled save recognisable. It
    // is noted before the press, so a save that fails is still expected.
    const reference = `水单 ${references.length + 1}`
    references.push(reference)
    await page.getByLabel('汇率', { exact: true }).fill('0.14')
    await page.getByLabel('来源凭据（可选）').fill(reference)
    await page.getByRole('button', { name: '保存汇率' }).click()
    await expect(page.getByLabel('来源凭据（可选）')).toHaveValue('')
  }
  const replaced = async (signal: NodeJS.Signals) => {
    await expect.poll(() => product.processes().length).toBe(2)
    const [old = 0] = product.processes()
    process.kill(old, signal)
    // A halted process doesn't leave by itself, so this loop ends when the product has dropped it.
    // The save after the loop meets the processes that remain.
    while (product.processes().includes(old)) await saveRate()
    await saveRate()
  }
  await replaced('SIGKILL')
  speak()
  await expect(page.getByText('一切正常。')).toBeVisible({ timeout: 60_000 })
  await replaced('SIGUSR2')
  await expect.poll(() => product.processes().length).toBe(2)

  const { rates } = await zhao('/api/exchange-rates', undefined, company)
  const kept = rates.map(({ source_reference }: { source_reference: string }) => source_reference)
  // Sorting takes away the order but keeps duplicates: a rate that arrived twice makes the list
  // longer, a lost one shorter.
  expect(kept.sort()).toEqual(references.sort())
  close()
})
