import { XIcon } from '@phosphor-icons/react/X'
import { Button } from '#client/ui/button.tsx'
import { Dialog, DialogContent, DialogHeader, DialogTitle } from '#client/ui/dialog.tsx'
import type { Details } from './use-details.tsx'

/** Beside the conversation, so that both can be read. */
export const DetailsPanel = ({ details: { title, closing, content, close } }: { details: Details }) => (
  <aside aria-label={title} className="flex w-100 shrink-0 flex-col border-l bg-sidebar/60">
    <header className="flex shrink-0 items-center border-b bg-background py-1.5 pr-2 pl-4">
      <h3 className="min-w-0 flex-1 truncate font-semibold text-sm">{title}</h3>
      <Button type="button" variant="ghost" size="icon-sm" aria-label={closing} title={closing} onClick={close}>
        <XIcon aria-hidden />
      </Button>
    </header>
    <div className="min-h-0 flex-1 overflow-y-auto overscroll-contain p-3">{content}</div>
  </aside>
)

/** Where there is no room beside the conversation. */
export const DetailsDialog = ({ details: { title, content, close } }: { details: Details }) => (
  <Dialog open onOpenChange={close}>
    <DialogContent aria-describedby={undefined}>
      <DialogHeader>
        <DialogTitle>{title}</DialogTitle>
      </DialogHeader>
      {content}
    </DialogContent>
  </Dialog>
)
