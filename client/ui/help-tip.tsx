import { QuestionIcon } from '@phosphor-icons/react/Question'
import { type ReactNode, useState } from 'react'
import { Tooltip, TooltipContent, TooltipProvider, TooltipTrigger } from './tooltip.tsx'

/** Explains a field beside its name. Opens for the pointer, the keyboard and a finger. */
export function HelpTip({ label, children }: { label: string; children: ReactNode }) {
  const [isOpen, setOpen] = useState(false)
  return (
    <TooltipProvider delayDuration={200}>
      <Tooltip open={isOpen} onOpenChange={setOpen}>
        <TooltipTrigger
          type="button"
          aria-label={`${label}的帮助信息`}
          // A finger has room above the name, not below, where the field begins.
          className="focus-ring relative -my-1 flex size-6 shrink-0 items-center justify-center rounded-pill text-muted-foreground before:absolute before:-inset-x-2.5 before:-top-4 before:-bottom-1 hover:text-foreground mouse:before:hidden"
          onClick={(event) => {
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
