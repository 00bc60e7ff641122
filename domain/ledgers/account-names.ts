import { codesAbove } from '../bookkeeping/accounts.ts'

/** Of an account and those above it, from the first level on. */
export const namesOn = (code: string, chart: ReadonlyMap<string, string>): string[] =>
  codesAbove(code).map((above) => chart.get(above) ?? '')

export const areOfEarlierYears = (names: readonly string[]): boolean =>
  names.some((name) => name.includes('以前年度损益调整'))
