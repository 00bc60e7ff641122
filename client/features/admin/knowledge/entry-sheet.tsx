import type { ReactNode } from 'react'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Fact } from '#client/ui/fact.tsx'
import { Sheet, SheetContent, SheetDescription, SheetFooter, SheetHeader, SheetTitle } from '#client/ui/sheet.tsx'
import type { ComplianceKbItem } from '#domain/legal/knowledge/entry.ts'
import { ApplicabilityFacets, KnowledgeCategories } from '#domain/legal/knowledge/labels.ts'
import { labelIn, labelOf } from '#domain/options.ts'
import { EntryNotes, EntryState, TextOrLink } from './entry-notes.tsx'
import { facets } from './typed-entry.ts'

export const categoryLabel = labelIn(KnowledgeCategories, '')

const appliesTo = ({ applicability }: ComplianceKbItem): string =>
  facets
    .flatMap((facet) => (applicability[facet] ?? []).map((value) => labelOf(ApplicabilityFacets[facet].values, value)))
    .join('、')

interface EntrySheetProps {
  entry: ComplianceKbItem
  /** What can be done with it. */
  children: ReactNode
  onClose: () => void
}

/** The whole text of an entry, as whoever reviews it has to read it. */
export const EntrySheet = ({ entry, children, onClose }: EntrySheetProps) => (
  <Sheet open onOpenChange={onClose}>
    <SheetContent className="gap-4 pb-0 max-md:w-full sm:max-w-160">
      <SheetHeader>
        <SheetTitle className="pr-8 leading-snug">{entry.question}</SheetTitle>
        <SheetDescription asChild>
          <div className="flex flex-wrap items-center gap-2">
            <ToneBadge>{categoryLabel(entry.category)}</ToneBadge>
            <EntryState entry={entry} />
          </div>
        </SheetDescription>
      </SheetHeader>
      <p className="whitespace-pre-wrap break-words text-sm leading-relaxed">{entry.answer}</p>
      <dl className="grid gap-x-6 gap-y-3 border-t pt-4 sm:grid-cols-2">
        <Fact name="法律依据" isWide missing="—">
          {entry.legal_basis}
        </Fact>
        <Fact name="权威来源链接" isWide missing="—">
          {entry.authority_reference && (
            <TextOrLink href={entry.authority_reference}>
              <span className="break-all">{entry.authority_reference}</span>
            </TextOrLink>
          )}
        </Fact>
        <Fact name="生效日期">{entry.effective_date}</Fact>
        <Fact name="最近复核">{entry.last_reviewed_at}</Fact>
        <Fact name="适用地区">{entry.jurisdiction}</Fact>
        <Fact name="企业适用范围">{appliesTo(entry) || '全部适用'}</Fact>
        {entry.tags.length > 0 && (
          <Fact name="标签" isWide>
            <span className="flex flex-wrap gap-1">
              {entry.tags.map((tag) => (
                <ToneBadge key={tag}>{tag}</ToneBadge>
              ))}
            </span>
          </Fact>
        )}
      </dl>
      <EntryNotes entry={entry} />
      <SheetFooter className="sticky bottom-0 -mx-sheet border-t bg-popover px-sheet py-3">{children}</SheetFooter>
    </SheetContent>
  </Sheet>
)
