import { phoneBridge } from '#client/core/platform/bridges.ts'
import { addressBefore, canStepBack } from '../address.tsx'
import { usePageAssistantDockStore } from '../assistant/dock-store.ts'

/**
 * Closes what lies on top of the page, and tells whether there was anything. Every overlay closes by Escape, the topmost
 * first, and asks about typed text before.
 */
function closeTopmost(): boolean {
  const assistant = usePageAssistantDockStore.getState()
  const press = new KeyboardEvent('keydown', { key: 'Escape', bubbles: true, cancelable: true })
  const isHeard = !(document.activeElement ?? document.body).dispatchEvent(press)
  if (!isHeard && assistant.open) assistant.setOpen(false)
  return isHeard || assistant.open
}

/** The sign-in page lets whoever is signed in pass: a step back would end where it began. */
const isEntrance = (pathname: string | undefined) => pathname === '/' || pathname === '/auth'

/** A phone's own button or gesture for the way back. */
function stepBack(leaveApp: () => unknown): void {
  if (closeTopmost()) return
  if (canStepBack() && !isEntrance(addressBefore()?.pathname)) window.history.back()
  else leaveApp()
}

interface CloseWatcher extends EventTarget {
  destroy(): void
}
declare const window: Window & typeof globalThis & { CloseWatcher?: new () => CloseWatcher }

const overlays = ['dialog', 'alertdialog', 'menu', 'listbox'].map((role) => `[role=${role}][data-state=open]`).join()

const isCovered = () => usePageAssistantDockStore.getState().open || document.querySelector(overlays) !== null

/** In Android's browser the gesture leaves the page, unless something says that it can be closed. */
export function onCloseGesture(close: () => void): (() => void) | undefined {
  if (!window.CloseWatcher) return undefined
  const watcher = new window.CloseWatcher()
  watcher.addEventListener('close', close)
  return () => watcher.destroy()
}

function watchGesture(): void {
  let forget: (() => void) | undefined
  const follow = () => {
    if (isCovered()) {
      forget ??= onCloseGesture(() => {
        forget = undefined
        closeTopmost()
        follow()
      })
    } else {
      forget?.()
      forget = undefined
    }
  }
  // Overlays stand at the end of the document.
  new MutationObserver(follow).observe(document.body, { childList: true })
  usePageAssistantDockStore.subscribe(follow)
}

/** Back, by button or gesture, closes what lies on top before it leaves a page. */
export function followStepBack(): void {
  const button = phoneBridge()?.backButton
  if (button) button.onPress(() => stepBack(() => button.leaveApp()))
  else watchGesture()
}
