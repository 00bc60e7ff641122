/*
 * Describes two pages by path, both with the screen `elsewhere`.
 */
import type { PageRows } from '../page-rows.ts'

export const sitePages = {
  '/docs': { name: '文档中心', description: '产品文档与使用帮助', screen: 'elsewhere' },
  '/help': { name: '帮助中心', screen: 'elsewhere', icon: 'question' },
} as const satisfies PageRows
