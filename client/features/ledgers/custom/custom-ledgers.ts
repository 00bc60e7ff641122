import { useState } from 'react'
import { forgetPrevious, queryClient } from '#client/core/cache/client.ts'
import { cancelPlan, confirmPlan, proposePlan } from '#client/core/plans.ts'
import { useRead } from '#client/core/query/use-read.ts'
import { useWork } from '#client/core/query/use-write.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { actionPlanFromToolResult } from '#domain/agent/conversations/records.ts'
import type { ActionPlan } from '#domain/agent/plans/plans.ts'
import { describeFailure } from '#domain/failures.ts'
import { customLedgersApi } from '#domain/ledgers/custom/api.ts'
import type { CustomLedgerDefinition } from '#domain/ledgers/custom/definition.ts'
import { isRecord } from '#domain/records.ts'

const family = 'custom-ledger-views'

export function useCustomLedgerDashboardViews(enabled = true) {
  const list = useRead(family, customLedgersApi.list, {}, { enabled })
  return { ...list, data: list.data?.views }
}

export const useCustomLedgerCatalog = (enabled = true) =>
  useRead('custom-ledger-catalog', customLedgersApi.catalog, {}, { enabled })

/** Always asked anew, since the books go on; the last figures stay on the screen meanwhile. */
export const useCustomLedgerPreview = (view: CustomLedgerDefinition) =>
  useRead('custom-ledger', customLedgersApi.preview, { body: { view } }, { ...forgetPrevious, staleTime: 0 })

export const useMayManageLedgers = (): boolean => usePermissions().hasPermission('ledger_views:manage')

export interface CustomLedgerProposal {
  operation: 'create' | 'update'
  name: string
  definition: CustomLedgerDefinition
  viewId?: string | undefined
  expectedVersion?: number | undefined
}

const propose = (proposal: CustomLedgerProposal): Promise<ActionPlan> =>
  proposePlan(
    'propose_custom_ledger_view',
    { ...proposal, sharingScope: 'private' },
    undefined,
    '未能生成账本视图确认方案',
  )

/** Ends when the lists on the screen know what was written, so that the ledger can be opened at once. */
async function confirm(id: string): Promise<ActionPlan> {
  const plan = await confirmPlan(id)
  await queryClient.invalidateQueries({ queryKey: [family] }, { cancelRefetch: false })
  return plan
}

/** What a completed plan has written. */
export function savedBy({ status, output_payload: output }: ActionPlan): { viewId: string; version: number } | null {
  if (status !== 'completed' || !isRecord(output) || typeof output.viewId !== 'string' || !output.viewId) return null
  return { viewId: output.viewId, version: Number(output.version) }
}

export const addressOf = (viewId: string | undefined): string =>
  viewId ? `/custom-ledgers/${viewId}` : '/custom-ledgers'

/** Saves by a plan that stands on the screen until somebody confirms or cancels it. */
export function useCustomLedgerViewMutations() {
  const [plan, setPlan] = useState<ActionPlan | null>(null)
  const [failure, setFailure] = useState<string | null>(null)
  const proposing = useWork(propose, {
    action: '保存个性账本',
    onDone: setPlan,
    tellFailure: (error) => {
      setFailure(describeFailure(error).text)
      return false
    },
  })
  const deciding = useWork(
    async ({ id, decide }: { id: string; decide: (id: string) => Promise<ActionPlan> }) => {
      try {
        return await decide(id)
      } catch (error) {
        // The service may have settled it all the same, such as after a colleague's change.
        const settled = actionPlanFromToolResult(error)
        if (settled?.id === id) setPlan(settled)
        throw error
      }
    },
    { action: '保存个性账本', onDone: setPlan },
  )
  return {
    plan,
    /** Why no plan could be made, until the next try. */
    failure,
    propose: (proposal: CustomLedgerProposal) => {
      setFailure(null)
      proposing.mutate(proposal)
    },
    isProposing: proposing.isPending,
    confirm: (id: string) => deciding.mutateAsync({ id, decide: confirm }),
    cancel: (id: string) => deciding.mutateAsync({ id, decide: cancelPlan }),
    isDeciding: deciding.isPending,
  }
}
