/*
 * Puts the US intake page together: the sidebar, a header with the language switch, the form, and
 * the result below it. The language is state of the page component and is handed down through
 * `PageLocale`. `IntakeColumn` calls `useIntake` once and passes its values and actions to the
 * form, and its assessment to the sections underneath. The open company decides what shows: a US
 * company of another type gets a notice in place of form and result, and somebody without a US
 * company is told how answers can be saved.
 */
import { type ReactNode, useEffect, useState } from 'react'
import { Link, useLocation } from 'react-router'
import { useAuth } from '#client/core/auth/auth-provider.tsx'
import { useWorkspace, useWorkspaceId } from '#client/core/workspace/workspace-provider.tsx'
import { useColleaguesChanges } from '#client/shell/notifications/colleagues-changes.ts'
import { useRealtimeConnection } from '#client/shell/notifications/use-realtime.ts'
import { PageTitle } from '#client/shell/page-title.tsx'
import { Alert, AlertDescription } from '#client/ui/alert.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card } from '#client/ui/card.tsx'
import { SidebarInset, SidebarProvider, SidebarTrigger } from '#client/ui/sidebar.tsx'
import { mayBeUsLlc } from '#domain/registration/us-filing.ts'
import type { UsTaxAnswer } from '#domain/tax/us/api.ts'
import { Obligations, ReviewItems } from './assessment.tsx'
import { IntakeForm } from './intake-form.tsx'
import { companiesItem } from './navigation.ts'
import { PageLocale, SectionTitle, useTexts } from './parts.tsx'
import type { IntakeLocale } from './texts.ts'
import { sitePath, UsTaxSidebar } from './us-tax-sidebar.tsx'
import { useIntake } from './use-intake.ts'

/** The menu leads to sections; those of the assessment are there once the form has been answered. */
function useSectionOfAddress() {
  const location = useLocation()
  // Depends on the whole location and not just on its hash: the router makes a new location for
  // each navigation, so following the same link twice scrolls twice.
  useEffect(() => {
    const section = location.hash.slice(1)
    // '#submissions' looks for the id 'submissions'. An id that isn't on the page yet leads to the
    // form instead, and an address without a hash leaves the scroll position alone.
    if (section) (document.getElementById(section) ?? document.getElementById('intake'))?.scrollIntoView()
  }, [location])
}

/** The first page of the site for the United States: what a Wyoming LLC with a foreign owner has to file. */
export default function USTaxIntakePage() {
  // Lives as long as the page is mounted, so opening it anew starts in English. The `lang` of the
  // content follows it, while the sidebar stays under the outer "en".
  const [locale, setLocale] = useState<IntakeLocale>('en-US')
  useSectionOfAddress()
  useRealtimeConnection()
  useColleaguesChanges(useWorkspaceId())
  return (
    <SidebarProvider lang="en">
      <UsTaxSidebar />
      <SidebarInset lang={locale}>
        <PageLocale value={locale}>
          <Header>
            <Button
              type="button"
              size="sm"
              variant="outline"
              onClick={() => setLocale(locale === 'en-US' ? 'zh-CN' : 'en-US')}
            >
              {locale === 'en-US' ? '中文' : 'English'}
            </Button>
          </Header>
          <IntakeColumn />
        </PageLocale>
      </SidebarInset>
    </SidebarProvider>
  )
}

/**
 * `mr-auto` on the link pushes whatever is passed as children to the far end of the bar.
 */
const Header = ({ children }: { children: ReactNode }) => (
  <header className="flex items-center gap-2 border-b px-4 py-2">
    <SidebarTrigger aria-label="Toggle navigation" />
    <Link to={sitePath()} className="focus-ring mr-auto rounded-button font-medium text-sm hover:underline">
      {useTexts().back}
    </Link>
    {children}
  </header>
)

function IntakeColumn() {
  const texts = useTexts()
  const intake = useIntake()
  // Held here and not in `ReviewItems`, which is unmounted whenever the assessment goes away; the
  // answer is still there when the next result comes.
  const [answer, setAnswer] = useState<UsTaxAnswer | null>(null)
  const { assessment, saveState } = intake
  const company = useWorkspace().currentWorkspace
  // False without a company and for one outside the US, so the form also opens for visitors. A US
  // company with the type 'us_c_corporation' makes it true, which hides the result as well as the
  // form.
  const isOtherType = company?.jurisdiction_profile.jurisdiction === 'US' && !mayBeUsLlc(company.company_type)
  return (
    <div className="mx-auto grid w-full max-w-3xl gap-4 px-4 py-6">
      <div>
        <PageTitle className="text-balance font-semibold text-xl tracking-tight">{texts.title}</PageTitle>
        <p className="text-muted-foreground">{texts.subtitle}</p>
      </div>
      <p className="font-medium">{texts.forWhom}</p>
      <WhereToSave />
      {isOtherType ? (
        <Alert>
          <AlertDescription>{texts.otherType}</AlertDescription>
        </Alert>
      ) : (
        <IntakeForm {...intake} />
      )}
      {assessment && !isOtherType && (
        <>
          <Obligations {...assessment} />
          <ReviewItems
            issues={assessment.issues}
            isSaving={saveState === 'saving'}
            answer={answer}
            onAnswer={setAnswer}
          />
        </>
      )}
      <Card id="submissions" className="grid scroll-mt-4 gap-1 p-card">
        <SectionTitle>{texts.submissionTitle}</SectionTitle>
        <p className="text-muted-foreground text-sm">{texts.submissionNote}</p>
      </Card>
      <p className="text-muted-foreground text-xs">{texts.note}</p>
    </div>
  )
}

/** For visitors, whose answers are not saved. */
function WhereToSave() {
  const texts = useTexts()
  const { user, loading } = useAuth()
  const { currentWorkspace, isLoading, loadError } = useWorkspace()
  const isHere = currentWorkspace?.jurisdiction_profile.jurisdiction === 'US'
  // Stays silent until both account and company are known, so the notice doesn't flash up for
  // somebody who has a US company. After a failed load it isn't known whether there is one, so
  // nothing is said then either.
  if (loading || isLoading || loadError || isHere) return null
  // Somebody signed in, perhaps with a company elsewhere, is sent to the companies; a visitor is
  // sent to sign in. The redirect is encoded because it is a query value: it decodes to
  // '/us-tax/intake', the way back to the form.
  const [text, way, path] = user
    ? [texts.noCompany, texts.chooseCompany, companiesItem.url]
    : [texts.visitor, texts.signIn, '/auth?redirect=%2Fus-tax%2Fintake']
  return (
    <Alert>
      <AlertDescription>
        {text}{' '}
        <Link to={path} className="font-medium text-primary underline underline-offset-4">
          {way}
        </Link>
      </AlertDescription>
    </Alert>
  )
}
