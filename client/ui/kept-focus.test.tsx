import { createRoot } from 'react-dom/client'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { Button } from './button.tsx'
import { keepFocus } from './kept-focus.ts'

let stop: () => void
beforeAll(() => {
  // Nothing is drawn here, so all that is there can be seen.
  Element.prototype.checkVisibility = () => true
  stop = keepFocus()
})
afterAll(() => stop())

const root = createRoot(document.body.appendChild(document.createElement('main')))
const focused = () => document.activeElement?.textContent
const take = (text: string) =>
  [...document.querySelectorAll<HTMLElement>('button, input')].find((one) => one.textContent === text)?.focus()

interface Row {
  name: string
  acts: readonly string[]
}
const show = (rows: readonly Row[]) =>
  root.render(
    <table>
      <tbody>
        {rows.map(({ name, acts }) => (
          <tr key={name}>
            <th scope="row">
              <button type="button">{name}</button>
            </th>
            <td>
              {acts.map((act) => (
                <button key={act} type="button">
                  {act}
                </button>
              ))}
            </td>
          </tr>
        ))}
      </tbody>
    </table>,
  )

const first = { name: '记-001', acts: ['通过一'] }
const second = { name: '记-002', acts: ['通过二'] }
const third = { name: '记-003', acts: ['通过三'] }

test.each([
  ['its button goes away', [first, { ...second, acts: [] }, third], '记-002'],
  ['its row goes away', [first, third], '记-003'],
  ['the last row goes away', [first], '记-001'],
])('the focus goes on at the same place when %s', async (_, after, name) => {
  show([first, second, third])
  await vi.waitFor(() => expect(document.body.textContent).toContain('通过二记-003'))
  take('通过二')
  expect(focused()).toBe('通过二')
  show(after)
  await vi.waitFor(() => expect(focused()).toBe(name))
})

test('the focus goes on at the same button where its place is drawn anew, else at the heading there', async () => {
  const draw = (key: string, act: string) =>
    root.render(
      <section>
        <div key={key}>
          <h2>员工{key}</h2>
          <button type="button">导入</button>
          <button type="button">{act}</button>
        </div>
      </section>,
    )
  draw('一', '新增员工')
  await vi.waitFor(() => expect(document.body.textContent).toContain('员工一'))
  take('新增员工')
  const before = document.activeElement
  draw('二', '新增员工')
  await vi.waitFor(() => expect(document.activeElement).not.toBe(before))
  await vi.waitFor(() => expect(focused()).toBe('新增员工'))
  draw('三', '导出')
  await vi.waitFor(() => expect(focused()).toBe('员工三'))
})

test('the focus goes on in the line before, where the last one of a form is deleted', async () => {
  const draw = (lines: readonly string[]) =>
    root.render(
      <section>
        {lines.map((line) => (
          <fieldset key={line}>
            <input aria-label={`${line}科目`} />
            <button type="button">删除{line}</button>
          </fieldset>
        ))}
        <button type="button">添加</button>
      </section>,
    )
  draw(['一', '二'])
  await vi.waitFor(() => expect(document.body.textContent).toContain('删除二'))
  take('删除二')
  draw(['一'])
  await vi.waitFor(() => expect(document.activeElement?.getAttribute('aria-label')).toBe('一科目'))
})

test('a button that sends keeps the focus and takes no second press', async () => {
  const press = vi.fn()
  const draw = (isSending: boolean) =>
    root.render(
      <Button type="button" disabled={isSending} onClick={press}>
        提交
      </Button>,
    )
  draw(false)
  await vi.waitFor(() => expect(document.querySelector('button')?.textContent).toBe('提交'))
  take('提交')
  draw(true)
  await vi.waitFor(() => expect(document.querySelector('button[aria-disabled=true]')).not.toBeNull())
  expect(focused()).toBe('提交')
  document.querySelector('button')?.click()
  expect(press).not.toHaveBeenCalled()
})

test('a field that is off while it is saved has the focus again afterwards', async () => {
  const draw = (isSaving: boolean) =>
    root.render(
      <fieldset disabled={isSaving}>
        <input aria-label="摘要" />
      </fieldset>,
    )
  draw(false)
  const input = await vi.waitFor(() => {
    const found = document.querySelector('input')
    expect(found).not.toBeNull()
    return found as HTMLInputElement
  })
  input.focus()
  draw(true)
  await vi.waitFor(() => expect(input.matches(':disabled')).toBe(true))
  // Browsers let nothing that is off keep the focus.
  input.blur()
  await new Promise((resolve) => setTimeout(resolve, 100))
  draw(false)
  await vi.waitFor(() => expect(document.activeElement).toBe(input))
})
