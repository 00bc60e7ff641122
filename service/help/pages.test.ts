/*
 * Checks that helpFor picks the expected page for a question, and gives nothing where no page fits
 * well enough.
 */
import { expect, it } from 'vitest'
import { helpFor } from './pages.ts'

it.each([
  ['结账', '期末结账'],
  ['新增科目', '管理会计科目'],
  ['请别人一起用', undefined],
  ['红烧肉', undefined],
])('for “%s” opens the page %s', (question, title) => {
  expect(helpFor(question, 'CN')?.page.title).toBe(title)
})
