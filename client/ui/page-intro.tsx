import type { ReactNode } from 'react'

interface PageIntroProps {
  /** The bar above shows it already, so this is for those who don't see it. */
  title: string
  text: string
  /** What the page can do. */
  children?: ReactNode
}

/** The first line of a page that is no list: what it is for, and at the right end its buttons. */
export const PageIntro = ({ title, text, children }: PageIntroProps) => (
  <header className="flex min-h-button-default flex-wrap items-center justify-between gap-x-4 gap-y-2">
    <h2 className="sr-only">{title}</h2>
    <p className="text-muted-foreground text-sm max-md:flex-1 max-md:basis-40">{text}</p>
    {children && <div className="ml-auto flex flex-wrap gap-2">{children}</div>}
  </header>
)
