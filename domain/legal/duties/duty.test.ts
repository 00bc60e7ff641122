/*
 * Checks how `assessDuty` weighs proofs against the planned amount: the first table covers status,
 * risk state and the share proved of each kind, the second the warnings. Both start from `rent`,
 * 1000.00 in cents and due in a week, and override only the facts in question. Today is fixed, so
 * no case depends on the clock.
 */
import { expect, it } from 'vitest'
import { assessDuty, type DutyFacts, type Proof } from './duty.ts'

const today = '2026-12-24'
/**
 * The allocated sum is also the proof's full amount unless a case overrides it; null is for proof
 * without a sum, such as a contract file.
 */
const proof = (type: Proof['type'], allocated: bigint | null, more: Partial<Proof> = {}): Proof => ({
  type,
  allocated,
  amount: allocated,
  day: '2026-12-20',
  counterparty: '乙公司',
  ...more,
})
const rent: DutyFacts = {
  planned: 100_000n,
  dueDate: '2026-12-31',
  resolution: null,
  counterparty: '乙公司',
  required: ['bank_transaction', 'journal_entry', 'vat_invoice'],
  proofs: [],
}
/**
 * Each of these three covers the planned amount alone, so leaving one out makes just its kind
 * missing.
 */
const line = proof('bank_transaction', 100_000n)
const voucher = proof('journal_entry', 100_000n)
const invoice = proof('vat_invoice', 100_000n)

// Shares are cut off, not rounded: 9,999,999 of 10,000,000 cents gives 0.9999, where rounding to
// four places would show 1. Past the due date, a duty paid to 0.6 is overdue, but one paid and
// booked in full only misses evidence.
it.each<[string, Partial<DutyFacts>, object]>([
  ['nothing yet', { dueDate: '2027-01-01' }, { status: 'pending', state: 'on_track', shares: [0, 0, 0, 0] }],
  ['due in seven days', {}, { state: 'due_soon' }],
  ['due today', { dueDate: today }, { state: 'due_soon' }],
  ['due yesterday', { dueDate: '2026-12-23' }, { state: 'overdue' }],
  [
    'paid in part',
    { dueDate: '2026-12-23', proofs: [proof('bank_transaction', 60_000n)] },
    { state: 'overdue', shares: [0.6, 0, 0, 0], missing: ['bank_transaction', 'journal_entry', 'vat_invoice'] },
  ],
  [
    'a cent short',
    { planned: 10_000_000n, proofs: [proof('bank_transaction', 9_999_999n)] },
    { shares: [0.9999, 0, 0, 0] },
  ],
  [
    'paid without an invoice',
    { dueDate: '2026-12-23', proofs: [line, voucher] },
    { status: 'pending', state: 'missing_evidence', shares: [1, 1, 0, 0], missing: ['vat_invoice'] },
  ],
  [
    'all there',
    { proofs: [line, voucher, invoice] },
    { status: 'fulfilled', state: 'resolved', shares: [1, 1, 1, 1], missing: [] },
  ],
  [
    'where no invoice is written',
    { required: ['bank_transaction', 'journal_entry'], proofs: [line, voucher] },
    { status: 'fulfilled', shares: [1, 1, 1, 1] },
  ],
  ['a file of the contract', { proofs: [proof('contract_attachment', null)] }, { shares: [0, 0, 0, 1] }],
  [
    'waived',
    { dueDate: '2026-01-01', resolution: 'waived' },
    { status: 'waived', state: 'resolved', shares: [0, 0, 0, 0], missing: [] },
  ],
  ['nothing to pay', { planned: 0n }, { status: 'fulfilled' }],
])('tells how far a duty is proved: %s', (_, facts, expected) => {
  const { status, completion, risk } = assessDuty({ ...rent, ...facts }, today)
  // The four numbers of `shares` in the table stand in this order.
  const shares = [completion.bank_transaction, completion.journal_entry, completion.vat_invoice, completion.performance]
  // `toMatchObject` lets a case name only what it is about, yet arrays still have to match whole
  // and in order.
  expect({ status, state: risk.state, shares, missing: risk.missingEvidenceTypes }).toMatchObject(expected)
})

// Two payments of 50,000 warn although together they make exactly the 100,000 planned. An unknown
// counterparty is no mismatch, and a blank within the name makes no difference.
it.each<[string, Proof[], bigint, string[]]>([
  ['as agreed', [line, { ...voucher, counterparty: null }], 100_000n, []],
  ['another company', [{ ...line, counterparty: '丙公司' }], 100_000n, ['counterparty_mismatch']],
  ['the same name written otherwise', [{ ...line, counterparty: '乙 公司' }], 100_000n, []],
  ['less planned since', [line], 90_000n, ['amount_overallocated']],
  [
    'paid twice',
    [proof('bank_transaction', 50_000n), proof('bank_transaction', 50_000n)],
    100_000n,
    ['duplicate_payment_evidence'],
  ],
])('warns of what looks wrong: %s', (_, proofs, planned, codes) => {
  const { risk } = assessDuty({ ...rent, planned, proofs }, today)
  expect(risk.warnings.map(({ code }) => code)).toEqual(codes)
})
