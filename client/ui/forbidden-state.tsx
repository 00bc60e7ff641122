import { LockKeyIcon } from '@phosphor-icons/react/LockKey'
import { accessDenialMessage } from '#domain/access-denials.ts'
import { column, FeedbackCopy, iconBox } from './feedback-state.tsx'

interface ForbiddenStateProps {
  /** What would stand here: "凭证". */
  what?: string
  act?: string
  text?: string
}

/** For what a role may not see or do. Nothing has failed, and asking again changes nothing. */
export function ForbiddenState({
  what = '此内容',
  act = '查看',
  text = accessDenialMessage('PERMISSION_NOT_GRANTED'),
}: ForbiddenStateProps) {
  const title = `没有${act}${what}的权限`
  return (
    <div role="status" aria-label={title} data-slot="feedback-state" className={column}>
      <div data-slot="feedback-state-icon" className={`${iconBox} bg-muted`}>
        <LockKeyIcon aria-hidden className="size-feedback-state-icon text-muted-foreground" />
      </div>
      <FeedbackCopy title={title} text={text} />
    </div>
  )
}
