/*
 * Stacks every card of the security section in a fixed order: password, bindings, two-step
 * verification, session rules, devices, log, account and legal documents. Cards that concern a
 * workspace appear only while one is open, and the scan card only in the phone shell. The panel
 * passes no data down; the password and legal cards, which are defined here, get theirs from
 * useAuth and from a fixed list.
 */
import { ArrowSquareOutIcon } from '@phosphor-icons/react/ArrowSquareOut'
import { useState } from 'react'
import { Link } from 'react-router'
import { useAuth } from '#client/core/auth/auth-provider.tsx'
import { detectPlatform } from '#client/core/platform/platform.ts'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { ExternalLink } from '#client/shell/external-link.tsx'
import { docsPageUrl } from '#client/shell/site-links.ts'
import { Alert, AlertDescription } from '#client/ui/alert.tsx'
import { Button } from '#client/ui/button.tsx'
import { isMessagingAppAccount } from '#domain/account/rules.ts'
import { entryLink } from '../entry-layout.tsx'
import { ChangePasswordDialog } from './change-password-dialog.tsx'
import { DeviceSessionsCard } from './device-sessions-card.tsx'
import { MfaSettingsCard } from './mfa-settings-card.tsx'
import { PrivacyAccountCard } from './privacy-account-card.tsx'
import { QrConfirmCard } from './qr-confirm-card.tsx'
import { SecurityLogCard } from './security-log-card.tsx'
import { SettingsCard, SettingsRow, SettingsStack } from './settings-card.tsx'
import { SignInLifetimeCard } from './sign-in-lifetime-card.tsx'
import { AllowListCard, SessionTimeoutCard } from './workspace-security-cards.tsx'
import { ZuZezuBindingCard } from './zuzezu-binding-card.tsx'

export function SecuritySettingsPanel() {
  // Decides over two cards, SessionTimeoutCard and AllowListCard. The others belong to the person
  // and stay without a workspace.
  const hasCompany = useWorkspace().currentWorkspace !== null
  return (
    <SettingsStack>
      <PasswordCard />
      <ZuZezuBindingCard />
      <SettingsCard title="两步验证" description="使用验证器 App 为账户添加额外安全保护">
        <MfaSettingsCard />
      </SettingsCard>
      {hasCompany && <SessionTimeoutCard />}
      <SignInLifetimeCard />
      <DeviceSessionsCard />
      {detectPlatform().isPhoneShell && <QrConfirmCard />}
      {hasCompany && <AllowListCard />}
      <SecurityLogCard />
      <PrivacyAccountCard />
      <LegalDocumentsCard />
    </SettingsStack>
  )
}

/**
 * Accounts that isMessagingAppAccount recognises have no password to change, so they get an
 * explanation of how to set one instead of the reset link and the button.
 */
function PasswordCard() {
  const { user } = useAuth()
  // The dialog stays mounted and is told by this flag whether to show. For accounts without a
  // password nothing here sets it to true.
  const [isOpen, setOpen] = useState(false)
  return (
    <SettingsCard title="密码管理" description="修改你的登录密码">
      {isMessagingAppAccount(user?.email) ? (
        <Alert>
          <AlertDescription>
            微信账号暂无密码。请先在账户设置中绑定邮箱，然后通过"忘记密码"功能设置密码。
          </AlertDescription>
        </Alert>
      ) : (
        <SettingsRow title="登录密码" hint="上次修改时间未知">
          <Link to="/forgot-password" className={`text-sm ${entryLink}`}>
            忘记密码？通过邮箱重置
          </Link>
          <Button variant="outline" size="sm" onClick={() => setOpen(true)}>
            修改密码
          </Button>
        </SettingsRow>
      )}
      <ChangePasswordDialog open={isOpen} onClose={() => setOpen(false)} />
    </SettingsCard>
  )
}

/**
 * Pairs of the page name that docsPageUrl takes and the title shown. "as const" keeps them as
 * pairs of literals; without it each would be a plain string array, and name would be typed as any
 * string.
 */
const documents = [
  ['terms', '用户服务协议'],
  ['privacy', '隐私政策'],
] as const

/**
 * A const isn't usable before its line has run, yet the panel above may name it, as it does so
 * only when it renders, after the whole module has loaded.
 */
const LegalDocumentsCard = () => (
  <SettingsCard title="法律文件" description="查看最新版本的用户服务协议和隐私政策">
    <div className="grid divide-y">
      {documents.map(([name, title]) => (
        <ExternalLink
          key={name}
          href={docsPageUrl(name)}
          className="focus-ring flex items-center justify-between gap-4 rounded-button py-2.5 text-body hover:text-primary"
        >
          {title}
          <span className="flex items-center gap-1 text-muted-foreground text-sm">
            查看最新版本
            <ArrowSquareOutIcon aria-hidden className="size-icon" />
          </span>
        </ExternalLink>
      ))}
    </div>
  </SettingsCard>
)
