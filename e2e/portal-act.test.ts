/*
 * Drives a real page to check what `prepareAct` tells the person, what it carries out after a yes
 * and what it refuses. The first test sends its acts through one helper, which aims at an
 * element's centre, asks for agreement, performs and returns the words that were shown. Its acts
 * share one page, so what an earlier one changes is still there for the next. The second test
 * checks that downloads land in a given folder and pile up there.
 */
import { readdirSync } from 'node:fs'
import { expect } from '@playwright/test'
import type { PortalActionCommand } from '#domain/agent/local/desktop.ts'
import { temporaryFolder } from '#service/testing/temporary-folder.ts'
import { openToPerson } from '../desktop/by-hand.ts'
import { prepareAct } from '../desktop/portal/act.ts'
import { testAlone as test } from './product.ts'

/**
 * Adding 1 to a text appends the digit, so `保存草稿1` later proves that exactly one click got
 * through.
 */
const inFrame = `<button onclick="this.textContent += 1">保存草稿</button><input placeholder="货币资金">`
const content = `
  <p id="plain"><button>下一步</button></p>
  <p id="shown"><button title="正式提交">→</button></p>
  <label id="secret">口令卡 <input type="password"></label>
  <div id="component"></div>
  <iframe srcdoc='${inFrame}'></iframe>
  <script>
    document.querySelector('#component').attachShadow({ mode: 'open' }).innerHTML = '<button>电子签章</button>'
  </script>`

test('an act in the tax portal is what the person has seen and agreed to', async ({ page }) => {
  await page.setContent(content)
  const frame = page.frameLocator('iframe')
  const act = async (
    place: ReturnType<typeof page.locator>,
    more: Partial<PortalActionCommand> = {},
    agree: () => boolean | Promise<boolean> = () => true,
  ) => {
    // Playwright measures from the main viewport even for elements inside the iframe, so the
    // centre fits the page as a whole.
    const { x, y, width, height } = (await place.boundingBox()) ?? { x: 0, y: 0, width: 0, height: 0 }
    const target = `viewport:${x + width / 2},${y + height / 2}`
    // `more` is spread last, so a test can replace the target, the kind or the words that stand
    // here.
    const action = { actionId: 'a', idempotencyKey: 'a', kind: 'click' as const, target, semantic: '继续', ...more }
    let told = ''
    const perform = await prepareAct(page, action, async (proposed) => {
      told = proposed.act
      return agree()
    })
    await perform()
    return told
  }

  expect(await act(frame.getByRole('button'))).toBe('点击「保存草稿」')
  await expect(frame.getByRole('button')).toHaveText('保存草稿1')
  expect(await act(frame.getByRole('textbox'), { kind: 'type', text: '88000.00' })).toBe('在「货币资金」填入：88000.00')
  await expect(frame.getByRole('textbox')).toHaveValue('88000.00')

  expect(await act(page.locator('#plain button'), { kind: 'hover' })).toBe('将鼠标移到「下一步」')
  expect(await act(page.locator('#plain button'), { kind: 'scroll', target: 'delta:0,400' })).toBe('滚动页面')

  // Whatever the agent took them for.
  for (const place of ['#shown button', '#secret input', '#component button']) {
    // `semantic` stays the harmless `继续`, so the refusal has to come from the element itself: a
    // title behind a bare arrow, a password field, a button inside a shadow root.
    await expect(act(page.locator(place)), place).rejects.toThrow('只能由您本人在税务门户中操作')
  }
  const next = page.locator('#plain button')
  // The reverse case: the button is harmless, and the agent's own words are enough for a refusal.
  await expect(act(next, { semantic: '确认提交' })).rejects.toThrow('高风险门户目标')
  await expect(act(next, {}, () => false)).rejects.toThrow('您没有确认这一步')
  // Agrees like a person would, but renames the button first, so the yes belongs to words that are
  // gone. The button stays renamed, which is why this case comes last.
  const swap = () =>
    next.evaluate((button) => {
      button.textContent = '删除申报'
      return true
    })
  await expect(act(next, {}, swap)).rejects.toThrow('页面刚才发生了变化')
})

test('receipts that people download in the portal stay theirs', async ({ page, context }) => {
  const { path, remove } = temporaryFolder('receipts')
  openToPerson(context, path)
  await page.setContent('<a download="回执.txt" href="data:text/plain,1">回执</a>')
  // The second download of the same name gets a number and the first stays. A space sorts before a
  // dot, hence this order.
  for (const kept of [['回执.txt'], ['回执 (1).txt', '回执.txt']]) {
    await page.getByRole('link').click()
    await expect.poll(() => readdirSync(path).sort()).toEqual(kept)
  }
  remove()
})
