/*
 * Draws the phone's settings menu and, behind it, the one section that is shown in place. The tab
 * in the query decides: none gives the menu, appearance gives the menu with its tool, and other
 * tabs are sent on to the path that the shared list has for them. The menu's rows take label, icon
 * and path from that same list, and only their second line is written here, partly from facts
 * about the user, the workspace and two-step verification.
 */
import { ClockCounterClockwiseIcon } from '@phosphor-icons/react/ClockCounterClockwise'
import { FileTextIcon } from '@phosphor-icons/react/FileText'
import { PercentIcon } from '@phosphor-icons/react/Percent'
import { QuestionIcon } from '@phosphor-icons/react/Question'
import { SignOutIcon } from '@phosphor-icons/react/SignOut'
import { Navigate, useSearchParams } from 'react-router'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { LanguageSettings } from '#client/features/account/settings/language-settings.tsx'
import { useMfaStatus } from '#client/features/account/settings/use-mfa.ts'
import { usePageTitle } from '#client/shell/header/header-actions.tsx'
import { type MenuGroup, MenuGroups, type MenuRow, pageRow } from '#client/shell/phone/menu-groups.tsx'
import { MenuWithTools } from '#client/shell/phone/menu-with-tools.tsx'
import { Person, useUserFacts } from '#client/shell/phone/person.tsx'
import { PhonePage } from '#client/shell/phone/phone-page.tsx'
import { docsPageUrl } from '#client/shell/site-links.ts'
import { useSignOut } from '#client/shell/use-sign-out.ts'
import { Card } from '#client/ui/card.tsx'
import { settingCalled } from './sections.ts'

/**
 * Built once when the module loads, because the menu row and two titles need it. An id that the
 * list lacks would therefore make the import itself fail, not just a later drawing.
 */
const appearance = settingRow('appearance', '主题、字号与简繁切换')

interface Facts {
  name: string
  company: string
  /**
   * May be empty; the members row then shows a general line instead.
   */
  role: string
  isSecured: boolean
}

/**
 * Throws on an unknown id, so that a section renamed in the list shows up as an error here and not
 * as a row that leads nowhere.
 */
function settingRow(id: string, line: string): MenuRow {
  const setting = settingCalled(id)
  if (!setting) throw new Error(`there is no setting ${id}`)
  return { label: setting.label, icon: setting.icon, to: setting.path, line }
}

/**
 * Ids passed to settingRow have to match the last part of a path in the shared list, or a
 * preference's name. Pages outside that list come through pageRow or are written out as rows.
 */
const groupsFor = ({ name, company, role, isSecured }: Facts): readonly MenuGroup[] => [
  {
    title: '账号',
    rows: [
      settingRow('profile', name),
      settingRow('security', isSecured ? '两步验证已启用' : '密码与两步验证'),
      settingRow('notifications', '推送与通知偏好'),
      settingRow('data-privacy', '数据导出与账号注销'),
    ],
  },
  {
    title: '工作区',
    rows: [
      settingRow('general', company),
      settingRow('accounting', '科目、准则、币种'),
      settingRow('members', role || '邀请与管理成员'),
      settingRow('tax-calendar', '申报截止日期配置'),
      pageRow('/settings/tax-deductions', PercentIcon, '加计扣除与优惠备案'),
      settingRow('ai', 'AI 记账与合规引擎'),
    ],
  },
  {
    title: '偏好',
    rows: [appearance, settingRow('agent-conversation', '对话体验、记忆和安全确认')],
  },
  {
    title: '其他',
    rows: [
      { label: '帮助中心', line: 'FAQ 与操作指南', to: docsPageUrl('faq'), icon: QuestionIcon },
      pageRow('/audit-logs', ClockCounterClockwiseIcon, '查看工作区操作记录'),
      { label: '用户协议', to: docsPageUrl('terms'), icon: FileTextIcon },
      { label: '隐私政策', to: docsPageUrl('privacy'), icon: FileTextIcon },
    ],
  },
]

export default function MobileSettings() {
  const tab = useSearchParams()[0].get('tab')
  // With tab=members this replaces the address by /settings/workspace/members; an unknown tab
  // falls back to the bare menu. Replacing keeps the old address out of the history, where going
  // back would only redirect again.
  if (tab && tab !== 'appearance') return <Navigate replace to={settingCalled(tab)?.path ?? '/settings'} />
  return (
    <MenuWithTools menu={<SettingsMenu />} titleOf={() => appearance.label}>
      {() => <Appearance />}
    </MenuWithTools>
  )
}

function SettingsMenu() {
  const { currentWorkspace } = useWorkspace()
  const { name, account, role } = useUserFacts()
  const { data: mfa } = useMfaStatus()
  const { isLeaving, leave } = useSignOut()
  const company = currentWorkspace?.name ?? '未选择工作区'
  // Disabled while signing out is under way, so that a second tap doesn't start it again.
  const signOut = { label: '退出登录', icon: SignOutIcon, isDanger: true, isDisabled: isLeaving, onPress: leave }
  return (
    <PhonePage>
      <Card className="p-3">
        <Person lines={[account, `${company} · ${role}`]} />
      </Card>
      <MenuGroups
        groups={[...groupsFor({ name, company, role, isSecured: mfa?.mfa_enabled ?? false }), { rows: [signOut] }]}
      />
    </PhonePage>
  )
}

function Appearance() {
  usePageTitle(appearance.label)
  return (
    <PhonePage>
      <LanguageSettings />
    </PhonePage>
  )
}
