import { useState } from 'react'
import { readDraft, removeDraft, writeDraft } from '#client/core/kept-drafts.ts'
import { getWorkspaceScope } from '#client/core/workspace/scope.ts'

export interface KeptDraftOptions<Draft> {
  /** Where the form stands, with what it was begun from: 更多 leads back there. */
  address: string
  /** Takes what was kept, perhaps by an earlier build; undefined when it is of no use. */
  read: (content: unknown) => Draft | undefined
}

/**
 * Keeps what is typed in a long form until it is saved or given up, also when the system ends the page. Per person and
 * company. A page that begins anew after saving mounts its form anew, and with it this hook.
 */
export function useKeptDraft<Draft>({ address, read }: KeptDraftOptions<Draft>) {
  const [owner] = useState(() => getWorkspaceScope() ?? '')
  const [{ found, key }] = useState(() => {
    const kept = readDraft(owner, address)
    const usable = kept && read(kept.content)
    return { found: usable, key: usable === undefined ? crypto.randomUUID() : (kept?.key ?? '') }
  })
  return {
    /** What was typed before the page ended. */
    found,
    /** The idempotency key under which the work is sent, however often. */
    key,
    keep: (draft: Draft) => writeDraft(owner, address, { content: draft, key }),
    drop: () => removeDraft(owner, address),
  }
}
