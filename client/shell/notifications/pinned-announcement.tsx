/*
 * Shows the pinned announcement as one line above the pages, with a button that closes it for good
 * through usePinnedAnnouncement and a dialog for its whole text. Which announcement is pinned
 * comes from that hook; the component itself keeps just whether the dialog is open.
 */
import { MegaphoneSimpleIcon } from '@phosphor-icons/react/MegaphoneSimple'
import { XIcon } from '@phosphor-icons/react/X'
import { useState } from 'react'
import { Button } from '#client/ui/button.tsx'
import { lazyPart } from '#client/ui/lazy-part.tsx'
import { usePinnedAnnouncement } from './announcements.ts'

/**
 * The dialog's module is imported on demand, since most visits to the line never open it.
 */
const AnnouncementDialog = lazyPart(async () => (await import('./announcement-dialog.tsx')).AnnouncementDialog)

/** A slim line, so that the work below still begins high. A press on it opens the whole text. */
export function PinnedAnnouncement() {
  const { pinned, close } = usePinnedAnnouncement()
  const [isOpen, setOpen] = useState(false)
  // Has to stay below the hooks, which React needs in the same order on each render, with or
  // without an announcement.
  if (!pinned) return null
  const { title, content, created_at: at } = pinned
  return (
    <aside
      aria-label="置顶公告"
      className="flex h-8 shrink-0 items-center gap-1 border-b bg-primary/8 pr-1 text-sm max-md:h-11"
    >
      <button
        type="button"
        onClick={() => setOpen(true)}
        className="focus-ring -outline-offset-2 flex h-full min-w-0 flex-1 items-center gap-2 pl-page-x text-left"
      >
        <MegaphoneSimpleIcon aria-hidden className="size-icon shrink-0 text-primary" />
        <span className="shrink-0 truncate font-medium max-md:shrink">{title}</span>
        <span className="min-w-0 flex-1 truncate text-muted-foreground max-md:hidden">{content}</span>
      </button>
      <Button type="button" variant="ghost" size="icon-sm" aria-label="关闭公告" onClick={close}>
        <XIcon aria-hidden />
      </Button>
      {isOpen && <AnnouncementDialog texts={[{ id: pinned.id, title, content, at }]} onClose={() => setOpen(false)} />}
    </aside>
  )
}
