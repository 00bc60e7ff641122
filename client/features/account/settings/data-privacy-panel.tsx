/*
 * Offers a download of the user's data, shows the filing number that fits the platform, and leads
 * through deleting the account. The cards are independent of one another. Deletion passes from a
 * button that only opens a dialog, through typed confirmation, to the erasure request, and from
 * there to a delayed sign-out and the landing page.
 */
import { useState } from 'react'
import { useNavigate } from 'react-router'
import { useAuth } from '#client/core/auth/auth-provider.tsx'
import { reportError, showSuccess, showWarning } from '#client/core/errors/report.ts'
import { detectPlatform } from '#client/core/platform/platform.ts'
import { useWork } from '#client/core/query/use-write.ts'
import { icpFilings } from '#client/core/settings.ts'
import { Alert, AlertDescription } from '#client/ui/alert.tsx'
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
import { Input } from '#client/ui/input.tsx'
import { Label } from '#client/ui/label.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { PageIntro } from '#client/ui/page-intro.tsx'
import { isMessagingAppAccount } from '#domain/account/rules.ts'
import { PasswordInput } from '../password-input.tsx'
import { SettingsCard, SettingsRow, SettingsStack } from './settings-card.tsx'
import { downloadAccountDataExport, erasureMessage, exportLacksFiles, useAccountErasure } from './use-account-data.ts'

export const DataPrivacyPanel = () => (
  <SettingsStack>
    <PageIntro title="数据与隐私" text="管理您的个人数据和账户" />
    <ExportCard />
    <FilingCard />
    <DeletionCard />
  </SettingsStack>
)

function ExportCard() {
  // The click handler calls `exportData()` without arguments, which keeps the click event from
  // being passed on as input. `isExporting` disables the button, so a second export can't be
  // started from here while one is running.
  const { mutate: exportData, isPending: isExporting } = useWork(() => downloadAccountDataExport(2), {
    action: '数据导出',
    done: '数据导出成功',
    more: '所有数据已下载到本地文件',
  })
  return (
    <SettingsCard title="导出我的数据" description="下载您在Zelmora 中的所有数据（账户信息、凭证、发票、对话历史等）">
      <Alert>
        <AlertDescription>
          导出文件为 JSON 格式，包含您的所有业务数据。导出不会删除您的账户或数据。{exportLacksFiles}
        </AlertDescription>
      </Alert>
      <Button variant="outline" className="justify-self-start" disabled={isExporting} onClick={() => exportData()}>
        {isExporting && <LoadingIndicator label="导出中..." />}
        {isExporting ? '导出中...' : '下载数据副本'}
      </Button>
    </SettingsCard>
  )
}

/**
 * The platform's filing kind selects both the number and its label: "app" is labelled as an app
 * filing, any other kind as a website filing.
 */
function FilingCard() {
  const kind = detectPlatform().icpFilingKind
  const number = icpFilings[kind]
  // Without a number for this kind the whole card is left out, rather than shown with an empty
  // link.
  if (!number) return null
  return (
    <SettingsCard title="ICP 备案信息" description="应用备案编号和相关合规信息">
      <SettingsRow title={kind === 'app' ? 'APP 备案号' : '网站备案号'}>
        <a
          href={icpFilings.regulatorUrl}
          target="_blank"
          rel="noopener noreferrer"
          className="text-primary text-sm underline-offset-4 hover:underline"
        >
          {number}
        </a>
      </SettingsRow>
      <p className="text-muted-foreground text-sm">
        根据《互联网信息服务管理办法》规定，所有提供互联网信息服务的应用需完成 ICP 备案。
      </p>
    </SettingsCard>
  )
}

/**
 * Owns only whether the dialog is open. Pressing the card's button deletes nothing; the request is
 * sent from the dialog's form.
 */
function DeletionCard() {
  const [isOpen, setOpen] = useState(false)
  return (
    <SettingsCard
      title="永久删除账户"
      description="删除您的账户及身份信息。此操作不可撤销。"
      className="border-destructive/50"
    >
      <Alert variant="destructive">
        <AlertDescription>
          <strong>警告：</strong>
          删除账户将清除您的身份信息、退出所有工作区并吊销全部会话。会计记录与凭证按法定保存期限继续保留，您经手的凭证、结账、报销单和操作日志上仍有您的姓名。此操作不可恢复。建议先导出数据备份。
          {exportLacksFiles}
        </AlertDescription>
      </Alert>
      <Button variant="destructive" className="justify-self-start" onClick={() => setOpen(true)}>
        删除我的账户
      </Button>
      <DeletionDialog open={isOpen} onOpenChange={setOpen} />
    </SettingsCard>
  )
}

/**
 * Shown in the label and the placeholder and compared with the input, so the instruction and the
 * check can't drift apart.
 */
const wantedWord = '删除'

function DeletionDialog({ open, onOpenChange }: { open: boolean; onOpenChange: (open: boolean) => void }) {
  const { user, signOut } = useAuth()
  const navigate = useNavigate()
  const { deleteAccount, deleting } = useAccountErasure()
  const [word, setWord] = useState('')
  const [password, setPassword] = useState('')
  // For such accounts the password field is hidden, the confirmation doesn't ask for one, and
  // `erase` sends undefined. All three must follow this same flag, or the user would be held up by
  // a field that isn't shown.
  const hasNoPassword = isMessagingAppAccount(user?.email)
  // The word must match exactly, so a trailing space fails. The password only has to be filled in
  // here; whether it is right shows in the outcome of the request.
  const isConfirmed = word === wantedWord && (hasNoPassword || password !== '')

  // Empties both confirmations, so reopening after a cancel requires them again.
  const cancel = () => {
    setWord('')
    setPassword('')
    onOpenChange(false)
  }
  // Handles its own failures: an error from the deletion is reported and the dialog stays open
  // with the typed values, and no sign-out is scheduled.
  const erase = async () => {
    if (!isConfirmed) return showWarning('请完成所有确认步骤')
    try {
      const status = await deleteAccount(hasNoPassword ? undefined : password)
      // Only the status "erased" is announced as permanently deleted; any other status gets its
      // own text from `erasureMessage`.
      showSuccess(status === 'erased' ? '账户已永久删除' : erasureMessage(status), '感谢您使用Zelmora，再见！')
      // The two seconds leave time to read the message before the page changes. Navigation waits
      // for `signOut`, so the landing page is opened only after the session has been ended.
      setTimeout(() => void signOut().then(() => navigate('/landing')), 2000)
    } catch (error) {
      console.error('Delete failed:', error)
      reportError(error, { action: '删除数据' })
    }
  }
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <DialogContent className="sm:max-w-md">
        <DialogHeader>
          <DialogTitle>确认删除账户</DialogTitle>
          <DialogDescription>此操作将永久删除您的账户和身份信息，且无法恢复。</DialogDescription>
        </DialogHeader>
        <form
          className="grid gap-4"
          onSubmit={(event) => {
            // Without this the browser would submit the form itself and reload the page, cutting
            // off the request.
            event.preventDefault()
            void erase()
          }}
        >
          <div className="grid gap-1.5">
            <Label htmlFor="deletion-word">
              请输入 <strong>{wantedWord}</strong> 以确认
            </Label>
            <Input
              id="deletion-word"
              autoComplete="off"
              placeholder={`输入"${wantedWord}"`}
              value={word}
              onChange={(event) => setWord(event.target.value)}
            />
          </div>
          {!hasNoPassword && (
            <Field label="输入您的密码" htmlFor="deletion-password">
              <PasswordInput
                id="deletion-password"
                autoComplete="current-password"
                placeholder="输入密码以验证身份"
                value={password}
                onChange={(event) => setPassword(event.target.value)}
              />
            </Field>
          )}
          <Alert variant="destructive">
            <AlertDescription>删除后将立即登出，您将无法再访问此账户。{exportLacksFiles}</AlertDescription>
          </Alert>
          <DialogFooter>
            <Button type="button" variant="outline" disabled={deleting} onClick={cancel}>
              取消
            </Button>
            <Button type="submit" variant="destructive" disabled={!isConfirmed || deleting}>
              {deleting && <LoadingIndicator label="删除中..." />}
              {deleting ? '删除中...' : '永久删除'}
            </Button>
          </DialogFooter>
        </form>
      </DialogContent>
    </Dialog>
  )
}
