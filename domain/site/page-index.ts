import type { PageIndex } from '../page-index-type.ts'

export const siteIndex = {
  shortcuts: [
    {
      rank: 34,
      id: 'help',
      subtitle: '常见问题与使用指南',
      path: '/help',
      keywords: ['帮助', 'faq', '指南', 'help', '文档'],
    },
  ],
} satisfies PageIndex
