import type { TableSheet } from '../../table-files/api.ts'
import { type BankStatement, type BankStatementOwner, readBankStatement } from './read-bank-statement.ts'
import { newLines } from './same-line.ts'

/** A workbook may have a sheet for each month, and others that show some of the same payments once more. */
export function readBankStatements(
  sheets: readonly TableSheet[],
  owner: BankStatementOwner,
): BankStatement | undefined {
  const statements = sheets.flatMap(({ name, rows }) => {
    const statement = readBankStatement(rows, owner)
    return statement ? [{ name, ...statement }] : []
  })
  if (statements.length < 2) return statements[0]
  const joined: BankStatement = { lines: [], problems: [], elsewhere: [] }
  for (const { name, lines, problems, elsewhere } of statements) {
    joined.lines.push(...newLines(lines, joined.lines))
    joined.elsewhere.push(...elsewhere)
    joined.problems.push(...problems.map((problem) => `工作表“${name}”${problem}`))
  }
  return joined
}
