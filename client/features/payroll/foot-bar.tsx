import type { ReactNode } from 'react'

/** Stays in sight below hundreds of rows. Its buttons stand at the left, since messages cover the right end. */
export const FootBar = ({ children }: { children: ReactNode }) => (
  <div className="compact:@container sticky bottom-0 z-5 border-t bg-sidebar empty:hidden">
    <div className="flex min-h-table-bar flex-wrap items-center gap-x-4 gap-y-1 px-table-cell-x py-1.5 text-xs empty:hidden">
      {children}
    </div>
  </div>
)
