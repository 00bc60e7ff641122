/*
 * Pins down how much of a duty is still open for each kind of evidence, and how that figure, a
 * candidate's remainder and its suggestion yield a preset and a limit. Amounts go in as decimal
 * text and come out as bigint cents.
 */
import { expect, it } from 'vitest'
import { allocationOf, type EvidenceCandidate, openAmount } from './evidence.ts'

/**
 * 1000.00 planned less 600.00 leaves 40_000n. The 1200.00 exceeds the plan and must give 0n, not a
 * negative amount; a null sum gives null.
 */
const duty = {
  planned_amount: '1000.00',
  allocation_summary: {
    financial_allocated_amount: '600.00',
    accounting_allocated_amount: '1200.00',
    tax_evidence_allocated_amount: null,
  },
}
const candidate = (remaining: string | null, suggested: string | null): EvidenceCandidate => ({
  evidence: { id: 'e1', type: 'bank_transaction' },
  reasons: [],
  score: 50,
  remainingAllocatableAmount: remaining,
  suggestedAllocationAmount: suggested,
})

it('tells what a duty still lacks of each kind of evidence', () => {
  const types = ['bank_transaction', 'journal_entry', 'vat_invoice', 'contract_attachment'] as const
  expect(types.map((type) => openAmount(duty, type))).toEqual([40_000n, 0n, null, null])
})

// With 300.00 remaining, 400.00 suggested and 40_000n open, the smallest, 30_000n, is both preset
// and limit. A missing suggestion is replaced by the remainder, and a null figure bounds nothing.
it.each<
  [remaining: string | null, suggested: string | null, open: bigint | null, preset: bigint | null, limit: bigint | null]
>([
  ['700.00', '400.00', 40_000n, 40_000n, 40_000n],
  ['700.00', null, 40_000n, 40_000n, 40_000n],
  ['300.00', '400.00', 40_000n, 30_000n, 30_000n],
  ['700.00', '50.00', null, 5_000n, 70_000n],
  [null, null, null, null, null],
  [null, '50.00', null, 5_000n, null],
])('proposes no more than is free and needed: %s, %s, %s', (remaining, suggested, open, preset, limit) => {
  expect(allocationOf(candidate(remaining, suggested), open)).toEqual({ preset, limit })
})
