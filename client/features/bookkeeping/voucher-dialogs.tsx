import { useId, useState } from 'react'
import {
  AlertDialog,
  AlertDialogCancel,
  AlertDialogContent,
  AlertDialogDescription,
  AlertDialogFooter,
  AlertDialogHeader,
  AlertDialogTitle,
} from '#client/ui/alert-dialog.tsx'
import { Button } from '#client/ui/button.tsx'
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '#client/ui/dialog.tsx'
import { Label } from '#client/ui/label.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { Textarea } from '#client/ui/textarea.tsx'

interface VoucherDialogProps {
  open: boolean
  onClose: () => void
  isPending: boolean
}

interface DeleteVoucherDialogProps extends VoucherDialogProps {
  entryNumber: string
  onConfirm: () => void
}

/** Stays open until the answer has come: a refusal then still has its dialog. */
export const DeleteVoucherDialog = ({ open, onClose, isPending, entryNumber, onConfirm }: DeleteVoucherDialogProps) => (
  <AlertDialog open={open} onOpenChange={(next) => !next && onClose()}>
    <AlertDialogContent>
      <AlertDialogHeader>
        <AlertDialogTitle>确认删除</AlertDialogTitle>
        <AlertDialogDescription>
          确定要删除凭证 <strong className="text-foreground">{entryNumber}</strong> 吗？此操作无法撤销。
        </AlertDialogDescription>
      </AlertDialogHeader>
      <AlertDialogFooter>
        <AlertDialogCancel>取消</AlertDialogCancel>
        <Button type="button" variant="destructive" disabled={isPending} onClick={onConfirm}>
          {isPending ? (
            <>
              <LoadingIndicator label="正在删除" />
              删除中...
            </>
          ) : (
            '确认删除'
          )}
        </Button>
      </AlertDialogFooter>
    </AlertDialogContent>
  </AlertDialog>
)

interface RejectVoucherDialogProps extends VoucherDialogProps {
  description: string
  onConfirm: (reason: string) => void
}

export const RejectVoucherDialog = ({ open, onClose, ...props }: RejectVoucherDialogProps) => (
  <Dialog open={open} onOpenChange={(next) => !next && onClose()}>
    <DialogContent>
      <ReasonForm onClose={onClose} {...props} />
    </DialogContent>
  </Dialog>
)

function ReasonForm({ onClose, isPending, description, onConfirm }: Omit<RejectVoucherDialogProps, 'open'>) {
  const id = useId()
  const [reason, setReason] = useState('')
  return (
    <>
      <DialogHeader>
        <DialogTitle>拒绝凭证</DialogTitle>
        <DialogDescription>{description}</DialogDescription>
      </DialogHeader>
      <div className="grid gap-1.5">
        <Label htmlFor={id}>拒绝原因</Label>
        <Textarea
          id={id}
          rows={4}
          placeholder="请输入拒绝原因..."
          value={reason}
          onChange={(event) => setReason(event.target.value)}
        />
      </div>
      <DialogFooter>
        <Button type="button" variant="outline" onClick={onClose}>
          取消
        </Button>
        <Button
          type="button"
          variant="destructive"
          disabled={isPending || reason.trim() === ''}
          onClick={() => onConfirm(reason)}
        >
          {isPending ? (
            <>
              <LoadingIndicator label="正在处理" />
              处理中...
            </>
          ) : (
            '确认拒绝'
          )}
        </Button>
      </DialogFooter>
    </>
  )
}
