/*
 * Shows one captured change in a sheet: its origin, the compared texts and the evidence hash,
 * above a footer for the decisions that the caller passes in. It holds no state of its own and is
 * open for as long as it is mounted. Closing and moving to a neighbour both go through onOpen, so
 * the caller decides what is shown next.
 */
import { ArrowSquareOutIcon } from '@phosphor-icons/react/ArrowSquareOut'
import type { ReactNode } from 'react'
import { ExternalLink } from '#client/shell/external-link.tsx'
import { Sheet, SheetContent, SheetDescription, SheetFooter, SheetHeader, SheetTitle } from '#client/ui/sheet.tsx'
import type { RegulationChangeCandidate } from '#domain/legal/regulations/changes.ts'
import { regionLabel } from '#domain/regions/index.ts'
import { ComparedTexts } from './compared-texts.tsx'
import { PanelNeighbours } from './panel-neighbours.tsx'
import { formatRegulationTime } from './regulation-time.ts'

interface ChangeSheetProps {
  /**
   * Must be the very object that stands in queue, since indexOf compares by reference. A copy with
   * equal fields would give -1 and therefore place 0.
   */
  change: RegulationChangeCandidate
  /** The page of the queue in which it stands. */
  queue: readonly RegulationChangeCandidate[]
  /**
   * Called with undefined to close the sheet.
   */
  onOpen: (change: RegulationChangeCandidate | undefined) => void
  /** What can be decided. */
  children: ReactNode
}

/**
 * Places count from 1 and the array from 0: the third change of 20 has place 3, and a move to
 * place 4 opens queue[3].
 */
export const ChangeSheet = ({ change, queue, onOpen, children }: ChangeSheetProps) => (
  <Sheet open onOpenChange={() => onOpen(undefined)}>
    <SheetContent className="gap-4 pb-0 max-md:w-full sm:max-w-240">
      <PanelNeighbours
        place={queue.indexOf(change) + 1}
        count={queue.length}
        onMove={(place) => onOpen(queue[place - 1])}
      />
      <SheetHeader className="text-left max-sm:px-0">
        <SheetTitle className="pr-28 max-sm:pr-36 leading-snug">{change.title}</SheetTitle>
        <SheetDescription>
          {change.source_name} · {regionLabel(change.jurisdiction)} · 捕获于 {formatRegulationTime(change.captured_at)}{' '}
          · HTTP {change.status_code} ·{' '}
          <ExternalLink href={change.fetched_url} className="text-primary hover:underline">
            官方原文
            <ArrowSquareOutIcon aria-hidden className="ml-1 inline size-3.5 align-[-2px]" />
          </ExternalLink>
        </SheetDescription>
      </SheetHeader>
      <ComparedTexts change={change} />
      <p className="break-all text-muted-foreground text-xs">证据哈希：{change.content_hash}</p>
      <SheetFooter className="sticky bottom-0 -mx-sheet border-t bg-popover px-sheet py-3">{children}</SheetFooter>
    </SheetContent>
  </Sheet>
)
