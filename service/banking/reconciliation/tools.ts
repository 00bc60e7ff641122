/*
 * Gives the assistant two tools: one that lists saved reconciliation records and one that
 * generates a statement and saves it after confirmation. The second works in stages: preview
 * computes the statement and turns it into the payload, card shows that payload to the person, and
 * apply hands it to storeReconciliation. Nothing is stored before apply. Since the payload carries
 * the balances seen at preview, a change in the books in between makes apply fail instead of
 * saving other figures.
 */
import { asc, eq } from 'drizzle-orm'
import { z } from 'zod'
import { ReconciliationStatusLabels } from '#domain/banking/labels.ts'
import {
  NewReconciliationRecord,
  type ReconciliationStatement,
  reconciliationRecordsApi,
} from '#domain/banking/reconciliation/api.ts'
import {
  parseStatementBalance,
  ReconciliationInputMessages,
} from '#domain/banking/reconciliation/reconciliation-input.ts'
import { Day } from '#domain/inputs.ts'
import { formatAmount, toDecimal } from '#domain/money.ts'
import { type AgentTool, fieldsOf, tool, type Words } from '../../agent/index.ts'
import type { Db } from '../../core/database/database.ts'
import { notFound, refuse } from '../../core/refusal.ts'
import { bankAccounts } from '../tables.ts'
import { reconciliationOf } from './reconciliation.ts'
import { listRecords, storeReconciliation } from './records.ts'

/**
 * The limit also caps the count that accountFor names in its refusal. Inactive accounts are
 * neither listed nor chosen by default.
 */
const activeAccounts = (db: Db) =>
  db
    .select({ id: bankAccounts.id, name: bankAccounts.accountName, currency: bankAccounts.currency })
    .from(bankAccounts)
    .where(eq(bankAccounts.isActive, true))
    .orderBy(asc(bankAccounts.id))
    .limit(100)

const queryRecords = tool({
  name: 'reconciliation_records.query',
  title: '查询对账记录',
  description: '查询银行账户及其已保存的余额调节表，最近的对账期间在前',
  permission: reconciliationRecordsApi.list.access,
  risk: 'read',
  input: z.object({ bankAccountId: z.uuid().optional() }),
  // Matches sentences that name a 调节表 or speak of 对账 as a record, a statement or something done,
  // such as 对账记录 or 对账了. 对账 alone does not match. The empty input means records of all accounts.
  asked: ({ sentence }) =>
    sentence.has(/(?:银行)?(?:存款)?(?:余额)?调节表|(?:银行)?对账(?:记录|单|历史|了|过)/) && { input: {} },
  read: async ({ db, input: { bankAccountId } }) => {
    // The accounts come along in the data even when there are no records, and they are not
    // narrowed by bankAccountId. The records are.
    const [accounts, records] = [
      await activeAccounts(db),
      await listRecords(db, { bank_account_id: bankAccountId, limit: 20 }),
    ]
    const lines = records.map(
      (record) =>
        `- ${record.bank_account_name} ${record.period_start} 至 ${record.period_end}：银行对账单余额 ${formatAmount(record.bank_balance, record.currency)}，企业账面余额 ${formatAmount(record.book_balance, record.currency)}，差额 ${formatAmount(record.difference, record.currency)}，${ReconciliationStatusLabels[record.status]}`,
    )
    return { data: { bank_accounts: accounts, records }, text: lines.join('\n') || '还没有对账记录。' }
  },
})

const Wish = z.object({
  bankAccountId: z.uuid().optional().describe('只有一个银行账户时可以省略'),
  start_date: Day,
  end_date: Day,
  bank_statement_balance: z.string().describe('银行对账单在结束日期的余额，由用户提供，不得推测'),
  notes: NewReconciliationRecord.shape.notes,
})

/**
 * A given id is returned as it is, without a look at the active accounts. Without one, a single
 * active account is taken; with none or several the tool refuses, since guessing would reconcile
 * the wrong account.
 */
async function accountFor(db: Db, wanted: string | undefined): Promise<string> {
  if (wanted) return wanted
  const accounts = await activeAccounts(db)
  const [only] = accounts
  if (!only) throw refuse(409, 'BANK_ACCOUNT_MISSING', '还没有银行账户，请先到“银行对账”添加')
  if (accounts.length === 1) return only.id
  // Names at most five accounts, while the message gives the full count of those read: with seven,
  // it says 7 and lists 5.
  const names = accounts.slice(0, 5).map(({ name }) => name)
  throw refuse(422, 'BANK_ACCOUNT_REQUIRED', `有 ${accounts.length} 个银行账户（${names.join('、')}），请说明是哪一个`)
}

const generate = tool({
  name: 'reconciliation_records.generate',
  title: '生成余额调节表',
  description: '按银行对账单余额生成一个期间的余额调节表；调节后余额一致时可以保存为对账记录。用户确认后才保存。',
  permission: reconciliationRecordsApi.save.access,
  risk: 'write',
  plan: 'save_reconciliation_record',
  input: Wish,
  payload: NewReconciliationRecord,
  preview: async ({ db, input }) => {
    // The balance is checked first, so unreadable input is refused before any query runs.
    const bankBalance = parseStatementBalance(input.bank_statement_balance)
    if (bankBalance === undefined) throw refuse(422, 'BALANCE_INVALID', ReconciliationInputMessages.BALANCE_INVALID)
    const bankAccountId = await accountFor(db, input.bankAccountId)
    const wish = { bankAccountId, start: input.start_date, end: input.end_date, bankBalance }
    const statement = await reconciliationOf(db, wish)
    // Stricter than storeReconciliation, which keeps an unbalanced statement as failed. Here the
    // refusal carries the whole statement in words, so the person sees the gap.
    if (!statement.isBalanced) throw refuse(409, 'RECONCILIATION_UNBALANCED', inWords(statement))
    // These are the figures that storeReconciliation compares with the books once the person
    // confirms. The balance is written back from its parsed form, so '-30' becomes '-30.00'.
    const seen: z.input<typeof NewReconciliationRecord> = {
      bank_account_id: bankAccountId,
      period_start: input.start_date,
      period_end: input.end_date,
      bank_statement_balance: toDecimal(bankBalance),
      book_balance: statement.bookBalance,
      adjusted_book_balance: statement.adjustedBookBalance,
      adjusted_bank_balance: statement.adjustedBankBalance,
      notes: input.notes,
    }
    return { input: seen, subjects: [`reconciliation of ${bankAccountId} up to ${input.end_date}`] }
  },
  card: async ({ db, input }) => {
    // The payload holds only the account's id; its name and the currency for the amounts are read
    // here.
    const [account] = await db.select().from(bankAccounts).where(eq(bankAccounts.id, input.bank_account_id))
    if (!account) throw notFound('银行账户')
    const money = (amount: string): string => formatAmount(amount || '0', account.currency)
    const words: Words<typeof input> = {
      bank_account_id: ['银行账户', () => account.accountName],
      period_start: '开始日期',
      period_end: '结束日期',
      bank_statement_balance: ['银行对账单余额', money],
      book_balance: ['企业账面余额', money],
      adjusted_book_balance: ['调节后企业账面余额', money],
      adjusted_bank_balance: ['调节后银行余额', money],
      notes: '备注',
    }
    // The title can state that the balances agree because preview lets no other statement through,
    // and apply refuses if the balances have changed since.
    return { title: '保存银行余额调节表，调节后余额一致', fields: fieldsOf(words, input) }
  },
  apply: async ({ db, member, userId, clock, input }) => {
    const { id } = await storeReconciliation(db, { workspaceId: member.workspaceId, userId }, input, clock())
    return { reconciliationRecordId: id }
  },
})

function inWords(statement: ReconciliationStatement): string {
  const money = (amount: string) => formatAmount(amount, statement.currency)
  const { bankAccountName, reconciliationStartDate: start, reconciliationEndDate: end } = statement
  const balances = `银行对账单余额 ${money(statement.bankStatementBalance)}，企业账面余额 ${money(statement.bookBalance)}`
  // Ignored lines do not enter the balances, so their net amount is named as a possible reason for
  // a gap. It is shown only in the unbalanced sentence.
  const ignored = statement.ignored ? `（已忽略的流水净额 ${money(statement.ignored.totalAmount)} 未计入）` : ''
  const outcome = statement.isBalanced
    ? `调节后余额一致，均为 ${money(statement.adjustedBookBalance)}`
    : `调节后余额相差 ${money(statement.difference)}${ignored}，请核对银行对账单余额、凭证和流水后再生成`
  return `${bankAccountName} ${start} 至 ${end} 的银行余额调节表：${balances}，${outcome}`
}

export const reconciliationTools: AgentTool[] = [queryRecords, generate]
