import type { ReactNode } from 'react'

interface SettingRowProps {
  name: string
  hint?: ReactNode
  /** The id of the control. */
  htmlFor?: string
  children: ReactNode
}

/** A setting under its card's head: what it is called, what it does, and at the right end its control. */
export const SettingRow = ({ name, hint, htmlFor, children }: SettingRowProps) => (
  <div className="@container border-b last:border-b-0">
    <div className="flex min-h-11 items-center gap-4 px-table-cell-x py-1.5 @2xl:gap-6">
      <div className="grid min-w-0 flex-1 items-baseline gap-x-4 @2xl:grid-cols-[13.5rem_minmax(0,1fr)]">
        <label htmlFor={htmlFor} className="text-sm">
          {name}
        </label>
        {hint && <div className="text-muted-foreground text-xs">{hint}</div>}
      </div>
      {children}
    </div>
  </div>
)
