/*
 * Draws the shared frame of the entry pages: a card with title, subtitle and content, beside a
 * panel with brand, tagline and features. On narrow screens the panel is hidden and brand and
 * tagline move above the card. The branding follows from the path or address that the visitor is
 * heading for, and everything else comes in through the props; the frame keeps no state.
 */
import type { ReactNode } from 'react'
import { BrandMark } from '#client/shell/brand-mark.tsx'
import { PageTitle } from '#client/shell/page-title.tsx'
import { authBrandingFor } from '#client/shell/site-branding.ts'
import { Card, CardContent, CardHeader } from '#client/ui/card.tsx'

/**
 * Notice and action are optional and leave no wrapper of their own behind when absent. Without a
 * name, PageTitle receives no name prop at all and is left to its own default.
 */
interface EntryLayoutProps {
  title: string
  /** What the window is called, where the title greets. */
  name?: string
  /**
   * Drawn in a div, so it may hold block elements and not only text.
   */
  subtitle: ReactNode
  /** Stands above the title. */
  notice?: ReactNode
  /** Stands beside the title. */
  action?: ReactNode
  /** Where the way in leads to: its site lends name and words. */
  target?: string
  children: ReactNode
}

/** The frame of the pages that visitors pass on their way in. */
export function EntryLayout({ title, name, subtitle, notice, action, target = '/', children }: EntryLayoutProps) {
  // Without a target this is the branding for the root path. The same brand and tagline serve both
  // layouts, of which only one is visible at a time.
  const { name: brand, tagline, features } = authBrandingFor(target)
  return (
    <div className="grid min-h-dvh bg-background lg:grid-cols-[2fr_3fr]">
      <aside className="hidden flex-col justify-between border-r bg-sidebar p-10 text-sidebar-foreground lg:flex">
        <BrandMark showName name={brand} nameClassName="text-lg" />
        <div className="grid gap-5">
          <p className="text-balance font-semibold text-2xl tracking-tight">{tagline}</p>
          <ul className="grid gap-2.5 text-body text-muted-foreground">
            {features.map((feature) => (
              <li key={feature}>{feature}</li>
            ))}
          </ul>
        </div>
        <span />
      </aside>
      <main className="flex min-w-0 flex-col items-center justify-center gap-6 px-4 py-10">
        <div className="grid justify-items-center gap-1 lg:hidden">
          <BrandMark showName name={brand} nameClassName="text-lg" />
          <p className="text-muted-foreground text-sm">{tagline}</p>
        </div>
        <Card className="w-full max-w-sm overflow-visible">
          <CardHeader>
            {notice}
            <div className="flex items-baseline justify-between gap-4">
              <PageTitle {...(name && { name })} className="font-semibold text-xl tracking-tight">
                {title}
              </PageTitle>
              {action}
            </div>
            <div className="text-muted-foreground text-sm">{subtitle}</div>
          </CardHeader>
          <CardContent className="grid gap-4">{children}</CardContent>
        </Card>
      </main>
    </div>
  )
}

/**
 * Kept here so that links in and around the form look alike on the pages that use this frame.
 */
export const entryLink = 'font-medium text-primary underline-offset-4 hover:underline'
