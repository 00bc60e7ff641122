import { useEffect, useState } from 'react'
import { lazyPart } from '#client/ui/lazy-part.tsx'
import { blockerEntryFor } from '#domain/blockers.ts'
import type { AccountQuestion as Question } from '#domain/bookkeeping/api.ts'
import { type BlockerRequest, registerBlockerFixHandler } from '../errors/blocker-slot.ts'
import { useWorkspace } from '../workspace/workspace-provider.tsx'

const BlockerFixQuestion = lazyPart(async () => (await import('./blocker-fix-question.tsx')).BlockerFixQuestion)
const AccountQuestion = lazyPart(async () => (await import('./account-question.tsx')).AccountQuestion)

/** Explains why the workspace isn't ready for an act, and repairs it in one click or leads to where that is done. */
export function BlockerFixDialog() {
  const { currentWorkspace } = useWorkspace()
  const presentType = currentWorkspace?.city_maintenance_tax_location_type || 'urban'
  const [pending, setPending] = useState<{ request: BlockerRequest; number: number } | null>(null)

  useEffect(
    () =>
      registerBlockerFixHandler((request) =>
        setPending((previous) => ({ request, number: (previous?.number ?? 0) + 1 })),
      ),
    [],
  )

  const entry = pending && blockerEntryFor(pending.request.code)
  if (!pending || !entry) return null
  // An obstacle that came up while the last one was being repaired stays.
  const close = () => setPending((present) => (present === pending ? null : present))
  const obstacle = { request: pending.request, entry, close }
  const question = pending.request.data?.question as Question | undefined
  if (question) return <AccountQuestion key={pending.number} question={question} {...obstacle} />
  return (
    <BlockerFixQuestion key={pending.number} {...obstacle} workspace={currentWorkspace} presentType={presentType} />
  )
}
