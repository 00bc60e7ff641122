/*
 * Changes the password of a signed-in user, then signs them out. The three typed values live in
 * local state, and the checks derived from them on each render decide which message shows and
 * whether submitting is possible. A submit runs in a fixed order: change, sign out, success
 * message, emptied fields, close. A user who has forgotten the current password is led to the
 * reset page instead.
 */
import { type FormEvent, useState } from 'react'
import { useNavigate } from 'react-router'
import { useAuth } from '#client/core/auth/auth-provider.tsx'
import { showSuccess } from '#client/core/errors/report.ts'
import { useFieldProblem } from '#client/core/errors/use-field-problem.ts'
import { useWrite } from '#client/core/query/use-write.ts'
import { Button } from '#client/ui/button.tsx'
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '#client/ui/dialog.tsx'
import { Field, FieldError } from '#client/ui/field.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { passwordsApi } from '#domain/account/api.ts'
import { newPasswordProblem, REGISTER_MIN_PASSWORD_LENGTH } from '#domain/account/rules.ts'
import { PasswordInput } from '../password-input.tsx'
import { PasswordStrengthMeter } from './password-strength-meter.tsx'

interface ChangePasswordDialogProps {
  open: boolean
  onClose: () => void
}

export function ChangePasswordDialog({ open, onClose }: ChangePasswordDialogProps) {
  const { signOut } = useAuth()
  const navigate = useNavigate()
  const [current, setCurrent] = useState('')
  const [newPassword, setNewPassword] = useState('')
  const [confirm, setConfirm] = useState('')
  // Links a `WRONG_PASSWORD` refusal to the current-password field: `refusedAt` goes to the write
  // as its failure handler, while `errorAt` and `toldAt` supply that field's error and input
  // props.
  const { refusedAt, forget, errorAt, toldAt } = useFieldProblem<'current-password'>()
  const change = useWrite(passwordsApi.change, {
    action: '修改密码',
    tellFailure: refusedAt('current-password', 'WRONG_PASSWORD'),
  })
  // An empty confirmation doesn't count as a mismatch, so no error appears before the user has
  // started on that field.
  const differs = confirm !== '' && confirm !== newPassword
  const isLong = newPassword.length >= REGISTER_MIN_PASSWORD_LENGTH
  // Rules are checked only once the minimum length is reached. Until then `problem` is undefined,
  // and the strength meter shows in place of an error while the user is still typing.
  const problem = isLong ? newPasswordProblem(newPassword) : undefined
  // `isLong` also excludes two empty passwords, which would otherwise count as matching. A short
  // password has no `problem` but is still incomplete, so both conditions are needed.
  const isComplete = current !== '' && isLong && !problem && confirm === newPassword

  // Rejects when a step fails, and the form's handler swallows that rejection. Everything after
  // the failed step is skipped, so a refused change leaves the user signed in, with the dialog
  // open and the typed values kept for another try.
  const submit = async (event: FormEvent) => {
    event.preventDefault()
    if (!isComplete) return
    // Drops the refusal of the previous attempt before the new one is sent.
    forget()
    // Must be awaited before signing out: the session may end only once the change has succeeded.
    await change.mutateAsync({ body: { current_password: current, new_password: newPassword } })
    await signOut()
    showSuccess('密码修改成功')
    // Removes the passwords from component state, which can outlive the open dialog.
    for (const clear of [setCurrent, setNewPassword, setConfirm]) clear('')
    onClose()
  }
  // Closes first, so the dialog doesn't stay open over the page navigated to.
  const resetByMail = () => {
    onClose()
    void navigate('/forgot-password')
  }

  return (
    <Dialog open={open} onOpenChange={(next) => next || onClose()}>
      <DialogContent className="sm:max-w-md">
        <DialogHeader>
          <DialogTitle>修改密码</DialogTitle>
          <DialogDescription>请输入当前密码和新密码</DialogDescription>
        </DialogHeader>
        <form onSubmit={(event) => void submit(event).catch(() => undefined)} className="grid gap-4">
          <Field label="当前密码" htmlFor="current-password" error={errorAt('current-password')}>
            <PasswordInput
              {...toldAt('current-password')}
              id="current-password"
              autoComplete="current-password"
              placeholder="请输入当前密码"
              value={current}
              onChange={(event) => setCurrent(event.target.value)}
            />
          </Field>
          <Field label="新密码" htmlFor="new-password">
            <PasswordInput
              id="new-password"
              autoComplete="new-password"
              placeholder="至少8位，包含字母和数字"
              value={newPassword}
              aria-invalid={problem !== undefined}
              aria-describedby={problem && 'new-password-problem'}
              onChange={(event) => setNewPassword(event.target.value)}
            />
            {problem ? (
              <FieldError id="new-password-problem">{problem}</FieldError>
            ) : (
              <PasswordStrengthMeter password={newPassword} />
            )}
          </Field>
          <Field label="确认新密码" htmlFor="confirm-password">
            <PasswordInput
              id="confirm-password"
              autoComplete="new-password"
              placeholder="请再次输入新密码"
              aria-invalid={differs}
              aria-describedby={differs ? 'confirm-problem' : undefined}
              value={confirm}
              onChange={(event) => setConfirm(event.target.value)}
            />
            {differs && <FieldError id="confirm-problem">两次密码不一致</FieldError>}
          </Field>
          <p className="text-muted-foreground text-sm">
            忘记当前密码？{' '}
            <Button type="button" variant="link" className="h-auto px-0" onClick={resetByMail}>
              通过邮箱重置
            </Button>
          </p>
          <DialogFooter>
            <Button type="button" variant="outline" disabled={change.isPending} onClick={onClose}>
              取消
            </Button>
            <Button type="submit" disabled={!isComplete || change.isPending}>
              {change.isPending && <LoadingIndicator label="正在修改" />}
              确认修改
            </Button>
          </DialogFooter>
        </form>
      </DialogContent>
    </Dialog>
  )
}
