import type { ReactNode } from 'react'
import { cn } from './cn.ts'

interface PageFootProps {
  /** Above the buttons: a sum, or what is missing. */
  summary?: ReactNode
  className?: string
  /** One or two buttons, the main one last. */
  children: ReactNode
}

/** A page's main buttons at its lower edge. They take room of their own there, so the last row ends above them. */
export const PageFoot = ({ summary, className, children }: PageFootProps) => (
  <footer
    data-page-foot
    className={cn(
      'sticky bottom-0 z-10 -mx-page-x mt-auto -mb-page-y grid shrink-0 grid-cols-1 gap-2 border-t bg-background px-page-x py-3',
      'keyboard:static sideways:py-1.5 shadow-action-bar',
      className,
    )}
  >
    {summary}
    <div className="flex gap-3 *:flex-1">{children}</div>
  </footer>
)
