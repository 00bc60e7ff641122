/*
 * Draws the dark band with the last call to act: the title and whatever the page passes as
 * children, then one link button with a note below it. It keeps no state; every word and the
 * link's target come from the caller. Two soft glows drift behind the words, unless the visitor
 * has asked for less motion.
 */
import { ArrowRightIcon } from '@phosphor-icons/react/ArrowRight'
import type { ReactNode } from 'react'
import { Button } from '#client/ui/button.tsx'
import { cn } from '#client/ui/cn.ts'
import { MagneticHover } from '../motion/magnetic-hover.tsx'
import { ClosingWords, siteWidth } from '../site-frame.tsx'

interface ClosingCallProps {
  title: string
  action: string
  entryHref: string
  note: string
  children: ReactNode
}

/**
 * Both glows share these classes and add their own position. They are absolute within the section,
 * whose overflow-hidden cuts off what reaches past its edges.
 */
const glow =
  'absolute size-112 bg-[radial-gradient(closest-side,hsl(var(--primary)/0.08)_30%,transparent)] motion-safe:animate-drift'

/**
 * The content grid is relative so that it paints over the glows, which come earlier in the markup;
 * unpositioned, it would lie beneath them. The second glow sets its own duration inline.
 */
export const ClosingCall = ({ title, action, entryHref, note, children }: ClosingCallProps) => (
  <section className="dark relative overflow-hidden bg-sidebar text-foreground">
    <span aria-hidden className={cn(glow, '-top-48 right-[8%]')} />
    <span aria-hidden style={{ animationDuration: '12s' }} className={cn(glow, '-bottom-56 left-[26%]')} />
    <div
      className={cn(
        siteWidth,
        'relative grid items-center gap-x-14 gap-y-6 py-12 md:py-16 lg:grid-cols-[minmax(0,1fr)_auto]',
      )}
    >
      <ClosingWords title={title}>{children}</ClosingWords>
      <div className="grid justify-items-start gap-2">
        <MagneticHover strength={0.15}>
          <Button
            asChild
            size="lg"
            className="h-12 bg-foreground px-6 text-background text-base hover:bg-foreground motion-safe:active:scale-98 motion-safe:hover:scale-103"
          >
            <a href={entryHref} data-landing-entry="final" data-testid="final-workspace-cta">
              {action}
              <ArrowRightIcon aria-hidden />
            </a>
          </Button>
        </MagneticHover>
        <p className="text-muted-foreground text-sm">{note}</p>
      </div>
    </div>
  </section>
)
