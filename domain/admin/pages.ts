interface ConsolePage {
  label: string
  path: `/admin/${string}`
  /** Super-administrators only; the address refuses everybody else too. */
  isForSuperAdmins?: true
  /** Offered to holders of this permission of the console. */
  permission?: string
}

interface ConsoleGroup {
  heading?: string
  pages: readonly ConsolePage[]
}

/** The operators' console as its menu shows it. */
export const ConsoleMenu = [
  { pages: [{ label: '概览', path: '/admin/dashboard' }] },
  {
    heading: '税务与法规',
    pages: [
      { label: '税务规则', path: '/admin/tax-rules' },
      { label: '合规日历', path: '/admin/tax-calendar' },
      { label: '合规知识审核', path: '/admin/compliance-kb' },
      { label: '法规采集与来源', path: '/admin/regulation-sources' },
      { label: '政策线索审核', path: '/admin/policy-submissions' },
      { label: '企业认证审核', path: '/admin/workspace-verifications', isForSuperAdmins: true },
    ],
  },
  {
    heading: '用户与租户',
    pages: [
      { label: '租户', path: '/admin/tenants' },
      { label: '用户', path: '/admin/users' },
      { label: '工作区', path: '/admin/workspaces' },
    ],
  },
  {
    heading: '系统配置',
    pages: [
      { label: 'AI 配置', path: '/admin/ai-config' },
      { label: '系统设置', path: '/admin/settings' },
      { label: '前台内容', path: '/admin/landing-page' },
      { label: '合作需求', path: '/admin/inquiries' },
      { label: '系统监控', path: '/admin/monitoring' },
      { label: '邮件中心', path: '/admin/mail', isForSuperAdmins: true },
      { label: '权限管理', path: '/admin/roles', permission: 'roles:manage' },
    ],
  },
  {
    heading: '文档与帮助',
    pages: [
      { label: '公告', path: '/admin/announcements' },
      { label: '使用指南', path: '/admin/guide' },
      { label: '文档中心', path: '/admin/docs' },
      { label: '帮助中心', path: '/admin/help' },
    ],
  },
] as const satisfies readonly ConsoleGroup[]

/** Reached from within other pages. */
type PathOutsideMenu =
  '/admin/tax-rules/new' | '/admin/tax-rules/:id' | '/admin/tax-rules/:id/versions' | '/admin/appeals'

export type ConsoleMenuPath = (typeof ConsoleMenu)[number]['pages'][number]['path']
export type ConsolePath = ConsoleMenuPath | PathOutsideMenu

const groups: readonly ConsoleGroup[] = ConsoleMenu

export const SuperAdminPaths = groups.flatMap(({ pages }) =>
  pages.filter((page) => page.isForSuperAdmins).map(({ path }) => path),
)

interface Operator {
  isSuperAdmin: boolean
  holds: (permission: string) => boolean
}

/** What the menu offers an operator, of the pages that there are. */
export const consoleMenuFor = (exists: (path: string) => boolean, { isSuperAdmin, holds }: Operator): ConsoleGroup[] =>
  groups
    .map((group) => ({
      ...group,
      pages: group.pages.filter(
        (page) =>
          exists(page.path) && (!page.isForSuperAdmins || isSuperAdmin) && (!page.permission || holds(page.permission)),
      ),
    }))
    .filter(({ pages }) => pages.length > 0)
