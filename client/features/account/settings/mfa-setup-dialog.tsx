import { CopyIcon } from '@phosphor-icons/react/Copy'
import { WarningIcon } from '@phosphor-icons/react/Warning'
import { type FormEvent, useEffect, useEffectEvent, useState } from 'react'
import { copyText } from '#client/core/copy-text.ts'
import { useFieldProblem } from '#client/core/errors/use-field-problem.ts'
import { Alert, AlertDescription, AlertTitle } from '#client/ui/alert.tsx'
import { Button } from '#client/ui/button.tsx'
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '#client/ui/dialog.tsx'
import { Field } from '#client/ui/field.tsx'
import { LoadingLine } from '#client/ui/loading-indicator.tsx'
import { QrCode } from '#client/ui/qr-code.tsx'
import { CodeInput, isWholeCode } from '../code-input.tsx'
import { useMfaSetup, useMfaVerifySetup } from './use-mfa.ts'

type Step = 'qr' | 'verify' | 'backup'

const descriptions: Record<Step, string> = {
  qr: '使用 Google Authenticator、微信验证器等 App 扫码绑定',
  verify: '输入 App 显示的 6 位动态码完成验证',
  backup: '请妥善保存以下备用恢复码，丢失后无法找回',
}

const secretText = 'select-all break-all rounded-control-web border bg-muted/50 px-3 py-2 font-mono text-sm'

export function MfaSetupDialog({ open, onClose }: { open: boolean; onClose: () => void }) {
  const setup = useMfaSetup()
  const { refusedAt, forget, errorAt, toldAt } = useFieldProblem<'mfa-code'>()
  const verify = useMfaVerifySetup(refusedAt('mfa-code', 'INVALID_CODE'))
  const [step, setStep] = useState<Step>('qr')
  const [code, setCode] = useState('')
  const [secret, setSecret] = useState<{ otpauth_url: string; secret: string } | null>(null)
  const [backupCodes, setBackupCodes] = useState<string[]>([])

  const reset = () => {
    setStep('qr')
    setCode('')
    setSecret(null)
    setBackupCodes([])
    onClose()
  }
  const begin = useEffectEvent(() => {
    if (!secret) setup.mutate({}, { onSuccess: setSecret })
  })
  useEffect(() => {
    if (open) begin()
  }, [open])

  const submit = (event: FormEvent) => {
    event.preventDefault()
    if (!isWholeCode(code)) return
    forget()
    const showCodes = ({ backup_codes }: { backup_codes: string[] }) => {
      setBackupCodes(backup_codes)
      setStep('backup')
    }
    verify.mutate({ body: { code } }, { onSuccess: showCodes })
  }

  return (
    <Dialog open={open} onOpenChange={(next) => next || reset()}>
      <DialogContent className={step === 'backup' ? 'sm:max-w-3xl' : 'sm:max-w-lg'}>
        <DialogHeader>
          <DialogTitle>启用两步验证 (MFA)</DialogTitle>
          <DialogDescription>{descriptions[step]}</DialogDescription>
        </DialogHeader>
        {setup.isPending && <LoadingLine label="正在生成密钥..." />}
        {step === 'qr' && secret && (
          <>
            <OtpauthLinkBox link={secret.otpauth_url} />
            <div className="grid gap-1.5">
              <p className="font-medium text-body">手动输入密钥</p>
              <div className="flex items-start gap-2">
                <code className={`flex-1 ${secretText}`}>{secret.secret}</code>
                <Button
                  variant="outline"
                  size="icon"
                  aria-label="复制密钥"
                  onClick={() => void copyText(secret.secret, '密钥已复制')}
                >
                  <CopyIcon aria-hidden />
                </Button>
              </div>
            </div>
            <DialogFooter>
              <Button variant="outline" onClick={onClose}>
                取消
              </Button>
              <Button onClick={() => setStep('verify')}>下一步</Button>
            </DialogFooter>
          </>
        )}
        {step === 'verify' && (
          <form onSubmit={submit} className="grid gap-4">
            <Field label="验证码" htmlFor="mfa-code" error={errorAt('mfa-code')}>
              <CodeInput
                {...toldAt('mfa-code')}
                id="mfa-code"
                autoFocus
                placeholder="输入 6 位动态码"
                value={code}
                onChange={setCode}
              />
            </Field>
            <DialogFooter>
              <Button type="button" variant="outline" onClick={() => setStep('qr')}>
                上一步
              </Button>
              <Button type="submit" disabled={!isWholeCode(code) || verify.isPending}>
                {verify.isPending ? '验证中...' : '验证并启用'}
              </Button>
            </DialogFooter>
          </form>
        )}
        {step === 'backup' && (
          <>
            <Alert>
              <WarningIcon aria-hidden className="text-warning" />
              <AlertTitle>请立即保存这些备用恢复码！</AlertTitle>
              <AlertDescription>如果你无法使用验证器 App，可以用恢复码登录。每个码只能使用一次。</AlertDescription>
            </Alert>
            <ul className="grid gap-2 sm:grid-cols-2">
              {backupCodes.map((backup) => (
                <li key={backup} className={`${secretText} text-center text-xs`}>
                  {backup}
                </li>
              ))}
            </ul>
            <DialogFooter>
              <Button
                variant="outline"
                onClick={() => void copyText(backupCodes.join('\n'), '备用恢复码已复制到剪贴板')}
              >
                复制全部
              </Button>
              <Button onClick={reset}>我已保存，关闭</Button>
            </DialogFooter>
          </>
        )}
      </DialogContent>
    </Dialog>
  )
}

const OtpauthLinkBox = ({ link }: { link: string }) => (
  <div className="grid gap-1.5">
    <p className="text-muted-foreground text-sm">请使用验证器 App 扫描以下链接，或手动输入密钥</p>
    <div className="flex items-start gap-3 max-sm:flex-col max-sm:items-center">
      <QrCode text={link} label="两步验证二维码" className="shrink-0" />
      <code className={`min-w-0 ${secretText}`}>{link}</code>
    </div>
  </div>
)
