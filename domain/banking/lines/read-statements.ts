import type { TableSheet } from '../../table-files/api.ts'
import { readStatement, type Statement, type StatementOwner } from './read-statement.ts'
import { newLines } from './same-line.ts'

/** A workbook may have a sheet for each month, and others that show some of the same payments once more. */
export function readStatements(sheets: readonly TableSheet[], owner: StatementOwner): Statement | undefined {
  const statements = sheets.flatMap(({ name, rows }) => {
    const statement = readStatement(rows, owner)
    return statement ? [{ name, ...statement }] : []
  })
  if (statements.length < 2) return statements[0]
  const joined: Statement = { lines: [], problems: [] }
  for (const { name, lines, problems } of statements) {
    joined.lines.push(...newLines(lines, joined.lines))
    joined.problems.push(...problems.map((problem) => `工作表“${name}”${problem}`))
  }
  return joined
}
