import type { ReactNode } from 'react'

export const SectionHead = ({ title, children }: { title: string; children?: ReactNode }) => (
  <div className="flex h-11 items-center gap-2 border-b pl-3">
    <h2 className="font-semibold text-base">{title}</h2>
    {children}
  </div>
)
