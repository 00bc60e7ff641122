/*
 * Pins down how slots are gathered, labelled, read and put into words, by calling the functions of
 * slots.ts directly with small inputs. The tables pair an input with its exact result, edge cases
 * included.
 */
import { expect, it } from 'vitest'
import {
  bookkeepingSlotField,
  collectPendingSlots,
  missingVoucherFields,
  parseSlotValue,
  slotValuesText,
} from './slots.ts'

// In the second row 0 attachments counts as an answer, while an empty date and a blank description
// don't.
it.each([
  [undefined, ['entryDate', 'description', 'attachmentCount']],
  [{ entryDate: '', description: ' ', attachmentCount: 0 }, ['entryDate', 'description']],
  [{ entryDate: '2026-12-23', description: '办公费' }, ['attachmentCount']],
])('of %j the fields %j are missing', (voucher, missing) => expect(missingVoucherFields(voucher)).toEqual(missing))

// 'amount' comes from two lists but is asked for once; the blank name and the number 3 drop out.
it('asks for each slot once, also for one that it doesn’t know', () => {
  const active_workflow = { pendingSlots: ['amount'], pending_slots: ['remark_note', 3] }
  const slots = collectPendingSlots({ pending_slots: ['amount', ' '], active_workflow })
  expect(slots.map(bookkeepingSlotField)).toEqual([
    { name: 'amount', label: '金额', type: 'number' },
    { name: 'remark_note', label: 'remark note', type: 'text', placeholder: '请补充该信息' },
  ])
})

it.each([
  ['number', '12.50', 12.5],
  ['number', 'abc', undefined],
  ['text', ' 收到货款 ', '收到货款'],
  ['date', ' ', undefined],
] as const)('reads in a field of type %s “%s” as %j', (type, text, value) => {
  expect(parseSlotValue({ type }, text)).toBe(value)
})

it('says a filled form as its person would have written it', () => {
  const values = { amount: 300, payment_method: 'cash' }
  expect(slotValuesText({ kind: 'bookkeeping_slot_values', values })).toBe('金额：300；收付款方式：现金')
  expect(slotValuesText({ kind: 'other', values })).toBe('')
})
