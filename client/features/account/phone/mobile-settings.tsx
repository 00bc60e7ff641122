/*
 * Builds the phone's settings menu and opens the appearance settings beside it or in its place
 * through MenuWithTools. The tab in the query decides first: no tab or "appearance" stays here,
 * another value is redirected to that setting's own address. The menu gathers user, workspace and
 * two-step facts and passes them to a plain function that returns the groups, after which the
 * sign-out row is added.
 */
import { BellIcon } from '@phosphor-icons/react/Bell'
import { BuildingsIcon } from '@phosphor-icons/react/Buildings'
import { CalendarCheckIcon } from '@phosphor-icons/react/CalendarCheck'
import { ChatCircleTextIcon } from '@phosphor-icons/react/ChatCircleText'
import { ClockCounterClockwiseIcon } from '@phosphor-icons/react/ClockCounterClockwise'
import { DatabaseIcon } from '@phosphor-icons/react/Database'
import { FileTextIcon } from '@phosphor-icons/react/FileText'
import { PaintBrushIcon } from '@phosphor-icons/react/PaintBrush'
import { PercentIcon } from '@phosphor-icons/react/Percent'
import { QuestionIcon } from '@phosphor-icons/react/Question'
import { ShieldCheckIcon } from '@phosphor-icons/react/ShieldCheck'
import { SignOutIcon } from '@phosphor-icons/react/SignOut'
import { SparkleIcon } from '@phosphor-icons/react/Sparkle'
import { TreeViewIcon } from '@phosphor-icons/react/TreeView'
import { UserIcon } from '@phosphor-icons/react/User'
import { UsersThreeIcon } from '@phosphor-icons/react/UsersThree'
import { Navigate, useSearchParams } from 'react-router'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { usePageTitle } from '#client/shell/header/header-actions.tsx'
import { type MenuGroup, MenuGroups } from '#client/shell/phone/menu-groups.tsx'
import { MenuWithTools } from '#client/shell/phone/menu-with-tools.tsx'
import { Person, useUserFacts } from '#client/shell/phone/person.tsx'
import { PhonePage } from '#client/shell/phone/phone-page.tsx'
import { docsPageUrl } from '#client/shell/site-links.ts'
import { useSignOut } from '#client/shell/use-sign-out.ts'
import { Card } from '#client/ui/card.tsx'
import { LanguageSettings } from '../settings/language-settings.tsx'
import { addressOfSetting } from '../settings/settings-sections.ts'
import { useMfaStatus } from '../settings/use-mfa.ts'

/**
 * Shared by the menu row, titleOf and the page title, so the three cannot drift apart.
 */
const appearance = '界面与外观'

/**
 * The values that vary between users; the rest of the menu is fixed text and addresses.
 */
interface Facts {
  name: string
  company: string
  /**
   * May be empty: the members row then shows 邀请与管理成员 instead.
   */
  role: string
  isSecured: boolean
}

/**
 * Calls no hooks and keeps no state, so it can run on each render with the current facts. The
 * order of groups and rows here is the order handed to MenuGroups. Most rows lead to a page of
 * their own; the appearance row instead points back to this page with tab=appearance, a value that
 * MobileSettings must keep accepting without a redirect.
 */
const groupsFor = ({ name, company, role, isSecured }: Facts): readonly MenuGroup[] => [
  {
    title: '账号',
    rows: [
      { label: '个人资料', line: name, to: '/settings/account/profile', icon: UserIcon },
      {
        label: '安全设置',
        line: isSecured ? '两步验证已启用' : '密码与两步验证',
        to: '/settings/account/security',
        icon: ShieldCheckIcon,
      },
      { label: '消息通知', line: '推送与通知偏好', to: '/settings/account/notifications', icon: BellIcon },
      { label: '数据与隐私', line: '数据导出与账号注销', to: '/settings/account/data-privacy', icon: DatabaseIcon },
    ],
  },
  {
    title: '工作区',
    rows: [
      { label: '基本信息', line: company, to: '/settings/workspace/general', icon: BuildingsIcon },
      { label: '会计设置', line: '科目、准则、币种', to: '/settings/workspace/accounting', icon: TreeViewIcon },
      { label: '团队成员', line: role || '邀请与管理成员', to: '/settings/workspace/members', icon: UsersThreeIcon },
      { label: '税务日历', line: '申报截止日期配置', to: '/settings/workspace/tax-calendar', icon: CalendarCheckIcon },
      { label: '税务抵扣', line: '加计扣除与优惠备案', to: '/settings/tax-deductions', icon: PercentIcon },
      { label: 'AI 配置', line: 'AI 记账与合规引擎', to: '/settings/workspace/ai', icon: SparkleIcon },
    ],
  },
  {
    title: '偏好',
    rows: [
      { label: appearance, line: '主题、字号与简繁切换', to: '/settings?tab=appearance', icon: PaintBrushIcon },
      {
        label: 'AI 对话',
        line: '对话体验、记忆和安全确认',
        to: '/settings/workspace/agent-conversation',
        icon: ChatCircleTextIcon,
      },
    ],
  },
  {
    title: '其他',
    rows: [
      { label: '帮助中心', line: 'FAQ 与操作指南', to: docsPageUrl('faq'), icon: QuestionIcon },
      { label: '操作日志', line: '查看工作区操作记录', to: '/audit-logs', icon: ClockCounterClockwiseIcon },
      { label: '用户协议', to: docsPageUrl('terms'), icon: FileTextIcon },
      { label: '隐私政策', to: docsPageUrl('privacy'), icon: FileTextIcon },
    ],
  },
]

export default function MobileSettings() {
  const tab = useSearchParams()[0].get('tab')
  // With replace the redirecting address does not stay in the history; otherwise going back would
  // land on it and be sent forward again.
  if (tab && tab !== 'appearance') return <Navigate replace to={addressOfSetting(tab)} />
  return (
    <MenuWithTools menu={<SettingsMenu />} titleOf={() => appearance}>
      {() => <Appearance />}
    </MenuWithTools>
  )
}

/**
 * Reads everything the groups need in one place, so groupsFor itself needs no hooks.
 */
function SettingsMenu() {
  const { currentWorkspace } = useWorkspace()
  const { name, account, role } = useUserFacts()
  const { data: mfa } = useMfaStatus()
  const { isLeaving, leave } = useSignOut()
  // Stands in both on the person card and in the row for the workspace's basic information when no
  // workspace is selected.
  const company = currentWorkspace?.name ?? '未选择工作区'
  // Acts through onPress and has no address. It is disabled while isLeaving is true, so a second
  // press cannot start another sign-out.
  const signOut = { label: '退出登录', icon: SignOutIcon, isDanger: true, isDisabled: isLeaving, onPress: leave }
  // The sign-out row forms a last group without a title. A status that has not loaded counts as
  // not secured, so the security row then shows its general text, 密码与两步验证.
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

/**
 * Sets the page title from inside the opened view, so the menu alone does not claim it.
 */
function Appearance() {
  usePageTitle(appearance)
  return (
    <PhonePage>
      <LanguageSettings />
    </PhonePage>
  )
}
