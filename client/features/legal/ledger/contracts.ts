import { downloadBlob } from '#client/core/files/download.ts'
import { uploadFile } from '#client/core/files/upload.ts'
import { confirmPlan, requireCompleted, runPlan } from '#client/core/plans.ts'
import { usePages } from '#client/core/query/use-pages.ts'
import { useRead } from '#client/core/query/use-read.ts'
import { useWork, useWrite } from '#client/core/query/use-write.ts'
import { call } from '#client/core/request/call.ts'
import { outdatedPlan } from '#domain/agent/plans/plans.ts'
import { failureFrom } from '#domain/failures.ts'
import { contractsApi } from '#domain/legal/contracts/api.ts'
import type { CheckedDraft } from '#domain/legal/contracts/form.ts'
import type { ContractFilter } from '#domain/legal/contracts/inputs.ts'
import { recordOf } from '#domain/records.ts'

/** What shows contracts, or what follows from them. */
export const contractFamilies = [
  'contracts',
  'contract',
  'contract-attachments',
  'contract-reminders',
  'contract-evidence-candidates',
  'legal-reminders',
  'compliance-calendar',
]

export const uploadContractFile = (file: File) => uploadFile(file, undefined, 'documents')

/** The newest first, a page more each time that the end comes into view. */
export const useContracts = (filter: ContractFilter) =>
  usePages('contracts', filter, async ({ signal, ...place }) => {
    const { contracts: rows, total } = await call(contractsApi.list, { query: { ...filter, ...place }, signal })
    return { rows, total }
  })

/** Over all that match, however many of them are on the screen. */
export const useContractCounts = (filter: ContractFilter) =>
  useRead('contracts', contractsApi.list, { query: { ...filter, limit: 1 } })

export const useContract = (id: string) => useRead('contract', contractsApi.one, { params: { id } }, { staleTime: 0 })

export const useContractAttachments = (id: string) =>
  useRead('contract-attachments', contractsApi.attachments, { params: { id } })

export const useChangeContract = () =>
  useWrite(contractsApi.change, { action: '保存合同', done: '合同已更新', refreshes: contractFamilies })

export const useDeleteContract = () =>
  useWrite(contractsApi.remove, { action: '删除合同', done: '合同已删除', refreshes: contractFamilies })

export const useExportContracts = () =>
  useWork(
    async ({ filter, today }: { filter: ContractFilter; today: string }) => {
      const answer = await call(contractsApi.export, { query: filter })
      downloadBlob(await answer.blob(), `contracts_${today}.csv`)
    },
    { action: '导出合同' },
  )

/** The contract that an earlier try has made after all, though its answer was lost. */
async function savedFrom(draftId: string | undefined): Promise<string | undefined> {
  if (!draftId) return undefined
  const { contracts } = await call(contractsApi.list, { query: { draft_id: draftId, limit: 1 } })
  return contracts[0]?.id
}

interface Saving {
  draft: CheckedDraft
  /** Of the plan that was proposed for a file, while nothing has changed since. */
  planId?: string | undefined
}

/** Answers the id of the contract, also where the same form had been saved before. */
export const useSaveContract = () =>
  useWork(
    async ({ draft, planId }: Saving) => {
      const save = () => runPlan('apply_contract_upsert', { mode: 'create', draft })
      // The form has shown what is saved, whatever has become of the plan.
      const saveAnew = (error: unknown) => {
        if (failureFrom(error).code !== outdatedPlan) throw error
        return save()
      }
      try {
        const plan = await (planId ? confirmPlan(planId).then(requireCompleted).catch(saveAnew) : save())
        return { id: String(recordOf(plan.output_payload).contract_id), isNew: true }
      } catch (error) {
        const id = await savedFrom(draft.draftId).catch(() => undefined)
        if (!id) throw error
        return { id, isNew: false }
      }
    },
    {
      action: '保存合同及提醒',
      done: ({ isNew }) => (isNew ? '合同及提醒已保存' : '这份合同此前已经保存，已为您打开'),
      refreshes: contractFamilies,
    },
  )

export const useConfirmIntake = () =>
  useWork(({ planId }: { planId: string }) => confirmPlan(planId).then(requireCompleted), {
    action: '确认合同录入方案',
    done: '合同及提醒已保存',
    refreshes: [...contractFamilies, 'contract-ingestion-batch'],
    recordOf: ({ planId }) => planId,
  })
