import { createContext, type ReactNode, useContext, useEffect, useMemo, useState } from 'react'
import { useStore } from 'zustand'
import { keepConverted } from '#client/ui/script-walker.ts'
import { whenIdle } from '#client/ui/when-idle.ts'
import { authStore } from '../auth/session.ts'
import { appLogger } from '../logger.ts'
import { isUsSite } from '../sites.ts'
import { readStored, writeStored } from '../storage.ts'
import { pushPreference } from './save.ts'

const KEY = 'zelm-script-variant'
const RETRY_AFTER = 10_000

export type ScriptVariant = 'simplified' | 'traditional'

export interface ScriptConversion {
  variant: ScriptVariant
  setVariant: (variant: ScriptVariant) => void
  toggleVariant: () => void
  /** The dictionaries are here, so a switch takes effect at once. */
  isReady: boolean
  /** Fetches the dictionaries for somebody who is about to choose. */
  prepare: () => void
  isTraditional: boolean
  initError: string | null
}

const storedVariant = (): ScriptVariant => (readStored(KEY) === 'traditional' ? 'traditional' : 'simplified')

const SYNCED = 'zelm:preferences-script-synced'

/** Each device keeps its own choice; one that has none yet begins with the one that the user made elsewhere. */
export function adoptScriptVariant(elsewhere: ScriptVariant | undefined): void {
  if (!elsewhere || readStored(KEY)) return
  writeStored(KEY, elsewhere)
  window.dispatchEvent(new Event(SYNCED))
}

type Convert = (text: string) => string

let converter: Promise<Convert> | undefined

/** Half a megabyte of dictionaries, kept once loaded; after a failure the next call tries again. */
export function loadScriptConverter(): Promise<Convert> {
  converter ??= import('opencc-js/cn2t').then(({ Converter }) => Converter({ from: 'cn', to: 'tw' }))
  converter.catch(() => {
    converter = undefined
  })
  return converter
}

/** Where each megabyte may cost something, nothing is fetched that may never be used. */
function isMetered(): boolean {
  const { connection } = navigator as { connection?: { saveData?: boolean; type?: string } }
  return connection?.saveData === true || connection?.type === 'cellular'
}

function useScriptVariantEngine(): ScriptConversion {
  const [variant, setState] = useState(storedVariant)
  const [convert, setConvert] = useState<Convert | null>(null)
  const [initError, setInitError] = useState<string | null>(null)
  const [isExpected, setExpected] = useState(false)
  const isTraditional = variant === 'traditional'
  const isNeeded = isTraditional || isExpected
  // The sign-in page stays light for those who need no other characters.
  const isWorking = useStore(authStore, ({ user }) => user !== null)

  useEffect(() => {
    if (convert || !(isNeeded || (isWorking && !isMetered()))) return
    let isWanted = true
    let nextTry: ReturnType<typeof setTimeout> | undefined
    const load = () =>
      loadScriptConverter().then(
        (loaded) => {
          if (!isWanted) return
          setConvert(() => loaded)
          setInitError(null)
        },
        (error: unknown) => {
          appLogger.error('[Script] Failed to load the converter', error)
          if (!isWanted) return
          setInitError(error instanceof Error ? error.message : String(error))
          nextTry = setTimeout(load, RETRY_AFTER)
        },
      )
    const cancel = isNeeded ? void load() : whenIdle(load, 'rarely-used')
    return () => {
      isWanted = false
      clearTimeout(nextTry)
      cancel?.()
    }
  }, [convert, isNeeded, isWorking])

  useEffect(() => {
    const follow = () => setState(storedVariant())
    const followOtherWindows = ({ key }: StorageEvent) => key === KEY && follow()
    window.addEventListener(SYNCED, follow)
    window.addEventListener('storage', followOtherWindows)
    return () => {
      window.removeEventListener(SYNCED, follow)
      window.removeEventListener('storage', followOtherWindows)
    }
  }, [])

  useEffect(() => {
    const chinese = isTraditional ? 'zh-TW' : 'zh-CN'
    document.documentElement.lang = isUsSite() ? 'en-US' : chinese
    document.documentElement.dataset.scriptVariant = variant
  }, [variant, isTraditional])

  useEffect(() => (isTraditional && convert ? keepConverted(convert) : undefined), [isTraditional, convert])

  return useMemo(() => {
    const setVariant = (next: ScriptVariant) => {
      setState(next)
      if (writeStored(KEY, next)) pushPreference('script_variant', next, 'script variant')
      else appLogger.warn('[Script] The choice lasts only as long as this page')
    }
    return {
      variant,
      setVariant,
      toggleVariant: () => setVariant(isTraditional ? 'simplified' : 'traditional'),
      isReady: convert !== null,
      prepare: () => setExpected(true),
      isTraditional,
      initError,
    }
  }, [variant, isTraditional, convert, initError])
}

const ScriptConversionContext = createContext<ScriptConversion | null>(null)

/** Shows every screen in the characters that the user reads; the outermost element of the client. */
export function ScriptConversionBootstrap({ children }: { children: ReactNode }) {
  return <ScriptConversionContext value={useScriptVariantEngine()}>{children}</ScriptConversionContext>
}

export function useScriptConversion(): ScriptConversion {
  const value = useContext(ScriptConversionContext)
  if (!value) throw new Error('useScriptConversion must be used within ScriptConversionBootstrap')
  return value
}
