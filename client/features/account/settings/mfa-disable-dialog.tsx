import { useState } from 'react'
import { ConfirmDialog } from '#client/ui/confirm-dialog.tsx'
import { Field } from '#client/ui/field.tsx'
import { isSecondFactor } from '#domain/account/second-factor.ts'
import { SecondFactorInput } from '../second-factor-input.tsx'
import { useMfaDisable } from './use-mfa.ts'

export function MfaDisableDialog({ onClose }: { onClose: () => void }) {
  const [code, setCode] = useState('')
  const disabling = useMfaDisable()
  return (
    <ConfirmDialog
      title="关闭两步验证"
      action="确认关闭"
      isReady={isSecondFactor(code)}
      onConfirm={() => disabling.mutateAsync({ body: { code } })}
      onClose={onClose}
    >
      <p>关闭后账户安全性将降低。请输入当前验证码确认操作。</p>
      <Field label="验证码" hint="手机已丢失？可以输入备用恢复码。" className="mt-4 text-foreground">
        <SecondFactorInput value={code} onChange={setCode} />
      </Field>
    </ConfirmDialog>
  )
}
