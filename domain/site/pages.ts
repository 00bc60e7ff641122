import type { PageRows } from '../page-rows.ts'

export const sitePages = {
  '/docs': { screen: 'elsewhere', header: { title: '文档中心', description: '产品文档与使用帮助' }, title: '文档中心' },
  '/help': { screen: 'elsewhere', icon: 'question' },
} as const satisfies PageRows
