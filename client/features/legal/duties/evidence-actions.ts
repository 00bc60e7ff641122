/*
 * Reads the evidence candidates of one contract obligation and changes the links between evidence
 * and that obligation. The write hooks all go through one helper, which hands a tool name and its
 * arguments to runPlan and has the candidate list refreshed. The contract itself is not in that
 * refresh list: readContractAnew refreshes it, and a screen showing the contract has to call it
 * separately.
 */
import { refresh } from '#client/core/cache/client.ts'
import { runPlan } from '#client/core/plans.ts'
import { useRead } from '#client/core/query/use-read.ts'
import { useWork } from '#client/core/query/use-write.ts'
import { evidenceApi } from '#domain/legal/duties/api.ts'
import type { EvidenceCandidate } from '#domain/legal/duties/evidence.ts'
import { toDecimal } from '#domain/money.ts'

const candidateFamily = 'contract-evidence-candidates'

export function useEvidenceCandidates(contractId: string, obligationId: string) {
  const asked = { params: { contractId, id: obligationId } }
  // The rest of the query's state goes through untouched; only data is narrowed to the list, and
  // it is undefined as long as no answer is there.
  const { data, ...query } = useRead(candidateFamily, evidenceApi.candidates, asked)
  return { ...query, data: data?.candidates }
}

interface OfDuty {
  obligationId: string
}

/** A plan that is proposed and confirmed in one go; the dialog was the question. */
const useEvidenceAction = <Asked extends OfDuty>(
  tool: string,
  words: { action: string; done: string },
  argumentsOf: (asked: Asked) => Record<string, unknown>,
) =>
  useWork((asked: Asked) => runPlan(tool, { obligationId: asked.obligationId, ...argumentsOf(asked) }), {
    ...words,
    refreshes: [candidateFamily],
  })

interface NewLink extends OfDuty {
  candidate: EvidenceCandidate
  /** In cents; null for evidence without an amount. */
  amount: bigint | null
}

/**
 * A null amount is sent on as null, not as zero, so evidence without an amount stays distinct from
 * an allocation of nothing. The score is divided by 100 for the confidence: 85 becomes 0.85. A
 * fixed sentence stands in when the candidate carries no reasons.
 */
export const useAllocateEvidence = () =>
  useEvidenceAction<NewLink>(
    'apply_contract_evidence_allocation',
    { action: '分配证据', done: '证据分配已确认' },
    ({ candidate: { evidence, reasons, score }, amount }) => ({
      evidenceType: evidence.type,
      evidenceId: evidence.id,
      allocatedAmount: amount === null ? null : toDecimal(amount),
      reason: reasons.join('；') || '用户在合同工作台确认匹配证据',
      matchMethod: 'manual',
      confidence: score / 100,
    }),
  )

interface KnownLink extends OfDuty {
  linkId: string
}

export const useRevokeEvidenceLink = () =>
  useEvidenceAction<KnownLink>(
    'apply_contract_evidence_revocation',
    { action: '撤销证据关联', done: '证据关联已撤销' },
    ({ linkId }) => ({ linkId, reason: '用户在合同工作台撤销证据关联' }),
  )

export const useUpdateEvidenceAllocation = () =>
  useEvidenceAction<KnownLink & { amount: bigint }>(
    'apply_contract_evidence_update',
    { action: '调整证据金额', done: '证据分配金额已更新' },
    ({ linkId, amount }) => ({
      linkId,
      allocatedAmount: toDecimal(amount),
      reason: '用户在合同工作台调整证据分配金额',
    }),
  )

/** The contract as the service works it out after a change. */
export const readContractAnew = () => refresh(['contract'])
