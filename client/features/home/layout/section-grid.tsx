import { Fragment, type ReactNode } from 'react'
import { Card } from '#client/ui/card.tsx'
import { cn } from '#client/ui/cn.ts'
import { dashboardBlocks } from '#domain/dashboard/arrangement.ts'

interface SectionGridProps<Id extends string> {
  ids: readonly Id[]
  /** Draws a section, or nothing where it has nothing to say; then its neighbours take its room. */
  children: (id: Id) => ReactNode
}

/**
 * Places the sections of the home page. Nothing here is measured, so nothing moves once the page stands. A card that says
 * by `data-low` that it has hardly anything in it stands above its neighbours: beside them it would be hollow.
 */
export function SectionGrid<Id extends string>({ ids, children }: SectionGridProps<Id>) {
  const draw = (id: Id) => <Fragment key={id}>{children(id)}</Fragment>
  return (
    <div className="@container">
      <div className="grid grid-cols-1 gap-3">
        {dashboardBlocks(ids).map((block) => {
          if (block.width === 'whole') return block.ids.map(draw)
          if (block.width === 'notice')
            return (
              <Card key={block.ids[0]} className="group/notices divide-y empty:hidden">
                {block.ids.map(draw)}
              </Card>
            )
          return (
            <div
              key={block.left}
              className={cn(
                'flex flex-col gap-3 *:min-w-0 *:flex-1 *:empty:hidden',
                '@min-4xl:not-has-[>:first-child_[data-low]]:flex-row',
              )}
            >
              <div className="peer grid">{children(block.left)}</div>
              <div
                className={cn(
                  'flex flex-col gap-3 *:last:flex-1 peer-empty:*:flex-1 peer-has-data-low:*:flex-1',
                  '@min-4xl:peer-empty:flex-row @min-4xl:peer-has-data-low:flex-row',
                )}
              >
                {block.right.map(draw)}
              </div>
            </div>
          )
        })}
      </div>
    </div>
  )
}
