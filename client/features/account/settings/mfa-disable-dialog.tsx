import { type FormEvent, useState } from 'react'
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
import { toast } from '#client/ui/toaster.tsx'
import { CodeInput, isWholeCode } from '../code-input.tsx'
import { useMfaDisable } from './use-mfa.ts'

export function MfaDisableDialog({ open, onClose }: { open: boolean; onClose: () => void }) {
  const [code, setCode] = useState('')
  const disable = useMfaDisable()

  const close = () => {
    setCode('')
    onClose()
  }
  const submit = (event: FormEvent) => {
    event.preventDefault()
    if (!isWholeCode(code) || disable.isPending) return
    disable.mutate(code, {
      onSuccess: () => {
        toast('MFA 已关闭', { variant: 'success' })
        close()
      },
    })
  }
  return (
    <AlertDialog open={open} onOpenChange={(next) => next || close()}>
      <AlertDialogContent className="sm:max-w-md">
        <AlertDialogHeader>
          <AlertDialogTitle>关闭两步验证</AlertDialogTitle>
          <AlertDialogDescription>关闭后账户安全性将降低。请输入当前验证码确认操作。</AlertDialogDescription>
        </AlertDialogHeader>
        <form onSubmit={submit} className="grid gap-4">
          <CodeInput aria-label="验证码" autoFocus placeholder="输入 6 位动态码" value={code} onChange={setCode} />
          <AlertDialogFooter>
            <AlertDialogCancel type="button">取消</AlertDialogCancel>
            <Button type="submit" variant="destructive" disabled={!isWholeCode(code) || disable.isPending}>
              {disable.isPending ? '关闭中...' : '确认关闭'}
            </Button>
          </AlertDialogFooter>
        </form>
      </AlertDialogContent>
    </AlertDialog>
  )
}
