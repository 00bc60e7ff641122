/*
 * Frames a report section as a card whose title is also the accessible name of its region, with
 * the content filling the remaining height.
 */
import type { ReactNode } from 'react'
import { Card, CardContent, CardHeader, CardTitle } from '#client/ui/card.tsx'

export const ReportCard = ({ title, children }: { title: string; children: ReactNode }) => (
  <Card role="region" aria-label={title} className="flex flex-col">
    <CardHeader className="px-4 pt-3 pb-2">
      <CardTitle>{title}</CardTitle>
    </CardHeader>
    <CardContent className="flex-1 px-4 pb-4">{children}</CardContent>
  </Card>
)
