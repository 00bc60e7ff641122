import { ArrowSquareOutIcon } from '@phosphor-icons/react/ArrowSquareOut'
import { CaretDownIcon } from '@phosphor-icons/react/CaretDown'
import { ThumbsDownIcon } from '@phosphor-icons/react/ThumbsDown'
import { ThumbsUpIcon } from '@phosphor-icons/react/ThumbsUp'
import { type ComponentProps, type ComponentType, type ReactNode, useState } from 'react'
import {
  type AnswerFeedback,
  type ComplianceSource,
  FeedbackIssueTypes,
  matchChannelExplanation,
} from '#domain/legal/questions/sources.ts'
import { Button } from './button.tsx'
import { cn } from './cn.ts'
import { Collapsible, CollapsibleContent, CollapsibleTrigger } from './collapsible.tsx'

type LinkProps = ComponentProps<'a'> & { href: string }

const NewWindowLink = (props: LinkProps) => <a target="_blank" rel="noopener noreferrer" {...props} />

interface OriginalLinkProps extends LinkProps {
  /** Where shells open links in their own way. */
  Link?: ComponentType<LinkProps> | undefined
}

/** Leads to the text of a law at whoever published it. */
export const OriginalLink = ({ Link = NewWindowLink, className, children, ...props }: OriginalLinkProps) => (
  <Link
    className={cn('focus-ring inline-flex shrink-0 items-center gap-1 text-primary hover:underline', className)}
    {...props}
  >
    {children}
    <ArrowSquareOutIcon aria-hidden className="size-3.5" />
  </Link>
)

/** The address of a source's text, where it is whole and safe to open. */
export function sourceLinkOf({ authority_url, authority_reference }: ComplianceSource): string | undefined {
  const address = authority_url ?? authority_reference
  if (!address || !URL.canParse(address)) return undefined
  const { protocol, href } = new URL(address)
  return protocol === 'https:' ? href : undefined
}

interface ComplianceEvidencePanelProps extends Pick<OriginalLinkProps, 'Link'> {
  sources: readonly ComplianceSource[]
  /** Of the answer, for feedback. */
  diagnosticId?: string | null | undefined
  /** Fails once the user has been told. Without it nobody is asked what they think. */
  onFeedback?: ((diagnosticId: string, feedback: AnswerFeedback) => Promise<unknown>) | undefined
  /** What else can be done about the answer, at the end of the line that asks for feedback. */
  besideFeedback?: ReactNode
  className?: string
}

/** What an answer to a legal question rests on, and whether it helped. */
export function ComplianceEvidencePanel({
  sources,
  diagnosticId,
  onFeedback,
  besideFeedback,
  Link,
  className,
}: ComplianceEvidencePanelProps) {
  if (sources.length === 0 && !diagnosticId) return null
  const [first] = sources
  const original = first && sourceLinkOf(first)
  return (
    <Collapsible className={cn('rounded-card border text-xs', className)}>
      <div className="flex min-h-9 flex-wrap items-center gap-x-2 gap-y-1 px-3 py-1.5">
        <span className="text-muted-foreground">关键依据</span>
        <span className={cn('min-w-0', first && 'font-medium text-sm')}>
          {first ? (first.legal_basis ?? first.question) : '本次未找到足够可靠的依据，因此没有据此作出具体判断。'}
        </span>
        {original && (
          <OriginalLink href={original} Link={Link}>
            查看原文
          </OriginalLink>
        )}
        {first && (
          <CollapsibleTrigger className="focus-ring group ml-auto flex items-center gap-1 rounded-button text-muted-foreground max-md:py-2">
            为什么采用这些依据
            <CaretDownIcon
              aria-hidden
              className="size-3 transition-transform duration-micro group-data-[state=open]:rotate-180"
            />
          </CollapsibleTrigger>
        )}
      </div>
      <CollapsibleContent asChild>
        <ol>
          {sources.map((source, place) => (
            <Source key={source.id ?? place} source={source} place={place + 1} Link={Link} />
          ))}
        </ol>
      </CollapsibleContent>
      {diagnosticId && (onFeedback || besideFeedback) && (
        <div className="flex min-h-9 flex-wrap items-center gap-1 border-t px-3 py-1 text-muted-foreground empty:hidden">
          {onFeedback && <Feedback send={(feedback) => onFeedback(diagnosticId, feedback)} />}
          {besideFeedback}
        </div>
      )}
    </Collapsible>
  )
}

function Source({
  source,
  place,
  Link,
}: { source: ComplianceSource; place: number } & Pick<OriginalLinkProps, 'Link'>) {
  const { title, question, legal_basis: basis, effective_date: since } = source
  const original = sourceLinkOf(source)
  return (
    <li className="flex items-start gap-3 border-t px-3 py-2">
      <div className="min-w-0 flex-1">
        <p className="text-sm">
          来源 {place}：{title ?? question}
        </p>
        {basis && <p className="text-muted-foreground">{basis}</p>}
        <p className="text-muted-foreground">
          {matchChannelExplanation(source.matched_channels)}
          {since && `；生效日期 ${since}`}
        </p>
      </div>
      {original && (
        <OriginalLink href={original} Link={Link}>
          原文
        </OriginalLink>
      )}
    </li>
  )
}

function Feedback({ send }: { send: (feedback: AnswerFeedback) => Promise<unknown> }) {
  const [state, setState] = useState<'asking' | 'choosing' | 'recorded'>('asking')
  const [isSending, setSending] = useState(false)
  const give = (feedback: AnswerFeedback) => {
    setSending(true)
    send(feedback)
      .then(
        () => setState('recorded'),
        () => undefined,
      )
      .finally(() => setSending(false))
  }
  if (state === 'recorded') return <p>已记录你的反馈</p>
  if (state === 'choosing') {
    return (
      <>
        <span className="mr-1">主要问题是什么？</span>
        {FeedbackIssueTypes.map(({ value, label }) => (
          <Button
            key={value}
            type="button"
            variant="outline"
            size="sm"
            disabled={isSending}
            onClick={() => give({ user_feedback: 'not_helpful', issue_type: value })}
          >
            {label}
          </Button>
        ))}
      </>
    )
  }
  return (
    <>
      这份回答有帮助吗？
      <Button
        type="button"
        variant="ghost"
        size="icon-sm"
        aria-label="有帮助"
        disabled={isSending}
        onClick={() => give({ user_feedback: 'helpful' })}
      >
        <ThumbsUpIcon aria-hidden />
      </Button>
      <Button
        type="button"
        variant="ghost"
        size="icon-sm"
        aria-label="没有帮助"
        disabled={isSending}
        onClick={() => setState('choosing')}
      >
        <ThumbsDownIcon aria-hidden />
      </Button>
    </>
  )
}
