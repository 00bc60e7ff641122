/*
 * Shows an invitation to a workspace and lets the visitor accept it. The token from the address is
 * checked with the service first; the answer leads either to a card with the reason for refusal or
 * to the details of the invitation. Below the details, the way on depends on who is signed in:
 * sign in or register, switch accounts, or accept. The paths to signing in and registering carry
 * the invitation along as their redirect, so the visitor can come back to it.
 */
import { CheckCircleIcon } from '@phosphor-icons/react/CheckCircle'
import { type ReactNode, useEffect, useState } from 'react'
import { useNavigate, useSearchParams } from 'react-router'
import { useAuth } from '#client/core/auth/auth-provider.tsx'
import { reportError } from '#client/core/errors/report.ts'
import { apiUrl } from '#client/core/settings.ts'
import { BrandMark } from '#client/shell/brand-mark.tsx'
import { PageTitle } from '#client/shell/page-title.tsx'
import { clientCapabilities } from '#client/shell/site-links.ts'
import { Alert, AlertDescription, AlertTitle } from '#client/ui/alert.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card, CardContent, CardDescription, CardHeader, CardTitle } from '#client/ui/card.tsx'
import { LoadingIndicator, LoadingLine } from '#client/ui/loading-indicator.tsx'
import { Moment } from '#client/ui/moment.tsx'
import { toast } from '#client/ui/toaster.tsx'
import type { InvitationValidation } from '#domain/account/api.ts'
import { roleLabel } from '#domain/role-label.ts'
import { acceptInvitation } from './accept-pending-invite.ts'

/**
 * Both have the shape of a refusal by the service, so the page shows them through the same card as
 * an invitation that really is invalid.
 */
const missingToken: InvitationValidation = { valid: false, error: '缺少邀请 token' }
const unreachable: InvitationValidation = { valid: false, error: '无法验证邀请链接，请检查网络连接' }

export const buildInvitationValidationUrl = (token: string): string =>
  apiUrl(`/api/invitations/validate?token=${encodeURIComponent(token)}`)

const joinPath = (token: string) => `/join?token=${token}`

/**
 * The inner path is encoded as a whole, so its own ? and = stay inside redirect: abc gives
 * /auth?redirect=%2Fjoin%3Ftoken%3Dabc.
 */
export const buildInvitationLoginPath = (token: string): string =>
  `/auth?redirect=${encodeURIComponent(joinPath(token))}`

/**
 * The status is not looked at: a refusal with a JSON body still delivers its reason. A body that
 * is not JSON rejects, as a broken connection does, and the caller turns both into the unreachable
 * answer. no-store keeps an old answer from being shown again.
 */
const validate = (token: string, signal: AbortSignal): Promise<InvitationValidation> =>
  fetch(buildInvitationValidationUrl(token), { credentials: 'include', cache: 'no-store', signal }).then(
    (answer): Promise<InvitationValidation> => answer.json(),
  )

const isInMessagingApp = () => /miniprogram|micromessenger/i.test(navigator.userAgent)

export default function JoinWorkspace() {
  const [parameters] = useSearchParams()
  const token = parameters.get('token') ?? ''
  // The answer is kept with the token it belongs to, so that it can be told apart from one for an
  // earlier address.
  const [checked, setChecked] = useState<{ token: string; answer: InvitationValidation }>()

  useEffect(() => {
    if (!token) return
    const controller = new AbortController()
    // An aborted request rejects too and becomes the unreachable answer in the catch; the test of
    // the signal after it keeps that answer out of the state.
    validate(token, controller.signal)
      .catch(() => unreachable)
      .then((answer) => controller.signal.aborted || setChecked({ token, answer }))
    return () => controller.abort()
  }, [token])

  // Undefined means that the check is still running. After a change of token the old answer no
  // longer matches, so the loading line returns at once instead of the former invitation.
  const answer = token ? (checked?.token === token ? checked.answer : undefined) : missingToken
  return (
    <main className="flex min-h-dvh flex-col items-center justify-center gap-6 bg-background px-4 py-10">
      <div className="flex items-center gap-2.5">
        <BrandMark variant="icon" />
        <PageTitle name="加入工作区" className="font-semibold text-xl tracking-tight">
          Zelmora
        </PageTitle>
      </div>
      {!answer && <LoadingLine label="正在验证邀请链接…" />}
      {answer && !answer.valid && <InvalidInvitation token={token} reason={answer.error} />}
      {answer?.valid && <Invitation token={token} invitation={answer} />}
    </main>
  )
}

function InvalidInvitation({ token, reason }: { token: string; reason: string | undefined }) {
  const navigate = useNavigate()
  return (
    <Card className="w-full max-w-md">
      <CardHeader>
        <CardTitle>邀请链接无效</CardTitle>
        <CardDescription>{reason || '该邀请链接已失效或不存在'}</CardDescription>
      </CardHeader>
      <CardContent>
        <Button className="w-full" onClick={() => void navigate(buildInvitationLoginPath(token))}>
          前往登录
        </Button>
      </CardContent>
    </Card>
  )
}

const Detail = ({ name, children }: { name: string; children: ReactNode }) => (
  <div className="flex justify-between gap-4 py-2">
    <dt className="shrink-0 text-muted-foreground">{name}</dt>
    <dd className="break-all text-right font-medium">{children}</dd>
  </div>
)

function Invitation({ token, invitation }: { token: string; invitation: InvitationValidation }) {
  const navigate = useNavigate()
  // Held here and not in WaysOn, because joining replaces the whole card, buttons included.
  const [isJoined, setJoined] = useState(false)
  const { workspace_name: name, invited_email: email = '', role = '', expires_at: end } = invitation

  useEffect(() => {
    if (!isJoined) return
    // Leaves two seconds to read the confirmation. Replacing the entry keeps the back button from
    // returning to an invitation that has been used.
    const timer = setTimeout(() => void navigate('/', { replace: true }), 2000)
    // Without this, leaving the page early would still end in a jump to the start page.
    return () => clearTimeout(timer)
  }, [isJoined, navigate])

  if (isJoined) {
    return (
      <div role="status" className="grid justify-items-center gap-2">
        <CheckCircleIcon aria-hidden weight="fill" className="size-10 text-success" />
        <p className="font-medium">已成功加入工作区！</p>
        <p className="text-muted-foreground text-sm">正在跳转…</p>
      </div>
    )
  }
  return (
    <Card className="w-full max-w-md">
      <CardHeader>
        <CardTitle>你被邀请加入工作区</CardTitle>
        <CardDescription>「{name}」</CardDescription>
      </CardHeader>
      <CardContent className="grid gap-4">
        <dl className="divide-y text-sm">
          <Detail name="工作区">{name}</Detail>
          <Detail name="邀请邮箱">{email}</Detail>
          <Detail name="加入角色">{roleLabel(role)}</Detail>
          {end && (
            <Detail name="有效期至">
              <Moment at={end} form="writtenDay" />
            </Detail>
          )}
        </dl>
        <WaysOn token={token} email={email} onJoined={() => setJoined(true)} />
      </CardContent>
    </Card>
  )
}

interface WaysOnProps {
  token: string
  email: string
  onJoined: () => void
}

/**
 * Picks one way on, and the order of the checks matters: messaging apps are turned away whoever is
 * signed in, and the account is compared only once loading is over and a user exists. The hooks
 * stand above the early returns because React needs them in the same order on each render.
 */
function WaysOn({ token, email, onJoined }: WaysOnProps) {
  const { user, loading, signOut } = useAuth()
  const navigate = useNavigate()
  const [isAccepting, setAccepting] = useState(false)
  const goToSignIn = () => void navigate(buildInvitationLoginPath(token))

  if (isInMessagingApp()) {
    return (
      <Alert>
        <AlertTitle>小程序暂不支持接受邀请</AlertTitle>
        <AlertDescription>
          <p>请使用以下方式接受邀请：</p>
          <p>• 在浏览器中打开此邀请链接</p>
          <p>• 或下载Zelmora App后打开</p>
        </AlertDescription>
      </Alert>
    )
  }
  if (loading) return <LoadingIndicator />
  if (!user) return <SignedOutWays token={token} email={email} goToSignIn={goToSignIn} />

  // Upper and lower case do not count. An invitation without an email arrives here as an empty
  // string and so does not match an account that has an address.
  if (user.email.toLowerCase() !== email.toLowerCase()) {
    const switchAccount = async () => {
      // Awaited, so that the sign-in page opens only after the sign-out has finished.
      await signOut()
      goToSignIn()
    }
    return (
      <>
        <p className="text-muted-foreground text-sm">
          当前登录账号（{user.email}）与邀请邮箱不符。
          <br />
          请使用 {email} 账号登录后接受邀请。
        </p>
        <Button onClick={switchAccount}>切换账号登录</Button>
      </>
    )
  }

  const accept = async () => {
    setAccepting(true)
    try {
      // Also reloads the list of workspaces with the joined one as the present one. A failed
      // reload is swallowed there, so an error caught below means that the joining itself failed.
      await acceptInvitation(token)
      onJoined()
      toast('已成功加入工作区', { variant: 'success' })
    } catch (error) {
      reportError(error, { action: '接受邀请' })
    } finally {
      // Enables the button again, so that a failed attempt can be repeated.
      setAccepting(false)
    }
  }
  return (
    <Button size="lg" disabled={isAccepting} onClick={accept}>
      {isAccepting && <LoadingIndicator label="正在加入" />}
      接受邀请，加入工作区
    </Button>
  )
}

/**
 * Where accounts cannot be registered, the text speaks of an assigned account and signing in
 * becomes the main button.
 */
function SignedOutWays({ token, email, goToSignIn }: { token: string; email: string; goToSignIn: () => void }) {
  const navigate = useNavigate()
  const { canRegisterAccount } = clientCapabilities()
  const register = () => {
    const search = `redirect=${encodeURIComponent(joinPath(token))}`
    // The email goes along only when it is known, so that no empty parameter arises. Both values
    // are encoded, as an address may hold a + that would otherwise be read as a space.
    void navigate(`/register?${email ? `email=${encodeURIComponent(email)}&` : ''}${search}`)
  }
  return (
    <>
      <p className="text-muted-foreground text-sm">
        {canRegisterAccount
          ? `请使用邮箱 ${email} 登录或注册以接受邀请。`
          : '请使用管理员预先分配的账号登录后接受邀请。'}
      </p>
      <div className="grid gap-2">
        {canRegisterAccount && <Button onClick={register}>注册新账号接受邀请</Button>}
        <Button variant={canRegisterAccount ? 'outline' : 'default'} onClick={goToSignIn}>
          已有账号，立即登录
        </Button>
      </div>
    </>
  )
}
