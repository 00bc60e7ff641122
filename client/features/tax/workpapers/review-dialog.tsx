/*
 * Frames the review of one workpaper in a dialog that is open for as long as it is mounted, so the
 * caller closes it by no longer rendering it. The query result goes to ListState, and the children
 * function turns the review into content, typed by whatever shape the caller read.
 */
import type { ReactNode } from 'react'
import { Button } from '#client/ui/button.tsx'
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '#client/ui/dialog.tsx'
import { type Asked, ListState } from '#client/ui/list-state.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'

interface ReviewDialogProps<Review> {
  description: string
  review: Asked<Review>
  onClose: () => void
  children: (review: Review) => ReactNode
}

/**
 * The comma in the type parameter keeps a .tsx parser from taking it for a JSX tag.
 */
export const ReviewDialog = <Review,>({ description, review, onClose, children }: ReviewDialogProps<Review>) => (
  <Dialog open onOpenChange={onClose}>
    <DialogContent>
      <DialogHeader>
        <DialogTitle>底稿审阅详情</DialogTitle>
        <DialogDescription>{description}</DialogDescription>
      </DialogHeader>
      <div className="grid gap-4 text-sm">
        <ListState list={review} what="工作底稿" loading={<LoadingIndicator className="py-8" tone="primary" />}>
          {children}
        </ListState>
      </div>
      <DialogFooter>
        <Button type="button" variant="outline" onClick={onClose}>
          关闭
        </Button>
      </DialogFooter>
    </DialogContent>
  </Dialog>
)
