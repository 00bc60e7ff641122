/*
 * Gives the page index one shortcut, to help, with Chinese and English keywords.
 */
import type { PageIndex } from '../page-index-type.ts'

export const siteIndex = {
  shortcuts: [
    {
      rank: 34,
      id: 'help',
      subtitle: '常见问题与使用指南',
      path: '/help',
      keywords: ['文档中心', '使用说明', '教程', '客服', 'faq', 'help', 'docs'],
    },
  ],
} satisfies PageIndex
