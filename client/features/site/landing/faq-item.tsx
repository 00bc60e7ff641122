/*
 * Draws one question as a button that unfolds its answer. Each item has a Collapsible of its own
 * that keeps its open state, so several answers can be open at once.
 */
import { CaretDownIcon } from '@phosphor-icons/react/CaretDown'
import type { CSSProperties } from 'react'
import { Collapsible, CollapsibleContent, CollapsibleTrigger } from '#client/ui/collapsible.tsx'
import { ControlButton } from '#client/ui/control.tsx'
import { Reveal } from '../motion/reveal.tsx'
import type { FaqEntry } from './content.ts'

/**
 * Radix Collapsible publishes the measured height under its own variable name; this passes it on
 * under the accordion's name, for styles that read that one. The cast is needed because
 * CSSProperties doesn't know custom properties.
 */
const height = { '--radix-accordion-content-height': 'var(--radix-collapsible-content-height)' } as CSSProperties

/**
 * With asChild the trigger puts its data-state on the button, which is also the `group`, and that
 * is how the caret knows when to turn.
 */
export const FaqItem = ({ q, a }: FaqEntry) => (
  <Reveal y={0} duration={0.3} className="border-b">
    <Collapsible>
      <CollapsibleTrigger asChild>
        <ControlButton className="group flex min-h-11 w-full items-center justify-between gap-3 py-2 text-left font-medium text-sm">
          {q}
          <CaretDownIcon
            aria-hidden
            className="size-icon shrink-0 text-muted-foreground transition-transform duration-200 group-data-[state=open]:rotate-180"
          />
        </ControlButton>
      </CollapsibleTrigger>
      <CollapsibleContent
        style={height}
        className="overflow-hidden motion-safe:data-[state=closed]:animate-collapse motion-safe:data-[state=open]:animate-expand"
      >
        <p className="pb-3.5 text-pretty text-muted-foreground text-sm leading-relaxed">{a}</p>
      </CollapsibleContent>
    </Collapsible>
  </Reveal>
)
