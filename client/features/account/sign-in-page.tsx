import { type FormEvent, useEffect, useRef, useState } from 'react'
import { Link, useNavigate, useSearchParams } from 'react-router'
import { useAuth } from '#client/core/auth/auth-provider.tsx'
import { showWarning } from '#client/core/errors/report.ts'
import { Alert, AlertDescription, AlertTitle } from '#client/ui/alert.tsx'
import { Button } from '#client/ui/button.tsx'
import { Checkbox } from '#client/ui/checkbox.tsx'
import { Input } from '#client/ui/input.tsx'
import { Label } from '#client/ui/label.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { toast } from '#client/ui/toaster.tsx'
import { EmailAddress } from '#domain/account/rules.ts'
import { EntryLayout } from './entry-layout.tsx'
import { PasswordInput } from './password-input.tsx'
import { forgetEmail, rememberEmail, rememberedEmail } from './remembered-email.ts'
import { goToSignInTarget, withTarget } from './sign-in-target.ts'

export default function SignInPage() {
  const { user, loading, signIn } = useAuth()
  const navigate = useNavigate()
  const [parameters] = useSearchParams()
  const target = parameters.get('redirect')
  const [email, setEmail] = useState(rememberedEmail)
  const [password, setPassword] = useState('')
  const [isRemembered, setRemembered] = useState(email !== '')
  const [isSubmitting, setSubmitting] = useState(false)
  const isCompleting = useRef(false)

  useEffect(() => {
    if (!loading && user && !isCompleting.current) goToSignInTarget(target, navigate)
  }, [loading, user, target, navigate])

  const submit = async (event: FormEvent) => {
    event.preventDefault()
    const address = EmailAddress.safeParse(email)
    if (!address.success) return showWarning(address.error.issues[0]?.message ?? '输入格式不正确')
    if (password === '') return showWarning('请输入密码')
    isCompleting.current = true
    setSubmitting(true)
    const { error } = await signIn(address.data, password)
    setSubmitting(false)
    if (error) {
      isCompleting.current = false
      const isRefused = /Invalid (login )?credentials/.test(error.message)
      return toast(isRefused ? '邮箱或密码错误' : error.message, { variant: 'error' })
    }
    if (isRemembered) rememberEmail(email.trim())
    else forgetEmail()
    toast('登录成功', { variant: 'success', duration: 1500 })
    goToSignInTarget(target, navigate)
  }

  if (loading) return <LoadingIndicator size="large" tone="primary" className="min-h-dvh" />
  return (
    <EntryLayout title="欢迎回来" subtitle="登录您的账户以继续">
      {parameters.get('reason') === 'session-expired' && (
        <Alert>
          <AlertTitle>登录状态已过期</AlertTitle>
          <AlertDescription>为保护账户安全，请重新登录。你的上次工作区会在登录后自动恢复。</AlertDescription>
        </Alert>
      )}
      <form onSubmit={submit} className="grid gap-4" noValidate>
        <div className="grid gap-1.5">
          <Label htmlFor="email">邮箱</Label>
          <Input
            id="email"
            type="email"
            autoComplete="username"
            placeholder="请输入邮箱地址"
            required
            value={email}
            onChange={(event) => setEmail(event.target.value)}
          />
        </div>
        <div className="grid gap-1.5">
          <Label htmlFor="password">密码</Label>
          <PasswordInput
            id="password"
            autoComplete="current-password"
            placeholder="••••••••"
            required
            value={password}
            onChange={(event) => setPassword(event.target.value)}
          />
        </div>
        <div className="grid gap-2">
          <div className="flex items-center gap-2">
            <Checkbox
              id="remember"
              checked={isRemembered}
              onCheckedChange={(checked) => setRemembered(checked === true)}
            />
            <Label htmlFor="remember">记住我</Label>
          </div>
          {isRemembered && (
            <p className="text-muted-foreground text-xs">
              仅记住登录邮箱，密码不会被保存在本机。请勿在公共设备上勾选此选项。
            </p>
          )}
        </div>
        <Button type="submit" size="lg" disabled={isSubmitting}>
          {isSubmitting ? <LoadingIndicator label="登录中..." /> : null}
          {isSubmitting ? '登录中...' : '登录'}
        </Button>
      </form>
      <p className="text-center text-muted-foreground text-sm">
        还没有账户？{' '}
        <Link
          to={withTarget('/register', target)}
          className="font-medium text-primary underline-offset-4 hover:underline"
        >
          立即注册
        </Link>
      </p>
    </EntryLayout>
  )
}
