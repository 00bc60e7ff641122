import { CaretDownIcon } from '@phosphor-icons/react/CaretDown'
import { Accordion as AccordionPrimitive } from 'radix-ui'
import type { ComponentProps } from 'react'
import { cn } from './cn.ts'

export const Accordion = AccordionPrimitive.Root

export function AccordionItem({ className, ...props }: ComponentProps<typeof AccordionPrimitive.Item>) {
  return <AccordionPrimitive.Item className={cn('border-b', className)} {...props} />
}
AccordionItem.displayName = 'AccordionItem'

export function AccordionTrigger({ className, children, ...props }: ComponentProps<typeof AccordionPrimitive.Trigger>) {
  return (
    <AccordionPrimitive.Header className="flex">
      <AccordionPrimitive.Trigger
        className={cn(
          'group focus-ring flex flex-1 items-center justify-between gap-3 rounded-skeleton py-accordion-trigger-y',
          'text-left font-medium hover:underline disabled:cursor-not-allowed disabled:opacity-50',
          className,
        )}
        {...props}
      >
        {children}
        <CaretDownIcon
          aria-hidden
          className={cn(
            'size-accordion-icon shrink-0 text-muted-foreground transition-transform duration-standard',
            'group-data-[state=open]:rotate-180',
          )}
        />
      </AccordionPrimitive.Trigger>
    </AccordionPrimitive.Header>
  )
}
AccordionTrigger.displayName = 'AccordionTrigger'

export function AccordionContent({ className, children, ...props }: ComponentProps<typeof AccordionPrimitive.Content>) {
  return (
    <AccordionPrimitive.Content
      // Room for the frame of a focused field, which would be cut off.
      className="-mx-0.5 overflow-hidden px-0.5 text-sm data-[state=closed]:animate-collapse data-[state=open]:animate-expand"
      {...props}
    >
      <div className={cn('pb-accordion-content-bottom', className)}>{children}</div>
    </AccordionPrimitive.Content>
  )
}
AccordionContent.displayName = 'AccordionContent'
