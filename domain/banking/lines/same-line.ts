import type { BankStatementLine } from './read-bank-statement.ts'

/**
 * What only the same payment has in common with another line of its account: day, direction, amount and the bank's
 * reference, or whom and what it was for where there is none.
 */
export const likenessOf = (line: BankStatementLine): string =>
  line.reference ? JSON.stringify([line.day, line.type, String(line.amount), line.reference]) : likenessWithout(line)

const likenessWithout = ({ day, type, amount, counterparty, description }: BankStatementLine): string =>
  JSON.stringify([day, type, String(amount), counterparty ?? '', description])

/**
 * Those lines of a file that the account doesn't have yet. Equal payments on one day are real: where two stand and the
 * file has three, one is new.
 */
export function newLines(
  read: readonly BankStatementLine[],
  standing: readonly BankStatementLine[],
): BankStatementLine[] {
  const first = apart(read, standing, likenessOf)
  const [withReference, without] = split(first.read)
  const [knownWithReference, knownWithout] = split(first.standing)
  // A spreadsheet program that saved the file anew may have spoiled the references of one of the two.
  const second = apart(without, knownWithReference, likenessWithout)
  const third = apart(withReference, knownWithout, likenessWithout)
  const isNew = new Set([...second.read, ...third.read])
  return read.filter((line) => isNew.has(line))
}

const split = (lines: readonly BankStatementLine[]) =>
  [lines.filter(({ reference }) => reference), lines.filter(({ reference }) => !reference)] as const

/** What is left on both sides once each line has found one of its kind on the other. */
function apart(
  read: readonly BankStatementLine[],
  standing: readonly BankStatementLine[],
  likeness: (line: BankStatementLine) => string,
) {
  const known = new Map<string, BankStatementLine[]>()
  for (const line of standing) {
    const alike = known.get(likeness(line))
    if (alike) alike.push(line)
    else known.set(likeness(line), [line])
  }
  const left = read.filter((line) => !known.get(likeness(line))?.pop())
  return { read: left, standing: [...known.values()].flat() }
}
