/*
 * Turns the governance fields of an entry into what a reader sees: a badge for its state and a
 * list of notes. The knowledge table, its cards and the sheet draw on these helpers, so that an
 * entry is described in the same words in each place. The exclusion reason leads: while one is
 * set, the entry does not count as usable for answers, whatever its review status.
 */
import type { ReactNode } from 'react'
import { ExternalLink } from '#client/shell/external-link.tsx'
import { cn } from '#client/ui/cn.ts'
import { StateBadge } from '#client/ui/state-badge.tsx'
import type { ComplianceKbItem } from '#domain/legal/knowledge/entry.ts'
import {
  governanceActorLabel,
  indexStatusLabel,
  legacyGovernanceLabel,
  retrievalExclusionLabel,
} from '#domain/legal/knowledge/labels.ts'

/** Only what opens in a browser is a link; anything else stays a text. */
export const TextOrLink = ({ href, children }: { href: string | null | undefined; children: ReactNode }) =>
  href && /^https?:\/\//i.test(href) ? (
    <ExternalLink href={href} className="text-primary hover:underline">
      {children}
    </ExternalLink>
  ) : (
    children
  )

const actorLine = ({ published_by_actor: publisher, reviewed_by_actor: reviewer, is_published }: ComplianceKbItem) => {
  // The publisher is preferred and the reviewer fills in. With no label for either, the result is
  // falsy and `filter(Boolean)` in `EntryNotes` drops it, so no line with a bare prefix appears.
  const actor = governanceActorLabel(publisher) || governanceActorLabel(reviewer)
  return actor && `${is_published ? '发布主体' : '审核主体'}：${actor}`
}

/** Whether an entry may serve answers, and how far the work on it is. */
export function EntryNotes({ entry }: { entry: ComplianceKbItem }) {
  // Of the evidence, at most the first two documents are listed. The index line is rendered for
  // every entry, so the list is never empty.
  const { legacy_superseded_by: successor, legacy_evidence_candidates: evidence } = entry
  const exclusion = retrievalExclusionLabel(entry.retrieval_exclusion_reason)
  const notes = [legacyGovernanceLabel(entry.legacy_governance_status), actorLine(entry)].filter(Boolean)
  return (
    <ul className="grid gap-1 text-muted-foreground text-xs">
      {exclusion && <li className="text-warning">{exclusion}</li>}
      {notes.map((note) => (
        <li key={note}>{note}</li>
      ))}
      {evidence.slice(0, 2).map(({ documentId, title, canonicalUrl }) => (
        <li key={documentId}>
          <TextOrLink href={canonicalUrl}>{title}</TextOrLink>
        </li>
      ))}
      {successor && (
        <li>
          替代答案：<TextOrLink href={successor.authority_reference}>{successor.question}</TextOrLink>
        </li>
      )}
      <li className={cn(entry.vectorization_status === 'failed' && 'text-destructive')}>{indexStatusLabel(entry)}</li>
    </ul>
  )
}

/**
 * `stateOf` is declared further down. That works because it is read when the component renders,
 * after the module has run to its end.
 */
export const EntryState = ({ entry }: { entry: ComplianceKbItem }) => <StateBadge>{stateOf(entry)}</StateBadge>

/**
 * No reason gives 可用于问答 without a look at the status. Reason `not_published` with status
 * `reviewed` gives 待发布, and `review_status:draft` with status `draft` gives 待治理.
 */
export const stateOf = ({ retrieval_exclusion_reason: reason, review_status: status }: ComplianceKbItem): string => {
  if (!reason) return '可用于问答'
  return status === 'reviewed' ? '待发布' : '待治理'
}
