/*
 * Shows one account settings panel, or an overview, depending on the tab in the route. A known tab
 * is looked up in a table that gives both the page title and the component to render. Without a
 * tab the overview combines the signed-in user, the two-step status and links to the legal
 * documents.
 */
import { FileTextIcon } from '@phosphor-icons/react/FileText'
import { KeyIcon } from '@phosphor-icons/react/Key'
import { ShieldCheckIcon } from '@phosphor-icons/react/ShieldCheck'
import type { ComponentType } from 'react'
import { useParams } from 'react-router'
import { useAuth } from '#client/core/auth/auth-provider.tsx'
import { usePageTitle } from '#client/shell/header/header-actions.tsx'
import { type MenuGroup, MenuGroups } from '#client/shell/phone/menu-groups.tsx'
import { Person } from '#client/shell/phone/person.tsx'
import { PhonePage } from '#client/shell/phone/phone-page.tsx'
import { docsPageUrl } from '#client/shell/site-links.ts'
import { TabRedirect } from '#client/shell/tabs/tab-redirect.tsx'
import { Card } from '#client/ui/card.tsx'
import { FactLine } from '#client/ui/fact.tsx'
import { DataPrivacyPanel } from '../settings/data-privacy-panel.tsx'
import { NotificationSettingsPanel } from '../settings/notification-settings-panel.tsx'
import { ProfilePanel } from '../settings/profile-panel.tsx'
import { useMfaStatus } from '../settings/use-mfa.ts'
import { MobileSecuritySettings } from './mobile-security-settings.tsx'

/**
 * The keys are the values that the route's tab may take. A Map does not find inherited names, so a
 * tab such as "constructor" counts as unknown, which a plain object lookup would not ensure.
 */
const panels = new Map<string, { title: string; Panel: ComponentType }>([
  ['profile', { title: '个人资料', Panel: ProfilePanel }],
  ['security', { title: '安全设置', Panel: MobileSecuritySettings }],
  ['notifications', { title: '通知设置', Panel: NotificationSettingsPanel }],
  ['data-privacy', { title: '数据与隐私', Panel: DataPrivacyPanel }],
])

export default function MobileAccountSettings() {
  const { tab } = useParams()
  // A missing tab becomes the empty string, which is not a key, so found stays undefined and the
  // overview is rendered.
  const found = panels.get(tab ?? '')
  usePageTitle(found?.title ?? '账户设置')
  // Redirects a tab that is present but unknown; the test for tab keeps the plain overview from
  // redirecting. The hooks stand above this return because React needs them in the same order on
  // each render.
  if (tab && !found) return <TabRedirect to="/settings/account" />
  return <PhonePage>{found ? <found.Panel /> : <AccountOverview />}</PhonePage>
}

const documents: MenuGroup = {
  title: '其他',
  rows: [
    { label: '隐私政策', to: docsPageUrl('privacy'), icon: FileTextIcon },
    { label: '服务条款', to: docsPageUrl('terms'), icon: FileTextIcon },
  ],
}

function AccountOverview() {
  const { user } = useAuth()
  const { data: mfa } = useMfaStatus()
  // Both rows lead to the security panel, where the password and the second step are handled.
  // Until the status has loaded, mfa is undefined and the second row reads 未启用.
  const security: MenuGroup = {
    title: '安全设置',
    rows: [
      { label: '修改密码', line: '定期更新密码保障安全', to: '/settings/account/security', icon: KeyIcon },
      {
        label: '两步验证',
        line: mfa?.mfa_enabled ? '已启用' : '未启用',
        to: '/settings/account/security',
        icon: ShieldCheckIcon,
      },
    ],
  }
  // The fallbacks use ||, so an empty name or address reads 未设置 just like a missing one.
  return (
    <>
      <Card className="p-3">
        <Person lines={user?.email ? [user.email] : []} />
      </Card>
      <section className="grid grid-cols-1 gap-1.5">
        <h2 className="px-1 text-muted-foreground text-sm">个人资料</h2>
        <Card>
          <dl className="grid gap-3 p-3 text-base">
            <FactLine name="姓名">{user?.name || '未设置'}</FactLine>
            <FactLine name="邮箱">{user?.email || '未设置'}</FactLine>
            <FactLine name="ZuZezu">{user?.zuzezu_user_id ? '已绑定' : '未绑定'}</FactLine>
          </dl>
        </Card>
      </section>
      <MenuGroups groups={[security, documents]} />
    </>
  )
}
