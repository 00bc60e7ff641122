import { createContext, type ReactNode, useContext } from 'react'
import { inEnglish } from '#client/core/errors/english.ts'
import { Alert, AlertDescription, AlertTitle } from '#client/ui/alert.tsx'
import { describeFailure } from '#domain/failures.ts'
import { type IntakeLocale, type IntakeText, UsIntakeTexts } from './texts.ts'

/** The language of the page's column. */
export const PageLocale = createContext<IntakeLocale>('en-US')

export function useTexts(): Record<IntakeText, string> & { locale: IntakeLocale } {
  const locale = useContext(PageLocale)
  return { ...UsIntakeTexts[locale], locale }
}

/** What went wrong, in the reader's language, although the service knows only one. */
export function FailureNote({ title, failure }: { title: string; failure: unknown }) {
  const { locale, tryAgain } = useTexts()
  return (
    <Alert variant="destructive">
      <AlertTitle>{title}</AlertTitle>
      <AlertDescription>
        {locale === 'zh-CN' ? describeFailure(failure).text : inEnglish(failure, tryAgain)}
      </AlertDescription>
    </Alert>
  )
}

export const SectionTitle = ({ children }: { children: ReactNode }) => (
  <h2 className="font-semibold text-base tracking-tight">{children}</h2>
)
