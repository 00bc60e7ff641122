/*
 * Wraps a form control with a label, a mark for required or optional, and a help button.
 * FieldWithHelp passes its help content to HelpText, which HelpTip shows in a tooltip. The control
 * comes in as children and stays under the caller's care; the one state kept here is whether the
 * tip is open.
 */
import { ArrowSquareOutIcon } from '@phosphor-icons/react/ArrowSquareOut'
import { QuestionIcon } from '@phosphor-icons/react/Question'
import { type ReactNode, useState } from 'react'
import { cn } from '#client/ui/cn.ts'
import { Label } from '#client/ui/label.tsx'
import { Tooltip, TooltipContent, TooltipProvider, TooltipTrigger } from '#client/ui/tooltip.tsx'

/**
 * The optional parts each add a block of their own and are skipped when absent.
 */
export interface FieldHelpContent {
  title: string
  description: string
  example?: string
  /**
   * Each line is also its React key, so the lines must be distinct.
   */
  list?: readonly string[]
  link?: { text: string; url: string }
}

/**
 * When both required and optional are set, required wins and the optional mark is not shown.
 */
interface FieldWithHelpProps {
  label: string
  required?: boolean
  optional?: boolean
  helpContent?: FieldHelpContent
  /**
   * Must equal the id of the control in children; without it a click on the label does not reach
   * the control.
   */
  htmlFor?: string
  className?: string
  children: ReactNode
}

/**
 * The asterisk is hidden from screen readers, which hear the word for required instead.
 */
export function FieldWithHelp({
  label,
  required = false,
  optional = false,
  helpContent,
  htmlFor,
  className,
  children,
}: FieldWithHelpProps) {
  return (
    <div className={cn('grid min-w-0 content-start gap-1.5', className)}>
      <div className="flex min-h-5 items-center gap-1">
        <Label htmlFor={htmlFor}>
          {label}
          {required && (
            <span className="ml-0.5 text-destructive">
              <span aria-hidden>*</span>
              <span className="sr-only">必填</span>
            </span>
          )}
          {optional && !required && <span className="ml-1 font-normal text-muted-foreground text-xs">(可选)</span>}
        </Label>
        {helpContent && (
          <HelpTip label={label}>
            <HelpText {...helpContent} />
          </HelpTip>
        )}
      </div>
      {children}
    </div>
  )
}

/** Opens for the pointer, the keyboard and a finger. */
export function HelpTip({ label, children }: { label: string; children: ReactNode }) {
  // The open state is held here so that a click can set it, next to the hover and focus changes
  // that the tooltip reports.
  const [isOpen, setOpen] = useState(false)
  return (
    <TooltipProvider delayDuration={200}>
      <Tooltip open={isOpen} onOpenChange={setOpen}>
        <TooltipTrigger
          type="button"
          aria-label={`${label}的帮助信息`}
          className="focus-ring -my-1 flex size-6 shrink-0 items-center justify-center rounded-pill text-muted-foreground hover:text-foreground"
          onClick={(event) => {
            // A Radix tooltip trigger closes its tip on click unless the default is prevented.
            // Without this call, the tap that should open the tip would shut it.
            event.preventDefault()
            setOpen(true)
          }}
        >
          <QuestionIcon aria-hidden className="size-icon" />
        </TooltipTrigger>
        <TooltipContent side="right" align="start" sideOffset={5} className="grid gap-1.5">
          {children}
        </TooltipContent>
      </Tooltip>
    </TooltipProvider>
  )
}

/**
 * Returns a fragment, so its blocks become direct children of the tooltip's grid and take their
 * spacing from there.
 */
const HelpText = ({ title, description, example, list = [], link }: FieldHelpContent) => (
  <>
    <p className="font-semibold">{title}</p>
    <p className="text-muted-foreground">{description}</p>
    {example && (
      <p>
        示例: <code className="rounded-skeleton bg-muted px-1 py-0.5 text-xs">{example}</code>
      </p>
    )}
    {list.length > 0 && (
      <ul className="grid gap-1 text-muted-foreground">
        {list.map((line) => (
          <li key={line} className="flex gap-1.5">
            <span aria-hidden>•</span>
            <span>{line}</span>
          </li>
        ))}
      </ul>
    )}
    {link && (
      <a
        href={link.url}
        target="_blank"
        rel="noopener noreferrer"
        className="focus-ring inline-flex items-center gap-1 text-primary hover:underline"
      >
        {link.text}
        <ArrowSquareOutIcon aria-hidden className="size-3.5" />
      </a>
    )}
  </>
)
