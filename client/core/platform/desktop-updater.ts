import { useEffect } from 'react'
import { dismissToast, type ToastOptions, toast } from '#client/ui/toaster.tsx'
import { isAgentStreamActive, onAgentStreamActivityChange } from '../agent-activity.ts'
import { type DesktopUpdate, desktopBridge } from './bridges.ts'
import { detectPlatform } from './platform.ts'

const firstCheck = 60_000
const checkEvery = 6 * 3600 * 1000

/** Offers newer versions of the desktop application until the returned function is called. */
export function watchForUpdates(): () => void {
  let pending: DesktopUpdate | null = null
  let offered = ''
  let isOver = false
  let message = ''

  /** In place of the last message. Under its id a new one would go with it: a pressed button closes its message late. */
  const say = (title: string, options: ToastOptions) => {
    if (message) dismissToast(message)
    message = crypto.randomUUID()
    toast(title, { duration: Number.POSITIVE_INFINITY, id: message, ...options })
  }

  const install = async (update: DesktopUpdate) => {
    pending = null
    try {
      await update.downloadAndInstall()
      // There the installer takes over by itself.
      if (isOver || detectPlatform().desktopOs === 'windows') return
      const description = `已更新到 ${update.version}，重新启动应用后生效。`
      say('更新已安装', { description, variant: 'success' })
    } catch (error) {
      if (isOver) return
      say('更新失败', {
        variant: 'error',
        description: `${error instanceof Error ? error.message : String(error)}。可以稍后重试。`,
        action: { label: '重试', onClick: () => void install(update) },
        cancelLabel: '稍后',
      })
    }
  }

  const offer = () => {
    const update = pending
    // An update would cut the agent's running task short.
    if (!update || update.version === offered || isAgentStreamActive()) return
    offered = update.version
    say(`发现新版本 ${update.version}`, {
      description: '更新会下载并安装，应用随后会重新启动。正在执行的任务建议等它结束后再更新。',
      action: { label: '立即更新', onClick: () => void install(update) },
      cancelLabel: '稍后',
    })
  }

  const check = async () => {
    const found = await desktopBridge()
      ?.updater?.check()
      .catch(() => null)
    if (isOver || !found) return
    pending = found
    offer()
  }

  const unsubscribe = onAgentStreamActivityChange(offer)
  const first = setTimeout(check, firstCheck)
  const regular = setInterval(check, checkEvery)
  return () => {
    isOver = true
    unsubscribe()
    clearTimeout(first)
    clearInterval(regular)
  }
}

export function useDesktopUpdater(): void {
  useEffect(() => (detectPlatform().updater ? watchForUpdates() : undefined), [])
}
