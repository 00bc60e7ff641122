/*
 * Takes a bank statement into one account, adding the payments that it lacks. A first short
 * transaction fetches the accounts and the company's day; then the file is read outside any
 * transaction; a second one stores the lines and logs the import. Between them statementIn sorts
 * the rows into usable lines, problems and rows of other accounts, and any problem ends the import
 * before something is written. In store, an update of the account's row makes imports into the
 * same account wait for each other.
 */
import { and, between, eq } from 'drizzle-orm'
import { type BankStatementImport, bankTransactionsApi } from '#domain/banking/lines/api.ts'
import { neededColumns } from '#domain/banking/lines/bank-statement-columns.ts'
import type { BankStatement, BankStatementLine, BankStatementOwner } from '#domain/banking/lines/read-bank-statement.ts'
import { newLines } from '#domain/banking/lines/same-line.ts'
import { accountingDay } from '#domain/dates.ts'
import type { TableSheet } from '#domain/table-files/api.ts'
import { beginningOf } from '#domain/text.ts'
import { logAct } from '../../core/audit/audit.ts'
import { companyJurisdiction } from '../../core/companies/jurisdiction.ts'
import type { Db } from '../../core/database/database.ts'
import { insertRows } from '../../core/database/insert-rows.ts'
import type { Whose } from '../../core/fair-turns.ts'
import { receivedFile } from '../../core/http/receive-form.ts'
import type { CallOf, Transact } from '../../core/http/serve.ts'
import { whoseOf } from '../../core/http/whose.ts'
import { newId } from '../../core/ids.ts'
import { existingId, notFound, refuse } from '../../core/refusal.ts'
import { readSheets } from '../../file-formats/index.ts'
import { bankAccounts, bankTransactions } from '../tables.ts'
import { toStatementLine } from './read-lines.ts'
import { statementInSheets } from './read-sheets.ts'

type Account = typeof bankAccounts.$inferSelect
/**
 * Takes transact in place of db, because it opens two transactions and reads the file between
 * them.
 */
type Importing = Omit<CallOf<typeof bankTransactionsApi.import>, 'db' | 'record'> & { transact: Transact }

const { mostRows } = bankTransactionsApi.import

/** Adds what the account doesn't have yet. The file is read before anything is locked. */
export async function importBankStatement({
  body,
  user,
  member,
  now,
  http,
  transact,
}: Importing): Promise<BankStatementImport> {
  const accountId = String(body.get('bank_account_id') ?? '')
  if (!accountId) throw refuse(422, 'VALIDATION_ERROR', '请选择银行账户')
  const file = receivedFile(body)
  // Fetches every account, not just the chosen one, since the numbers of the others are needed to
  // recognise rows that belong to them.
  const { accounts, company } = await transact(async (db) => ({
    accounts: await db.select().from(bankAccounts),
    company: await companyAt(db, now),
  }))
  const account = accounts.find(({ id }) => id === existingId(accountId, '银行账户'))
  if (!account) throw notFound('银行账户')
  const whose = whoseOf({ http, user, member })
  const sheets = await sheetsIn(file.path, whose)
  const { lines, problems, elsewhere } = await statementIn(sheets, account, accounts, company, whose)
  // Problems are answered, not thrown, and nothing is stored: one unreadable row holds back the
  // whole statement, so the user can correct the file and import it again.
  if (problems.length > 0) return { imported: 0, skipped: 0, errors: problems }

  // Rows and log entry share one transaction, so neither stands without the other.
  return transact(async (db) => {
    const added = await store(db, account, lines, now)
    // Counts both the lines that were there already and those of other accounts. With five lines,
    // two of them added, and one row elsewhere, 4 are skipped.
    const answer = { imported: added.length, skipped: lines.length - added.length + elsewhere.length }
    await logAct(db, {
      action: 'import',
      entityType: 'bank_transaction',
      entityId: account.id,
      entityDescription: account.accountName,
      affectedRows: added.length,
      metadata: { skipped: answer.skipped },
    })
    return { ...answer, errors: [] }
  })
}

type Company = Pick<BankStatementOwner, 'jurisdiction' | 'today'>

async function companyAt(db: Db, now: Date): Promise<Company> {
  const jurisdiction = await companyJurisdiction(db)
  return { jurisdiction, today: accountingDay(now, jurisdiction) }
}

async function sheetsIn(path: string, whose: Whose): Promise<TableSheet[]> {
  const { sheets, is_whole } = await readSheets(path, mostRows, whose)
  // A file that was cut off is refused as a whole; otherwise the rows beyond the limit would be
  // missing without anybody noticing.
  if (!is_whole) throw refuse(422, 'TOO_MANY_ROWS', `文件超过 ${mostRows} 行，请按月份拆分后分别导入`)
  return sheets
}

async function statementIn(
  sheets: TableSheet[],
  account: Account,
  accounts: readonly Account[],
  company: Company,
  whose: Whose,
): Promise<BankStatement> {
  const { accountNumber: number, currency } = account
  // The account's own number drops out here, since it includes itself, and so does one that is a
  // part of it.
  const otherNumbers = accounts.map(({ accountNumber }) => accountNumber).filter((other) => isTelling(other, number))
  const owner = { number, currency, otherNumbers, ...company }
  const statement = await statementInSheets({ sheets, owner }, whose)
  // One usable line is enough to go on, even beside problems; the caller deals with those.
  if (statement?.lines.length) return statement
  // Names a single reason: the first problem, or else the first row of another account. It is
  // shortened below so that the list of needed columns still fits.
  const [problem] = [...(statement?.problems ?? []), ...(statement?.elsewhere ?? [])]
  const reason = problem ? `没有可导入的流水。${problem}` : '文件中没有找到银行流水'
  throw refuse(422, 'STATEMENT_UNREADABLE', `${beginningOf(reason, 90)}。${neededColumns}`)
}

/** A short number may stand anywhere. */
const isTelling = (other: string, number: string): boolean => other.length >= 8 && !number.includes(other)

/** The account's row keeps two imports apart: the second sees what the first has added. */
async function store(db: Db, { id }: Account, lines: BankStatementLine[], now: Date) {
  // Comes first because the update locks the account's row until the transaction ends. A second
  // import into the account waits here and reads the standing lines after that. An account deleted
  // since the file was read gives no row.
  const [account] = await db.update(bankAccounts).set({ lastSyncAt: now }).where(eq(bankAccounts.id, id)).returning()
  if (!account) throw notFound('银行账户')
  // The order matters as much as the comparison: rowsOf gives later lines higher ids, and the
  // lists go by them within a day.
  const added = newLines(oldestFirst(lines), await standingLines(db, id, lines))
  await insertRows(db, bankTransactions, rowsOf(added, account, now))
  return added
}

/**
 * Yields the rows one by one as insertRows asks for them. They all carry the same createdAt, by
 * which ignoreImport later finds them together.
 */
function* rowsOf(lines: readonly BankStatementLine[], { workspaceId, id, currency }: Account, now: Date) {
  for (const [place, line] of lines.entries()) {
    yield {
      workspaceId,
      // Payments of one day are listed by their ids.
      id: newId(now.getTime() + place),
      bankAccountId: id,
      transactionDate: line.day,
      transactionType: line.type,
      amount: line.amount,
      currency,
      description: line.description,
      counterparty: line.counterparty,
      referenceNumber: line.reference,
      balance: line.balance,
      createdAt: now,
      updatedAt: now,
    }
  }
}

/** Banks export in either order. */
const oldestFirst = (lines: BankStatementLine[]): BankStatementLine[] =>
  isNewestFirst(lines) ? lines.toReversed() : lines

/** Within a day, what the account held after each payment tells which came first. */
function isNewestFirst(lines: BankStatementLine[]): boolean {
  // Different days settle it by comparing them as text, which works as they are written year
  // first. An empty list compares '' with '' and counts as oldest first.
  const [first, last] = [lines[0], lines.at(-1)]
  if (!first || !last || first.day !== last.day) return (first?.day ?? '') > (last?.day ?? '')
  // Says whether later's balance results from earlier's plus or minus the payment: 1040 follows
  // 990 if 50 came in. A missing balance proves nothing and gives false.
  const follows = (later: BankStatementLine | undefined, earlier: BankStatementLine | undefined): boolean =>
    later?.balance !== undefined &&
    earlier?.balance !== undefined &&
    later.balance === earlier.balance + (later.type === 'credit' ? later.amount : -later.amount)
  // After slice(1), place points to the line above the current one. Each upper line must follow
  // from the one below it; a single gap or missing balance leaves the order as it came.
  return lines.slice(1).every((line, place) => follows(lines[place], line))
}

async function standingLines(
  db: Db,
  accountId: string,
  lines: readonly BankStatementLine[],
): Promise<BankStatementLine[]> {
  // Days sort correctly as text, so the first and last give the span of the statement. Standing
  // lines outside it can't be duplicates and aren't read. store gets at least one line, because
  // statementIn refuses a statement without any.
  const days = lines.map(({ day }) => day).sort()
  const isOfTheseDays = between(bankTransactions.transactionDate, days[0] ?? '', days.at(-1) ?? '')
  const rows = await db
    .select()
    .from(bankTransactions)
    .where(and(eq(bankTransactions.bankAccountId, accountId), isOfTheseDays))
  return rows.map(toStatementLine)
}
