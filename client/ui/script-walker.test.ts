import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { keepConverted, originalText } from './script-walker.ts'

const pairs: Record<string, string> = { 凭: '憑', 证: '證', 张: '張', 删: '刪', 户: '戶' }
const convert = (text: string) => [...text].map((char) => pairs[char] ?? char).join('')

let stop: (() => void) | undefined
const begin = (html: string) => {
  document.body.innerHTML = html
  stop = keepConverted(convert)
}
const text = (selector: string) => document.querySelector(selector)?.textContent
const afterMutation = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds)

beforeEach(() => vi.useFakeTimers())
afterEach(() => {
  stop?.()
  vi.useRealTimers()
})

test('texts and labels are converted and come back, data stays as it is', () => {
  const page = `<p title="删除">凭证</p><img alt="凭证"><input placeholder="凭证" value="凭证">
    <textarea placeholder="凭证">凭证</textarea><div contenteditable="true"><b>凭证</b></div><style>.凭证{}</style>
    <select><option>凭证</option><option value="x">凭证</option></select>
    <input type="submit" value="删除"><input type="submit" name="act" value="删除">`
  begin(page)
  expect(document.body.innerHTML).toBe(`<p title="刪除">憑證</p><img alt="憑證"><input placeholder="憑證" value="凭证">
    <textarea placeholder="憑證">凭证</textarea><div contenteditable="true"><b>凭证</b></div><style>.凭证{}</style>
    <select><option value="凭证">憑證</option><option value="x">憑證</option></select>
    <input type="submit" value="刪除"><input type="submit" name="act" value="删除">`)
  const paragraph = document.querySelector('p')?.firstChild as Text
  expect(originalText(paragraph)).toBe('凭证')
  stop?.()
  expect(document.body.innerHTML).toBe(page)
})

test('an amount that the screen changes never falls back to an earlier one', async () => {
  begin('<p>张 ¥100.00</p>')
  const node = document.querySelector('p')?.firstChild as Text
  node.nodeValue = '张 ¥250.00'
  await afterMutation(300)
  expect(node.nodeValue).toBe('張 ¥250.00')
  document.body.append('删除')
  await afterMutation(300)
  expect(node.nodeValue).toBe('張 ¥250.00')
  node.nodeValue = '¥300.00'
  stop?.()
  expect(node.nodeValue).toBe('¥300.00')
})

test('new texts follow when the page is quiet, and a streamed answer within a second', async () => {
  begin('<p>凭证</p><div></div>')
  const answer = document.querySelector('div') as HTMLElement
  answer.append('证')
  await afterMutation(250)
  expect(text('div')).toBe('证')
  for (let piece = 0; piece < 4; piece += 1) {
    answer.append('户')
    await afterMutation(200)
  }
  expect(text('div')).toBe('證戶戶戶戶')
  document.querySelector('p')?.setAttribute('aria-label', '删除')
  await afterMutation(300)
  expect(document.querySelector('p')?.getAttribute('aria-label')).toBe('刪除')
})
