/*
 * Takes the assistant's matching tools through one whole round against a test house. One bank line
 * of 100.00 meets two vouchers, of 100.00 and 77.00: the smaller is refused, the other is matched
 * and then let go. The steps share that line, so their order matters.
 */
import { expect, it } from 'vitest'
import { assistantOf } from '../../testing/assistant.ts'
import { bankOf } from '../../testing/bank.ts'
import { bookkeeperOf } from '../../testing/books.ts'
import { openHouse } from '../../testing/house.ts'

const house = await openHouse()

it('lets the assistant find, match and unmatch, each change once it is confirmed', async () => {
  const company = await house.owner()
  const { openAccount, addLine } = bankOf(house)
  const { book } = bookkeeperOf(house)
  const line = await addLine(company, await openAccount(company), 'debit', '100.00')
  const [voucher, other] = [await book(company, '2202', '1002', '100.00'), await book(company, '2202', '1002', '77.00')]
  const { invoke, confirm } = assistantOf(house)
  // Invoking a writing tool yields a plan, and confirming it must complete; the plan's summary
  // comes back so that its wording can be checked.
  const carryOut = async (tool: string, given: object) => {
    const answer = await invoke(company, tool, given)
    expect(await confirm(company, answer)).toMatchObject({ status: 'completed' })
    return answer.action_plan.preview_payload.summary
  }
  const status = async () => (await house.request(`GET /api/bank-transactions/${line}`, company)).body.status

  expect((await invoke(company, 'bank_transactions.query', { status: 'unmatched' })).text).toMatch(
    /支出 ¥100\.00 转账，待匹配$/,
  )
  const { text } = await invoke(company, 'reconciliation_matches.find_candidates', { bankTransactionId: line })
  // First the line itself, then the voucher of equal amount ahead of the one that differs.
  expect(text.split('\n')).toEqual([
    expect.stringContaining('¥100.00'),
    expect.stringMatching(/¥100\.00$/),
    expect.stringMatching(/¥77\.00$/),
  ])
  // 100.00 doesn't fit into 77.00, so the answer names both amounts and the line stays unmatched
  // for the next step.
  expect(
    (await invoke(company, 'reconciliation_matches.match', { bankTransactionId: line, journalEntryId: other })).text,
  ).toMatch(/100\.00.*77\.00/)

  const pair = { bankTransactionId: line, journalEntryId: voucher, notes: '电话确认' }
  expect(await carryOut('reconciliation_matches.match', pair)).toMatch(
    /银行流水：.*¥100\.00.*凭证：记-.*备注：电话确认/s,
  )
  expect(await status()).toBe('matched')
  await carryOut('reconciliation_matches.unmatch', { bankTransactionId: line })
  expect(await status()).toBe('unmatched')
})
