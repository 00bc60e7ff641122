/*
 * Offers batch steps for the ticked expense claims, driven by a table that says which claims each
 * step suits and what it does to one of them. Pressing a button either runs the step at once or
 * first asks a question in a dialog. Both ways meet in one function that works through the claims,
 * refreshes the claim data and reports the tally.
 */
import { useState } from 'react'
import { forAll, tellTally } from '#client/core/query/for-all.ts'
import { call } from '#client/core/request/call.ts'
import { Button } from '#client/ui/button.tsx'
import { ConfirmDialog } from '#client/ui/confirm-dialog.tsx'
import { type ExpenseClaim, expenseClaimsApi } from '#domain/expenses/api.ts'
import { isToReview } from '#domain/expenses/statuses.ts'
import { claimFamilies } from './expenses.ts'

interface Batch {
  button: string
  /** Of the outcome. */
  label: string
  /**
   * Decides both the number on the button and the claims that are worked on, so the two agree.
   */
  isFor: (claim: ExpenseClaim) => boolean
  work: (claim: ExpenseClaim) => Promise<unknown>
  /**
   * Gets the number of claims. A batch without a question runs as soon as it is pressed.
   */
  question?: (count: number) => string
  isDestructive?: boolean
}

const isDraft = ({ status }: ExpenseClaim): boolean => status === 'draft'

const batches: readonly Batch[] = [
  {
    button: '批量提交审核',
    label: '批量提交审核',
    isFor: isDraft,
    work: ({ id }) => call(expenseClaimsApi.submit, { params: { id } }),
  },
  {
    button: '批量通过',
    label: '批量通过',
    isFor: ({ status }) => isToReview(status),
    work: ({ id }) => call(expenseClaimsApi.approve, { params: { id }, body: {} }),
    question: (count) => `确认通过 ${count} 条报销单？`,
  },
  {
    button: '批量删除草稿',
    label: '批量删除',
    isFor: isDraft,
    work: ({ id }) => call(expenseClaimsApi.remove, { params: { id } }),
    question: (count) => `确认删除 ${count} 条草稿报销单？此操作不可撤销。`,
    isDestructive: true,
  },
]

/** What can be done with the ticked claims, each with the number that it would reach. They stay ticked for the next step. */
export function BatchButtons({ selected }: { selected: readonly ExpenseClaim[] }) {
  // Blocks all the batch buttons while one batch runs, so that two can't work on the same claims
  // at once.
  const [isBusy, setBusy] = useState(false)
  // The claims are fixed at the press, so what is confirmed is what the question counted, even if
  // the ticks change meanwhile.
  const [asked, setAsked] = useState<{ batch: Batch; claims: readonly ExpenseClaim[]; question: string } | null>(null)
  // With five claims ticked, two of them drafts, submitting and deleting each show 2 and leave the
  // other three alone.
  const claimsFor = ({ isFor }: Batch) => selected.filter(isFor)

  async function run(batch: Batch, claims: readonly ExpenseClaim[]): Promise<void> {
    setBusy(true)
    // The claim number is what names a claim in the outcome.
    const tally = await forAll(claims, batch.work, {
      action: batch.label,
      nameOf: ({ claim_number }) => claim_number,
      refreshes: claimFamilies,
    })
    setBusy(false)
    tellTally(batch.label, tally, `${batch.label}完成：成功 ${tally.succeeded} 条`)
  }

  const press = (batch: Batch) => {
    const claims = claimsFor(batch)
    if (batch.question) setAsked({ batch, claims, question: batch.question(claims.length) })
    else void run(batch, claims)
  }

  // The dialog's button says delete for a destructive batch and approve for any other, so a new
  // batch that asks a question needs a look at that wording.
  return (
    <>
      {batches.map((batch) => (
        <Button
          key={batch.button}
          type="button"
          size="sm"
          variant={batch.isDestructive ? 'destructive' : 'outline'}
          className="tabular-nums max-md:flex-auto"
          disabled={isBusy || claimsFor(batch).length === 0}
          onClick={() => press(batch)}
        >
          {batch.button} ({claimsFor(batch).length})
        </Button>
      ))}
      {asked && (
        <ConfirmDialog
          title={asked.batch.label}
          action={asked.batch.isDestructive ? '删除' : '通过'}
          variant={asked.batch.isDestructive ? 'destructive' : 'default'}
          onConfirm={() => run(asked.batch, asked.claims)}
          onClose={() => setAsked(null)}
        >
          {asked.question}
        </ConfirmDialog>
      )}
    </>
  )
}
