/*
 * Draws a change as two columns, or as one plain text when there is no earlier one. compareLines
 * turns the two strings into rows, and each row becomes a pair of Side cells in which the changed
 * pieces are marked.
 */
import { useMemo } from 'react'
import { cn } from '#client/ui/cn.ts'
import type { RegulationChangeCandidate } from '#domain/legal/regulations/changes.ts'
import { compareLines, type Piece } from './compare-lines.ts'

interface SideProps {
  /**
   * May be empty. The cell is drawn all the same, with a grey ground, so that the line in the
   * other column keeps its place.
   */
  pieces: Piece[]
  /**
   * Used both as the HTML element to render and as the key into looks, so a further mark would
   * need its colours there.
   */
  as: 'del' | 'ins'
}

const looks = {
  del: 'bg-destructive/12 text-destructive',
  ins: 'bg-success/14 text-success',
}

const Side = ({ pieces, as: Mark }: SideProps) => (
  <p
    className={cn(
      'min-w-0 break-words px-table-cell-x py-1.5 text-sm leading-relaxed',
      pieces.length === 0 && 'bg-muted/40',
    )}
  >
    {pieces.map(({ text, isChanged }, place) =>
      isChanged ? (
        // biome-ignore lint/suspicious/noArrayIndexKey: they have no other identity
        <Mark key={place} className={cn('rounded-sm px-0.5 no-underline', looks[Mark])}>
          {text}
        </Mark>
      ) : (
        text
      ),
    )}
  </p>
)

/** The old and the new text beside each other, where they differ. A first text stands alone. */
export function ComparedTexts({ change }: { change: RegulationChangeCandidate }) {
  const { previous_body_preview: before, body_preview: after } = change
  // The hook stands before the early return because React needs the same hooks in each render.
  // null and an empty string differ here: null skips the comparison and leads to the single view,
  // while '' is compared as a text of one empty line.
  const rows = useMemo(() => (before === null ? [] : compareLines(before, after)), [before, after])
  if (before === null)
    return (
      <section aria-label="首次捕获" className="rounded-card border">
        <h3 className="border-b bg-muted/40 px-table-cell-x py-2 text-muted-foreground text-xs">首次捕获</h3>
        <p className="max-h-96 overflow-y-auto whitespace-pre-wrap break-words px-table-cell-x py-2 text-sm leading-relaxed">
          {after}
        </p>
      </section>
    )
  return (
    <section aria-label="新旧对照" className="rounded-card border">
      <div className="grid grid-cols-2 divide-x border-b bg-muted/40 text-muted-foreground text-xs *:px-table-cell-x *:py-2">
        <h3>上一版快照</h3>
        <h3>当前快照</h3>
      </div>
      <div className="max-h-128 divide-y overflow-y-auto">
        {rows.map((row, place) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: they have no other identity
          <div key={place} className="grid grid-cols-2 divide-x">
            <Side pieces={row.before} as="del" />
            <Side pieces={row.after} as="ins" />
          </div>
        ))}
      </div>
    </section>
  )
}
