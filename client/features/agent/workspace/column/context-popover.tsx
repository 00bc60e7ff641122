/*
 * Lets people choose what the next answers may draw on: the source, the context slots and, where
 * the caller supports it, the options for reviewing a contract. The choices live with the caller:
 * values come in as props, and changes go out through handlers. The only state here is whether the
 * popover is open. One trigger and one block of settings are built first and then placed in a
 * bottom sheet on phones or in a popover elsewhere.
 */
import { type ReactNode, useState } from 'react'
import { Button } from '#client/ui/button.tsx'
import { Checkbox } from '#client/ui/checkbox.tsx'
import { Choice } from '#client/ui/choice.tsx'
import { cn } from '#client/ui/cn.ts'
import { Label } from '#client/ui/label.tsx'
import { Popover, PopoverContent, PopoverTrigger } from '#client/ui/popover.tsx'
import { Segments } from '#client/ui/segments.tsx'
import { SharePie } from '#client/ui/share-pie.tsx'
import { Sheet, SheetContent, SheetDescription, SheetHeader, SheetTitle, SheetTrigger } from '#client/ui/sheet.tsx'
import { Textarea } from '#client/ui/textarea.tsx'
import {
  type AgentContextProfile,
  type AgentSource,
  AgentSourceLabels,
  ContextSlotLabels,
  type OfferedContextSlot,
} from '#domain/agent/page/context-profile.ts'
import { keysOf, optionsOf } from '#domain/options.ts'
import type { Question } from '../../conversations/send.ts'

/**
 * Derived from the question that is sent, without null and undefined, so that what is offered here
 * cannot drift from what a question accepts.
 */
export type ReviewPerspective = NonNullable<Question['reviewPerspective']>

/**
 * The order here is the order on screen. `as const` keeps the literal values, and `satisfies`
 * rejects a value that a question would not accept, but it does not notice when a perspective has
 * been left out of the list.
 */
export const ReviewPerspectiveOptions = [
  { value: 'party_a', label: '甲方' },
  { value: 'neutral', label: '中立' },
  { value: 'party_b', label: '乙方' },
] as const satisfies readonly { value: ReviewPerspective; label: string }[]

/**
 * The review props are optional here and required in ReviewOptions. Settings bridges the two by
 * filling in defaults, and it hands reviewVisible on under the name isVisible.
 */
export interface ContextPopoverProps extends Partial<Omit<ReviewOptionsProps, 'isVisible'>> {
  isMobile: boolean
  source: AgentSource
  slots: AgentContextProfile['slots']
  onSourceChange: (source: AgentSource) => void
  /** Where no agent of this machine could answer. */
  isSourceFixed?: boolean
  /**
   * Anything but a plain true from the checkbox is reported as false, so a caller has to deal with
   * two states only.
   */
  onSlotChange: (slot: OfferedContextSlot, isOn: boolean) => void
  /** A case is open that could go along. */
  hasLegalCase?: boolean
  reviewVisible?: boolean
  /** How much of what a model can read at once the conversation takes up: the share, and the figures in words. */
  usage?: { percent: number; text: string } | undefined
  /** Closes the popover before it leads elsewhere. */
  skillCatalog?: ((close: () => void) => ReactNode) | undefined
}

/**
 * Shared by both forms. The sheet shows it as its title, while the popover needs it twice, as a
 * heading and as its accessible name.
 */
const title = '本次上下文'
const explanation = '只注入已开启的内容'

/** What the next answers may draw on. */
export function ContextPopover({ isMobile, usage, skillCatalog, ...props }: ContextPopoverProps) {
  // Held above both forms, so it survives a switch between sheet and popover, and so that the
  // skill catalogue can close whichever one is open.
  const [isOpen, setOpen] = useState(false)
  // A slot counts as on with any value other than 'off'. With five slots of which two are 'off',
  // the button would show 3 and say the same number in its label.
  const count = keysOf(ContextSlotLabels).filter((slot) => props.slots[slot] !== 'off').length
  // The label names the number of slots in words, as the pie and the bare figure say little to a
  // screen reader. Without usage the pie is drawn at 0 percent and the button has no tooltip.
  const trigger = (
    <Button
      type="button"
      variant="ghost"
      size="sm"
      aria-label={`配置本次上下文，已启用 ${count} 项`}
      title={usage?.text}
      className="px-2 font-normal text-muted-foreground"
    >
      <SharePie percent={usage?.percent ?? 0} />
      <span className="@max-md:hidden">上下文</span>
      <span className="tabular-nums">{count}</span>
    </Button>
  )
  // Built on each render, even while closed, so skillCatalog is called each time too. It must only
  // return what is to be drawn and keep the close function for a later click, since calling it at
  // once would set state during rendering.
  const settings = (
    <>
      {usage && <Usage text={usage.text} />}
      <Settings {...props} skills={skillCatalog?.(() => setOpen(false))} />
    </>
  )
  // The sheet brings its own header parts for title and description. The popover below writes the
  // same two texts by hand.
  if (isMobile) {
    return (
      <Sheet open={isOpen} onOpenChange={setOpen}>
        <SheetTrigger asChild>{trigger}</SheetTrigger>
        <SheetContent side="bottom">
          <SheetHeader>
            <SheetTitle>{title}</SheetTitle>
            <SheetDescription>{explanation}</SheetDescription>
          </SheetHeader>
          {settings}
        </SheetContent>
      </Sheet>
    )
  }
  // The height is capped at what Radix reports as free beside the trigger, and the content scrolls
  // within it. Without the cap, long settings could run off a low window.
  return (
    <Popover open={isOpen} onOpenChange={setOpen}>
      <PopoverTrigger asChild>{trigger}</PopoverTrigger>
      <PopoverContent
        side="top"
        align="end"
        aria-label={title}
        className="grid max-h-(--radix-popover-content-available-height) w-80 gap-3 overflow-y-auto"
      >
        <div>
          <h3 className="font-semibold text-sm">{title}</h3>
          <p className="text-muted-foreground text-xs">{explanation}</p>
        </div>
        {settings}
      </PopoverContent>
    </Popover>
  )
}

/** Fingers and the keyboard find no tooltip. */
const Usage = ({ text }: { text: string }) => (
  <p className="flex flex-wrap gap-x-3 text-muted-foreground text-xs tabular-nums">
    {text.split('\n').map((line) => (
      <span key={line}>{line}</span>
    ))}
  </p>
)

/**
 * The skills arrive as finished content, already bound to the close function, so Settings needs to
 * know nothing of the popover around it.
 */
interface SettingsProps extends Omit<ContextPopoverProps, 'isMobile' | 'usage' | 'skillCatalog'> {
  skills: ReactNode
}

function Settings({ source, slots, skills, ...props }: SettingsProps) {
  // The review options are drawn only when all three handlers are present, as a control without
  // its handler could not be changed. The values may be absent nonetheless: they fall back to
  // hidden, 'neutral' and an empty text.
  const { onReviewVisibleChange, onReviewPerspectiveChange, onReviewCustomPromptChange } = props
  return (
    <div className="grid gap-3 text-sm">
      <div className="flex items-center justify-between gap-3">
        <span>上下文来源</span>
        <Choice
          label="Agent 执行来源"
          className="w-36"
          value={source}
          disabled={props.isSourceFixed}
          title={props.isSourceFixed ? '本地 Skill 需要在桌面端启用本地执行' : undefined}
          options={optionsOf(AgentSourceLabels)}
          onChange={props.onSourceChange}
        />
      </div>
      <div className="grid grid-cols-2 gap-2">
        {keysOf(ContextSlotLabels).map((slot) => {
          // Only the case can be unavailable, and an undefined hasLegalCase counts as none. The
          // box is then disabled with the reason in its tooltip, but its tick still follows the
          // stored slot, so the choice is not lost when a case is opened.
          const isMissing = slot === 'legal_case' && !props.hasLegalCase
          return (
            <Label
              key={slot}
              title={isMissing ? '没有打开的案件' : undefined}
              className={cn(
                'flex min-h-control-touch-floor items-center gap-2 font-normal',
                isMissing && 'cursor-not-allowed text-muted-foreground',
              )}
            >
              <Checkbox
                checked={slots[slot] !== 'off'}
                disabled={isMissing}
                onCheckedChange={(isOn) => props.onSlotChange(slot, isOn === true)}
              />
              {ContextSlotLabels[slot]}
            </Label>
          )
        })}
      </div>
      {onReviewVisibleChange && onReviewPerspectiveChange && onReviewCustomPromptChange && (
        <ReviewOptions
          isVisible={props.reviewVisible ?? false}
          reviewPerspective={props.reviewPerspective ?? 'neutral'}
          reviewCustomPrompt={props.reviewCustomPrompt ?? ''}
          onReviewVisibleChange={onReviewVisibleChange}
          onReviewPerspectiveChange={onReviewPerspectiveChange}
          onReviewCustomPromptChange={onReviewCustomPromptChange}
        />
      )}
      {skills && <div className="border-t pt-3">{skills}</div>}
    </div>
  )
}

interface ReviewOptionsProps {
  /**
   * Decides whether the perspective and the text field are drawn at all. Hiding them loses
   * nothing, because both values are held by the caller.
   */
  isVisible: boolean
  reviewPerspective: ReviewPerspective
  /**
   * Passed on exactly as typed, including spaces at either end. Trimming it here would swallow the
   * space between two words while someone is still typing.
   */
  reviewCustomPrompt: string
  /**
   * Receives the state that is wanted, the opposite of isVisible, and not a mere signal to toggle.
   */
  onReviewVisibleChange: (isVisible: boolean) => void
  onReviewPerspectiveChange: (perspective: ReviewPerspective) => void
  onReviewCustomPromptChange: (focus: string) => void
}

/** For whom an attached contract is read, and what to look at besides. */
const ReviewOptions = ({ isVisible, reviewPerspective, reviewCustomPrompt, ...on }: ReviewOptionsProps) => (
  <div className="grid gap-2">
    <Button
      type="button"
      variant="outline"
      size="sm"
      aria-expanded={isVisible}
      className="justify-self-start"
      onClick={() => on.onReviewVisibleChange(!isVisible)}
    >
      审查选项
    </Button>
    {isVisible && (
      <>
        <Segments
          label="审查立场"
          value={reviewPerspective}
          options={ReviewPerspectiveOptions}
          onChange={on.onReviewPerspectiveChange}
        />
        <Textarea
          rows={2}
          aria-label="特别关注"
          placeholder="特别关注（可选）"
          value={reviewCustomPrompt}
          onChange={({ target }) => on.onReviewCustomPromptChange(target.value)}
        />
      </>
    )}
  </div>
)
