import type { Icon } from '@phosphor-icons/react'
import { type ReactNode, useEffect, useEffectEvent } from 'react'
import { siteText } from '#client/core/site-text.ts'
import { Button } from '#client/ui/button.tsx'
import { PageTitle } from './page-title.tsx'

const aMinute = 60_000

interface ClosedPageProps {
  icon: Icon
  title: string
  /** Finds out whether the pages can go on: each minute, and whenever somebody wishes. */
  look: { mutate: () => void; isPending: boolean }
  /** Where people may go instead. */
  ways: ReactNode
  children: ReactNode
}

/** Stands before the pages while nobody can work in them; what was typed there stays. */
export function ClosedPage({ icon: Picture, title, look, ways, children }: ClosedPageProps) {
  const lookAgain = useEffectEvent(() => look.mutate())
  useEffect(() => {
    const timer = setInterval(lookAgain, aMinute)
    return () => clearInterval(timer)
  }, [])
  return (
    <main className="flex min-h-dvh flex-col items-center justify-center gap-3 bg-background p-6 text-center">
      <Picture aria-hidden weight="duotone" className="size-12 text-primary" />
      <PageTitle className="font-semibold text-xl">{title}</PageTitle>
      <p className="max-w-md text-muted-foreground">{children}</p>
      <div className="flex flex-wrap justify-center gap-2 pt-2">
        <Button type="button" disabled={look.isPending} onClick={() => look.mutate()}>
          {siteText('立即检查', 'Check now')}
        </Button>
        {ways}
      </div>
    </main>
  )
}
