import { relative } from 'node:path'
import type { Reporter, Suite } from '@playwright/test/reporter'

/** Names, after everything else, the tests that passed only when repeated: behind each may be a fault that users meet. */
export default class RepeatedTests implements Reporter {
  private suite: Suite | undefined

  onBegin(_: unknown, suite: Suite) {
    this.suite = suite
  }

  async onExit() {
    const repeated = this.suite?.allTests().filter((test) => test.outcome() === 'flaky') ?? []
    if (repeated.length === 0) return
    const names = repeated.map(({ title, location: { file, line } }) => `  ${relative('', file)}:${line} ${title}`)
    console.log(
      ['', 'Passed only when repeated, so something is wrong in the product or the test:', ...names].join('\n'),
    )
  }
}
