/*
 * Edits the head of one draft voucher and previews its lines. The session belongs to the owner:
 * each change is applied to it as an event and the resulting session is passed up through
 * onChange. The faults shown at the fields come from the session's last check, completed by
 * issuesOf with the facts that are still missing.
 */
import { ToneBadge } from '#client/ui/badge.tsx'
import { applyDraftEvent, type BookkeepingDraftSession, type DraftEntry } from '#domain/agent/drafts/drafts.ts'
import { missingVoucherFields, type VoucherField, VoucherFieldLabels } from '#domain/agent/drafts/slots.ts'
import { AI_GENERATED_LABEL } from '#domain/ai/labels.ts'
import { headOf } from './present-draft.ts'
import { VoucherHeadFields } from './voucher-head-fields.tsx'
import { VoucherLines } from './voucher-lines.tsx'

/** What the last check had against an entry, by field. It names one missing fact; all others are as easily seen. */
export function issuesOf(entry: DraftEntry, session: BookkeepingDraftSession): Partial<Record<string, string>> {
  // An entry with a number is booked and its fields are disabled, so faults could no longer be
  // mended here.
  if (entry.entryNumber) return {}
  const named = session.validationIssues.filter(({ entryId, fieldId }) => entryId === entry.id && fieldId)
  // Missing facts are listed once some issue in the session names a field, even one of another
  // entry. Until then an unfinished head shows no faults.
  const missing = session.validationIssues.some(({ fieldId }) => fieldId) ? missingVoucherFields(headOf(entry)) : []
  // Later pairs win in fromEntries: a field that is both named by the check and missing shows the
  // request to fill it in, not the check's message.
  return Object.fromEntries([
    ...named.map(({ fieldId, message }) => [fieldId, message]),
    ...missing.map((field) => [field, `请填写${VoucherFieldLabels[field]}`]),
  ])
}

interface DraftEntryEditorProps {
  id: string
  label: string
  entry: DraftEntry
  session: BookkeepingDraftSession
  isByRules: boolean
  onChange: (session: BookkeepingDraftSession) => void
}

/** The head of a voucher as on the page for new ones, with its lines as they will be written. */
export function DraftEntryEditor({ id, label, entry, session, isByRules, onChange }: DraftEntryEditorProps) {
  // The event names the entry by id, since one session can hold several.
  const change = (fieldId: VoucherField, value: string | number | undefined) =>
    onChange(applyDraftEvent(session, { type: 'field_changed', entryId: entry.id, fieldId, value }, new Date()))
  return (
    <section id={id} aria-label={label} className="@container min-w-0 rounded-card border bg-card">
      <fieldset disabled={entry.entryNumber !== undefined} className="min-w-0 border-b p-3">
        <VoucherHeadFields voucher={headOf(entry)} issues={issuesOf(entry, session)} onChange={change} />
      </fieldset>
      <div className="flex items-center gap-2 px-table-cell-x pt-2 text-muted-foreground text-xs">
        分录预览
        {!isByRules && <span>{AI_GENERATED_LABEL}</span>}
        {entry.entryNumber && (
          <ToneBadge tone="success" className="ml-auto">
            已记账 {entry.entryNumber}
          </ToneBadge>
        )}
      </div>
      <VoucherLines entries={entry.originalEntries} about={entry.originalVoucher.description} />
    </section>
  )
}
