/** What a phone shell puts on the window before the page loads. */
export interface PhoneBridge {
  readonly platform: 'ios' | 'android'
  readonly preferences: {
    get(key: string): Promise<string | null>
    set(key: string, value: string): Promise<void>
    remove(key: string): Promise<void>
  }
  /** Gives the text of a QR code; rejects with "cancel" in its message when the person closes the camera. */
  readonly scanQrCode?: () => Promise<string>
}

export interface DesktopUpdate {
  readonly version: string
  downloadAndInstall(): Promise<void>
}

/** What the desktop shell puts on the window before the page loads. */
export interface DesktopBridge {
  invoke(command: string, details?: Record<string, unknown>): Promise<unknown>
  readonly updater?: { check(): Promise<DesktopUpdate | null> }
}

declare global {
  interface Window {
    zelmoraPhone?: PhoneBridge
    zelmoraDesktop?: DesktopBridge
    __ZELM_DESKTOP_DEBUG__?: boolean
  }
}

export const phoneBridge = (): PhoneBridge | undefined => globalThis.window?.zelmoraPhone
export const desktopBridge = (): DesktopBridge | undefined => globalThis.window?.zelmoraDesktop

export const hasNativeBridge = (): boolean => phoneBridge() !== undefined
