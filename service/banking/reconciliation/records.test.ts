/*
 * Runs the reconciliation endpoints, the period-end check and the assistant's tools against one
 * shared house. Each test creates its own company with house.owner(), so records and bank lines of
 * one test do not show up in the lists of another. The usual path is to add vouchers and bank
 * lines, generate a statement, and send its figures back to be saved. The figures must travel
 * unchanged between those two steps, because saving computes them again and compares.
 */
import { expect, it } from 'vitest'
import type { ReconciliationStatement } from '#domain/banking/reconciliation/api.ts'
import { assistantOf } from '../../testing/assistant.ts'
import { bankOf } from '../../testing/bank.ts'
import { bookkeeperOf, type Company } from '../../testing/books.ts'
import { openHouse } from '../../testing/house.ts'

const house = await openHouse()
const { book } = bookkeeperOf(house)
const { openAccount, addLine } = bankOf(house)

/**
 * The period starts on the first of the month of the end date: '2026-11-30' is cut to '2026-11-'
 * and becomes '2026-11-01'.
 */
const generate = async (company: Company, account: string, end: string, balance: string) => {
  const days = `start_date=${end.slice(0, 8)}01&end_date=${end}`
  const { body } = await house.request(
    `GET /api/reconciliation-records/statement/${account}?${days}&bank_statement_balance=${balance}`,
    company,
  )
  return body as ReconciliationStatement
}

/**
 * Sends back the figures of a statement generated earlier, not fresh ones, so a test can hold on
 * to a statement while the books move on.
 */
const save = (company: Company, account: string, statement: ReconciliationStatement, notes?: string) =>
  house.request('POST /api/reconciliation-records', company, {
    bank_account_id: account,
    period_start: statement.reconciliationStartDate,
    period_end: statement.reconciliationEndDate,
    bank_statement_balance: statement.bankStatementBalance,
    book_balance: statement.bookBalance,
    adjusted_book_balance: statement.adjustedBookBalance,
    adjusted_bank_balance: statement.adjustedBankBalance,
    notes,
  })

/** What the period that is to be closed next says of its bank lines. */
async function periodEnd(company: Company) {
  const { body } = await house.request('POST /api/period-end/preflight-close', company)
  // Both lookups destructure what find returns, so a missing check or task fails the test here
  // instead of yielding undefined.
  const { message } = body.checks.find(({ checkKey }: { checkKey: string }) => checkKey === 'unmatched_bank_lines')
  const { status } = body.tasks.find(({ id }: { id: string }) => id === 'bank-reconciliation')
  return { message, status, end: body.period.end_date }
}

it('keeps statements with the figures of the books, the latest period first', async () => {
  const company = await house.owner()
  const account = await openAccount(company)
  const voucher = await book(company, '1002', '1122', '100.00', '2026-11-10')
  const line = await addLine(company, account, 'credit', '100.00', '2026-11-12')
  await addLine(company, account, 'debit', '30.00', '2026-11-30')
  await house.request('POST /api/reconciliation-matches', company, {
    bank_transaction_id: line,
    journal_entry_id: voucher,
  })
  // The voucher puts 100.00 in the books and the unmatched payment takes off 30.00, so the
  // adjusted book balance is 70.00, the same as the bank's.
  const november = await generate(company, account, '2026-11-30', '70')
  const { body: kept } = await save(company, account, november, '月末对账')
  // October has neither vouchers nor lines, so the books say 0.00 against 0.01 from the bank. The
  // difference is books minus bank, hence -0.01, and an unbalanced statement is still kept, as
  // failed.
  expect((await save(company, account, await generate(company, account, '2026-10-31', '0.01'))).body).toMatchObject({
    status: 'failed',
    difference: '-0.01',
  })

  // Dated inside November, this voucher lowers the book balance from 100.00 to 95.00, so the
  // statement generated before it no longer agrees with the books.
  await book(company, '5602', '1002', '5.00', '2026-11-30')
  const late = await save(company, account, november)
  expect([late.status, late.body.message]).toEqual([409, '账目已变化，请重新生成调节表'])

  const { body: records } = await house.request('GET /api/reconciliation-records', company)
  // October was saved after November, so this order shows that the period decides and not the time
  // of saving.
  expect(records.map(({ period_end }: { period_end: string }) => period_end)).toEqual(['2026-11-30', '2026-10-31'])
  expect(records[0]).toMatchObject({
    id: kept.id,
    status: 'completed',
    bank_account_name: '基本户',
    reconciliation_end_date: '2026-11-30',
    bank_balance: '70.00',
    bank_statement_balance: '70.00',
    adjusted_bank_balance: '70.00',
  })
  // Only the single record carries the counts and the outstanding entries; the list leaves them
  // out. Of the two lines in November, the 100.00 has its voucher and the 30.00 is waiting.
  expect((await house.request(`GET /api/reconciliation-records/${kept.id}`, company)).body).toMatchObject({
    matched_transactions: 1,
    unmatched_transactions: 1,
    total_transactions: 2,
    notes: '月末对账',
    outstanding_entries: { bankPaidCompanyNot: { totalAmount: '30.00', transactions: [{ amount: '30.00' }] } },
  })
  expect((await house.request(`DELETE /api/reconciliation-records/${kept.id}`, company)).body).toEqual({ id: kept.id })
  expect((await house.request(`GET /api/reconciliation-records/${kept.id}`, company)).status).toBe(404)
})

it('asks for bank lines to be matched before a period ends, or explained by a balanced statement', async () => {
  const company = await house.owner()
  const account = await openAccount(company)
  const { end, ...without } = await periodEnd(company)
  expect(without).toEqual({ message: '没有待匹配的银行流水', status: 'completed' })
  await addLine(company, account, 'debit', '30.00', end)
  const waiting = await periodEnd(company)
  expect(waiting.message).toContain('有 1 笔银行流水尚未匹配凭证')
  expect(waiting.status).toBe('in-progress')
  // One cent off the -30.00 that the line leads to: the record is saved as failed and does not
  // settle the task.
  await save(company, account, await generate(company, account, end, '-29.99'))
  expect((await periodEnd(company)).status).toBe('in-progress')
  // The line still has no voucher. The balanced statement alone completes the task.
  await save(company, account, await generate(company, account, end, '-30.00'))
  expect((await periodEnd(company)).status).toBe('completed')
})

it('lets the assistant save a balanced statement, once it is confirmed', async () => {
  const company = await house.owner()
  await addLine(company, await openAccount(company), 'debit', '30.00', '2026-11-30')
  const { invoke, confirm } = assistantOf(house)
  const november = { start_date: '2026-11-01', end_date: '2026-11-30' }
  const given = (balance: string) => ({ ...november, bank_statement_balance: balance })
  // The books come to -30.00 after the payment and the bank is said to hold -29.00, so the tool
  // refuses and names the gap of -1.00.
  expect((await invoke(company, 'reconciliation_records.generate', given('-29'))).text).toContain('相差 -¥1.00')
  const answer = await invoke(company, 'reconciliation_records.generate', given('-30'))
  expect(answer.action_plan.preview_payload.summary).toContain('调节后余额一致')
  await confirm(company, answer)
  expect((await invoke(company, 'reconciliation_records.query', {})).text).toMatch(/2026-11-30：.*-¥30\.00.*已完成$/)
})

it('takes nothing for reconciled of which the bank has told nothing', async () => {
  const company = await house.owner()
  await openAccount(company)
  expect((await periodEnd(company)).status).toBe('completed')
  // A voucher on the bank account with no bank line at all reopens the task, though no line is
  // waiting to be matched.
  await book(company, '1002', '1122', '100.00', '2026-01-10')
  expect((await periodEnd(company)).status).toBe('in-progress')
})
