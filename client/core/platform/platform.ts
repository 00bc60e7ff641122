/*
 * Works out what the client can do where it runs. `detectPlatform` gathers the raw facts from the
 * bridges, the build settings and the user agent, and hands them to `platformCapabilities`, which
 * decides from its inputs alone and can therefore be tested without a window. Nothing is cached,
 * so each call reads the bridges anew.
 */
import { isMacStoreBuild } from '../settings.ts'
import { desktopBridge, phoneBridge } from './bridges.ts'

export type DesktopOs = 'windows' | 'macos' | 'linux' | 'unknown'

export interface PlatformInputs {
  hasDesktopBridge: boolean
  nativePlatform: 'ios' | 'android' | 'web'
  isMacStoreBuild: boolean
  desktopOs: DesktopOs
}

export interface PlatformInfo {
  platform: 'web' | 'desktop' | 'ios' | 'android'
  isPhoneShell: boolean
  desktopOs: DesktopOs | null
  filePicker: 'web' | 'desktop' | 'unavailable'
  documentPicker: 'web' | 'desktop' | 'unavailable'
  barcodeScanner: boolean
  localHarness: boolean
  updater: boolean
  icpFilingKind: 'website' | 'app'
}

export function platformCapabilities(inputs: PlatformInputs): PlatformInfo {
  const isPhoneShell = inputs.nativePlatform !== 'web'
  const isFullDesktop = inputs.hasDesktopBridge && !inputs.isMacStoreBuild
  const platform = inputs.hasDesktopBridge ? 'desktop' : inputs.nativePlatform
  // A phone gets `web` here, yet its `filePicker` is `unavailable`; a Mac store build gets
  // `unavailable` for both.
  const documentPicker = isFullDesktop ? 'desktop' : inputs.isMacStoreBuild ? 'unavailable' : 'web'
  return {
    platform,
    isPhoneShell,
    desktopOs: inputs.hasDesktopBridge ? inputs.desktopOs : null,
    filePicker: isPhoneShell && !isFullDesktop ? 'unavailable' : documentPicker,
    documentPicker,
    barcodeScanner: isPhoneShell,
    localHarness: isFullDesktop,
    updater: isFullDesktop,
    icpFilingKind: platform === 'web' ? 'website' : 'app',
  }
}

/**
 * The first match wins. An iPhone's user agent says "like Mac OS X" and so reads as `macos`, but
 * `platformCapabilities` drops the system where there is no desktop bridge.
 */
export function desktopOsFrom(userAgent: string): DesktopOs {
  if (/windows|win32|win64/i.test(userAgent)) return 'windows'
  if (/macintosh|mac os x|macos/i.test(userAgent)) return 'macos'
  if (/linux|x11/i.test(userAgent)) return 'linux'
  return 'unknown'
}

export const detectPlatform = (): PlatformInfo =>
  platformCapabilities({
    hasDesktopBridge: desktopBridge() !== undefined,
    nativePlatform: phoneBridge()?.platform ?? 'web',
    isMacStoreBuild,
    desktopOs: desktopOsFrom(globalThis.navigator?.userAgent ?? ''),
  })
