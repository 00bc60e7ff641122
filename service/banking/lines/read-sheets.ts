/*
 * Passes the statement reader to inOwnThread as a function of one object, which carries the sheets
 * together with the owner that the reader needs.
 */
import type { BankStatementOwner } from '#domain/banking/lines/read-bank-statement.ts'
import { readBankStatements } from '#domain/banking/lines/read-bank-statements.ts'
import type { TableSheet } from '#domain/table-files/api.ts'
import { inOwnThread } from '../../core/own-thread.ts'

interface Received {
  sheets: readonly TableSheet[]
  owner: BankStatementOwner
}

export const statementInSheets = inOwnThread('bank statement', ({ sheets, owner }: Received) =>
  readBankStatements(sheets, owner),
)
