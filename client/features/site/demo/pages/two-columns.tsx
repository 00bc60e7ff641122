/*
 * Stacks its children until the container named page is wide.
 */
import type { ReactNode } from 'react'

export const TwoColumns = ({ children }: { children: ReactNode }) => (
  <div className="grid items-start gap-3 @2xl/page:grid-cols-2">{children}</div>
)
