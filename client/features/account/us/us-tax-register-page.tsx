/*
 * Registers a new account in two steps: the details, then the code sent by email. The shared flow
 * holds the values, the step and the requests, while this page supplies the English texts, the
 * checks and the place where each complaint appears. A complaint about one field is shown there
 * and takes the focus; what can't be tied to a field goes into the flow's error below the inputs.
 * Old complaints must be cleared before a new attempt, because the flow runs its checks as soon as
 * it is called.
 */
import type { ComponentProps, FormEvent } from 'react'
import { Link, useLocation } from 'react-router'
import { inEnglish } from '#client/core/errors/english.ts'
import { useFieldProblem } from '#client/core/errors/use-field-problem.ts'
import { docsPageUrl } from '#client/shell/site-links.ts'
import { Button } from '#client/ui/button.tsx'
import { Field } from '#client/ui/field.tsx'
import { Input } from '#client/ui/input.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { toast } from '#client/ui/toaster.tsx'
import { isEasilyGuessed } from '#domain/account/password-strength.ts'
import { REGISTER_CODE_LENGTH, REGISTER_MIN_PASSWORD_LENGTH } from '#domain/account/rules.ts'
import { acceptPendingInvite } from '../accept-pending-invite.ts'
import { CodeInput, isWholeCode } from '../code-input.tsx'
import { looksLikeEmail } from '../email-input.tsx'
import { entryLink } from '../entry-layout.tsx'
import { type RegisterValues, useRegisterFlow } from '../use-register-flow.ts'
import { Problem, UsEntryLayout } from './us-entry-layout.tsx'

/**
 * One text for several mistakes; which field it appears at tells the person where to look.
 */
const incomplete = `Enter your name, a valid email, and matching passwords of at least ${REGISTER_MIN_PASSWORD_LENGTH} characters.`

const easilyGuessed = 'This password is easy to guess. Choose another one, such as a few unrelated words.'

/**
 * Derived from the flow's values, so that the ids of inputs, labels and complaints are checked by
 * the compiler against the same names.
 */
type FieldId = `us-register-${keyof RegisterValues}`

/**
 * Returns the first problem in the order of the fields on the screen, so the person is led down
 * the form one field at a time. Undefined means that the details are complete.
 */
function problemIn({ name, email, password, confirm }: RegisterValues): [field: FieldId, text: string] | undefined {
  // A name made of spaces alone counts as missing.
  if (!name.trim()) return ['us-register-name', incomplete]
  if (!looksLikeEmail(email)) return ['us-register-email', incomplete]
  if (password.length < REGISTER_MIN_PASSWORD_LENGTH) return ['us-register-password', incomplete]
  // Comes after the length check, so a short password is told about its length first. With a
  // minimum of 8, "password" is long enough and is refused here instead.
  if (isEasilyGuessed(password)) return ['us-register-password', easilyGuessed]
  return password === confirm ? undefined : ['us-register-confirm', incomplete]
}

/**
 * Runs after the sign-in that follows registration. A failed invitation is told in a toast, since
 * the account exists by then and the page is about to be left.
 */
const acceptInvite = () =>
  acceptPendingInvite('You have joined the company workspace.', null, (error) =>
    toast(inEnglish(error, 'The invitation could not be accepted. Ask for a new one.'), { variant: 'error' }),
  )

/** Registration on the site for the United States. */
export default function USTaxRegisterPage() {
  const { search } = useLocation()
  const { refuse, refusedAt, forget, errorAt, toldAt } = useFieldProblem<FieldId>()
  // Registration goes on to a fixed destination, whatever workspace was joined. A refused code is
  // handled by refusedAtField, and when that answers true the flow leaves its general error empty.
  const flow = useRegisterFlow({
    destination: '/workspace/select?source=us',
    acceptInvite,
    // The flow asks this before sending the code and again before registering. It must both show
    // the problem and answer false, or the flow would stop without a word.
    validate: (values) => {
      const problem = problemIn(values)
      if (problem) refuse(...problem)
      return !problem
    },
    messages: {
      sendCodeFailed: 'Unable to send verification code.',
      registerFailed: 'Registration failed. Check your verification code.',
    },
    wordsFor: inEnglish,
    refusedAtField: refusedAt('us-register-code', 'INVALID_CODE', inEnglish),
  })
  const change = (name: keyof RegisterValues, value: string) => {
    // A complaint is about the value as it was, so it goes as soon as any field is edited.
    forget()
    flow.setField(name, value)
  }
  const sendCode = () => {
    // Must come before the call: the flow validates at once, and clearing afterwards would wipe
    // the complaint it has just made.
    forget()
    // The promise can be dropped, because the flow catches request failures and turns them into
    // messages.
    void flow.sendCode()
  }
  const register = (event: FormEvent) => {
    event.preventDefault()
    // The flow would clear its error itself, but the check below can return before the flow is
    // reached, leaving an old message beside the new one.
    flow.setError('')
    // Checked here and not in validate, which also runs before the code is sent, when there is
    // none to enter yet.
    if (!isWholeCode(flow.values.code))
      return refuse('us-register-code', `Enter the ${REGISTER_CODE_LENGTH}-digit code from the email.`)
    forget()
    void flow.register()
  }
  // Called as a plain function and not used as a component. A component defined inside this one
  // would be a new type on each render, so its input would be mounted afresh and lose the focus at
  // every keystroke. The extra properties come last and can override the shared ones.
  const text = (name: keyof RegisterValues, label: string, more: ComponentProps<typeof Input>) => (
    <Field label={label} htmlFor={`us-register-${name}`} error={errorAt(`us-register-${name}`)}>
      <Input
        {...toldAt(`us-register-${name}`)}
        id={`us-register-${name}`}
        required
        value={flow.values[name]}
        onChange={({ target }) => change(name, target.value)}
        {...more}
      />
    </Field>
  )

  return (
    <UsEntryLayout
      title="Create a company account"
      subtitle="Create an English US entry point first. You can later link this identity to other Zelmora workspaces."
      note="US workspaces have separate billing, permissions, and tax records. Account linking is explicit; it never merges company data."
      ways={
        <p>
          Already have an account?{' '}
          <Link to={`/auth${search}`} className={entryLink}>
            Sign in
          </Link>
        </p>
      }
    >
      <form onSubmit={register} className="grid gap-4" noValidate>
        {flow.step === 'form' ? (
          <>
            {text('name', 'Full name', { autoComplete: 'name' })}
            {text('email', 'Email', { type: 'email', autoComplete: 'email' })}
            {text('password', 'Password', { type: 'password', autoComplete: 'new-password' })}
            {text('confirm', 'Confirm password', { type: 'password', autoComplete: 'new-password' })}
            <Problem>{flow.error}</Problem>
            <Button type="button" size="lg" disabled={flow.codeSending || flow.submitting} onClick={sendCode}>
              {flow.codeSending && <LoadingIndicator label="Sending" />}
              Send verification code
            </Button>
            <Terms />
          </>
        ) : (
          <>
            <Field
              label="Verification code"
              htmlFor="us-register-code"
              hint={`Sent to ${flow.values.email}`}
              error={errorAt('us-register-code')}
            >
              <CodeInput
                {...toldAt('us-register-code')}
                id="us-register-code"
                required
                autoFocus
                value={flow.values.code}
                onChange={(code) => change('code', code)}
              />
            </Field>
            {flow.mailbox && (
              <p className="text-muted-foreground text-sm">
                No mail server is set up yet. The code can be read in the{' '}
                <a href={flow.mailbox} target="_blank" rel="noreferrer" className={entryLink}>
                  local mailbox
                </a>
                .
              </p>
            )}
            <Problem>{flow.error}</Problem>
            <Button type="submit" size="lg" disabled={flow.submitting}>
              {flow.submitting && <LoadingIndicator label="Creating your account" />}
              Create account
            </Button>
          </>
        )}
      </form>
    </UsEntryLayout>
  )
}

/** Registering records that they were accepted, so people must know. */
const Terms = () => (
  <p className="text-muted-foreground text-xs">
    By creating an account you accept the{' '}
    <a href={docsPageUrl('terms')} target="_blank" rel="noreferrer" className={entryLink}>
      terms of service
    </a>{' '}
    and the{' '}
    <a href={docsPageUrl('privacy')} target="_blank" rel="noreferrer" className={entryLink}>
      privacy policy
    </a>
    .
  </p>
)
