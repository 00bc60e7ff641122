import type { PageRows } from '../page-rows.ts'

export const taxPages = {
  '/tax': {
    readers: ['tax:view'],
    icon: 'percent',
    tab: { type: 'reports', title: '税务中心' },
    header: { title: '税务中心', description: '税务计算、申报与优化一站式管理' },
  },
  '/tax-calculator': {
    readers: ['tax:view'],
    icon: 'percent',
    tab: { type: 'reports', title: '税务计算' },
    header: { title: '税务计算', description: '增值税、企业所得税计算' },
  },
  '/tax-filing-forms': {
    readers: ['tax:view'],
    icon: 'file-text',
    tab: { type: 'reports', title: '纳税申报表' },
    header: { title: '税务申报表', description: '生成和提交各类税务申报表格' },
    menu: '申报表',
  },
  '/tax-advanced': {
    readers: ['tax:view'],
    icon: 'percent',
    tab: { type: 'reports', title: '所得税优化' },
    header: { title: '所得税优化', description: '亏损弥补结转与研发费用加计扣除' },
    title: '高级税务',
  },
  '/calendar-todos': {
    readers: ['task:view', 'tax:view', 'legal_reminder:view'],
    tab: { type: 'tax-calendar', title: '日历待办' },
    header: { title: '日历待办', description: '税务申报、工商年报与合同到期提醒' },
  },
  '/tax-calendar': {
    readers: ['task:view', 'tax:view', 'legal_reminder:view'],
    tab: { type: 'tax-calendar', title: '日历待办' },
    header: { title: '合规日历', description: '税务申报、工商年报与合同到期提醒' },
  },
  '/settings/tax-calendar': { readers: ['tax:view'], title: '税务日历设置' },
  '/related-party-compliance': {
    readers: ['related_party:view', 'related_party:transactions_view', 'crossborder:view'],
    icon: 'handshake',
    tab: { type: 'compliance', title: '业务资料与往来' },
    header: { title: '业务资料与往来', description: '以当前法定主体为边界管理关联往来、证据留存和跨境数据传输复核。' },
  },
  '/hk-profits-tax-workpapers': {
    readers: ['tax:view'],
    icon: 'percent',
    tab: { type: 'compliance', title: '香港利得税工作底稿' },
  },
  '/mo-complementary-tax-workpapers': {
    readers: ['tax:view'],
    icon: 'percent',
    tab: { type: 'compliance', title: '澳门所得补充税工作底稿' },
  },
} as const satisfies PageRows
