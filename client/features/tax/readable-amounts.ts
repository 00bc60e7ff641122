import { showWarning } from '#client/core/errors/report.ts'
import { parseAmount, toDecimal } from '#domain/money.ts'

/** Typed amounts as the service takes them, empty ones as nothing. What can't be read is told instead of left out. */
export function readableAmounts<Name extends string>(
  entries: Readonly<Record<Name, string>>,
): Record<Name, string> | undefined {
  const read = Object.entries<string>(entries).map(([name, text]) => [name, text.trim() ? parseAmount(text) : 0n])
  if (read.some(([, amount]) => amount === undefined)) {
    showWarning('有金额无法识别，请检查标红的项目，最多两位小数')
    return undefined
  }
  return Object.fromEntries(read.map(([name, amount]) => [name, toDecimal(amount as bigint)])) as Record<Name, string>
}
