import { WarningIcon } from '@phosphor-icons/react/Warning'
import { Activity, lazy, Suspense, useEffect, useState } from 'react'
import { Link, useNavigate, useSearchParams } from 'react-router'
import { useAuth } from '#client/core/auth/auth-provider.tsx'
import { clientCapabilities } from '#client/shell/site-links.ts'
import { Alert, AlertDescription, AlertTitle } from '#client/ui/alert.tsx'
import { Button } from '#client/ui/button.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { toast } from '#client/ui/toaster.tsx'
import { acceptPendingInvite, pendingInviteTokenOf } from './accept-pending-invite.ts'
import { EntryLayout, entryLink } from './entry-layout.tsx'
import { PasswordSignInForm } from './password-sign-in-form.tsx'
import { forgetStoredPassword } from './remembered-email.ts'
import { SecondFactorForm } from './second-factor-form.tsx'
import { goToSignInTarget, signInRoads, withTarget } from './sign-in-target.ts'
import { useSignedInWatcher } from './use-signed-in-watcher.ts'
import { isZuZezuOAuthAvailable, startZuZezuSignIn } from './zuzezu-oauth.ts'

// Drawing the codes takes more than the rest of the page, and few come here for one.
const QrSignInPanel = lazy(async () => ({ default: (await import('./qr-sign-in-panel.tsx')).QrSignInPanel }))

type Mode = 'password' | 'qr' | 'mfa'

const titles: Record<Mode, [title: string, subtitle: string]> = {
  password: ['欢迎回来', '登录您的账户以继续'],
  qr: ['扫码登录', '用手机 APP 或小程序扫码'],
  mfa: ['两步验证', '请输入验证器 App 中的 6 位动态码'],
}

export default function SignInPage() {
  const { user, loading } = useAuth()
  const navigate = useNavigate()
  const [parameters] = useSearchParams()
  const target = parameters.get('redirect') || '/'
  const isCompleting = useSignedInWatcher(target)
  const [mode, setMode] = useState<Mode>('password')
  const [mfaToken, setMfaToken] = useState('')

  useEffect(forgetStoredPassword, [])

  const beginCompletion = () => {
    isCompleting.current = true
  }
  const giveUpCompletion = () => {
    isCompleting.current = false
  }
  const complete = async () => {
    toast('登录成功', { variant: 'success', duration: 1500 })
    const token = pendingInviteTokenOf(target)
    const joined = token && (await acceptPendingInvite('登录成功，已加入工作区', token))
    if (joined) void navigate('/dashboard', { replace: true })
    else goToSignInTarget(target, signInRoads(navigate))
  }
  const askForSecondFactor = (token: string) => {
    setMfaToken(token)
    setMode('mfa')
  }

  const isPassingThrough = user !== null && !isCompleting.current
  if (loading || isPassingThrough) return <LoadingIndicator size="large" tone="primary" className="min-h-dvh" />
  const [title, subtitle] = titles[mode]
  return (
    <EntryLayout
      title={title}
      {...(mode === 'password' && { name: '登录' })}
      subtitle={subtitle}
      notice={parameters.get('reason') === 'session-expired' && <ExpiryNotice />}
      target={target}
    >
      {mode !== 'mfa' && (
        <div className="flex items-center gap-2 text-muted-foreground text-sm">
          <Button
            type="button"
            variant="link"
            className="h-auto px-0"
            onClick={() => setMode(mode === 'qr' ? 'password' : 'qr')}
          >
            {mode === 'qr' ? '密码登录' : '扫码登录'}
          </Button>
          {isZuZezuOAuthAvailable() && (
            <>
              <span aria-hidden>|</span>
              <Button type="button" variant="link" className="h-auto px-0" onClick={() => startZuZezuSignIn(target)}>
                ZuZezu 登录
              </Button>
            </>
          )}
        </div>
      )}
      {/* Hidden, not gone: what was typed is there on the way back. */}
      <Activity mode={mode === 'password' ? 'visible' : 'hidden'}>
        <PasswordSignInForm
          onSubmit={beginCompletion}
          onRefused={giveUpCompletion}
          onSecondFactor={askForSecondFactor}
          onSignedIn={complete}
        />
      </Activity>
      {mode === 'qr' && (
        <Suspense fallback={<LoadingIndicator size="large" tone="muted" className="h-64" />}>
          <QrSignInPanel redirectTo={target} onConfirmed={beginCompletion} />
        </Suspense>
      )}
      {mode === 'mfa' ? (
        <>
          <SecondFactorForm
            token={mfaToken}
            onSubmit={beginCompletion}
            onRefused={giveUpCompletion}
            onVerified={complete}
          />
          <Button type="button" variant="ghost" onClick={() => setMode('password')}>
            返回密码登录
          </Button>
        </>
      ) : (
        <RegistrationLine target={target} />
      )}
    </EntryLayout>
  )
}

const ExpiryNotice = () => (
  <Alert className="mb-3">
    <WarningIcon aria-hidden className="text-warning" />
    <AlertTitle>登录状态已过期</AlertTitle>
    <AlertDescription>为保护账户安全，请重新登录。你的上次工作区会在登录后自动恢复。</AlertDescription>
  </Alert>
)

function RegistrationLine({ target }: { target: string }) {
  return (
    <p className="text-center text-muted-foreground text-sm">
      {clientCapabilities().canRegisterAccount ? (
        <>
          还没有账户？{' '}
          <Link to={withTarget('/register', target)} className={entryLink}>
            立即注册
          </Link>
        </>
      ) : (
        '请使用贵司管理员预先分配的账号登录。'
      )}
    </p>
  )
}
