import type { ReactNode } from 'react'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { jurisdictionOf } from '#domain/jurisdictions/index.ts'

/** Tells companies elsewhere, before they fill in a paper, that it follows the mainland's law. */
export function MainlandLawNote({ children }: { children: ReactNode }) {
  const company = useWorkspace().currentWorkspace
  if (!company || jurisdictionOf(company) === 'CN') return null
  return <p className="border-t px-table-cell-x py-3 text-warning text-xs">{children}</p>
}
