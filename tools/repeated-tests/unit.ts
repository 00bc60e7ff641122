/*
 * Picks the flaky tests out of the finished modules for the shared printer; a test without a
 * `location` is named without its line.
 */
import type { Reporter, TestModule } from 'vitest/node'
import { printRepeated } from './print-repeated.ts'

export default class RepeatedUnitTests implements Reporter {
  onTestRunEnd(modules: readonly TestModule[]) {
    const repeated = modules.flatMap(({ children }) =>
      [...children.allTests()].filter((test) => test.diagnostic()?.flaky),
    )
    printRepeated(
      repeated.map(({ module, location, fullName }) => ({ file: module.moduleId, ...location, title: fullName })),
    )
  }
}
