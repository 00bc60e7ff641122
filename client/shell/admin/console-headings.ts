/*
 * Finds the title, and for some pages a description, that the console's header shows for a path. A
 * heading written here comes first, then the label from the menu, then a general title. The table
 * is built once on loading, including the host name in the description of the help page, so
 * `siteOrigin` must give a full address by then or the import fails.
 */
import { matchPath } from 'react-router'
import { ConsoleMenu, type ConsolePath } from '#domain/admin/pages.ts'
import { siteOrigin } from '../site-links.ts'

/**
 * Without a description the header leaves the line out.
 */
interface Heading {
  title: string
  description?: string
}

/** What the header says above each page, where it is more than the menu's word for it. */
const headings: Partial<Record<ConsolePath, Heading>> = {
  '/admin/dashboard': { title: '超级管理员控制台', description: '平台运营数据总览' },
  '/admin/tax-rules': {
    title: '税务规则',
    description: '税率和公式独立于法规问答管理。新版本必须经过审核、样例验证和发布才会用于计算。',
  },
  '/admin/tax-rules/new': { title: '新建规则草稿' },
  '/admin/tax-rules/:id': { title: '创建规则新版本' },
  '/admin/tax-rules/:id/versions': { title: '版本历史' },
  '/admin/tax-calendar': {
    title: '税务日历管理',
    description: '配置每年税务总局公告的申报截止日（月度税期 + 年度特殊事项）',
  },
  '/admin/compliance-kb': {
    title: '合规知识审核',
    description: '这里只负责知识草稿的审核、发布和检索索引；官方来源抓取在“法规采集与来源”中管理。',
  },
  '/admin/regulation-sources': {
    title: '法规采集与来源',
    description: '这里只负责官方来源、定时抓取、原文快照和变更证据；知识审核、发布与检索索引在“合规知识审核”中完成。',
  },
  '/admin/policy-submissions': {
    title: '政策线索审核',
    description: '用户提交的政府政策链接；确认收录后自动创建法规源并抓取入库',
  },
  '/admin/tenants': { title: '租户管理', description: '管理所有工作区（租户）' },
  '/admin/users': { title: '用户管理', description: '管理所有平台用户' },
  '/admin/workspaces': { title: '工作区管理', description: '查看和管理所有租户工作区' },
  '/admin/appeals': { title: '申诉管理', description: '管理用户提交的算法结果申诉，及时处理用户反馈' },
  '/admin/ai-config': { title: 'AI 配置', description: '管理 AI 模型、全局配置和工作区设置' },
  '/admin/settings': { title: '系统设置', description: '管理平台全局参数，修改后立即对所有用户生效' },
  '/admin/monitoring': { title: '系统监控', description: '实时系统运行状态' },
  '/admin/landing-page': {
    title: '前台内容',
    description: '管理官网首页展示的文案、指标和用户评价，保存后前台实时生效',
  },
  '/admin/roles': { title: '权限管理', description: '管理角色和管理员用户的权限分配' },
  '/admin/announcements': { title: '系统公告', description: '向所有用户发布通知' },
  '/admin/guide': { title: '管理员使用指南', description: '配置说明、模型选型建议与最佳实践' },
  '/admin/docs': { title: '文档中心管理', description: '管理用户端「文档中心」显示的资源链接和文章' },
  '/admin/help': {
    title: '帮助中心管理',
    description: `管理 ${new URL(siteOrigin('docs')).host} 帮助中心展示的 FAQ、使用指南，并处理用户反馈与工单`,
  },
}

/**
 * The groups are flattened into one list, with paths widened to plain strings, as only path and
 * label are needed for the search.
 */
const menuPages = ConsoleMenu.flatMap(({ pages }): readonly { path: string; label: string }[] => pages)

/**
 * Takes any path, known or not, and always has a title to give: an address that matches nothing
 * gets `管理后台`.
 */
export function consoleHeading(pathname: string): Heading {
  // The whole path must match here, and the first match wins. `/admin/tax-rules/new` also fits
  // `/admin/tax-rules/:id`, so `new` has to stand above it in the table, or a new draft would be
  // titled as a new version.
  const own = Object.entries(headings).find(([path]) => matchPath(path, pathname))?.[1]
  // Here the beginning is enough: a page below `/admin/mail`, which has no heading of its own,
  // takes the menu's label for the mail page.
  const label = menuPages.find(({ path }) => matchPath({ path, end: false }, pathname))?.label
  return own ?? { title: label ?? '管理后台' }
}
