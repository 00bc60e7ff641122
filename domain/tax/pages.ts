/*
 * Lists the pages of the tax area by their path, with what is shown of them, the tab they belong
 * to and the permissions of their readers. Several of these permissions are also the ones that the
 * endpoints of returns and related parties name, so a change on one side has to be matched on the
 * other.
 */
import type { PageRows } from '../page-rows.ts'

export const taxPages = {
  '/tax': {
    name: '税务中心',
    description: '税务计算、申报与优化一站式管理',
    tab: 'reports',
    readers: ['tax:view'],
    icon: 'percent',
  },
  '/tax-calculator': {
    name: '税务计算',
    description: '增值税、企业所得税计算',
    tab: 'reports',
    readers: ['tax:view'],
    icon: 'percent',
    isMainlandOnly: true,
  },
  '/tax-filing-forms': {
    name: '申报表',
    description: '生成和提交各类税务申报表格',
    tab: 'reports',
    readers: ['tax:view'],
    icon: 'file-text',
    isMainlandOnly: true,
  },
  '/tax-advanced': {
    name: '所得税优化',
    description: '亏损弥补结转与研发费用加计扣除',
    tab: 'reports',
    readers: ['tax:view'],
    icon: 'percent',
    isMainlandOnly: true,
  },
  '/calendar-todos': {
    name: '日历待办',
    description: '税务申报、工商年报与合同到期提醒',
    tab: 'tax-calendar',
    readers: ['task:view', 'tax:view', 'legal_reminder:view'],
  },
  '/tax-calendar': {
    name: '日历待办',
    description: '税务申报、工商年报与合同到期提醒',
    tab: 'tax-calendar',
    readers: ['task:view', 'tax:view', 'legal_reminder:view'],
  },
  '/settings/tax-calendar': { screen: 'elsewhere', readers: ['tax:view'] },
  '/related-party-compliance': {
    name: '业务资料与往来',
    description: '以当前法定主体为边界管理关联往来、证据留存和跨境数据传输复核。',
    tab: 'compliance',
    readers: ['related_party:view', 'related_party:transactions_view', 'crossborder:view'],
    icon: 'handshake',
  },
  '/hk-profits-tax-workpapers': { name: '利得税', tab: 'compliance', readers: ['tax:view'], icon: 'percent' },
  '/mo-complementary-tax-workpapers': { name: '所得补充税', tab: 'compliance', readers: ['tax:view'], icon: 'percent' },
} as const satisfies PageRows
