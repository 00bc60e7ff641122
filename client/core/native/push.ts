import { useEffect } from 'react'
import { createStore } from 'zustand/vanilla'
import { pushTokensApi } from '#domain/notifications/api.ts'
import { appLogger } from '../logger.ts'
import { type PushBridge, phoneBridge } from '../platform/bridges.ts'
import { call } from '../request/call.ts'

/** What the push says that somebody has tapped, until a screen has opened it. */
export const tappedPush = createStore<{ data: unknown }>(() => ({ data: null }))

let isListening = false

/** At once: a tap may have started the app, and the registration takes its time or fails. */
function listenForTaps(push: PushBridge): void {
  if (isListening) return
  isListening = true
  push.on('tapped', (data) => tappedPush.setState({ data }))
}

/** The token under which this phone gets pushes for the present user. */
let registered: string | null = null

async function requestPushToken(push: PushBridge): Promise<string | null> {
  const known = await push.readPermission()
  const permission = known === 'undecided' ? await push.askPermission() : known
  if (permission !== 'granted') {
    appLogger.warn(`[Push] Permission not granted: ${permission}`)
    return null
  }
  return new Promise((resolve, reject) => {
    push.on('registered', resolve)
    push.on('failed', (error) => {
      appLogger.error('[Push] Registration error:', error)
      resolve(null)
    })
    push.register().catch(reject)
  })
}

const nothing = () => undefined

async function register(push: PushBridge, isWanted: () => boolean): Promise<void> {
  try {
    const token = await requestPushToken(push)
    const platform = phoneBridge()?.platform
    if (!token || !platform || !isWanted()) return
    registered = token
    await call(pushTokensApi.register, { body: { token, platform, device_info: { platform, version: 'native' } } })
    // News reaches the screens by other ways; the shell only wants to know that somebody listens.
    push.on('received', nothing)
  } catch (error) {
    appLogger.error('[Push] Setup error:', error)
  }
}

/** In the phone shell, lets the service reach the user while the app is closed. */
export function usePushRegistration(): void {
  useEffect(() => {
    const push = phoneBridge()?.push
    if (!push) return
    let isOver = false
    listenForTaps(push)
    void register(push, () => !isOver)
    return () => {
      isOver = true
    }
  }, [])
}

/** To be called while the session still lives. */
export async function unregisterPush(): Promise<void> {
  tappedPush.setState({ data: null })
  const push = phoneBridge()?.push
  if (!push || !registered) return
  try {
    await call(pushTokensApi.remove, { body: { token: registered }, timeoutMs: 5000 })
    registered = null
    isListening = false
    await push.forgetListeners()
  } catch (error) {
    appLogger.error('[Push] Unregister error:', error)
  }
}
