/*
 * Shows one or more announcements in a single dialog: the first gives the title and the time in
 * the header, the others follow below as sections of their own.
 */
import { Dialog, DialogContent, DialogDescription, DialogHeader, DialogTitle } from '#client/ui/dialog.tsx'
import { Moment } from '#client/ui/moment.tsx'

export interface AnnouncementText {
  id: string
  title: string
  content: string
  at: string
}

interface AnnouncementDialogProps {
  /** Those of a day may have come as one notification. */
  texts: readonly AnnouncementText[]
  /**
   * The dialog is open for as long as it is rendered, so whoever renders it must take it away
   * here, or it stays.
   */
  onClose: () => void
}

/** What was announced, to its end. */
export const AnnouncementDialog = ({ texts, onClose }: AnnouncementDialogProps) => {
  const [first, ...others] = texts
  // An empty list has nothing to name the dialog by, so nothing is rendered.
  if (!first) return null
  return (
    <Dialog open onOpenChange={onClose}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>{first.title}</DialogTitle>
          <DialogDescription>
            系统公告 · <Moment at={first.at} form="time" />
          </DialogDescription>
        </DialogHeader>
        <div className="grid gap-4 whitespace-pre-wrap break-words text-body">
          <p>{first.content}</p>
          {others.map(({ id, title, content, at }) => (
            <section key={id} className="grid gap-1 border-t pt-4">
              <h3 className="font-semibold">{title}</h3>
              <Moment at={at} form="time" className="text-muted-foreground text-xs" />
              <p>{content}</p>
            </section>
          ))}
        </div>
      </DialogContent>
    </Dialog>
  )
}
