/*
 * Shows what a proposed merge would join: the description of the resulting voucher and the entries
 * it comes from. It displays the proposal of the session and changes nothing in it; without a
 * proposal it draws nothing.
 */
import type { BookkeepingDraftSession } from '#domain/agent/drafts/drafts.ts'
import { AI_DISCLAIMER_GENERAL, AI_GENERATED_LABEL } from '#domain/ai/labels.ts'

/** Which businesses would become one voucher. */
export function DraftMergePreview({ session: { mergeProposal, entries } }: { session: BookkeepingDraftSession }) {
  if (!mergeProposal) return null
  // Filtering the entries keeps them in the session's order, whatever the order of the proposal's
  // ids, and an id without an entry is passed over.
  const merged = entries.filter(({ id }) => mergeProposal.sourceEntryIds.includes(id))
  return (
    <section aria-label="合并预览" className="grid gap-2 rounded-card border p-3 text-sm">
      <h3 className="flex items-baseline gap-2 font-medium">
        合并预览
        <span className="font-normal text-muted-foreground text-xs">{AI_GENERATED_LABEL}</span>
      </h3>
      <p>{mergeProposal.targetDescription}</p>
      <ul className="grid gap-1">
        {merged.map(({ id, originalVoucher, sourceMessageId }) => (
          <li key={id} className="flex justify-between gap-3">
            <span className="min-w-0 truncate">{originalVoucher.description || '未命名业务'}</span>
            <span className="min-w-0 truncate text-muted-foreground text-xs">{sourceMessageId}</span>
          </li>
        ))}
      </ul>
      <p className="text-muted-foreground text-xs">{AI_DISCLAIMER_GENERAL}</p>
    </section>
  )
}
