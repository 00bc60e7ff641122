import { Card } from '#client/ui/card.tsx'
import { cn } from '#client/ui/cn.ts'
import { Skeleton } from '#client/ui/skeleton.tsx'
import { DashboardSectionGate } from './section-gate.tsx'

/** Stands where a section will; like one it says so when it takes long to learn what the member may see. */
export const GreyCard = ({ className }: { className: string }) => (
  <Card className={cn('flex flex-col gap-3 p-table-cell-x', className)}>
    <Skeleton className="h-4 w-28 shrink-0" />
    <div className="grid min-h-0 flex-1 *:[grid-area:1/1]">
      <Skeleton />
      <div className="relative self-center">
        <DashboardSectionGate>{null}</DashboardSectionGate>
      </div>
    </div>
  </Card>
)
