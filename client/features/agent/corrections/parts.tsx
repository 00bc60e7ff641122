/*
 * Supplies the pieces that the correction cards share, so that rows, warnings, decisions and
 * pictures look and behave alike wherever they are used. They hold no state of their own: what is
 * pending, allowed or shown comes in through their properties, and folding is left to the
 * collapsible.
 */
import { CaretRightIcon } from '@phosphor-icons/react/CaretRight'
import { WarningIcon } from '@phosphor-icons/react/Warning'
import type { ReactNode } from 'react'
import { AttachmentLink } from '#client/core/attachments/attachment-link.tsx'
import { ProtectedImage } from '#client/core/attachments/protected-image.tsx'
import { Button, type ButtonProps } from '#client/ui/button.tsx'
import { Collapsible, CollapsibleContent, CollapsibleTrigger } from '#client/ui/collapsible.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'

/**
 * Used by both the plain line and the trigger of the folded one; the two stand in line with each
 * other only as long as they share it.
 */
const row = 'flex min-h-10 w-full items-center gap-3 px-table-cell-x py-1.5 text-left text-sm'
const facts = 'flex min-w-0 flex-wrap items-center gap-x-4 gap-y-1 text-muted-foreground text-xs tabular-nums'

interface LineProps {
  name: string
  /** What is to be known without opening it. */
  summary: ReactNode
}

/** One line of the card that holds what isn't asked for now. */
export const Line = ({ name, summary }: LineProps) => (
  <div className={row}>
    <span className="w-28 shrink-0">{name}</span>
    <span className={facts}>{summary}</span>
  </div>
)

/**
 * The `group` class on the trigger is what lets the caret follow its open state and turn by 90
 * degrees; without it the caret would stay still.
 */
export const Folded = ({ name, summary, children }: LineProps & { children: ReactNode }) => (
  <Collapsible>
    <CollapsibleTrigger className={`group focus-ring -outline-offset-2 hover:bg-muted/50 ${row}`}>
      <span className="w-28 shrink-0">{name}</span>
      <span className={facts}>{summary}</span>
      <CaretRightIcon
        aria-hidden
        className="ml-auto size-3.5 shrink-0 text-muted-foreground transition-transform duration-micro group-data-[state=open]:rotate-90"
      />
    </CollapsibleTrigger>
    <CollapsibleContent className="border-t">{children}</CollapsibleContent>
  </Collapsible>
)

/** What keeps the work from going on, below a card's head. */
export const CardWarning = ({ children }: { children: ReactNode }) => (
  <div role="status" className="flex gap-2.5 border-b bg-warning/10 px-table-cell-x py-2 text-sm">
    <WarningIcon aria-hidden weight="duotone" className="mt-0.5 size-icon shrink-0 text-warning" />
    <div className="min-w-0">{children}</div>
  </div>
)

export const Note = ({ children }: { children: ReactNode }) => (
  <p className="text-muted-foreground text-xs">{children}</p>
)

/**
 * The button is off while the decision is pending, which stops a second press, when it isn't
 * allowed, or when the caller says so. `disabled` is taken out of the remaining properties, so
 * spreading those last can't switch the button on again.
 */
interface DecideProps extends Pick<ButtonProps, 'variant' | 'onClick' | 'disabled'> {
  /**
   * Both flags are needed: a missing permission is spelled out beside the button, a pending
   * decision shows the indicator instead.
   */
  decision: { isPending: boolean; isAllowed: boolean }
  /** What it says meanwhile. */
  busy?: string
  /**
   * Stays as the text while pending if no `busy` text is given.
   */
  children: string
}

/** The button of a decision; who may not take it reads so. */
export const Decide = ({ decision: { isPending, isAllowed }, busy, disabled, children, ...button }: DecideProps) => (
  <>
    {!isAllowed && <span className="text-muted-foreground text-xs">您没有此项操作的权限</span>}
    <Button type="button" disabled={disabled || isPending || !isAllowed} {...button}>
      {isPending && <LoadingIndicator label="正在处理" />}
      {isPending && busy ? busy : children}
    </Button>
  </>
)

interface PictureProps {
  /**
   * Serves twice, as the picture's source and as the address the link opens in a new tab.
   */
  address: string
  name: string
}

/**
 * The picture has an empty `alt` because the link already carries the name, both as its label and
 * as the text below.
 */
export const Thumbnail = ({ address, name }: PictureProps) => (
  <AttachmentLink
    href={address}
    target="_blank"
    rel="noopener noreferrer"
    aria-label={name}
    className="focus-ring grid min-w-0 content-start gap-1 rounded-button text-muted-foreground text-xs hover:text-foreground"
  >
    <ProtectedImage
      src={address}
      alt=""
      referrerPolicy="no-referrer"
      className="aspect-video w-full rounded-button border object-cover object-top"
    />
    {name}
  </AttachmentLink>
)

/**
 * The tuple asks for exactly two pictures, the earlier one first. Their names serve as keys and so
 * have to differ.
 */
export const BeforeAndAfter = ({ pictures }: { pictures: readonly [before: PictureProps, after: PictureProps] }) => (
  <div className="grid max-w-md grid-cols-2 gap-3">
    {pictures.map((picture) => (
      <Thumbnail key={picture.name} {...picture} />
    ))}
  </div>
)
