/*
 * Asks before evidence is allocated to an obligation, adjusted or unlinked, and carries the change
 * out on confirmation. The two dialogs with an amount share one hook that keeps the typed text and
 * derives a checked amount from it; undefined means the text can't be used and blocks confirming.
 * In each dialog the write is awaited first and onDone follows only when it succeeded, so a
 * rejected write never reaches onDone.
 */
import { type ReactNode, useState } from 'react'
import { AmountInput } from '#client/ui/amount-input.tsx'
import { ConfirmDialog } from '#client/ui/confirm-dialog.tsx'
import { Field } from '#client/ui/field.tsx'
import type { ContractObligation, EvidenceLink } from '#domain/legal/contracts/obligations.ts'
import { allocationOf, type EvidenceCandidate, openAmount } from '#domain/legal/duties/evidence.ts'
import { type Cents, formatAmount, parseAmount, toCents, toDecimal } from '#domain/money.ts'
import { useAllocateEvidence, useRevokeEvidenceLink, useUpdateEvidenceAllocation } from './evidence-actions.ts'

/** What somebody types, as far as it is an amount up to the limit. */
function useTypedAmount(start: Cents, limit: Cents | null) {
  // The start value is read on the first render only. A later change of it does not overwrite what
  // somebody has typed.
  const [text, setText] = useState(toDecimal(start))
  // An emptied field counts as zero, not as an error, while text that can't be parsed gives
  // undefined.
  const typed = text.trim() === '' ? 0n : parseAmount(text)
  // Both ends are allowed, and a null limit means no upper bound. With a limit of 10000n cents,
  // "100" gives 10000n and passes, while "100.01" gives 10001n and becomes undefined.
  const amount = typed !== undefined && typed >= 0n && (limit === null || typed <= limit) ? typed : undefined
  return { text, setText, amount }
}

interface AmountFieldProps {
  label: string
  hint?: ReactNode
  error: string
  typed: ReturnType<typeof useTypedAmount>
}

const AmountField = ({ label, hint, error, typed: { text, setText, amount } }: AmountFieldProps) => (
  <Field label={label} hint={hint} {...(amount === undefined && { error })}>
    <AmountInput value={text} onChange={setText} />
  </Field>
)

interface DialogProps {
  duty: ContractObligation
  onDone: () => void
  onClose: () => void
}

export function AllocationDialog({ duty, candidate, onDone, onClose }: DialogProps & { candidate: EvidenceCandidate }) {
  const allocating = useAllocateEvidence()
  const { preset, limit } = allocationOf(candidate, openAmount(duty, candidate.evidence.type))
  const typed = useTypedAmount(preset ?? 0n, limit)
  // Null and undefined differ here: null means the evidence carries no amount and may be confirmed
  // as it is, undefined means the typed text is unusable. With a null preset the text state still
  // exists, as hooks must run on every render, but it is ignored.
  const amount = preset === null ? null : typed.amount
  const money = (cents: Cents) => formatAmount(cents, duty.currency)
  return (
    <ConfirmDialog
      title="确认分配证据"
      variant="default"
      cancel="返回检查"
      action="确认并更新履约进度"
      isReady={amount !== undefined}
      onConfirm={async () => {
        // This also narrows the type for the call below; null passes, since it is a valid choice.
        if (amount === undefined) return
        await allocating.mutateAsync({ obligationId: duty.id, candidate, amount })
        onDone()
      }}
      onClose={onClose}
    >
      <div className="grid gap-3">
        <p>确认后会创建一份可审计的操作方案，并由服务端重新计算履约状态。</p>
        {preset === null ? (
          <p>该资料证据不计金额，会补充履约材料完成度。</p>
        ) : (
          <>
            <AmountField
              label="本次分配金额"
              hint={limit !== null && `上限 ${money(limit)}，由证据剩余额和当前维度未完成金额共同限定。`}
              error="分配金额不能超过可用额度。"
              typed={typed}
            />
            {typed.amount !== undefined && (
              <p>本次会分配 {money(typed.amount)}，并由服务端重新计算资金、会计、税务和履约进度。</p>
            )}
          </>
        )}
      </div>
    </ConfirmDialog>
  )
}

export function AdjustmentDialog({ duty, link, onDone, onClose }: DialogProps & { link: EvidenceLink }) {
  const adjusting = useUpdateEvidenceAllocation()
  // The limit is the amount of the whole evidence, and falls back to what is allocated now.
  // Evidence of 500.00 with 200.00 allocated starts at 200.00 and can go up to 500.00; without an
  // evidence amount the 200.00 can only be kept or lowered.
  const limit = toCents(link.evidence_amount ?? link.allocated_amount ?? '0')
  const allocated = toCents(link.allocated_amount ?? '0')
  const typed = useTypedAmount(allocated, limit)
  const { amount } = typed
  return (
    <ConfirmDialog
      title="调整证据分配金额"
      variant="default"
      cancel="返回检查"
      action="确认调整金额"
      isReady={amount !== undefined}
      onConfirm={async () => {
        if (amount === undefined) return
        await adjusting.mutateAsync({ obligationId: duty.id, linkId: link.id, amount })
        onDone()
      }}
      onClose={onClose}
    >
      <div className="grid gap-3">
        <p>调整会创建标准行动计划，并由服务端重新计算履约状态。</p>
        <p>当前金额 {formatAmount(allocated, link.currency)}</p>
        <AmountField
          label="新的分配金额"
          hint={`上限 ${formatAmount(limit, link.currency)}，不能超过该证据金额。`}
          error="金额必须是有限且不小于 0 的数字，且不能超过上限。"
          typed={typed}
        />
      </div>
    </ConfirmDialog>
  )
}

/**
 * Nothing is typed here, so no readiness is passed and the link's id is all the write needs
 * besides the duty.
 */
export function RevocationDialog({ duty, link, onDone, onClose }: DialogProps & { link: EvidenceLink }) {
  const revoking = useRevokeEvidenceLink()
  return (
    <ConfirmDialog
      title="确认撤销证据关联"
      cancel="保留关联"
      action="确认撤销并重新计算"
      onConfirm={async () => {
        await revoking.mutateAsync({ obligationId: duty.id, linkId: link.id })
        onDone()
      }}
      onClose={onClose}
    >
      撤销不会删除审计记录，但会立即重新计算该义务的完成度和风险。
    </ConfirmDialog>
  )
}
