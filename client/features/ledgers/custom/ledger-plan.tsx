import { ActionPlanCard } from '#client/features/agent/index.ts'
import { Button } from '#client/ui/button.tsx'
import type { ActionPlan } from '#domain/agent/plans/plans.ts'
import { savedBy, type useCustomLedgerViewMutations } from './custom-ledgers.ts'

interface LedgerPlanProps {
  saving: ReturnType<typeof useCustomLedgerViewMutations>
  /** What the button says that leads on, once the ledger is written. */
  finish: (viewId: string | undefined) => string
  onFinish: (viewId: string | undefined) => void
  onConfirmed?: (plan: ActionPlan) => void
}

/** The plan on show with what follows it. */
export function LedgerPlan({ saving, finish, onFinish, onConfirmed }: LedgerPlanProps) {
  const { plan, confirm, cancel, isDeciding } = saving
  if (!plan) return null
  const viewId = savedBy(plan)?.viewId
  return (
    <div className="grid gap-3">
      <ActionPlanCard
        actionPlan={plan}
        isPending={isDeciding}
        onConfirm={async (id) => {
          const done = await confirm(id)
          onConfirmed?.(done)
        }}
        onCancel={cancel}
      />
      {plan.status === 'completed' && (
        <Button type="button" className="justify-self-end" onClick={() => onFinish(viewId)}>
          {finish(viewId)}
        </Button>
      )}
    </div>
  )
}
