import { z } from 'zod'
import type { ActionPlan } from '../../agent/plans/plans.ts'
import { endpoint, longBody, reply } from '../../endpoint.ts'
import type { ContractDraft } from './draft.ts'

export const mostIntakeFiles = 50

/** A contract of the ledger that may be the same one. */
export interface ContractCandidate {
  id: string
  title: string
  contract_number: string | null
}

export interface ReadContract {
  draft: ContractDraft
  /** What a contract needs and the file doesn't say, in words. */
  missingFields: string[]
  /** What a person should look at. */
  warnings: string[]
  candidates: ContractCandidate[]
}

export interface ContractIngestionProposal {
  /** Saves the draft as it is. There is none while something is missing. */
  action_plan: ActionPlan | null
  data: ReadContract
}

export interface ContractIngestionItem {
  id: string
  fileName: string
  status: 'pending' | 'success' | 'failed'
  result?: { action_plan: ActionPlan }
  /** The contract that there is now, also where somebody has filled it in by hand. */
  contractId?: string
  /** Also of a file from which something is missing, to go on with by hand. */
  draft?: ContractDraft
  warnings: string[]
  /** What went wrong, for people to read. */
  errorCode?: string
  retryable: boolean
}

export interface ContractIngestionBatch {
  id: string
  status: 'pending' | 'processing' | 'completed' | 'failed'
  totalItems: number
  processedItems: number
  successItems: number
  failedItems: number
  items: ContractIngestionItem[]
}

const IntakeFile = z.object({
  fileUrl: z.string('请先上传文件').min(1, '请先上传文件').max(2000),
  fileName: z.string().trim().max(300).default(''),
  mimeType: z.string().max(200).optional(),
})
export type IntakeFile = z.output<typeof IntakeFile>

const batch = reply<{ batch: ContractIngestionBatch }>()

export const contractIntakeApi = {
  propose: endpoint('POST /api/contracts/ingestion/propose', 'contracts:import', {
    act: ['execute', 'contract'],
    body: z.object({
      source: IntakeFile.extend({ kind: z.literal('file').default('file') }),
      mode: z.literal('auto').default('auto'),
      /** Of the form that the draft is for. */
      draftId: z.uuid().optional(),
      idempotencyKey: z.uuid().optional(),
    }),
    reply: reply<ContractIngestionProposal>(),
  }),
  begin: endpoint('POST /api/contracts/ingestion/batches', 'contracts:import', {
    act: ['execute', 'contract'],
    largestBody: longBody,
    body: z.object({
      files: z
        .array(IntakeFile)
        .min(1, '请选择合同文件')
        .max(mostIntakeFiles, `一次最多上传 ${mostIntakeFiles} 份合同`),
    }),
    reply: batch,
  }),
  /** One's own. */
  batch: endpoint('GET /api/contracts/ingestion/batches/:id', 'contracts:import', { isBackground: true, reply: batch }),
  /** Reads those once more that failed and may succeed. */
  retry: endpoint('POST /api/contracts/ingestion/batches/:id/retry', 'contracts:import', {
    act: ['execute', 'contract'],
    reply: batch,
  }),
}
