import { expect, type Page } from '@playwright/test'
import { axeScript } from './axe.ts'
import { testAlone as test } from './product.ts'

// Controls have to work while they move.
test.use({ contextOptions: { reducedMotion: 'no-preference' } })

const phone = { viewport: { width: 390, height: 844 }, hasTouch: true, isMobile: true }

const show = (page: Page, name: string, theme = 'light') =>
  page.goto(`${process.env.GALLERY_URL}?page=${name}&theme=${theme}`)

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })

async function violations(page: Page, within = 'html') {
  // Colours are measured as they are at rest.
  await page.waitForFunction(() => document.getAnimations().every(({ playState }) => playState !== 'running'))
  await page.addScriptTag(axeScript)
  // A notice's title has the same level wherever it stands.
  const options = { rules: { 'heading-order': { enabled: false } } }
  const results = await page.evaluate(({ within, options }) => window.axe.run(within, options), { within, options })
  return results.violations.flatMap(({ id, nodes }) =>
    nodes.map(({ target, failureSummary }) => [id, target, failureSummary]),
  )
}

/** Presses Enter or Escape as an input method does while a word is being composed. */
const pressWhileComposing = (page: Page, key: string) =>
  page.evaluate((name) => {
    const press = { key: name, keyCode: 229, isComposing: true, bubbles: true, cancelable: true }
    document.activeElement?.dispatchEvent(new KeyboardEvent('keydown', press))
  }, key)

test.describe('everyone can use the controls', () => {
  test.use({ contextOptions: { reducedMotion: 'reduce' } })

  for (const theme of ['light', 'dark'])
    for (const name of ['list', 'data', 'actions', 'fields', 'overlays', 'feedback', 'phone'])
      test(`${name}, ${theme}`, async ({ page }) => {
        await show(page, name, theme)
        await page.waitForLoadState('networkidle')
        expect(await violations(page)).toEqual([])
      })

  const panels = [
    ['对话框', 'dialog'],
    ['长对话框', 'dialog'],
    ['长确认框', 'alertdialog'],
    ['侧板 right', 'dialog'],
    ['底部抽屉', 'dialog'],
    ['命令面板', 'dialog'],
    ['更多操作', 'menu'],
  ] as const
  for (const theme of ['light', 'dark'])
    test(`open panels, ${theme}`, async ({ page }) => {
      await page.setViewportSize({ width: 1280, height: 500 })
      await show(page, 'overlays', theme)
      for (const [opener, role] of panels) {
        await button(page, opener).click()
        await expect(page.getByRole(role)).toBeVisible()
        expect(await violations(page, `[role=${role}]`), opener).toEqual([])
        await page.keyboard.press('Escape')
        await expect(page.getByRole(role), opener).toBeHidden()
        await expect(button(page, opener)).toBeFocused()
      }
    })
})

test('Escape closes only the topmost panel, and the focus goes back one step at a time', async ({ page }) => {
  await show(page, 'overlays')
  await button(page, '对话框').press('Enter')
  const dialog = page.getByRole('dialog', { name: '修改会计期间' })
  await expect(dialog.getByLabel('期间名称')).toBeFocused()

  await page.keyboard.press('Tab')
  await page.keyboard.press('Enter')
  await expect(page.getByRole('listbox')).toBeVisible()
  await page.keyboard.press('Escape')
  await expect(page.getByRole('listbox')).toBeHidden()
  await expect(dialog.getByRole('combobox')).toBeFocused()

  await button(page, '结账').click()
  await expect(page.getByRole('alertdialog')).toBeVisible()
  await page.keyboard.press('Escape')
  await expect(page.getByRole('alertdialog')).toBeHidden()
  await expect(button(page, '结账')).toBeFocused()

  await page.keyboard.press('Escape')
  await expect(dialog).toBeHidden()
  await expect(button(page, '对话框')).toBeFocused()
})

test('a press beside a form asks before it drops what was typed, and leads back into the field', async ({ page }) => {
  await show(page, 'list')
  await button(page, '新建资产').click()
  const name = page.getByRole('dialog').getByLabel('名称')
  await name.fill('打包机')
  await page.mouse.click(5, 5)
  await button(page, '继续编辑').click()
  await expect(name).toBeFocused()
  await expect(name).toHaveValue('打包机')
})

test('a press on a row opens it, and one on its menu only what the menu offers', async ({ page }) => {
  await show(page, 'list')
  const row = page.getByRole('row', { name: /GZ-002/ })
  await row.getByText('960').click()
  await expect(page.locator('[data-sonner-toast]').getByText('会议桌')).toHaveCount(1)
  await button(page, 'GZ-001 的更多操作').click()
  await page.getByRole('menuitem', { name: '删除' }).click()
  await expect(page.getByRole('alertdialog')).toBeVisible()
  await expect(page.locator('[data-sonner-toast]').getByText('笔记本电脑')).toHaveCount(0)
})

test.describe('on a tablet', () => {
  test.use({ viewport: { width: 1024, height: 768 }, hasTouch: true, isMobile: true })

  test('a finger meets what can be done with a row', async ({ page }) => {
    await show(page, 'list')
    for (const name of ['盘点 GZ-001', 'GZ-001 的更多操作'])
      expect((await button(page, name).boundingBox())?.height, name).toBeGreaterThanOrEqual(44)
  })
})

test('after a menu has opened a dialog, the page takes clicks again', async ({ page }) => {
  await show(page, 'overlays')
  await button(page, '更多操作').click()
  await page.getByRole('menuitem', { name: '修改期间…' }).click()
  await button(page, '取消').click()
  await expect(page.getByRole('dialog')).toBeHidden()
  await expect(button(page, '更多操作')).toBeFocused()
  await button(page, '浮层').last().click()
  await expect(page.getByText('期末余额 1,284,300.50')).toBeVisible()
})

test('a message can be answered while a dialog is open', async ({ page }) => {
  await show(page, 'overlays')
  await button(page, '对话框').click()
  await button(page, '结账').click()
  await button(page, '确认结账').click()
  await button(page, '撤销').click()
  await expect(page.getByText('已恢复')).toBeVisible()
  await expect(page.getByRole('dialog', { name: '修改会计期间' })).toBeVisible()
})

test('a drawer takes the focus, and its text can be selected with the mouse', async ({ page }) => {
  await show(page, 'overlays')
  await button(page, '底部抽屉').click()
  const drawer = page.getByRole('dialog')
  await expect(drawer).toBeFocused()
  await page.waitForFunction(() => document.getAnimations().every(({ playState }) => playState !== 'running'))
  const [from, to] = [await page.getByText('借：').boundingBox(), await page.getByText('贷：').boundingBox()]
  if (!from || !to) throw new Error('the drawer is empty')
  await page.mouse.move(from.x + 1, from.y + 5)
  await page.mouse.down()
  await page.mouse.move(to.x + 150, to.y + 10, { steps: 5 })
  await page.mouse.up()
  expect(await page.evaluate(() => getSelection()?.toString())).toContain('银行存款')
  await expect(drawer).toBeVisible()
  await button(page, '关闭').press('Enter')
  await expect(drawer).toBeHidden()
})

test('keys that compose a Chinese word start no search, pick no command and close no dialog', async ({ page }) => {
  await show(page, 'fields')
  await page.getByLabel('搜索摘要').fill('租金')
  await pressWhileComposing(page, 'Enter')
  await expect(page.getByLabel('停顿后的搜索词')).toHaveText('租金')
  await expect(page.getByLabel('回车后的搜索词')).toHaveText('')
  await page.keyboard.press('Enter')
  await expect(page.getByLabel('回车后的搜索词')).toHaveText('租金')

  await show(page, 'overlays')
  await button(page, '命令面板').click()
  await page.getByRole('combobox', { name: '命令菜单' }).fill('总账')
  await pressWhileComposing(page, 'Enter')
  await pressWhileComposing(page, 'Escape')
  await expect(page.getByRole('dialog')).toBeVisible()
  await page.keyboard.press('Enter')
  await expect(page.getByLabel('选中的命令')).toHaveText('总账')
})

test('a form names the field that is wrong, says why and puts the cursor there', async ({ page }) => {
  await show(page, 'fields')
  await button(page, '保存科目').click()
  const code = page.getByLabel('科目编码')
  await expect(code).toBeFocused()
  await expect(code).toHaveAttribute('aria-invalid', 'true')
  await expect(code).toHaveAccessibleDescription('一级科目 4 位，每下一级加 2 位。 科目编码至少4位')
  await code.fill('1002')
  await expect(code).toHaveAccessibleDescription('一级科目 4 位，每下一级加 2 位。')
})

test('after a choice by keyboard a quick Tab leads on, and what is typed is kept', async ({ page }) => {
  await show(page, 'fields')
  await page.getByRole('combobox', { name: '上级科目' }).press('Enter')
  await expect(page.getByRole('option').first()).toBeVisible()
  await page.keyboard.press('Enter', { delay: 40 })
  await page.keyboard.press('Tab')
  await page.keyboard.type('备注')
  await expect(page.getByLabel('备注')).toHaveValue('备注')
})

test('a press beside a box counts for it, and never for its neighbour', async ({ browser }) => {
  for (const device of [{ viewport: { width: 1280, height: 800 } }, phone]) {
    const page = await browser.newPage(device)
    await show(page, 'data')
    const rows = page.getByRole('checkbox', { name: /^选择/ })
    const states = () => rows.evaluateAll((boxes) => boxes.map((box) => box.getAttribute('aria-checked') === 'true'))
    const before = await states()
    const box = await rows.nth(2).boundingBox()
    if (!box) throw new Error('the box is not on the screen')
    await page.mouse.click(box.x + box.width / 2, box.y - 2)
    expect(await states()).toEqual(before.map((checked, row) => (row === 2 ? !checked : checked)))

    await show(page, 'fields')
    const choices = ['未选', '已选', '部分选中'].map((name) => page.getByRole('checkbox', { name, exact: true }))
    const values = () => Promise.all(choices.map((choice) => choice.getAttribute('aria-checked')))
    const label = page.getByText('已选', { exact: true })
    for (const edge of ['top', 'bottom']) {
      const [first, own, last] = await values()
      const height = (await label.boundingBox())?.height ?? 0
      await label.click({ position: { x: 1, y: edge === 'top' ? 1 : height - 1 } })
      expect(await values()).toEqual([first, own === 'true' ? 'false' : 'true', last])
    }
    await page.close()
  }
})

test('with forced colours only the chosen tab looks chosen', async ({ page }) => {
  await page.emulateMedia({ forcedColors: 'active' })
  await show(page, 'data')
  const looks = (selected: boolean) =>
    page
      .getByRole('tab', { selected })
      .evaluateAll((tabs) => [...new Set(tabs.map((tab) => getComputedStyle(tab).forcedColorAdjust))])
  await expect.poll(() => looks(true)).toEqual(['none'])
  expect(await looks(false)).toEqual(['auto'])
})

test('a filter bar takes more lines before it cuts a text', async ({ page }) => {
  await show(page, 'list')
  const bar = page
    .getByRole('group', { name: '快速日期筛选' })
    .locator('xpath=ancestor::*[.//input[@type="search"]][1]')
  const cut = () =>
    bar.locator('input:not([aria-hidden]), button').evaluateAll((controls) => {
      const pen = document.createElement('canvas').getContext('2d')
      const isCut = (control: Element) => {
        if (!(control instanceof HTMLInputElement)) {
          const text = document.createRange()
          text.selectNodeContents(control)
          const { width, height } = text.getBoundingClientRect()
          return width > control.clientWidth || height > control.clientHeight
        }
        const { font, paddingLeft, paddingRight } = getComputedStyle(control)
        if (pen) pen.font = font
        const room = control.clientWidth - Number.parseFloat(paddingLeft) - Number.parseFloat(paddingRight)
        return (pen?.measureText(control.value || control.placeholder).width ?? 0) > room
      }
      return controls.filter(isCut).map((control) => control.getAttribute('aria-label') ?? control.textContent)
    })
  // The second figure is what something beside the page takes of the window.
  for (const [width, beside] of [
    [1440, 0],
    [1100, 0],
    [1024, 0],
    [900, 0],
    [820, 0],
    [1440, 380],
    [1024, 380],
  ] as const) {
    await page.setViewportSize({ width, height: 900 })
    await page.locator('body').evaluate((body, room) => body.style.setProperty('padding-right', `${room}px`), beside)
    for (const day of ['2025-12-31', '']) {
      await bar.getByRole('textbox', { name: '开始日期' }).fill(day)
      expect(await cut(), `${width} px, ${beside} beside, "${day}"`).toEqual([])
    }
  }
})

test('a link that looks like a button goes nowhere while it is disabled', async ({ page }) => {
  await show(page, 'actions')
  const link = page.getByRole('link', { name: '不可用的链接' })
  await expect(link).toHaveAttribute('aria-disabled', 'true')
  await expect(link).toHaveAttribute('tabindex', '-1')
  await link.dispatchEvent('click')
  expect(new URL(page.url()).hash).toBe('')
  await page.getByRole('link', { name: '链接按钮' }).click()
  expect(new URL(page.url()).hash).toBe('#export')
})

test('on a phone everything is large enough for a finger, and a wide table keeps its first column', async ({
  browser,
}) => {
  const page = await browser.newPage(phone)
  await show(page, 'fields')
  for (const control of [
    button(page, '保存科目'),
    page.getByLabel('摘要', { exact: true }),
    page.getByRole('combobox').first(),
  ])
    expect((await control.boundingBox())?.height).toBeGreaterThanOrEqual(44)

  await show(page, 'data')
  const cell = page.getByRole('cell').first()
  const left = (await cell.boundingBox())?.x
  await page.locator('[data-mobile-table]').evaluate((frame) => frame.scrollBy({ left: 200 }))
  expect((await cell.boundingBox())?.x).toBe(left)
  const colours = await page
    .locator('td:first-child')
    .evaluateAll((cells) => cells.map((each) => getComputedStyle(each).backgroundColor))
  for (const colour of colours) expect(colour).not.toMatch(/rgba|\//)

  await button(page, '切换侧边栏').click()
  await expect(page.getByRole('dialog', { name: '侧边栏' })).toBeVisible()
  await page.keyboard.press('Control+b')
  await expect(page.getByRole('dialog')).toBeHidden()
  await page.close()
})

test('a phone held sideways keeps the phone layout', async ({ browser }) => {
  const page = await browser.newPage({ ...phone, viewport: { width: 844, height: 390 } })
  await show(page, 'data')
  await expect(page.locator('[data-sidebar="sidebar"]')).toHaveCount(0)
  expect((await button(page, '隐藏图表').boundingBox())?.height).toBeGreaterThanOrEqual(44)
  await page.close()
})

test('the sidebar shrinks to icons, which then carry their names', async ({ page }) => {
  await show(page, 'data')
  const entry = button(page, '表单')
  await entry.hover()
  await expect(page.getByRole('tooltip')).toBeHidden()
  await page.mouse.move(700, 400)
  await page.keyboard.press('Control+b')
  await expect.poll(async () => (await entry.boundingBox())?.width).toBe(32)
  await entry.hover()
  await expect(page.getByRole('tooltip', { name: '表单' })).toBeVisible()
  expect(await page.context().cookies()).toContainEqual(
    expect.objectContaining({ name: 'sidebar_state', value: 'false' }),
  )
})

test('a chart that was hidden while the window changed is drawn at its new size', async ({ page }) => {
  await show(page, 'data')
  const bar = page.locator('.recharts-bar-rectangle path').first()
  await expect(bar).toHaveCSS('fill', /rgb/)
  // By its own greys the library's parts are found that wear the colours of the house instead.
  for (const part of [".recharts-text[fill='#666']", ".recharts-cartesian-grid line[stroke='#ccc']"]) {
    await expect(page.locator(part)).not.toHaveCount(0)
  }
  await button(page, '隐藏图表').click()
  await page.setViewportSize({ width: 800, height: 700 })
  await button(page, '显示图表').click()
  const chart = page.locator('[data-slot="chart"]').first()
  await expect
    .poll(async () => {
      const [frame, drawing] = [await chart.boundingBox(), await chart.locator('svg').first().boundingBox()]
      return frame && drawing && Math.abs(frame.width - drawing.width)
    })
    .toBeLessThan(1)
})

test('a search waits until the typing rests', async ({ page }) => {
  await show(page, 'fields')
  const settled = page.getByLabel('停顿后的搜索词')
  const seen = await settled.evaluateHandle((output) => {
    const texts: (string | null)[] = []
    const note = () => texts.push(output.textContent)
    new MutationObserver(note).observe(output, { characterData: true, childList: true, subtree: true })
    return texts
  })
  await page.getByLabel('搜索摘要').pressSequentially('租金', { delay: 80 })
  await expect(settled).toHaveText('租金')
  expect(await seen.jsonValue()).toEqual(['租金'])
})

test('a long list draws the rows to which one scrolls, and few others', async ({ page }) => {
  await show(page, 'fields')
  const list = page.getByRole('radiogroup', { name: '凭证' })
  expect(await list.getByRole('radio').count()).toBeLessThan(60)
  await list.evaluate((group) => group.parentElement?.scrollTo({ top: group.clientHeight / 2 }))
  await expect(list.getByRole('radio').first()).not.toHaveAttribute('aria-posinset', '1')
  const frame = await list.evaluate((group) => group.parentElement?.getBoundingClientRect())
  const boxes = await Promise.all((await list.locator('label').all()).map((row) => row.boundingBox()))
  expect(boxes[0]?.y).toBeLessThan(frame?.top ?? 0)
  expect(boxes.at(-1)?.y).toBeGreaterThan(frame?.bottom ?? 0)
})

test('without motion a change of size can be measured at once, as long lists do', async ({ page }) => {
  await page.emulateMedia({ reducedMotion: 'reduce' })
  await show(page, 'fields')
  const heights = await page.evaluate(() => {
    const box = document.body.appendChild(document.createElement('div'))
    const before = box.offsetHeight
    box.style.paddingTop = '100px'
    return [before, box.offsetHeight]
  })
  expect(heights).toEqual([0, 100])
})
