import { CheckCircleIcon } from '@phosphor-icons/react/CheckCircle'
import { WarningCircleIcon } from '@phosphor-icons/react/WarningCircle'
import { useEffect, useRef, useState } from 'react'
import { useWrite } from '#client/core/query/use-write.ts'
import { docsUrl } from '#client/shell/site-links.ts'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card } from '#client/ui/card.tsx'
import { AI_DISCLAIMER_GENERAL, AI_GENERATED_LABEL } from '#domain/ai/labels.ts'
import type { UsFilingIssue, UsReadinessResult } from '#domain/registration/us-filing.ts'
import { type UsTaxAnswer, usTaxApi } from '#domain/tax/us/api.ts'
import { FailureNote, SectionTitle, useTexts } from './parts.tsx'

const helpPages = { 'en-US': '/compliance/us-llc-filings.html', 'zh-CN': '/compliance/us-llc-filings-zh.html' }

const filings = [
  ['form5472', 'form5472Due'],
  ['annual', 'annualDue'],
] as const

/** What has to be filed. */
export function Obligations({ ok }: UsReadinessResult) {
  const texts = useTexts()
  const card = useRef<HTMLDivElement>(null)
  useEffect(() => {
    card.current?.scrollIntoView({ block: 'nearest' })
  }, [])
  const State = ok ? CheckCircleIcon : WarningCircleIcon
  return (
    <Card id="workpapers" ref={card} className="grid scroll-my-4 gap-3 p-card">
      <p role="status" className="flex items-center gap-1.5 font-medium">
        <State aria-hidden weight="fill" className={ok ? 'size-5 text-success' : 'size-5 text-warning'} />
        {ok ? texts.ready : texts.blocked}
      </p>
      <SectionTitle>{texts.obligations}</SectionTitle>
      <ul className="grid gap-2.5">
        {filings.map(([name, due]) => (
          <li key={name}>
            <p className="font-medium">{texts[name]}</p>
            <p className="text-muted-foreground text-sm">{texts[due]}</p>
          </li>
        ))}
      </ul>
      <a
        href={docsUrl(helpPages[texts.locale])}
        target="_blank"
        rel="noreferrer"
        className="justify-self-start text-primary text-sm underline-offset-4 hover:underline"
      >
        {texts.filingHelp}
      </a>
    </Card>
  )
}

interface ReviewItemsProps {
  issues: readonly UsFilingIssue[]
  /** Questions answer to what is stored, so they wait for it. */
  isSaving: boolean
  /** Kept by the page, since an answer outlives the assessment that it was asked for. */
  answer: UsTaxAnswer | null
  onAnswer: (answer: UsTaxAnswer | null) => void
}

export function ReviewItems({ issues, isSaving, answer, onAnswer }: ReviewItemsProps) {
  const texts = useTexts()
  const [failure, setFailure] = useState<unknown>(null)
  const question = useWrite(usTaxApi.ask, {
    action: '生成补问',
    onDone: onAnswer,
    tellFailure: (error) => {
      setFailure(error)
      return true
    },
  })
  const ask = () => {
    onAnswer(null)
    setFailure(null)
    // A model thinks longer than other answers take.
    question.mutate({ body: { locale: texts.locale }, timeoutMs: 180_000 })
  }
  return (
    <Card id="ai" className="grid scroll-mt-4 gap-3 p-card">
      <SectionTitle>{texts.issues}</SectionTitle>
      {issues.length === 0 && <p>{texts.review}</p>}
      <ul className="grid gap-2.5 empty:hidden">
        {issues.map((issue) => (
          <ReviewItem key={issue.code} {...issue} />
        ))}
      </ul>
      <Button
        type="button"
        variant="outline"
        className="justify-self-start"
        disabled={question.isPending || isSaving}
        onClick={ask}
      >
        {question.isPending ? texts.aiThinking : texts.askAi}
      </Button>
      {failure !== null && <FailureNote title={texts.noAnswer} failure={failure} />}
      {answer && <Answer {...answer} />}
    </Card>
  )
}

function ReviewItem({ code, severity, message }: UsFilingIssue) {
  const texts = useTexts()
  const label = severity === 'blocking' ? texts.blocked : texts.review
  const chinese = code === 'EIN_REQUIRED' ? texts.einRequired : texts.review
  const explained = texts.locale === 'en-US' ? message : chinese
  return (
    <li>
      <p className="font-medium">{label}</p>
      {explained !== label && <p className="text-muted-foreground text-sm">{explained}</p>}
    </li>
  )
}

function Answer({ answer, generated_by }: UsTaxAnswer) {
  const { byRules } = useTexts()
  return (
    <div className="grid gap-2 rounded-card border bg-muted/30 p-3">
      {generated_by === 'rules' ? (
        <p className="text-muted-foreground text-xs">{byRules}</p>
      ) : (
        <div lang="zh-CN" className="flex flex-wrap items-center gap-2 text-muted-foreground text-xs">
          <ToneBadge>{AI_GENERATED_LABEL}</ToneBadge>
          {AI_DISCLAIMER_GENERAL}
        </div>
      )}
      <p className="whitespace-pre-wrap break-words">{answer}</p>
    </div>
  )
}
