/*
 * Lets people download their data and erase their account. The export runs straight from its
 * button, while erasure goes through a dialog that asks for the current password where the account
 * has one. After a successful erasure the dialog signs the person out and moves to the sign-in
 * page; after a failed one the error is reported and passed on to the dialog.
 */
import { useState } from 'react'
import { useNavigate } from 'react-router'
import { useAuth } from '#client/core/auth/auth-provider.tsx'
import { reportError } from '#client/core/errors/report.ts'
import { useWork } from '#client/core/query/use-write.ts'
import { Button } from '#client/ui/button.tsx'
import { ConfirmDialog } from '#client/ui/confirm-dialog.tsx'
import { Field } from '#client/ui/field.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { Separator } from '#client/ui/separator.tsx'
import { toast } from '#client/ui/toaster.tsx'
import { isMessagingAppAccount } from '#domain/account/rules.ts'
import { PasswordInput } from '../password-input.tsx'
import { SettingsCard, SettingsRow } from './settings-card.tsx'
import { downloadAccountDataExport, erasureMessage, exportLacksFiles, useAccountErasure } from './use-account-data.ts'

export function PrivacyAccountCard() {
  // Its isPending disables the button, so a second export can't be started from here while one is
  // running.
  const exporting = useWork(() => downloadAccountDataExport(), { action: '数据导出' })
  const [isOpen, setOpen] = useState(false)
  return (
    <SettingsCard title="隐私与账号" description="数据导出与账号注销">
      <SettingsRow title="导出我的数据" hint={`下载所有账目、凭证、合同等个人数据（JSON 格式）。${exportLacksFiles}`}>
        <Button variant="outline" size="sm" disabled={exporting.isPending} onClick={() => exporting.mutate()}>
          {exporting.isPending && <LoadingIndicator label="正在导出" />}
          导出数据
        </Button>
      </SettingsRow>
      <Separator />
      <SettingsRow title="注销账号" hint="清除身份信息、退出所有工作区并吊销会话，无法恢复">
        <Button variant="destructive" size="sm" onClick={() => setOpen(true)}>
          注销账号
        </Button>
      </SettingsRow>
      {isOpen && <ErasureDialog onClose={() => setOpen(false)} />}
    </SettingsCard>
  )
}

/**
 * Mounted only while open, so a typed password is gone once the dialog closes and the next opening
 * starts with an empty field.
 */
function ErasureDialog({ onClose }: { onClose: () => void }) {
  const { user, signOut } = useAuth()
  const navigate = useNavigate()
  const { deleteAccount } = useAccountErasure()
  const [password, setPassword] = useState('')
  // These accounts have no password to ask for: the dialog is ready at once, shows a sentence in
  // place of the field, and deleteAccount gets undefined instead of an empty string.
  const hasNoPassword = isMessagingAppAccount(user?.email)

  // The order matters: when deleteAccount throws, nobody is signed out or sent away, and the
  // success message never appears.
  const erase = async () => {
    try {
      const status = await deleteAccount(hasNoPassword ? undefined : password)
      toast(erasureMessage(status), { variant: 'success' })
      await signOut()
      // Replaces the history entry, so that Back doesn't lead to the settings of an account that
      // is gone.
      void navigate('/auth', { replace: true })
    } catch (error) {
      reportError(error, { action: '注销账号' })
      // Thrown again so that the promise given to ConfirmDialog rejects. Swallowed here, a refused
      // erasure would look to the dialog like a finished one.
      throw error
    }
  }
  return (
    <ConfirmDialog
      title="确认注销账号"
      action="确认注销"
      isReady={hasNoPassword || password !== ''}
      onConfirm={erase}
      onClose={onClose}
    >
      <div className="grid gap-2">
        <p>
          此操作将清除你的姓名、手机号、微信绑定与登录密码，把你移出所有工作区并吊销全部会话，
          <strong>无法撤销</strong>。
        </p>
        <p>
          会计记录与凭证按法定保存期限继续保留：你经手的凭证、结账、报销单和操作日志上仍有你的姓名，其他指向你的记录会去除身份信息。
        </p>
        <p>
          若你仍是某个工作区的所有者，请先在「工作区设置 › 成员」把所有权转让给其他成员，或在「工作区设置 ›
          常规」底部的危险区域解散该工作区；否则注销会被拒绝，并列出这些工作区。
        </p>
        <p>{exportLacksFiles}</p>
        {hasNoPassword ? (
          <p>你的账号通过微信登录，点击下方按钮即可注销。</p>
        ) : (
          <Field label="请输入当前密码以确认注销：" className="mt-2 text-foreground">
            <PasswordInput
              autoComplete="current-password"
              placeholder="当前密码"
              value={password}
              onChange={(event) => setPassword(event.target.value)}
            />
          </Field>
        )}
      </div>
    </ConfirmDialog>
  )
}
