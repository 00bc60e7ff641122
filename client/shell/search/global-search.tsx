/*
 * Mounts the search for the shell and opens or closes it on window events and on Ctrl or Cmd with
 * K. Which form appears, dialog or phone overlay, depends on useIsMobile; both take the same two
 * props, so the state here serves either.
 */
import { useEffect, useState } from 'react'
import { lazyPart } from '#client/ui/lazy-part.tsx'
import { useIsMobile } from '#client/ui/use-is-mobile.ts'

const GlobalSearchDialog = lazyPart(async () => (await import('./global-search-dialog.tsx')).default)
const MobileSearchOverlay = lazyPart(async () => (await import('./mobile-search-overlay.tsx')).default)

/** Listens for the search from everywhere in the shell; the dialog itself comes with its first opening. */
export function GlobalSearch() {
  const [isOpen, setOpen] = useState(false)
  const [wasOpened, setOpened] = useState(false)
  // Never set back, so the closed search stays mounted and can finish closing and hand back the
  // focus.
  if (isOpen && !wasOpened) setOpened(true)

  useEffect(() => {
    const open = () => setOpen(true)
    const toggle = (event: KeyboardEvent) => {
      if (event.key !== 'k' || !(event.metaKey || event.ctrlKey)) return
      // Keeps the browser from using the same keys for itself.
      event.preventDefault()
      setOpen((shown) => !shown)
    }
    const close = () => setOpen(false)
    window.addEventListener('global-search:open', open)
    window.addEventListener('global-search:close', close)
    document.addEventListener('keydown', toggle)
    return () => {
      window.removeEventListener('global-search:open', open)
      window.removeEventListener('global-search:close', close)
      document.removeEventListener('keydown', toggle)
    }
  }, [])

  const Search = useIsMobile() ? MobileSearchOverlay : GlobalSearchDialog
  return wasOpened && <Search open={isOpen} onOpenChange={setOpen} />
}
