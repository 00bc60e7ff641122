/*
 * Puts bank lines into words for people and gives the agent a read-only tool to query them. The
 * tool can be started by a plain sentence, which is turned into filters, and its answer comes
 * twice: as data with ids and as a text list. Both use the same wording for a line, so they agree
 * with each other.
 */
import { z } from 'zod'
import type { PlanValue } from '#domain/agent/plans/plans.ts'
import { BankLineStatusLabels } from '#domain/banking/labels.ts'
import { BankTransactionStatuses } from '#domain/banking/lines/api.ts'
import { Day } from '#domain/inputs.ts'
import { formatAmount } from '#domain/money.ts'
import { type AgentTool, newestShown, tool } from '../../agent/index.ts'
import { type BankLineRow, listLines } from './read-lines.ts'

/**
 * The direction is seen from the company: a debit on the statement is money going out, a credit is
 * money coming in.
 */
const paymentOf = ({ transactionDate, transactionType, amount, currency }: BankLineRow): string =>
  `${transactionDate} ${transactionType === 'debit' ? '支出' : '收入'} ${formatAmount(amount, currency)}`

/** As people name a line of a bank statement: by its day, direction, amount and what the bank says of it. */
export const lineInWords = (line: BankLineRow): string =>
  [paymentOf(line), line.counterparty, line.description].filter(Boolean).join(' ')

/** The same for a plan, where what the payer has written stands apart. */
export const lineFields = (line: BankLineRow): PlanValue[] =>
  [
    { label: '银行流水', value: paymentOf(line) },
    { label: '对方', value: line.counterparty ?? '' },
    { label: '流水摘要', value: line.description ?? '' },
  ].filter(({ value }) => value)

const queryLines = tool({
  name: 'bank_transactions.query',
  title: '查询银行流水',
  description: '按状态、日期和文字查询导入的银行流水，最新的在前',
  permission: 'entries:view',
  risk: 'read',
  input: z.object({
    status: z.enum(BankTransactionStatuses).optional(),
    start_date: Day.optional(),
    end_date: Day.optional(),
    search: z.string().trim().max(100).optional().describe('摘要、对方或参考号中的文字'),
  }),
  asked: ({ sentence }) => {
    const isUnmatched = sentence.has(/(?:还?没有?|未)匹配|匹配/)
    // The word for bank lines alone is not enough; the sentence must also name the bank or speak
    // of matching. Otherwise undefined tells that no query was asked for.
    if (!sentence.has(/流水/) || !(sentence.has(/银行/) || isUnmatched)) return undefined
    // Spreading false adds nothing, so without the matching words the status is left out and does
    // not filter.
    return { input: { ...(isUnmatched && { status: 'unmatched' }), ...sentence.days() } }
  },
  read: async ({ db, input }) => {
    // The limit is fixed here and is not part of the input, while the total still counts every
    // fitting line, which lets the closing note tell how many are not shown.
    const { lines, total } = await listLines(db, { ...input, limit: 20 })
    const more = newestShown(lines.length, total, '笔')
    return {
      data: {
        total,
        lines: lines.map((line) => ({
          id: line.id,
          line: lineInWords(line),
          status: BankLineStatusLabels[line.status],
          journal_entry_id: line.matchedJournalEntryId,
        })),
      },
      text: lines.length
        ? lines.map((line) => `- ${lineInWords(line)}，${BankLineStatusLabels[line.status]}`).join('\n') + more
        : '没有符合条件的银行流水。',
    }
  },
})

export const bankLineTools: AgentTool[] = [queryLines]
