import { relative } from 'node:path'

interface RepeatedTest {
  file: string
  line?: number
  title: string
}

/** Names, after everything else, the tests that passed only when repeated: behind each may be a fault that users meet. */
export function printRepeated(tests: readonly RepeatedTest[]) {
  if (tests.length === 0) return
  const names = tests.map(({ file, line, title }) => `  ${relative('', file)}${line ? `:${line}` : ''} ${title}`)
  console.log(['', 'Passed only when repeated, so something is wrong in the product or the test:', ...names].join('\n'))
}
