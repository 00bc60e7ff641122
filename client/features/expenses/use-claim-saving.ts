import { useRef } from 'react'
import { showSuccess, showWarning } from '#client/core/errors/report.ts'
import type { CallInput } from '#client/core/request/call.ts'
import type { ExpenseClaimDetail, expenseClaimsApi } from '#domain/expenses/api.ts'
import { useChangeExpenseClaim, useCreateExpenseClaim, useSubmitExpenseClaim } from './expenses.ts'
import type { KeptClaim } from './kept-claim.ts'

type Claim = CallInput<typeof expenseClaimsApi.create>['body']

/** Saves a claim as a draft, and submits it where that is wanted. While it does, a second press does nothing. */
export function useClaimSaving(
  draft: ExpenseClaimDetail | undefined,
  kept: KeptClaim | undefined,
  onSaved: () => void,
) {
  const creation = useCreateExpenseClaim(kept?.tellFailure)
  const update = useChangeExpenseClaim()
  const submission = useSubmitExpenseClaim()
  const isSaving = useRef(false)

  async function store(body: Claim, isToSubmit: boolean): Promise<void> {
    const { id, claim_number } = await (draft
      ? update.mutateAsync({ params: { id: draft.id }, body: { ...body, seen: draft } })
      : creation.mutateAsync({ body, headers: kept?.headers ?? {} }))
    onSaved()
    if (!isToSubmit) return showSuccess(`报销单 ${claim_number} 已保存为草稿`)
    await submission
      .mutateAsync({ params: { id } })
      .catch(() =>
        showWarning(`报销单 ${claim_number} 已保存为草稿`, { description: '提交审核没有成功，请在列表中重新提交。' }),
      )
  }

  return {
    isStoring: creation.isPending || update.isPending,
    isSubmitting: submission.isPending,
    async save(body: Claim, isToSubmit: boolean): Promise<void> {
      if (isSaving.current) return
      isSaving.current = true
      // Whoever made the request has told of its failure; what was typed stays.
      await store(body, isToSubmit).catch(() => undefined)
      isSaving.current = false
    },
  }
}
