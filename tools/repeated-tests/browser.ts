/*
 * Keeps the suite from the start of the run, because a test's outcome is only final at the end,
 * and then prints the flaky ones.
 */
import type { Reporter, Suite } from '@playwright/test/reporter'
import { printRepeated } from './print-repeated.ts'

export default class RepeatedBrowserTests implements Reporter {
  private suite: Suite | undefined

  onBegin(_: unknown, suite: Suite) {
    this.suite = suite
  }

  async onExit() {
    const repeated = this.suite?.allTests().filter((test) => test.outcome() === 'flaky') ?? []
    printRepeated(repeated.map(({ title, location }) => ({ ...location, title })))
  }
}
