type PushPermission = 'undecided' | 'granted' | 'denied'

export interface PushBridge {
  readPermission(): Promise<PushPermission>
  askPermission(): Promise<PushPermission>
  /** Answers by the event `registered`, which carries the phone's token, or by `failed`. */
  register(): Promise<void>
  on(event: 'registered', heard: (token: string) => void): void
  on(event: 'failed' | 'received', heard: (details: unknown) => void): void
  /** Hands on the push's `data`. A tap that started the app waits until somebody listens. */
  on(event: 'tapped', heard: (data: unknown) => void): void
  forgetListeners(): Promise<void>
}

interface AppLinkBridge {
  /** The link by which the app was started, if it was one. */
  launchUrl(): Promise<string | null>
  /** Hears of every later link, until the returned function is called. */
  onOpen(heard: (url: string) => void): () => void
}

interface BackButtonBridge {
  /** Hears of every press, until the returned function is called. The shell itself then does nothing. */
  onPress(heard: () => void): () => void
  leaveApp(): Promise<void>
}

interface StatusBarBridge {
  /** `LIGHT` are light signs, for a dark background. */
  setStyle(style: 'LIGHT' | 'DARK'): Promise<void>
  setBackgroundColor(color: string): Promise<void>
}

export interface Photo {
  base64String?: string
  /** As in `jpeg`. */
  format?: string
}

/** What a phone shell puts on the window before the page loads. */
export interface PhoneBridge {
  readonly platform: 'ios' | 'android'
  /** Scheme under which the shell serves the client to itself, with its colon. */
  readonly pageScheme?: string
  readonly preferences: {
    get(key: string): Promise<string | null>
    set(key: string, value: string): Promise<void>
    remove(key: string): Promise<void>
  }
  /**
   * Gives the text of a QR code, which the back camera recognises without a press; the words stand above and in its
   * frame. Rejects with "cancel" in its message when the person closes the camera.
   */
  readonly scanQrCode?: (words: { instructions: string; inFrame: string }) => Promise<string>
  readonly takePhoto?: (wish: { source: 'camera' | 'photos'; quality: number; allowEditing: boolean }) => Promise<Photo>
  readonly push?: PushBridge
  readonly links?: AppLinkBridge
  readonly statusBar?: StatusBarBridge
  readonly backButton?: BackButtonBridge
}

export interface DesktopUpdate {
  readonly version: string
  downloadAndInstall(): Promise<void>
}

interface DesktopDetails extends Record<string, unknown> {
  /** Hears what the command tells while it runs, always before its reply. */
  onEvent?: (event: unknown) => void
}

/** What the desktop shell puts on the window before the page loads. */
interface DesktopBridge {
  /** Commands for the local agent are called through `local-executor.ts`, which knows what passes each way. */
  invoke(command: string, details?: DesktopDetails): Promise<unknown>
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
