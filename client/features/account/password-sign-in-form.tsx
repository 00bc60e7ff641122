import { type FormEvent, useState } from 'react'
import { Link, useNavigate } from 'react-router'
import { useAuth } from '#client/core/auth/auth-provider.tsx'
import { Button } from '#client/ui/button.tsx'
import { Checkbox } from '#client/ui/checkbox.tsx'
import { errorIdOf, Field } from '#client/ui/field.tsx'
import { Label } from '#client/ui/label.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { ownWords } from '#domain/failures.ts'
import { EmailInput } from './email-input.tsx'
import { entryLink } from './entry-layout.tsx'
import { ownPasswordPath } from './own-password-path.ts'
import { PasswordInput } from './password-input.tsx'
import { forgetEmail, rememberEmail, rememberedEmail } from './remembered-email.ts'

interface PasswordSignInFormProps {
  onSubmit: () => void
  onRefused: () => void
  onSecondFactor: (token: string) => void
  onSignedIn: () => Promise<void>
}

type FieldId = 'email' | 'password'

export function PasswordSignInForm({ onSubmit, onRefused, onSecondFactor, onSignedIn }: PasswordSignInFormProps) {
  const { signIn } = useAuth()
  const navigate = useNavigate()
  const [email, setEmail] = useState(rememberedEmail)
  const [password, setPassword] = useState('')
  const [isRemembered, setRemembered] = useState(email !== '')
  const [isSubmitting, setSubmitting] = useState(false)
  const [problem, setProblem] = useState<Partial<Record<FieldId, string>>>({})
  const refuse = (field: FieldId, text: string) => {
    setProblem({ [field]: text })
    document.getElementById(field)?.focus()
  }
  const toldAt = (field: FieldId) =>
    problem[field] ? { 'aria-invalid': true, 'aria-describedby': errorIdOf(field) } : undefined

  const submit = async (event: FormEvent) => {
    event.preventDefault()
    // The service checks the address in full; its rules would bring the whole validation library to this page.
    if (!/^\S+@\S+$/.test(email.trim())) return refuse('email', '请输入有效的邮箱地址')
    if (password === '') return refuse('password', '请输入密码')
    setProblem({})
    onSubmit()
    setSubmitting(true)
    const { error, mfa_token: secondFactor, reset_token: reset } = await signIn(email.trim(), password)
    if (error || secondFactor || reset) {
      setSubmitting(false)
      onRefused()
    }
    if (error) {
      const isRefused = /Invalid (login )?credentials/.test(error.message)
      return refuse('password', isRefused ? '邮箱或密码错误' : ownWords(error))
    }
    if (secondFactor) return onSecondFactor(secondFactor)
    if (reset) return void navigate(ownPasswordPath(reset))
    if (isRemembered) rememberEmail(email.trim())
    else forgetEmail()
    await onSignedIn()
  }

  return (
    <form onSubmit={submit} className="grid gap-4" noValidate>
      <Field label="邮箱" htmlFor="email" error={problem.email}>
        <EmailInput {...toldAt('email')} id="email" value={email} onChange={setEmail} />
      </Field>
      <Field label="密码" htmlFor="password" error={problem.password}>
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
