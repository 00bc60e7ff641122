/*
 * Offers an appeal against an answer, to those who may submit one, and opens the dialog for it.
 * The dialog is imported dynamically and mounted only while open, so what was typed is held here:
 * closing hands it back as the draft, and the next opening starts from it.
 */
import { useState } from 'react'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { Button } from '#client/ui/button.tsx'
import { lazyPart } from '#client/ui/lazy-part.tsx'
import { algorithmAppealsApi } from '#domain/governance/appeals.ts'
import type { TypedAppeal } from './appeal-submit-dialog.tsx'

const AppealSubmitDialog = lazyPart(async () => (await import('./appeal-submit-dialog.tsx')).AppealSubmitDialog)

/** Beside an answer of the assistant: an appeal against it, which names its conversation. */
export function AppealButton({ conversationId }: { conversationId: string | undefined }) {
  const mayAppeal = usePermissions().may(algorithmAppealsApi.submit)
  const [isOpen, setOpen] = useState(false)
  const [draft, setDraft] = useState<TypedAppeal>()
  // Stands below the hooks, as React needs them called in the same order on each render.
  if (!mayAppeal) return null
  const close = (kept?: TypedAppeal) => {
    setDraft(kept)
    setOpen(false)
  }
  return (
    <>
      <Button type="button" variant="ghost" size="sm" className="ml-auto" onClick={() => setOpen(true)}>
        提交申诉
      </Button>
      {isOpen && <AppealSubmitDialog draft={draft} conversationId={conversationId} onClose={close} />}
    </>
  )
}
