/*
 * Runs one action over several tenants and gathers what failed. Each write is awaited before the
 * next begins, and at the end the outcome is stored for the page and told in a toast. The outcome
 * stays until the next batch ends.
 */
import { useState } from 'react'
import { toast } from '#client/ui/toaster.tsx'
import type { AdminTenantRow } from '#domain/admin/companies/companies.ts'
import { failureFrom } from '#domain/failures.ts'
import { type TenantAction, TenantActionLabels, useTenantActions } from './use-companies.ts'

export interface TenantBatchOutcome {
  type: TenantAction
  succeededCount: number
  failures: { tenant: AdminTenantRow; message: string }[]
}

/**
 * An empty message also gives way to the general text, because of ||.
 */
const tenantActionError = (error: unknown): string => failureFrom(error).message || '操作失败'

function tellOutcome({ type, succeededCount, failures }: TenantBatchOutcome): void {
  const what = `批量${TenantActionLabels[type]}`
  if (failures.length === 0) {
    toast(`${what}完成`, { variant: 'success', description: `${succeededCount} 成功` })
    return
  }
  const description = `${succeededCount} 成功 / ${failures.length} 失败`
  toast(`${what}部分失败`, { variant: 'error', description })
}

/** One action on many tenants, one after the other in the order of the page. A failure stops none behind it. */
export function useTenantBatch(onEnd: () => void) {
  const act = useTenantActions({ isTold: false })
  const [isRunning, setRunning] = useState(false)
  const [outcome, setOutcome] = useState<TenantBatchOutcome | null>(null)
  const runTenantBatch = async (type: TenantAction, tenants: readonly AdminTenantRow[]) => {
    setRunning(true)
    const failures: TenantBatchOutcome['failures'] = []
    for (const tenant of tenants) {
      // The catch belongs to the single call, so a rejected write becomes an entry in failures and
      // the loop goes on.
      await act(type, tenant.id).catch((error: unknown) => {
        failures.push({ tenant, message: tenantActionError(error) })
      })
    }
    // Successes are what is left: five tenants with two failures give three.
    const ended = { type, succeededCount: tenants.length - failures.length, failures }
    setOutcome(ended)
    onEnd()
    setRunning(false)
    tellOutcome(ended)
  }
  return { runTenantBatch, isRunning, outcome }
}
