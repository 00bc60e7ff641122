/*
 * Draws a small picture of the page from the layout being edited. It uses the same functions as
 * the real page to choose the sections and group them into blocks, so a change to those rules
 * shows up in both. Labels stand in for the content, and the item touched last is coloured.
 */
import { cn } from '#client/ui/cn.ts'
import { cardColumns, dashboardBlocks, resolveDashboardCards } from '#domain/dashboard/arrangement.ts'
import { type DashboardLayoutEntry, resolveDashboardSections } from '#domain/dashboard/layout.ts'

interface LayoutSketchProps {
  layout: readonly DashboardLayoutEntry[]
  labelOf: (id: string) => string
  /** The one that was changed last. */
  touched: string
}

const touchedLook = 'border-primary/50 bg-primary/10 text-primary'

/** The page as it will be, small: the same blocks in the same places. */
export function LayoutSketch({ layout, labelOf, touched }: LayoutSketchProps) {
  // Taken from the unsaved layout, so a card that is switched off disappears from the sketch at
  // once.
  const cards = resolveDashboardCards(layout)
  // One labelled box. It carries its own key, so it can be returned straight from a map.
  const part = (id: string, look?: string) => (
    <div
      key={id}
      className={cn(
        'flex min-h-5 min-w-0 flex-1 items-center justify-center rounded-skeleton border bg-card px-1.5 text-micro leading-5',
        look,
        id === touched && touchedLook,
      )}
    >
      <span className="truncate">{labelOf(id)}</span>
    </div>
  )
  // The KPI section is drawn as its cards and not as one box. The number of columns follows from
  // the number of cards; with none left the frame is hidden, as it would be an empty outline.
  const cardParts = (
    <div
      key="kpi-cards"
      style={{ gridTemplateColumns: `repeat(${cardColumns(cards.length)}, minmax(0, 1fr))` }}
      className={cn(
        'grid overflow-clip rounded-skeleton border bg-card',
        touched === 'kpi-cards' && touchedLook,
        cards.length === 0 && 'hidden',
      )}
    >
      {cards.map((card) => (
        <span
          key={card}
          className={cn(
            '-mt-px -ml-px truncate border-t border-l py-1 text-center text-micro leading-5',
            card === touched && touchedLook,
          )}
        >
          {labelOf(card)}
        </span>
      ))}
    </div>
  )
  // To assistive technology the sketch is a single image with one name; the lists beside it
  // already give the items in words.
  return (
    <div role="img" aria-label="布局预览" className="grid gap-1.5 text-muted-foreground">
      {dashboardBlocks(resolveDashboardSections(layout)).map((block) => {
        // Notices get a dashed outline without a fill, which sets them apart from the sections
        // that have a place of their own.
        if (block.width === 'notice') return block.ids.map((id) => part(id, 'border-dashed bg-transparent'))
        if (block.width === 'whole')
          return block.ids.map((id) =>
            id === 'kpi-cards' ? cardParts : part(id, id === 'main-chart' ? 'min-h-12' : ''),
          )
        // What remains is a pair of columns: one section on the left, and those on the right
        // stacked beside it. With nothing on the right the column is left out, and the left one
        // takes the full width.
        return (
          <div key={block.left} className="flex gap-1.5">
            {part(block.left, 'min-h-9')}
            {block.right.length > 0 && (
              <div className="flex min-w-0 flex-1 flex-col gap-1.5">{block.right.map((id) => part(id))}</div>
            )}
          </div>
        )
      })}
    </div>
  )
}
