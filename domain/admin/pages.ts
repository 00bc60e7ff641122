import { type ConsoleAccess, mayOperate, type Operator } from './codes.ts'

interface ConsolePage {
  label: string
  path: `/admin/${string}`
  /** Whose page it is; without this, every operator's. */
  readers?: ConsoleAccess
  /** The menu leaves it out for everybody else. Other pages stand there for all, and say what is missing. */
  isHidden?: true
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
      { label: '税务规则', path: '/admin/tax-rules', readers: 'rules:read' },
      { label: '合规日历', path: '/admin/tax-calendar', readers: 'rules:read' },
      { label: '合规知识审核', path: '/admin/compliance-kb', readers: 'knowledge:read' },
      { label: '法规采集与来源', path: '/admin/regulation-sources', readers: 'knowledge:read' },
      { label: '政策线索审核', path: '/admin/policy-submissions', readers: 'knowledge:manage' },
      { label: '企业认证审核', path: '/admin/workspace-verifications', readers: 'super', isHidden: true },
      { label: '申诉管理', path: '/admin/appeals', readers: 'appeals:manage', isHidden: true },
    ],
  },
  {
    heading: '用户与租户',
    pages: [
      { label: '租户', path: '/admin/tenants', readers: 'tenants:read' },
      { label: '用户', path: '/admin/users', readers: ['users:read', 'roles:manage'] },
      { label: '工作区', path: '/admin/workspaces', readers: 'tenants:read' },
    ],
  },
  {
    heading: '系统配置',
    pages: [
      { label: 'AI 配置', path: '/admin/ai-config', readers: 'ai:read' },
      { label: '系统设置', path: '/admin/settings' },
      { label: '前台内容', path: '/admin/landing-page', readers: 'content:read' },
      { label: '合作需求', path: '/admin/inquiries', readers: 'inquiries:manage' },
      { label: '系统监控', path: '/admin/monitoring' },
      { label: '邮件中心', path: '/admin/mail', readers: 'super', isHidden: true },
      { label: '权限管理', path: '/admin/roles', readers: 'roles:manage', isHidden: true },
    ],
  },
  {
    heading: '文档与帮助',
    pages: [
      { label: '公告', path: '/admin/announcements', readers: ['content:read', 'users:read'] },
      { label: '使用指南', path: '/admin/guide' },
      { label: '文档中心', path: '/admin/docs', readers: 'content:read' },
      { label: '帮助中心', path: '/admin/help', readers: 'content:read' },
    ],
  },
] as const satisfies readonly ConsoleGroup[]

/** Reached from within other pages. */
type PathOutsideMenu = '/admin/tax-rules/new' | '/admin/tax-rules/:id' | '/admin/tax-rules/:id/versions'

export type ConsoleMenuPath = (typeof ConsoleMenu)[number]['pages'][number]['path']
export type ConsolePath = ConsoleMenuPath | PathOutsideMenu

const groups: readonly ConsoleGroup[] = ConsoleMenu

const matches = (path: string, pathname: string) =>
  path === pathname.toLowerCase() || pathname.toLowerCase().startsWith(`${path}/`)

/** Who may read what stands at an address of the console. */
export const readersOf = (pathname: string): ConsoleAccess =>
  groups.flatMap(({ pages }) => pages).find(({ path }) => matches(path, pathname))?.readers ?? 'operator'

/** Where an operator begins: at the first page of the menu that has something to show. */
export const firstPageFor = (exists: (path: string) => boolean, operator: Operator): string | undefined =>
  groups
    .flatMap(({ pages }) => pages)
    .find(({ path, readers = 'operator' }) => exists(path) && mayOperate(readers, operator))?.path

/** What the menu offers an operator, of the pages that there are. */
export const consoleMenuFor = (exists: (path: string) => boolean, operator: Operator): ConsoleGroup[] =>
  groups
    .map((group) => ({
      ...group,
      pages: group.pages.filter(
        ({ path, readers = 'operator', isHidden }) => exists(path) && (!isHidden || mayOperate(readers, operator)),
      ),
    }))
    .filter(({ pages }) => pages.length > 0)
