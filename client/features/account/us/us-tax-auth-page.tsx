/*
 * Signs a person in with email and password and, if the account asks for it, a second factor in
 * the same form. The token for the second step decides which fields are shown, which checks run
 * and which call is made. Complaints about one field go to that field, and other failures appear
 * below the form. Success leads to the target from the address, and an answer with a reset token
 * leads to choosing a new password.
 */
import { type FormEvent, useState } from 'react'
import { Link, useLocation, useNavigate, useSearchParams } from 'react-router'
import { useAuth } from '#client/core/auth/auth-provider.tsx'
import { inEnglish } from '#client/core/errors/english.ts'
import { useFieldProblem } from '#client/core/errors/use-field-problem.ts'
import { siteUrl } from '#client/shell/site-links.ts'
import { Button } from '#client/ui/button.tsx'
import { Field } from '#client/ui/field.tsx'
import { Input } from '#client/ui/input.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { toast } from '#client/ui/toaster.tsx'
import { isSecondFactor } from '#domain/account/second-factor.ts'
import { looksLikeEmail } from '../email-input.tsx'
import { entryLink } from '../entry-layout.tsx'
import { ownPasswordPath } from '../own-password-path.ts'
import { SecondFactorInput } from '../second-factor-input.tsx'
import { goToSignInTarget, resolveSignInTarget, signInRoads } from '../sign-in-target.ts'
import { useSignedInWatcher } from '../use-signed-in-watcher.ts'
import { Problem, UsEntryLayout } from './us-entry-layout.tsx'

/**
 * A missing redirect parameter counts as the root path. The raw parameter is never used for
 * navigation, only what the resolver makes of it.
 */
function useTarget(): string {
  const [parameters] = useSearchParams()
  return resolveSignInTarget(parameters.get('redirect') ?? '/').url
}

/** The sign-in of the site for the United States; the accounts are the same everywhere. */
export default function USTaxAuthPage() {
  const { user, loading, signIn, verifyMfa } = useAuth()
  const navigate = useNavigate()
  const { search } = useLocation()
  const target = useTarget()
  const isCompleting = useSignedInWatcher(target)
  const [email, setEmail] = useState('')
  const [password, setPassword] = useState('')
  // Empty during the first step. Once set, it switches the form to the code field.
  const [mfaToken, setMfaToken] = useState('')
  const [code, setCode] = useState('')
  const [problem, setProblem] = useState('')
  const [isBusy, setBusy] = useState(false)
  const { refuse, refusedAt, forget, errorAt, toldAt } = useFieldProblem<
    'us-auth-email' | 'us-auth-password' | 'us-auth-mfa'
  >()
  // Tells a wrong code at its field and answers whether it did so, which keeps the same failure
  // from also showing below the form.
  const isWrongCode = refusedAt('us-auth-mfa', 'INVALID_CODE', inEnglish)

  // Runs the call for the present step and gives both the same kind of result, so submit can
  // handle them alike. The first step may answer with a token for the second; the second returns
  // nothing but its error.
  async function enter() {
    if (!mfaToken) return signIn(email.trim(), password)
    const { error, replacement_backup_code: replacement } = await verifyMfa(mfaToken, code)
    if (replacement) {
      const text = `Your new recovery code, shown only once: ${replacement}. Save it now; the one you used no longer works.`
      // Success leaves this page at once, so the new code goes into a toast. It stays for 30
      // seconds, because the person has to copy it.
      toast(text, { variant: 'success', duration: 30_000 })
    }
    return { error }
  }

  const submit = async (event: FormEvent) => {
    event.preventDefault()
    if (isBusy) return
    setProblem('')
    // In the second step the email and password fields are gone, but their values remain and
    // passed these checks before, so the two checks below let them through.
    if (mfaToken && !isSecondFactor(code))
      return refuse('us-auth-mfa', 'Enter the 6-digit code from your authenticator app, or a whole recovery code.')
    if (!looksLikeEmail(email)) return refuse('us-auth-email', 'Enter a valid email address.')
    if (!password) return refuse('us-auth-password', 'Enter your password.')
    // Comes after the checks, so that a field complaint from an earlier attempt is cleared just
    // when a new one is really sent.
    forget()
    setBusy(true)
    // Has to be set before the call. The user may become known while it is still running, and the
    // render below would then swap the form for the loading indicator.
    isCompleting.current = true
    // The annotation widens the result to that of signIn, since the second step's result has no
    // token fields to destructure.
    const { error, mfa_token: wanted, reset_token: reset }: Awaited<ReturnType<typeof signIn>> = await enter()
    if (reset) return void navigate(ownPasswordPath(reset))
    // Neither an error nor a demand for a second factor means success. The busy state is kept on
    // purpose here and in the line above, so the button stays disabled until the page is gone.
    if (!error && !wanted) return goToSignInTarget(target, signInRoads(navigate))
    // From here on the person stays on the form, either to correct something or to enter the code.
    isCompleting.current = false
    if (error && !isWrongCode(error)) setProblem(inEnglish(error, 'Unable to sign in. Please try again.'))
    if (wanted) setMfaToken(wanted)
    setBusy(false)
  }

  // Waits while the session is being looked up, and also covers the form for somebody who was
  // signed in already. A sign-in made through this form is exempt.
  if (loading || (user && !isCompleting.current))
    return <LoadingIndicator size="large" tone="primary" label="Loading" className="min-h-dvh" />
  return (
    <UsEntryLayout
      title="Sign in to your company account"
      subtitle="Use your Zelmora identity to access your US company workspace. Billing and tax data remain separate from other workspaces."
      note="This is a separate US English entry point. The same account may be linked to your Zelmora workspaces, while each workspace keeps its own permissions and subscription."
      ways={
        <>
          <p>
            New to Zelmora US?{' '}
            <Link to={`/register${search}`} className={entryLink}>
              Create a US account
            </Link>
          </p>
          <a href={siteUrl('app', '/auth')} className="text-xs underline-offset-4 hover:underline">
            Use the main product sign-in
          </a>
        </>
      }
    >
      <form onSubmit={submit} className="grid gap-4" noValidate>
        {mfaToken ? (
          <Field label="Authenticator code or recovery code" htmlFor="us-auth-mfa" error={errorAt('us-auth-mfa')}>
            <SecondFactorInput
              {...toldAt('us-auth-mfa')}
              id="us-auth-mfa"
              required
              placeholder=""
              value={code}
              onChange={setCode}
            />
          </Field>
        ) : (
          <>
            <Field label="Email" htmlFor="us-auth-email" error={errorAt('us-auth-email')}>
              <Input
                {...toldAt('us-auth-email')}
                id="us-auth-email"
                type="email"
                autoComplete="email"
                required
                value={email}
                onChange={({ target }) => setEmail(target.value)}
              />
            </Field>
            <Field label="Password" htmlFor="us-auth-password" error={errorAt('us-auth-password')}>
              <Input
                {...toldAt('us-auth-password')}
                id="us-auth-password"
                type="password"
                autoComplete="current-password"
                required
                value={password}
                onChange={({ target }) => setPassword(target.value)}
              />
            </Field>
          </>
        )}
        <Problem>{problem}</Problem>
        <Button type="submit" size="lg" disabled={isBusy}>
          {isBusy && <LoadingIndicator label="Signing in" />}
          {mfaToken ? 'Verify and sign in' : 'Sign in'}
        </Button>
      </form>
    </UsEntryLayout>
  )
}
