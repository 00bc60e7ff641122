/*
 * Sets a new password with the token from the address, plus a mailed code when the address asks
 * for one. Local checks run first and stop at the first failure; then the reset is sent, a session
 * still held here is ended, and the user is taken to the sign-in form. A refused code is told at
 * its field, other failures in a toast.
 */
import { EnvelopeSimpleIcon } from '@phosphor-icons/react/EnvelopeSimple'
import { type FormEvent, useState } from 'react'
import { Link, useNavigate, useSearchParams } from 'react-router'
import { useAuth } from '#client/core/auth/auth-provider.tsx'
import { useFieldProblem } from '#client/core/errors/use-field-problem.ts'
import { call } from '#client/core/request/call.ts'
import { Alert, AlertDescription } from '#client/ui/alert.tsx'
import { Button } from '#client/ui/button.tsx'
import { Field } from '#client/ui/field.tsx'
import { toast } from '#client/ui/toaster.tsx'
import { passwordsApi } from '#domain/account/api.ts'
import { newPasswordProblem, REGISTER_MIN_PASSWORD_LENGTH } from '#domain/account/rules.ts'
import { ownWords } from '#domain/failures.ts'
import { CodeInput, isWholeCode } from './code-input.tsx'
import { EntryLayout, entryLink } from './entry-layout.tsx'
import { PasswordInput } from './password-input.tsx'

export default function ResetPasswordPage() {
  const { user, signOut } = useAuth()
  const navigate = useNavigate()
  const [parameters] = useSearchParams()
  // A missing token becomes the empty string, which shows the warning about an incomplete link and
  // keeps the submit button disabled.
  const token = parameters.get('token') ?? ''
  /** Whoever comes from a password that an operator typed shows by a code that the mailbox is theirs. */
  const needsCode = parameters.has('with-code')
  const [code, setCode] = useState('')
  const [password, setPassword] = useState('')
  const [confirmation, setConfirmation] = useState('')
  const [isSubmitting, setSubmitting] = useState(false)
  const { refuse, refusedAt, forget, errorAt, toldAt } = useFieldProblem<'code' | 'password' | 'confirmation'>()

  const submit = async (event: FormEvent) => {
    event.preventDefault()
    // The checks follow the order of the fields on the page, so the focus goes to the topmost
    // problem. Without with-code the field is not rendered, and its check must be skipped or the
    // form could not be sent.
    if (needsCode && !isWholeCode(code)) return refuse('code', '请输入邮件中的 6 位验证码')
    // Length comes before the other password rules, so a short password gets this plain message
    // whatever else is wrong with it.
    if (password.length < REGISTER_MIN_PASSWORD_LENGTH) return refuse('password', '密码至少 8 位')
    const problem = newPasswordProblem(password)
    if (problem) return refuse('password', problem)
    if (password !== confirmation) return refuse('confirmation', '两次密码不一致')
    // Removes the last refusal before sending; a message from an earlier try would otherwise stay
    // during the request.
    forget()
    setSubmitting(true)
    try {
      // Spreading false adds nothing, so the body contains a code just when one was required:
      // token and password alone otherwise.
      await call(passwordsApi.reset, { body: { token, password, ...(needsCode && { code }) } })
      // The reset has ended every session; the one that this page still holds would lead past the sign-in form.
      if (user) await signOut()
      toast('密码已重置，请登录', { variant: 'success' })
      void navigate('/auth')
    } catch (error) {
      // refusedAt places an INVALID_CODE failure at the code field and reports whether it did; a
      // failure it does not take is shown as a toast. The typed values stay, so a wrong code can
      // be corrected without entering the password again.
      if (!refusedAt('code', 'INVALID_CODE')(error)) toast(ownWords(error, '重置失败'), { variant: 'error' })
    } finally {
      // Runs after success and failure alike, so a failed attempt leaves the button usable.
      setSubmitting(false)
    }
  }

  // Shared by both password fields. The form has noValidate, so the browser does not block on
  // required or minLength; submit does the checking and supplies the messages.
  const field = { required: true, minLength: REGISTER_MIN_PASSWORD_LENGTH, autoComplete: 'new-password' }
  return (
    <EntryLayout title="设置新密码" subtitle="请输入新的登录密码。">
      {!token && (
        <Alert variant="destructive">
          <AlertDescription>重置链接不完整，请从邮件中重新打开，或重新申请。</AlertDescription>
        </Alert>
      )}
      {needsCode && (
        <Alert>
          <EnvelopeSimpleIcon aria-hidden />
          <AlertDescription>
            您刚才使用的是客服设置的一次性密码。我们已向您的邮箱发送验证码，请凭它设置自己的密码，再重新登录。
          </AlertDescription>
        </Alert>
      )}
      <form onSubmit={submit} className="grid gap-4" noValidate>
        {needsCode && (
          <Field label="邮箱验证码" htmlFor="code" error={errorAt('code')}>
            <CodeInput
              {...toldAt('code')}
              id="code"
              autoFocus
              required
              value={code}
              onChange={setCode}
              placeholder="请输入 6 位验证码"
            />
          </Field>
        )}
        <Field label="新密码" htmlFor="password" error={errorAt('password')}>
          <PasswordInput
            {...toldAt('password')}
            id="password"
            {...field}
            value={password}
            onChange={(event) => setPassword(event.target.value)}
          />
        </Field>
        <Field label="确认密码" htmlFor="confirmation" error={errorAt('confirmation')}>
          <PasswordInput
            {...toldAt('confirmation')}
            id="confirmation"
            {...field}
            value={confirmation}
            onChange={(event) => setConfirmation(event.target.value)}
          />
        </Field>
        <Button type="submit" size="lg" disabled={isSubmitting || !token}>
          {isSubmitting ? '提交中…' : '重置密码'}
        </Button>
      </form>
      <Link to="/auth" className={`justify-self-center text-sm ${entryLink}`}>
        返回登录
      </Link>
    </EntryLayout>
  )
}
