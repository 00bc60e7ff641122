/*
 * Lays out the English entry pages in one centred column: brand and heading, a card with the form,
 * a card with a note, and the links to other ways in. It holds no state; the pages pass in their
 * texts and forms. The small error line for those forms is here too.
 */
import { InfoIcon } from '@phosphor-icons/react/Info'
import type { ReactNode } from 'react'
import { RegionalSites } from '#client/core/sites.ts'
import { BrandMark } from '#client/shell/brand-mark.tsx'
import { PageTitle } from '#client/shell/page-title.tsx'
import { Card, CardContent } from '#client/ui/card.tsx'

/**
 * The texts are plain strings, while the form and the links come as nodes, because they carry the
 * page's own handlers and routes.
 */
interface UsEntryLayoutProps {
  title: string
  subtitle: string
  note: string
  /** Stands below the cards. */
  ways: ReactNode
  children: ReactNode
}

/** The frame of the way in to the site for the United States. */
export function UsEntryLayout({ title, subtitle, note, ways, children }: UsEntryLayoutProps) {
  return (
    <main lang="en" className="flex min-h-dvh flex-col items-center justify-center bg-background px-4 py-10">
      <div className="grid w-full max-w-sm gap-5">
        <header className="grid justify-items-center gap-1.5 text-center">
          <BrandMark />
          <p className="font-medium text-muted-foreground text-sm">{RegionalSites.us.productLabel}</p>
          <PageTitle site={RegionalSites.us.productLabel} className="text-balance font-semibold text-xl tracking-tight">
            {title}
          </PageTitle>
          <p className="text-pretty text-muted-foreground text-sm">{subtitle}</p>
        </header>
        <Card>
          <CardContent className="pt-card">{children}</CardContent>
        </Card>
        <Card className="flex items-start gap-2.5 bg-muted/50 p-3 text-muted-foreground text-sm shadow-none">
          <InfoIcon aria-hidden className="mt-0.5 size-4 shrink-0" />
          <p>{note}</p>
        </Card>
        <div className="grid justify-items-center gap-2 text-center text-muted-foreground text-sm">{ways}</div>
      </div>
    </main>
  )
}

/**
 * An empty string renders nothing, so a form can keep this in place and pass its error state
 * directly. The alert role has screen readers announce a text when it appears.
 */
export const Problem = ({ children }: { children: string }) =>
  children && (
    <p role="alert" className="text-destructive text-sm">
      {children}
    </p>
  )
