import { useInsertionEffect, useState } from 'react'
import { authStore } from '#client/core/auth/session.ts'
import { readDraft, removeDraft, writeDraft } from '#client/core/kept-drafts.ts'
import { getWorkspaceScope } from '#client/core/workspace/scope.ts'
import { useTabContext } from './tabs/tab-context.ts'
import { useTabStore } from './tabs/tab-store.ts'

interface KeptDraftOptions<Draft> {
  /** Where the form stands, with what it was begun from: 更多 leads back there. */
  address: string
  /** Takes what was kept, perhaps by an earlier build; undefined when it is of no use. */
  read: (content: unknown) => Draft | undefined
}

/** Somebody has closed the tab, and was asked before. A session that has ended by itself closes all of them. */
const isGivenUp = (tabId: string | undefined): boolean =>
  tabId !== undefined && authStore.getState().user !== null && !useTabStore.getState().getTabById(tabId)

/**
 * Keeps what is typed in a long form until it is saved or given up, also when the system ends the page. Per person and
 * company. A page that begins anew after saving mounts its form anew, and with it this hook.
 */
export function useKeptDraft<Draft>({ address, read }: KeptDraftOptions<Draft>) {
  const tabId = useTabContext()?.tabId
  const [owner] = useState(() => getWorkspaceScope() ?? '')
  const [found] = useState(() => {
    const kept = readDraft(owner, address)
    const content = kept && read(kept.content)
    return kept && content !== undefined ? { content, key: kept.key } : undefined
  })
  const [key, setKey] = useState(() => found?.key ?? crypto.randomUUID())
  // Effects of this kind end with the form itself, not when its page goes to the background.
  useInsertionEffect(
    () => () => {
      if (isGivenUp(tabId)) removeDraft(owner, address)
    },
    [tabId, owner, address],
  )
  return {
    /** What was typed before the page ended. */
    found: found?.content,
    /** The idempotency key under which the work is sent, however often. */
    key,
    /** For work that turns out to be another: the service has done something else under this key. */
    renewKey: () => setKey(crypto.randomUUID()),
    keep: (draft: Draft) => writeDraft(owner, address, { content: draft, key }),
    drop: () => removeDraft(owner, address),
  }
}
