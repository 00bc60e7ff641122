import type { ReactNode } from 'react'
import { PageContainer } from '#client/ui/page-container.tsx'

/** Cards below each other. In a wide window they keep a width that reads well. */
export const PhonePage = ({ children }: { children: ReactNode }) => (
  <PageContainer className="grid max-w-xl grid-cols-1 gap-3">{children}</PageContainer>
)
