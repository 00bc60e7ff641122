import { readDraft, removeDraft } from '#client/core/kept-drafts.ts'
import { getWorkspaceScope } from '#client/core/workspace/scope.ts'
import { useKeptDraft } from '#client/shell/use-kept-draft.ts'
import { recordOf } from '#domain/records.ts'
import { entryFromKept } from './manual-entry.ts'

const addressOf = (voucherId: string) => `/journal-entries?id=${voucherId}`

/** Whether a page has ended while somebody was changing the voucher. */
export const hasKeptEdit = (voucherId: string): boolean =>
  readDraft(getWorkspaceScope() ?? '', addressOf(voucherId)) !== undefined

/** For a voucher that somebody has deleted: there is nothing left to change. */
export const forgetKeptEdit = (voucherId: string): void => removeDraft(getWorkspaceScope() ?? '', addressOf(voucherId))

function readKept(content: unknown) {
  const { entry: kept, version } = recordOf(content)
  const entry = entryFromKept(kept)
  return entry && typeof version === 'string' ? { entry, version } : undefined
}

/** What was typed into a voucher, with the `version` that was changed. */
export const useKeptEdit = (voucherId: string) => useKeptDraft({ address: addressOf(voucherId), read: readKept })
