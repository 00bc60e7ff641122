/*
 * Draws a card with the setup steps of a company and their progress, which the user can fold or
 * dismiss for good. Whether it was dismissed is read from browser storage first, and a dismissed
 * list never mounts the inner component whose hooks ask the server. Otherwise the steps come from
 * useSetupSteps, the card waits for the other parts of the page through useTogether, and it goes
 * away by itself once no step is open.
 */
import { ArrowRightIcon } from '@phosphor-icons/react/ArrowRight'
import { CaretUpIcon } from '@phosphor-icons/react/CaretUp'
import { CheckCircleIcon } from '@phosphor-icons/react/CheckCircle'
import { CircleIcon } from '@phosphor-icons/react/Circle'
import { XIcon } from '@phosphor-icons/react/X'
import { useState } from 'react'
import { Link } from 'react-router'
import { savePreference } from '#client/core/preferences/save.ts'
import { readStored, writeStored } from '#client/core/storage.ts'
import { canOpen } from '#client/shell/menus/menu.ts'
import { useNavContext } from '#client/shell/menus/use-nav-context.ts'
import { Button } from '#client/ui/button.tsx'
import { Card, CardBar } from '#client/ui/card.tsx'
import { cn } from '#client/ui/cn.ts'
import { Progress } from '#client/ui/progress.tsx'
import { useTogether } from '../together.tsx'
import { type SetupStep, useSetupSteps } from './setup-steps.ts'

/** Holds for this browser, whoever uses it. */
const dismissedKey = 'zelm_onboarding_dismissed'

/**
 * Catches its own failure, so a caller may drop the promise. The flag in browser storage already
 * hides the list here; a failed save costs only a console warning.
 */
const tellProfile = () =>
  savePreference('onboarding', { checklist_dismissed: true }).catch((error: unknown) =>
    console.warn('Failed to sync onboarding dismissal to backend:', error),
  )

/** Leads a new company to its first voucher. Once it was dismissed it asks nothing any more. */
export function OnboardingChecklist() {
  // Read in an initializer, so storage is touched at mount and not on each render. Only the exact
  // text 'true' counts as dismissed; a missing value shows the list.
  const [isDismissed, setDismissed] = useState(() => readStored(dismissedKey) === 'true')
  // Hooks can't follow a conditional return within one component, so those that fetch sit in
  // Checklist, which this line keeps from mounting.
  if (isDismissed) return null
  const dismiss = () => {
    // Both writes are needed: the stored flag lasts beyond this visit, while the state hides the
    // card now, since writing to storage renders nothing.
    writeStored(dismissedKey, 'true')
    setDismissed(true)
    void tellProfile()
  }
  return <Checklist onDismiss={dismiss} />
}

function Checklist({ onDismiss }: { onDismiss: () => void }) {
  const [isFolded, setFolded] = useState(false)
  const { steps, isPending } = useSetupSteps()
  // Has to run even when the card will have nothing to show, because this call tells the
  // surrounding Together that the steps have their answers.
  const areAllThere = useTogether(isPending)
  const done = steps.filter(({ isDone }) => isDone).length
  // The first open step in list order, even if later ones are done. With steps one and three of
  // four done, done is 2, the bar stands at 50 and next is the second step. It is the same object
  // as in steps, so the rows can compare by identity.
  const next = steps.find(({ isDone }) => !isDone)
  // Without an open step the card is gone. Past this line steps has at least one entry, so the
  // division for the progress bar can't be by zero.
  if (!areAllThere || !next) return null
  return (
    <Card className="border-info/30">
      <CardBar title="开始使用 — 设置进度" className={cn('bg-info/5', isFolded && 'border-b-0')}>
        <div className="flex items-center gap-2">
          <div className="flex items-center gap-2 text-muted-foreground text-xs tabular-nums">
            <Progress
              aria-label="设置进度"
              size="xs"
              value={(done / steps.length) * 100}
              className="w-32 max-md:hidden"
            />
            {done}/{steps.length}
          </div>
          <Button
            type="button"
            variant="ghost"
            size="icon-sm"
            aria-label={isFolded ? '展开' : '收起'}
            aria-expanded={!isFolded}
            onClick={() => setFolded(!isFolded)}
          >
            <CaretUpIcon aria-hidden className={cn('transition-transform', isFolded && 'rotate-180')} />
          </Button>
          <Button type="button" variant="ghost" size="icon-sm" aria-label="忽略引导清单" onClick={onDismiss}>
            <XIcon aria-hidden />
          </Button>
        </div>
      </CardBar>
      {!isFolded && (
        <ol className="grid divide-y @min-4xl:grid-cols-4 @min-4xl:divide-x @min-4xl:divide-y-0">
          {steps.map((step) => (
            <li key={step.label} className="flex flex-col">
              <Step step={step} isNext={step === next} />
            </li>
          ))}
        </ol>
      )}
    </Card>
  )
}

function Step({ step, isNext }: { step: SetupStep; isNext: boolean }) {
  const { label, purpose, isDone, href, otherwise } = step
  const visitor = useNavContext()
  const StepIcon = isDone ? CheckCircleIcon : CircleIcon
  const content = (
    <>
      <StepIcon
        role="img"
        aria-label={isDone ? '已完成' : '未完成'}
        weight={isDone ? 'duotone' : 'regular'}
        className={cn('mt-0.5 size-icon shrink-0', isDone ? 'text-success' : isNext ? 'text-primary' : 'text-input')}
      />
      <span className="min-w-0 flex-1">
        <span
          className={cn(
            'block',
            isDone ? 'text-muted-foreground line-through' : 'font-medium',
            isNext && 'text-primary',
          )}
        >
          {label}
        </span>
        <span className="block text-muted-foreground text-xs">{purpose}</span>
      </span>
    </>
  )
  const look = 'flex flex-1 items-start gap-2.5 px-table-cell-x py-3 text-sm'
  // Steps that are done, and pages this member may not open, become plain text. The alternative
  // link below is then left out too, even if its own page could be opened.
  if (isDone || !canOpen(href, visitor)) return <div className={look}>{content}</div>
  return (
    <>
      <Link to={href} className={cn('focus-ring -outline-offset-2 hover:bg-accent/60', look)}>
        {content}
        <ArrowRightIcon
          aria-hidden
          className={cn('mt-0.5 size-icon shrink-0', isNext ? 'text-primary' : 'text-input')}
        />
      </Link>
      {otherwise && canOpen(otherwise.href, visitor) && (
        <Link
          to={otherwise.href}
          className="focus-ring -mt-2 mb-2 ml-9.5 self-start text-primary text-xs underline-offset-4 hover:underline max-md:py-2"
        >
          {otherwise.label}
        </Link>
      )}
    </>
  )
}
