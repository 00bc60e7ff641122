/*
 * Offers the inquiry types as cards, each a label around a visually hidden radio button. The
 * registered field is spread on every radio, so they share one name and the browser keeps a single
 * one checked. The look of the chosen and the focused card follows from the radio's own state
 * through CSS, without React state.
 */
import type { Icon } from '@phosphor-icons/react'
import { CodeIcon } from '@phosphor-icons/react/Code'
import { HardHatIcon } from '@phosphor-icons/react/HardHat'
import { SparkleIcon } from '@phosphor-icons/react/Sparkle'
import type { UseFormRegisterReturn } from 'react-hook-form'
import { cn } from '#client/ui/cn.ts'
import { type InquiryType, InquiryTypeOptions } from '#domain/inquiries/options.ts'

/**
 * Being a Record over InquiryType, it fails to compile when a type is added without an icon.
 */
const icons: Record<InquiryType, Icon> = {
  software_outsourcing: CodeIcon,
  enterprise_ai_transformation: SparkleIcon,
  fde_delivery: HardHatIcon,
}

/** `field` is what the form registers: the cards are plain radio buttons. */
export const TypeChoice = ({ field }: { field: UseFormRegisterReturn }) => (
  <fieldset>
    <legend className="pb-1.5 font-medium text-sm">你希望我们重点支持什么？</legend>
    <div className="grid gap-2 md:grid-cols-3">
      {InquiryTypeOptions.map(({ value, title, description }) => {
        // Needs a capitalised name, since JSX takes a lowercase tag for an HTML element.
        const Drawing = icons[value]
        return (
          <label
            key={value}
            className={cn(
              'group grid cursor-pointer content-start gap-1 rounded-card border border-input/60 p-3 hover:bg-accent/50',
              'outline-2 outline-transparent outline-offset-2 has-focus-visible:outline-ring',
              'has-checked:border-primary has-checked:bg-primary/5',
            )}
          >
            <input type="radio" value={value} className="sr-only" {...field} />
            <span className="flex items-center gap-1.5 font-semibold text-sm">
              <Drawing aria-hidden className="size-icon shrink-0 group-has-checked:text-primary" />
              {title}
            </span>
            <span className="text-muted-foreground text-xs leading-relaxed">{description}</span>
          </label>
        )
      })}
    </div>
  </fieldset>
)
