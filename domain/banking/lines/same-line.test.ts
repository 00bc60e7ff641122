/*
 * Checks which lines of a file `newLines` adds to those that stand, with day, direction and amount
 * held equal so that only text and reference differ.
 */
import { expect, it } from 'vitest'
import { newLines } from './same-line.ts'

/** "text of a payment # its reference" */
const line = (text: string) => {
  const [description = '', reference = null] = text.split('#')
  return { day: '2026-01-03', type: 'debit' as const, amount: 500n, description, counterparty: null, reference }
}

// In the last case 茶#2 uses up the standing 茶 without a reference, so 茶#3 is left as new.
it.each<[string, string[], string[], string[]]>([
  ['the third of equal payments', ['咖啡', '咖啡', '咖啡'], ['咖啡', '咖啡'], ['咖啡']],
  ['nothing that stands', ['咖啡#1', '咖啡#2'], ['咖啡#2', '咖啡#1', '茶'], []],
  ['what only its reference tells apart', ['咖啡#1', '咖啡#2'], ['咖啡#1'], ['咖啡#2']],
  ['nothing whose reference has another text now', ['咖啡#1'], ['拿铁#1'], []],
  ['nothing whose reference one of two files has lost', ['咖啡', '茶#2', '茶#3'], ['咖啡#1', '茶'], ['茶#3']],
])('adds %s', (_, read, standing, added) =>
  expect(newLines(read.map(line), standing.map(line))).toEqual(added.map(line)),
)
