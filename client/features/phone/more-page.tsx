/*
 * Builds the phone's page of menus around a card with the person and their workspace. Groups whose
 * rows never change are constants of the module; those that hang on the user, the unread count or
 * unfinished work come from hooks on each render. MobileProfile puts them in order: unfinished
 * work first, then the card, then the rest in one run of groups. The platform decides whether the
 * scanner is offered, and the permissions whether the finance group is.
 */
import { BankIcon } from '@phosphor-icons/react/Bank'
import { BellIcon } from '@phosphor-icons/react/Bell'
import { BookOpenIcon } from '@phosphor-icons/react/BookOpen'
import { CalendarCheckIcon } from '@phosphor-icons/react/CalendarCheck'
import { CalendarDotsIcon } from '@phosphor-icons/react/CalendarDots'
import { CaretRightIcon } from '@phosphor-icons/react/CaretRight'
import { ChartBarIcon } from '@phosphor-icons/react/ChartBar'
import { GearIcon } from '@phosphor-icons/react/Gear'
import { IdentificationCardIcon } from '@phosphor-icons/react/IdentificationCard'
import { InvoiceIcon } from '@phosphor-icons/react/Invoice'
import { NotePencilIcon } from '@phosphor-icons/react/NotePencil'
import { PercentIcon } from '@phosphor-icons/react/Percent'
import { QuestionIcon } from '@phosphor-icons/react/Question'
import { ScalesIcon } from '@phosphor-icons/react/Scales'
import { ScanIcon } from '@phosphor-icons/react/Scan'
import { SealQuestionIcon } from '@phosphor-icons/react/SealQuestion'
import { ShieldCheckIcon } from '@phosphor-icons/react/ShieldCheck'
import { SignOutIcon } from '@phosphor-icons/react/SignOut'
import { UsersThreeIcon } from '@phosphor-icons/react/UsersThree'
import { WalletIcon } from '@phosphor-icons/react/Wallet'
import { Link } from 'react-router'
import { useAuth } from '#client/core/auth/auth-provider.tsx'
import { detectPlatform } from '#client/core/platform/platform.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { useUnreadNotificationCount } from '#client/shell/notifications/notifications.ts'
import { type MenuGroup, MenuGroups, pageRow } from '#client/shell/phone/menu-groups.tsx'
import { Person, useUserFacts } from '#client/shell/phone/person.tsx'
import { PhonePage } from '#client/shell/phone/phone-page.tsx'
import { useUnfinishedWork } from '#client/shell/phone/unfinished-work.ts'
import { docsPageUrl } from '#client/shell/site-links.ts'
import { useSignOut } from '#client/shell/use-sign-out.ts'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Card } from '#client/ui/card.tsx'

/**
 * Kept apart from the tools because it joins them only on a platform with a barcode scanner.
 */
const scanner = pageRow('/qr-scan', ScanIcon)

const tools: MenuGroup = {
  title: '常用工具',
  rows: [
    pageRow('/invoices', InvoiceIcon),
    pageRow('/expense-claims', WalletIcon),
    pageRow('/tax-calendar', CalendarCheckIcon),
  ],
}

const finance: MenuGroup = {
  title: '财务中心',
  rows: [
    pageRow('/reports', ChartBarIcon),
    pageRow('/ledger', BookOpenIcon),
    pageRow('/reconciliation', BankIcon),
    pageRow('/period-end', CalendarDotsIcon),
    pageRow('/tax-calculator', PercentIcon),
  ],
}

const services: readonly MenuGroup[] = [
  {
    title: '员工服务',
    rows: [pageRow('/payroll', UsersThreeIcon), pageRow('/employee', IdentificationCardIcon)],
  },
  { title: '商务服务', rows: [pageRow('/legal', ScalesIcon)] },
]

/**
 * Written by hand as a plain row and added for operators alone. In this module the name stands for
 * this row and not for the global console.
 */
const console = { label: '超管后台', icon: ShieldCheckIcon, to: '/admin' }

/**
 * A hook and not a constant, since the badge, the operator's row and the state of signing out can
 * each change while the page is open.
 */
function useSystemGroup(): MenuGroup {
  const { user } = useAuth()
  const { isLeaving, leave } = useSignOut()
  const { data: unread = 0 } = useUnreadNotificationCount()
  // Zero, which is also the count until it has loaded, gives false and so no badge. 99 is shown as
  // it is, 100 and above as 99+.
  const badge = unread > 0 && <ToneBadge tone="destructive">{unread > 99 ? '99+' : unread}</ToneBadge>
  // While there is no user the operator's row stays out. The row for signing out is disabled as
  // long as isLeaving holds, so that a second press does not start it again.
  return {
    title: '系统',
    rows: [
      { ...pageRow('/notifications', BellIcon), badge },
      pageRow('/appeals', SealQuestionIcon),
      pageRow('/settings', GearIcon),
      { label: '帮助中心', icon: QuestionIcon, to: docsPageUrl('faq') },
      ...(user?.is_operator ? [console] : []),
      { label: '退出登录', icon: SignOutIcon, isDanger: true, isDisabled: isLeaving, onPress: leave },
    ],
  }
}

function useUnfinishedGroup(): MenuGroup {
  // The title becomes the label, and the other fields follow last, so a field named label or icon
  // in the work itself would win over the one set here.
  const rows = useUnfinishedWork().map(({ title, ...link }) => ({ label: title, icon: NotePencilIcon, ...link }))
  // The group is handed on even when it has no rows; what to do with an empty one is left to
  // MenuGroups.
  return { title: '未保存的内容', rows }
}

/** All that belongs to a person, and what no other menu of a phone leads to. */
export default function MobileProfile() {
  const { canView } = usePermissions()
  const unfinished = useUnfinishedGroup()
  const system = useSystemGroup()
  // With a scanner the group has four rows, the scanner first, otherwise three. A new object is
  // made because tools is shared by all renders and must not be changed.
  const common = detectPlatform().barcodeScanner ? { ...tools, rows: [scanner, ...tools.rows] } : tools
  return (
    <PhonePage>
      <MenuGroups groups={[unfinished]} />
      <PersonCard />
      <MenuGroups groups={[common, ...(canView ? [finance] : []), ...services, system]} />
      <p className="text-center text-muted-foreground text-xs">Zelmora v1.0.0</p>
    </PhonePage>
  )
}

/**
 * Two rows that lead to different places: the upper one to the settings, the lower one, as a
 * whole, to the choice of workspace.
 */
function PersonCard() {
  const { currentWorkspace } = useWorkspace()
  const { account, role } = useUserFacts()
  const company = currentWorkspace?.name
  // Spreading the name splits it by code points, so a first character outside the basic plane,
  // such as an emoji, stays whole where company[0] would give half of it. The W stands in for a
  // missing name, not for an empty one.
  return (
    <Card className="divide-y">
      <div className="flex min-h-15 items-center gap-3 py-2 pl-3">
        <Person lines={[account]} />
        <Link to="/settings" className="focus-ring flex h-11 shrink-0 items-center px-3 text-primary text-sm">
          设置
        </Link>
      </div>
      <Link to="/workspace/select" className="focus-ring flex min-h-15 items-center gap-3 px-3 py-2 -outline-offset-2">
        <span className="flex size-10 shrink-0 items-center justify-center rounded-card bg-muted font-medium">
          {[...(company ?? 'W')][0]}
        </span>
        <span className="min-w-0 flex-1">
          <span className="block truncate text-base">{company ?? '未选择工作区'}</span>
          {role && <span className="block text-muted-foreground text-xs">{role}</span>}
        </span>
        <span className="shrink-0 text-primary text-sm">切换</span>
        <CaretRightIcon aria-hidden className="-ml-2 size-4 shrink-0 text-muted-foreground" />
      </Link>
    </Card>
  )
}
