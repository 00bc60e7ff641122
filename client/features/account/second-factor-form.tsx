/*
 * Takes a one-time or recovery code, sends it with the `token` prop to `verifyMfa`, and tells the
 * owner the outcome through callbacks. Typed text reaches `code` already cleaned by
 * `SecondFactorInput`, and `isSecondFactor` decides whether it may be sent. An attempt calls
 * `onSubmit` first, then ends either in `onRefused` with an emptied field or in `onVerified`.
 */
import { ShieldCheckIcon } from '@phosphor-icons/react/ShieldCheck'
import { type FormEvent, useState } from 'react'
import { useAuth } from '#client/core/auth/auth-provider.tsx'
import { Alert, AlertDescription, AlertTitle } from '#client/ui/alert.tsx'
import { Button } from '#client/ui/button.tsx'
import { errorIdOf, Field } from '#client/ui/field.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { toast } from '#client/ui/toaster.tsx'
import { isSecondFactor } from '#domain/account/second-factor.ts'
import { ownWords } from '#domain/failures.ts'
import { SecondFactorInput } from './second-factor-input.tsx'

interface SecondFactorFormProps {
  token: string
  /** Before the code is checked: from here on the form's owner decides where a signed-in user goes. */
  onSubmit?: () => void
  /**
   * Runs after an error from `verifyMfa`, so an owner that changed something in `onSubmit` can
   * take it back before the next attempt.
   */
  onRefused?: () => void
  onVerified: () => Promise<void>
}

const fieldId = 'second-factor'

export function SecondFactorForm({ token, onSubmit, onRefused, onVerified }: SecondFactorFormProps) {
  const { verifyMfa } = useAuth()
  const [code, setCode] = useState('')
  const [isSubmitting, setSubmitting] = useState(false)
  const [problem, setProblem] = useState('')

  const submit = async (event: FormEvent) => {
    event.preventDefault()
    // Repeats the button's condition, so a second submit during a pending check sends nothing.
    if (isSubmitting || !isSecondFactor(code)) return
    setSubmitting(true)
    setProblem('')
    onSubmit?.()
    const { error, replacement_backup_code: replacement } = await verifyMfa(token, code)
    // Shown before `onVerified`, which may take the user elsewhere, and with no time limit,
    // because the code is displayed only this once.
    if (replacement) {
      const text = `新的备用恢复码（仅显示一次）：${replacement}。请立即保存，旧恢复码已失效。`
      toast(text, { variant: 'success', duration: Number.POSITIVE_INFINITY })
    }
    if (error) {
      setSubmitting(false)
      setCode('')
      onRefused?.()
      // Only the exact message "Invalid code" gets the retry wording; other errors are worded by
      // `ownWords`.
      setProblem(error.message === 'Invalid code' ? '验证码错误，请重试' : ownWords(error))
      document.getElementById(fieldId)?.focus()
      return
    }
    // `isSubmitting` stays true here, so the button remains disabled while the owner moves the
    // user on.
    await onVerified()
  }

  return (
    <form onSubmit={submit} className="grid gap-4">
      <Alert>
        <ShieldCheckIcon aria-hidden />
        <AlertTitle>打开验证器 App</AlertTitle>
        <AlertDescription>Google Authenticator / Microsoft Authenticator / 腾讯身份验证器 等均可</AlertDescription>
      </Alert>
      <Field label="动态验证码或恢复码" htmlFor={fieldId} error={problem}>
        <SecondFactorInput
          id={fieldId}
          aria-invalid={problem !== ''}
          aria-describedby={`${errorIdOf(fieldId)} second-factor-help`}
          value={code}
          onChange={setCode}
        />
        <p id="second-factor-help" className="text-muted-foreground text-xs">
          输入验证器显示的 6 位动态码，或分组显示的备用恢复码
        </p>
      </Field>
      <Button type="submit" size="lg" disabled={isSubmitting || !isSecondFactor(code)}>
        {isSubmitting && <LoadingIndicator label="正在验证" />}
        验证并登录
      </Button>
    </form>
  )
}
