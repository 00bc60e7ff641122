/*
 * Registers an account in two steps within one component: the form collects the details and asks
 * for a code, then the second view takes that code and finishes. useRegisterFlow holds the values,
 * the current step and the requests, while this page supplies the validation, the messages and the
 * destination. The address to return to comes from the query and may contain an invitation, which
 * changes where a new user ends up. Acceptance of the terms and the resend countdown live above
 * both views, so switching between them does not reset either.
 */
import { type FormEvent, useState } from 'react'
import { Link, useSearchParams } from 'react-router'
import { showWarning } from '#client/core/errors/report.ts'
import { useFieldProblem } from '#client/core/errors/use-field-problem.ts'
import { authBrandingFor } from '#client/shell/site-branding.ts'
import { Alert, AlertDescription } from '#client/ui/alert.tsx'
import { Button } from '#client/ui/button.tsx'
import { Checkbox } from '#client/ui/checkbox.tsx'
import { errorIdOf, Field } from '#client/ui/field.tsx'
import { Input } from '#client/ui/input.tsx'
import { Label } from '#client/ui/label.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { toast } from '#client/ui/toaster.tsx'
import {
  DisplayName,
  EmailAddress,
  NewPassword,
  REGISTER_CODE_LENGTH,
  REGISTER_RESEND_SECONDS,
} from '#domain/account/rules.ts'
import { acceptPendingInvite, pendingInviteTokenOf } from './accept-pending-invite.ts'
import { CodeInput, isWholeCode } from './code-input.tsx'
import { EntryLayout, entryLink } from './entry-layout.tsx'
import { LegalDocumentLink } from './legal-document-link.tsx'
import { PasswordInput } from './password-input.tsx'
import { withTarget } from './sign-in-target.ts'
import { useCountdown } from './use-countdown.ts'
import { type RegisterValues, useRegisterFlow } from './use-register-flow.ts'

/**
 * A pair in the order that refuse takes its arguments, so it can be spread into the call. 'terms'
 * is added because the checkbox is not one of the flow's values.
 */
type Problem = [field: keyof RegisterValues | 'terms', text: string]

/**
 * Returns the first problem found, or undefined when the form may be sent.
 */
function problemIn(values: RegisterValues, isAccepted: boolean): Problem | undefined {
  const rules = { email: EmailAddress, name: DisplayName, password: NewPassword }
  // Fixes the order of the checks, which differs from the order on screen: with both name and
  // email wrong, the email is reported although the name stands above it.
  for (const field of ['email', 'name', 'password'] as const) {
    const { error } = rules[field].safeParse(values[field])
    // A field can break several rules at once; just the first issue is shown, with a general text
    // if there is none.
    if (error) return [field, error.issues[0]?.message ?? '输入格式不正确']
  }
  // Compared after the password has passed its own rules, so a weak password is reported before a
  // mismatch.
  if (values.password !== values.confirm) return ['confirm', '两次输入的密码不一致']
  return isAccepted ? undefined : ['terms', '请先阅读并同意用户服务协议和隐私政策']
}

export default function RegisterPage() {
  const [parameters] = useSearchParams()
  // Uses || so that an empty redirect parameter also leads to the start page.
  const target = parameters.get('redirect') || '/'
  // Read from the return address, not from a parameter of its own.
  const invitation = pendingInviteTokenOf(target)
  const [isAccepted, setAccepted] = useState(false)
  const resend = useCountdown()
  const { refuse, forget, errorAt, toldAt } = useFieldProblem<Problem[0]>()
  const flow = useRegisterFlow({
    // Anyone who came with an invitation goes to the dashboard, even when joined is false, and so
    // is not sent back to the invitation's address. Others go to the target.
    destination: (joined) => (joined || invitation ? '/dashboard' : target),
    acceptInvite: () => acceptPendingInvite('注册成功，已自动加入工作区', invitation),
    initialValues: { email: parameters.get('email') ?? '' },
    // Besides marking the field, the text is shown as a warning, because the terms checkbox has no
    // error line of its own. The result is true when the values may be sent.
    validate: (values) => {
      const problem = problemIn(values, isAccepted)
      if (problem) {
        showWarning(problem[1])
        refuse(...problem)
      }
      return !problem
    },
    messages: { sendCodeFailed: '验证码发送失败，请稍后重试', registerFailed: '注册失败，请稍后重试' },
    // Serves the first code and later ones alike, since both buttons go through flow.sendCode;
    // each new code restarts the wait before another can be requested.
    onCodeSent: () => {
      toast('验证码已发送，请查收邮件', { variant: 'success' })
      resend.start(REGISTER_RESEND_SECONDS)
    },
    // Stays quiet for a user who joined a workspace, because acceptPendingInvite was given its own
    // success text.
    onRegistered: (joined) => {
      if (!joined) toast('注册成功，正在登录...', { variant: 'success' })
    },
  })
  // Ties an input to a value by one name, which is also the id that the label's htmlFor points to.
  // The handler needs just the event's target, so it fits both Input and PasswordInput.
  const field = (name: keyof RegisterValues) => ({
    ...toldAt(name),
    id: name,
    value: flow.values[name],
    onChange: (event: { target: HTMLInputElement }) => {
      // Any edit clears the current refusal, also one at another field: correcting the password
      // removes a mismatch shown at the confirmation.
      forget()
      flow.setField(name, event.target.value)
    },
  })

  // Carries the target along, so someone who signs in instead still arrives where they were
  // heading.
  const signInLink = withTarget('/auth', target)
  const back = (
    <Link to={signInLink} className={`text-sm ${entryLink}`}>
      返回登录
    </Link>
  )

  if (flow.step === 'verify') {
    // Hands the event to the flow, then puts the focus back on the code for another try. The
    // optional call covers a page that has meanwhile moved on and no longer has that field.
    const register = async (event: FormEvent) => {
      await flow.register(event)
      document.getElementById('code')?.focus()
    }
    // Submitting needs a whole code and no request under way. Resending waits for the countdown to
    // reach zero and for a running send to end. The local mailbox hint appears just when the flow
    // supplies an address for it.
    return (
      <EntryLayout title="创建账户" subtitle={`验证码已发送至 ${flow.values.email}`} action={back} target={target}>
        <form onSubmit={register} className="grid gap-4">
          <Field label="验证码" htmlFor="code" error={flow.error}>
            <CodeInput
              aria-invalid={flow.error !== ''}
              aria-describedby={errorIdOf('code')}
              id="code"
              value={flow.values.code}
              onChange={(code) => flow.setField('code', code)}
              autoFocus
              placeholder={`请输入${REGISTER_CODE_LENGTH}位验证码`}
            />
          </Field>
          {flow.mailbox && (
            <Alert>
              <AlertDescription>
                系统尚未配置邮件服务器，验证码可在本机的
                <a href={flow.mailbox} target="_blank" rel="noreferrer" className={entryLink}>
                  本地邮箱
                </a>
                查看。
              </AlertDescription>
            </Alert>
          )}
          <Button type="submit" size="lg" disabled={flow.submitting || !isWholeCode(flow.values.code)}>
            {flow.submitting && <LoadingIndicator label="注册中..." />}
            {flow.submitting ? '注册中...' : '完成注册'}
          </Button>
          <div className="flex justify-between">
            <Button type="button" variant="ghost" onClick={() => flow.setStep('form')}>
              修改信息
            </Button>
            <Button
              type="button"
              variant="ghost"
              disabled={resend.left > 0 || flow.codeSending}
              onClick={flow.sendCode}
            >
              {resend.left > 0 ? `重新发送 (${resend.left}s)` : '重新发送'}
            </Button>
          </div>
        </form>
      </EntryLayout>
    )
  }

  // Stops the browser's own form submission, which would reload the page and lose the typed
  // values. The resend button needs no such wrapper, being of type "button".
  const sendCode = (event: FormEvent) => {
    event.preventDefault()
    void flow.sendCode()
  }
  // In this step flow.error stands below the fields, as it belongs to the request as a whole; in
  // the code step it is shown at the code field.
  return (
    <EntryLayout
      title="创建账户"
      subtitle={`填写信息，开始使用${authBrandingFor(target).name}`}
      action={back}
      target={target}
    >
      <form onSubmit={sendCode} className="grid gap-4" noValidate>
        <Field label="显示名称" htmlFor="name" error={errorAt('name')}>
          <Input {...field('name')} autoComplete="name" placeholder="您的名称" />
        </Field>
        <Field label="邮箱" htmlFor="email" error={errorAt('email')}>
          <Input {...field('email')} type="email" autoComplete="email" placeholder="请输入邮箱地址" />
        </Field>
        <Field label="密码" htmlFor="password" error={errorAt('password')}>
          <PasswordInput {...field('password')} autoComplete="new-password" placeholder="至少8位" />
        </Field>
        <Field label="确认密码" htmlFor="confirm" error={errorAt('confirm')}>
          <PasswordInput {...field('confirm')} autoComplete="new-password" placeholder="••••••••" />
        </Field>
        <div className="flex items-start gap-2">
          <Checkbox
            id="terms"
            className="mt-0.5"
            checked={isAccepted}
            onCheckedChange={(checked) => setAccepted(checked === true)}
          />
          <p className="text-body">
            <Label htmlFor="terms" className="font-normal">
              已阅读并同意
            </Label>
            <LegalDocumentLink document="terms" />和<LegalDocumentLink document="privacy" />
          </p>
        </div>
        {flow.error && (
          <p role="alert" className="text-destructive text-sm">
            {flow.error}
          </p>
        )}
        <Button type="submit" size="lg" disabled={!isAccepted || flow.codeSending}>
          {flow.codeSending && <LoadingIndicator label="发送中..." />}
          {flow.codeSending ? '发送中...' : '获取验证码'}
        </Button>
      </form>
      <p className="text-center text-muted-foreground text-sm">
        已有账户？{' '}
        <Link to={signInLink} className={entryLink}>
          立即登录
        </Link>
      </p>
    </EntryLayout>
  )
}
