/*
 * Checks an address and a password locally, sends them through signIn and acts on one of four
 * answers: an error, a second-factor token, a reset token or a finished sign-in. An error is told
 * at the password field, a second factor goes to the parent, and a reset token leads to another
 * page. The remembered address is touched just after a finished sign-in, before the parent takes
 * over.
 */
import { type FormEvent, useState } from 'react'
import { Link, useNavigate } from 'react-router'
import { useAuth } from '#client/core/auth/auth-provider.tsx'
import { useFieldProblem } from '#client/core/errors/use-field-problem.ts'
import { Button } from '#client/ui/button.tsx'
import { Checkbox } from '#client/ui/checkbox.tsx'
import { Field } from '#client/ui/field.tsx'
import { Label } from '#client/ui/label.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { ownWords } from '#domain/failures.ts'
import { EmailInput, looksLikeEmail } from './email-input.tsx'
import { entryLink } from './entry-layout.tsx'
import { ownPasswordPath } from './own-password-path.ts'
import { PasswordInput } from './password-input.tsx'
import { forgetEmail, rememberEmail, rememberedEmail } from './remembered-email.ts'

interface PasswordSignInFormProps {
  /**
   * Called once the local checks have passed, right before the request goes out.
   */
  onSubmit: () => void
  /**
   * Covers more than errors: it also runs when a second factor or a reset is asked for, before
   * either of those is acted on.
   */
  onRefused: () => void
  onSecondFactor: (token: string) => void
  onSignedIn: () => Promise<void>
}

export function PasswordSignInForm({ onSubmit, onRefused, onSecondFactor, onSignedIn }: PasswordSignInFormProps) {
  const { signIn } = useAuth()
  const navigate = useNavigate()
  // The function itself is passed, so React calls it for the first render and not on later ones.
  const [email, setEmail] = useState(rememberedEmail)
  const [password, setPassword] = useState('')
  // Starts ticked exactly when a stored address was found.
  const [isRemembered, setRemembered] = useState(email !== '')
  const [isSubmitting, setSubmitting] = useState(false)
  const { refuse, forget, errorAt, toldAt } = useFieldProblem<'email' | 'password'>()

  const submit = async (event: FormEvent) => {
    event.preventDefault()
    if (!looksLikeEmail(email)) return refuse('email', '请输入有效的邮箱地址')
    if (password === '') return refuse('password', '请输入密码')
    // Clears the earlier refusal once both local checks pass, so an old message does not stand
    // beside the new attempt.
    forget()
    onSubmit()
    setSubmitting(true)
    const { error, mfa_token: secondFactor, reset_token: reset } = await signIn(email.trim(), password)
    // A finished sign-in skips this block, so the button stays disabled while onSignedIn runs.
    if (error || secondFactor || reset) {
      setSubmitting(false)
      onRefused()
    }
    if (error) {
      // The optional group matches both "Invalid credentials" and "Invalid login credentials";
      // other errors are worded by ownWords.
      const isRefused = /Invalid (login )?credentials/.test(error.message)
      return refuse('password', isRefused ? '邮箱或密码错误' : ownWords(error))
    }
    if (secondFactor) return onSecondFactor(secondFactor)
    if (reset) return void navigate(ownPasswordPath(reset))
    // An address that was refused is not stored, as the returns above come first. Leaving the box
    // unticked erases an address kept earlier.
    if (isRemembered) rememberEmail(email.trim())
    else forgetEmail()
    await onSignedIn()
  }

  return (
    <form onSubmit={submit} className="grid gap-4" noValidate>
      <Field label="邮箱" htmlFor="email" error={errorAt('email')}>
        <EmailInput {...toldAt('email')} id="email" value={email} onChange={setEmail} />
      </Field>
      <Field label="密码" htmlFor="password" error={errorAt('password')}>
        <PasswordInput
          {...toldAt('password')}
          id="password"
          autoComplete="current-password"
          placeholder="••••••••"
          required
          value={password}
          onChange={(event) => setPassword(event.target.value)}
        />
      </Field>
      <div className="grid gap-2">
        <div className="flex items-center gap-2">
          <Checkbox
            id="remember"
            checked={isRemembered}
            onCheckedChange={(checked) => setRemembered(checked === true)}
          />
          <Label htmlFor="remember">记住我</Label>
          <Link to="/forgot-password" className={`ml-auto text-sm ${entryLink}`}>
            忘记密码？
          </Link>
        </div>
        {isRemembered && (
          <p className="text-muted-foreground text-xs">
            仅记住登录邮箱，密码不会被保存在本机。请勿在公共设备上勾选此选项。
          </p>
        )}
      </div>
      <Button type="submit" size="lg" disabled={isSubmitting}>
        {isSubmitting && <LoadingIndicator label="登录中..." />}
        {isSubmitting ? '登录中...' : '登录'}
      </Button>
    </form>
  )
}
