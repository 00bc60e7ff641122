/*
 * Checks how text, files and a review wish become a question, including that blank text is
 * replaced by the review request and that a wish is dropped without files.
 */
import { expect, it } from 'vitest'
import { reviewQuestion } from './review-question.ts'

const attachments = [{ url: '/uploads/a', fileId: 'f', sha256: 'x', name: 'a.pdf', mimeType: '', sizeBytes: 1 }]

it.each([
  ['  ', attachments, ' 违约金 ', { question: '请审查这份合同，特别关注：违约金', reviewInstructions: '违约金' }],
  ['', attachments, '', { question: '请审查这份合同' }],
  [' 看看 ', attachments, '违约金', { question: '看看', reviewInstructions: '违约金' }],
  ['余额？', [], '违约金', { question: '余额？' }],
])('asks %j with %j and the wish %j', (text, files, reviewFocus, asked) => {
  // Without files this is `false`, which spreads to nothing, so neither attachments nor a
  // perspective is expected.
  const forFiles = files.length > 0 && { attachments: files, reviewPerspective: 'party_a' }
  expect(reviewQuestion({ text, attachments: files, reviewFocus }, 'party_a')).toEqual({ ...asked, ...forFiles })
})
