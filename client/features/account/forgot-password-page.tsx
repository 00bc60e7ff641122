/*
 * Asks for an email address and requests a link for resetting the password. A submit first passes
 * a rough check of the address, then calls the service; success replaces the form with a notice,
 * and failure leaves the form standing for another try. The notice does not say whether the
 * address is registered.
 */
import { EnvelopeSimpleIcon } from '@phosphor-icons/react/EnvelopeSimple'
import { type FormEvent, useState } from 'react'
import { Link } from 'react-router'
import { useFieldProblem } from '#client/core/errors/use-field-problem.ts'
import { call } from '#client/core/request/call.ts'
import { Alert, AlertDescription } from '#client/ui/alert.tsx'
import { Button } from '#client/ui/button.tsx'
import { Field } from '#client/ui/field.tsx'
import { Input } from '#client/ui/input.tsx'
import { toast } from '#client/ui/toaster.tsx'
import { passwordsApi } from '#domain/account/api.ts'
import { looksLikeEmail } from './email-input.tsx'
import { EntryLayout, entryLink } from './entry-layout.tsx'

export default function ForgotPasswordPage() {
  const [email, setEmail] = useState('')
  const [isSending, setSending] = useState(false)
  const [isSent, setSent] = useState(false)
  const { refuse, forget, errorAt, toldAt } = useFieldProblem<'email'>()

  const submit = async (event: FormEvent) => {
    event.preventDefault()
    // The form has noValidate, so the browser blocks nothing and this check is what stops an empty
    // or malformed address. The problem is shown at the field and no request is sent.
    if (!looksLikeEmail(email)) return refuse('email', '请输入有效的邮箱地址')
    // Clears the complaint of an earlier try before the new request starts.
    forget()
    setSending(true)
    try {
      await call(passwordsApi.forgot, { body: { email } })
      // Set only after the call has succeeded; nothing here sets it back, so the notice stays
      // until the page is left.
      setSent(true)
    } catch {
      toast('请求失败，请稍后重试', { variant: 'error' })
    } finally {
      // Runs after success and failure alike; without it, a failed request would leave the button
      // disabled.
      setSending(false)
    }
  }

  return (
    <EntryLayout title="找回密码" subtitle="输入注册邮箱，我们会发送重置链接。">
      {isSent ? (
        <Alert>
          <EnvelopeSimpleIcon aria-hidden />
          <AlertDescription>如果该邮箱已注册，重置链接将很快发送到你的邮箱，请检查收件箱和垃圾邮件。</AlertDescription>
        </Alert>
      ) : (
        <form onSubmit={submit} className="grid gap-4" noValidate>
          <Field label="邮箱" htmlFor="email" error={errorAt('email')}>
            <Input
              {...toldAt('email')}
              id="email"
              type="email"
              autoComplete="username"
              placeholder="请输入邮箱地址"
              required
              value={email}
              onChange={(event) => setEmail(event.target.value)}
            />
          </Field>
          <Button type="submit" size="lg" disabled={isSending}>
            {isSending ? '发送中…' : '发送重置链接'}
          </Button>
        </form>
      )}
      <Link to="/auth" className={`justify-self-center text-sm ${entryLink}`}>
        返回登录
      </Link>
    </EntryLayout>
  )
}
