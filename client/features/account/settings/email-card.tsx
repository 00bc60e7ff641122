import { useState } from 'react'
import { useAuth } from '#client/core/auth/auth-provider.tsx'
import { useFieldProblem } from '#client/core/errors/use-field-problem.ts'
import { useWrite } from '#client/core/query/use-write.ts'
import { useLeaveQuestion } from '#client/shell/tabs/leave-question.tsx'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { Field } from '#client/ui/field.tsx'
import { Input } from '#client/ui/input.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { profileApi } from '#domain/account/api.ts'
import { EmailAddress, isMessagingAppAccount, REGISTER_RESEND_SECONDS } from '#domain/account/rules.ts'
import { useCountdown } from '../use-countdown.ts'
import { SettingsCard, SettingsRow } from './settings-card.tsx'

export function EmailCard() {
  const { user } = useAuth()
  const [isBinding, setBinding] = useState(false)
  const countdown = useCountdown()

  if (!isMessagingAppAccount(user?.email)) {
    return (
      <SettingsCard title="邮箱" description="你的登录邮箱">
        <SettingsRow title={<span className="break-all">{user?.email}</span>}>
          <ToneBadge>已绑定</ToneBadge>
        </SettingsRow>
      </SettingsCard>
    )
  }
  return (
    <SettingsCard title="邮箱" description="绑定邮箱后可用于登录和找回密码">
      {isBinding ? (
        <BindingForm countdown={countdown} onClose={() => setBinding(false)} />
      ) : (
        <SettingsRow title="暂未绑定邮箱">
          <Button variant="outline" size="sm" onClick={() => setBinding(true)}>
            去绑定
          </Button>
        </SettingsRow>
      )}
    </SettingsCard>
  )
}

interface BindingFormProps {
  /** Outlives the form: closing it earns no new code. */
  countdown: ReturnType<typeof useCountdown>
  onClose: () => void
}

function BindingForm({ countdown, onClose }: BindingFormProps) {
  const { refreshUser } = useAuth()
  const [email, setEmail] = useState('')
  const [code, setCode] = useState('')
  const { leave, question } = useLeaveQuestion(email !== '')
  const { refuse, refusedAt, forget, errorAt, toldAt } = useFieldProblem<'bound-email' | 'bound-email-code'>()
  const sending = useWrite(profileApi.sendEmailCode, {
    action: '发送验证码',
    done: '验证码已发送',
    onDone: () => countdown.start(REGISTER_RESEND_SECONDS),
  })
  const binding = useWrite(profileApi.verifyEmailCode, {
    action: '绑定邮箱',
    tellFailure: refusedAt('bound-email-code', 'INVALID_CODE'),
    done: '邮箱绑定成功',
    onDone: () => {
      onClose()
      void refreshUser()
    },
  })
  const sendCode = () => {
    if (!EmailAddress.safeParse(email).success) return refuse('bound-email', '请输入有效的邮箱地址')
    forget()
    sending.mutate({ body: { email } })
  }

  return (
    <form
      className="grid max-w-sm gap-4"
      noValidate
      onSubmit={(event) => {
        event.preventDefault()
        forget()
        binding.mutate({ body: { email, code } })
      }}
    >
      <Field label="邮箱地址" htmlFor="bound-email" error={errorAt('bound-email')}>
        <Input
          {...toldAt('bound-email')}
          id="bound-email"
          type="email"
          autoComplete="email"
          placeholder="请输入邮箱地址"
          value={email}
          onChange={(event) => setEmail(event.target.value)}
        />
      </Field>
      <Field label="验证码" htmlFor="bound-email-code" error={errorAt('bound-email-code')}>
        <div className="flex gap-2">
          <Input
            {...toldAt('bound-email-code')}
            id="bound-email-code"
            inputMode="numeric"
            autoComplete="one-time-code"
            maxLength={6}
            placeholder="6位验证码"
            value={code}
            onChange={(event) => setCode(event.target.value)}
          />
          <Button
            type="button"
            variant="outline"
            disabled={countdown.left > 0 || sending.isPending || email === ''}
            onClick={sendCode}
          >
            {sending.isPending && <LoadingIndicator label="正在发送" />}
            {countdown.left > 0 ? `${countdown.left}s` : '获取验证码'}
          </Button>
        </div>
      </Field>
      <div className="flex justify-end gap-2">
        <Button type="button" variant="ghost" onClick={() => leave(onClose)}>
          取消
        </Button>
        <Button type="submit" disabled={binding.isPending || email === '' || code === ''}>
          {binding.isPending && <LoadingIndicator label="正在绑定" />}
          确认绑定
        </Button>
      </div>
      {question}
    </form>
  )
}
