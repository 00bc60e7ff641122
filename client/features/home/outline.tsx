import { type ComponentProps, type RefObject, useLayoutEffect, useState } from 'react'
import { readStored, writeStored } from '#client/core/storage.ts'
import { useWorkspaceId } from '#client/core/workspace/workspace-provider.tsx'
import { Card } from '#client/ui/card.tsx'
import { cn } from '#client/ui/cn.ts'
import { Skeleton } from '#client/ui/skeleton.tsx'
import { DashboardSectionGate } from './section-gate.tsx'

const keyOf = (workspaceId: string): string => `zelm_home_outline_${workspaceId}`

const outermostCards = '[data-ui=card]:not([data-ui=card] *)'

/** Of each card its left edge and width in percent of the page's, its top and height in pixels. */
function placesOn(page: HTMLElement): string[] {
  const { left, top, width } = page.getBoundingClientRect()
  return [...page.querySelectorAll(outermostCards)]
    .map((card) => card.getBoundingClientRect())
    .filter(({ height }) => height > 0)
    .map((card) => [((card.left - left) / width) * 100, (card.width / width) * 100, card.top - top, card.height])
    .map((sizes) => sizes.map((size) => size.toFixed(2)).join(' '))
}

/** Remembers where the cards stand once all are there: the next visit begins with grey ones in their places. */
export function useKeptOutline(page: RefObject<HTMLElement | null>, isWhole: boolean): void {
  const workspaceId = useWorkspaceId()
  useLayoutEffect(() => {
    const { current } = page
    if (!current || !isWhole) return
    const observer = new ResizeObserver(() => {
      const places = placesOn(current)
      // Behind another tab the page has no size.
      if (places.length > 0) writeStored(keyOf(workspaceId), [window.innerWidth, ...places].join(';'))
    })
    observer.observe(current)
    return () => observer.disconnect()
  }, [page, isWhole, workspaceId])
}

/** The places of the last visit; in a window of another width the cards had other heights. */
export function useOutline(): string[] {
  const workspaceId = useWorkspaceId()
  const [places] = useState(() => {
    const [width, ...cards] = (readStored(keyOf(workspaceId)) ?? '').split(';')
    return width === String(window.innerWidth) ? cards : []
  })
  return places
}

/** Grey cards where those of the last visit stood. */
export function Outline({ places }: { places: readonly string[] }) {
  const cards = places.map((place) => place.split(' ').map(Number) as [number, number, number, number])
  return (
    <div className="relative" style={{ height: Math.max(...cards.map(([, , top, height]) => top + height)) }}>
      {cards.map(([left, width, top, height]) => (
        <GreyCard
          key={`${left} ${top}`}
          className="absolute"
          style={{ left: `${left}%`, width: `${width}%`, top, height }}
        />
      ))}
    </div>
  )
}

/** Like a section it says so when it takes long to learn what the member may see. */
export const GreyCard = ({ className, style }: Pick<ComponentProps<'div'>, 'className' | 'style'>) => (
  <Card className={cn('flex flex-col gap-3 p-table-cell-x', className)} style={style}>
    <Skeleton className="h-4 w-28 shrink-0" />
    <div className="grid min-h-0 flex-1 *:[grid-area:1/1]">
      <Skeleton />
      <div className="relative self-center">
        <DashboardSectionGate>{null}</DashboardSectionGate>
      </div>
    </div>
  </Card>
)
