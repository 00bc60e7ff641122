/*
 * Shows one entry in full in a side sheet: its question and state, the answer rendered as
 * Markdown, a list of facts, the governance notes and, at the foot, the acts. It decides nothing
 * about those acts: the caller hands them over ready to run, with `false` in place of one that
 * does not apply. The sheet is open for as long as it is mounted, so to close it the caller has to
 * stop rendering it.
 */
import { Markdown } from '#client/shell/markdown.tsx'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { cn } from '#client/ui/cn.ts'
import { Fact } from '#client/ui/fact.tsx'
import type { RowAct } from '#client/ui/row-acts.tsx'
import { Sheet, SheetContent, SheetDescription, SheetFooter, SheetHeader, SheetTitle } from '#client/ui/sheet.tsx'
import type { ComplianceKbItem } from '#domain/legal/knowledge/entry.ts'
import { ApplicabilityFacets } from '#domain/legal/knowledge/labels.ts'
import { complianceCategoryLabel } from '#domain/legal/questions/catalogues.ts'
import { labelOf } from '#domain/options.ts'
import { EntryNotes, EntryState, TextOrLink } from './entry-notes.tsx'
import { facets } from './typed-entry.ts'

/**
 * Labels of all facets run together in the order of `facets`, and a facet without values adds
 * nothing. An entry with no restriction gives an empty string, which the sheet replaces with 全部适用.
 */
const appliesTo = ({ applicability }: ComplianceKbItem): string =>
  facets
    .flatMap((facet) => (applicability[facet] ?? []).map((value) => labelOf(ApplicabilityFacets[facet].values, value)))
    .join('、')

/**
 * A busy act is disabled too, so a second click cannot send the same write while the first is
 * under way. Without a `variant` the button takes its default look, which sets `next` apart from
 * the outlined others.
 */
const ActButton = ({ act, variant }: { act: RowAct; variant?: 'outline' }) => (
  <Button
    type="button"
    variant={variant}
    className={cn(act.isRemoval && 'text-destructive')}
    disabled={act.isDisabled || act.isBusy}
    onClick={act.run}
  >
    {act.label}
  </Button>
)

/**
 * `next` is the step that moves the entry forward and is placed last in the footer, after
 * `others`.
 */
interface EntrySheetProps {
  entry: ComplianceKbItem
  next: RowAct | false
  /**
   * An empty list together with a false `next` leaves the footer out altogether. A `false` inside
   * the list is skipped but still counts towards its length.
   */
  others: readonly (RowAct | false)[]
  /**
   * The sheet calls this with its new open state, which can be ignored: it is held open, so the
   * change it reports is a wish to close.
   */
  onClose: () => void
}

/** The whole text of an entry, as whoever reviews it has to read it. */
export const EntrySheet = ({ entry, next, others, onClose }: EntrySheetProps) => (
  <Sheet open onOpenChange={onClose}>
    <SheetContent className="gap-4 pb-0 max-md:w-full sm:max-w-160">
      <SheetHeader className="text-left">
        <SheetTitle className="pr-8 leading-snug">{entry.question}</SheetTitle>
        <SheetDescription asChild>
          <div className="flex flex-wrap items-center gap-2">
            <ToneBadge>{complianceCategoryLabel(entry.category)}</ToneBadge>
            <EntryState entry={entry} />
          </div>
        </SheetDescription>
      </SheetHeader>
      <div className="text-sm">
        <Markdown>{entry.answer}</Markdown>
      </div>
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
      {(next || others.length > 0) && (
        <SheetFooter className="sticky bottom-0 -mx-sheet border-t bg-popover px-sheet py-3 max-sm:grid max-sm:grid-cols-2">
          {others.map((act) => act && <ActButton key={act.label} act={act} variant="outline" />)}
          {next && <ActButton act={next} />}
        </SheetFooter>
      )}
    </SheetContent>
  </Sheet>
)
