/*
 * Fetches a one-time code, draws it as an image and waits on a WebSocket for the message that a
 * phone has confirmed it. That message carries the tokens with which the panel completes the
 * sign-in and leaves for the target. Each attempt owns its request, timer and socket, and ends
 * them together on confirmation, expiry or unmount. Expiry and errors offer a button that raises
 * the attempt number, which runs the whole sequence again.
 */
import { CheckCircleIcon } from '@phosphor-icons/react/CheckCircle'
import { toDataURL } from 'qrcode'
import { useEffect, useEffectEvent, useState } from 'react'
import { useNavigate } from 'react-router'
import { completeSignIn } from '#client/core/auth/session.ts'
import { apiBaseUrl, apiUrl } from '#client/core/settings.ts'
import { Button } from '#client/ui/button.tsx'
import { cn } from '#client/ui/cn.ts'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { type QrLoginCode, qrSignInApi } from '#domain/account/api.ts'
import { QR_LOGIN_PREFIX, QR_LOGIN_SECONDS } from '#domain/account/qr-login.ts'
import { goToSignInTarget, signInRoads } from './sign-in-target.ts'
import { useCountdown } from './use-countdown.ts'

/**
 * An attempt goes from loading to ready, then to confirmed or expired. Error can follow loading,
 * and also confirmed when completing the sign-in fails.
 */
type Status = 'loading' | 'ready' | 'expired' | 'confirmed' | 'error'

/**
 * Omits credentials, so cookies of an existing session are not sent along. An answer outside the
 * 2xx range throws, which the caller turns into the error status.
 */
async function newCode(signal: AbortSignal): Promise<QrLoginCode> {
  const response = await fetch(apiUrl(qrSignInApi.initiate.path), { method: 'POST', credentials: 'omit', signal })
  if (!response.ok) throw new Error(`no code: ${response.status}`)
  return response.json()
}

/**
 * Replacing just the leading "http" serves both schemes: http becomes ws, and https becomes wss
 * because its "s" is left in place. URLSearchParams escapes the channel token.
 */
const socketAddress = ({ qrToken, channelToken }: QrLoginCode): string =>
  `${apiBaseUrl.replace(/^http/, 'ws')}/ws/qr_${qrToken}?${new URLSearchParams({ channelToken })}`

interface Confirmation {
  accessToken: string
  refreshToken: string
}

/**
 * Accepts a message only with the right type and both tokens non-empty. Broken JSON ends in the
 * catch, and a JSON null is stopped by the optional chaining; both give undefined.
 */
function confirmationIn(text: unknown): Confirmation | undefined {
  try {
    const message = JSON.parse(String(text))
    const isWhole = message?.type === 'qr_confirmed' && message.accessToken && message.refreshToken
    return isWhole ? message : undefined
  } catch {
    return undefined
  }
}

/**
 * Pads the seconds to two digits: 125 gives 2 minutes and 5 seconds, shown as 2:05.
 */
const clock = (seconds: number): string => `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`

interface QrSignInPanelProps {
  redirectTo?: string
  /** From here on this panel decides where the user goes. */
  onConfirmed?: () => void
}

/** A code that a signed-in phone confirms; the service then sends this computer its own session. */
export function QrSignInPanel({ redirectTo = '/', onConfirmed }: QrSignInPanelProps) {
  const navigate = useNavigate()
  const [attempt, setAttempt] = useState(0)
  const [status, setStatus] = useState<Status>('loading')
  const [image, setImage] = useState('')
  const countdown = useCountdown()

  // As an effect event it sees the latest redirectTo and onConfirmed without making the effect
  // depend on them; a changed prop would otherwise discard the code on screen.
  const enter = useEffectEvent(async (tokens: Confirmation) => {
    // Told before the tokens are used, so the parent can step back before the session changes.
    onConfirmed?.()
    setStatus('confirmed')
    try {
      await completeSignIn(tokens)
      goToSignInTarget(redirectTo, signInRoads(navigate))
    } catch {
      setStatus('error')
    }
  })
  const startCountdown = useEffectEvent(() => countdown.start(QR_LOGIN_SECONDS))

  // biome-ignore lint/correctness/useExhaustiveDependencies: each attempt is a new code
  useEffect(() => {
    const controller = new AbortController()
    const { signal } = controller
    let socket: WebSocket | undefined
    let expiry: ReturnType<typeof setTimeout> | undefined
    // Runs on confirmation, on expiry and as the effect's cleanup, so it may run twice for one
    // attempt; aborting, clearing and closing again does nothing.
    const stop = () => {
      controller.abort()
      clearTimeout(expiry)
      socket?.close()
    }
    const start = async () => {
      setStatus('loading')
      const code = await newCode(signal)
      const drawn = await toDataURL(QR_LOGIN_PREFIX + code.qrToken, { width: 200, margin: 2 })
      // Drawing the image does not listen to the signal. Without this check an unmount during the
      // drawing would still leave a timer and a socket behind, created after the cleanup had run.
      if (signal.aborted) return
      setImage(drawn)
      setStatus('ready')
      startCountdown()
      expiry = setTimeout(() => {
        // Closes the socket before showing the expiry, so a late confirmation cannot sign in from
        // an expired code.
        stop()
        setStatus('expired')
      }, QR_LOGIN_SECONDS * 1000)
      socket = new WebSocket(socketAddress(code))
      socket.addEventListener(
        'message',
        ({ data }) => {
          const tokens = confirmationIn(data)
          // Other messages are ignored and the socket keeps waiting.
          if (!tokens) return
          stop()
          void enter(tokens)
        },
        { signal },
      )
    }
    // Aborting also rejects the pending request; that is an ordinary end and must not show as an
    // error.
    start().catch(() => signal.aborted || setStatus('error'))
    return stop
  }, [attempt])

  // Both states keep the last image, faded, under the refresh button; if the first request fails
  // there is no image yet.
  const isOver = status === 'expired' || status === 'error'
  return (
    <div className="grid justify-items-center gap-3">
      <p className="text-muted-foreground text-sm">用手机 APP 或小程序扫码登录</p>
      <div className="relative flex size-52 items-center justify-center overflow-hidden rounded-card border bg-card">
        {status === 'loading' && <LoadingIndicator size="large" tone="muted" />}
        {(status === 'ready' || isOver) && image && (
          <img src={image} alt="扫码登录" className={cn('size-50 rounded-card', isOver && 'opacity-15')} />
        )}
        {status === 'confirmed' && (
          <div role="status" className="grid justify-items-center gap-2">
            <CheckCircleIcon aria-hidden weight="fill" className="size-10 text-success" />
            登录成功
          </div>
        )}
        {isOver && (
          <div className="absolute inset-0 flex flex-col items-center justify-center gap-3">
            <p role="alert" className="font-medium text-sm">
              {status === 'expired' ? '二维码已过期' : '加载失败'}
            </p>
            <Button type="button" size="sm" onClick={() => setAttempt(attempt + 1)}>
              刷新二维码
            </Button>
          </div>
        )}
      </div>
      <p className="h-5 text-muted-foreground text-sm tabular-nums">
        {status === 'ready' && countdown.left > 0 && `${clock(countdown.left)} 后过期`}
      </p>
    </div>
  )
}
