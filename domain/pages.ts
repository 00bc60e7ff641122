import type { JurisdictionCode } from './jurisdictions/index.ts'
import { fitsPattern, pathnameOf } from './paths.ts'
import { hasPermission, isForOwnPayslips, type PermissionCode } from './permissions.ts'

export type TabType =
  | 'dashboard'
  | 'bookkeeping'
  | 'reports'
  | 'settings'
  | 'agent'
  | 'skill-market'
  | 'contract-review'
  | 'ledger'
  | 'trial-balance'
  | 'vouchers'
  | 'tax-calendar'
  | 'compliance'
  | 'inventory'

export interface PageShortcut {
  id: string
  title: string
  subtitle: string
  keywords: readonly string[]
  /** Where it leads, when that isn't the page of its row. */
  path?: string
  jurisdictions?: readonly JurisdictionCode[]
  /** Offered only to workspaces with cross-border, Hong Kong or Macau business. */
  integratedBusiness?: boolean
}

/** The same page is called differently in a tab, over its content, in a menu and in the search: one column for each. */
interface PageRow {
  tab?: { type: TabType; title: string }
  header?: { title: string; description: string }
  title?: string
  menu?: string
  search?: PageShortcut
  permission?: PermissionCode
  /** One of these codes lets somebody read the page, and those below it; without any it is for everybody. */
  readers?: readonly PermissionCode[]
}

const books = ['entries:view', 'reports:view'] as const

/** In the order in which the search offers its shortcuts. */
const table = {
  '/': { title: '工作台', header: { title: '经营概览', description: '财务数据概览与关键指标' } },
  '/dashboard': {
    readers: books,
    tab: { type: 'dashboard', title: '经营概览' },
    header: { title: '经营概览', description: '财务数据概览与关键指标' },
    title: '经营概览',
    menu: '经营概览',
    search: { id: 'dashboard', title: '工作台', subtitle: '首页看板', keywords: ['首页', 'dashboard'] },
  },
  '/bookkeeping': {
    readers: ['entries:view'],
    tab: { type: 'bookkeeping', title: '账务中心' },
    title: '账务中心',
    search: {
      id: 'bookkeeping',
      title: '智能记账',
      subtitle: '录入和生成凭证',
      keywords: ['记账', 'bookkeeping'],
      path: '/agent',
    },
  },
  '/journal-entries/new': {
    readers: ['entries:create', 'entries:edit'],
    tab: { type: 'vouchers', title: '新建凭证' },
    title: '新建凭证',
    menu: '新建凭证',
    search: {
      id: 'manual-journal-entry',
      title: '人工记账',
      subtitle: '手工新建会计凭证',
      keywords: ['手工', '人工', '新建凭证', 'manual journal'],
    },
  },
  '/journal-entries': {
    readers: ['entries:view'],
    tab: { type: 'vouchers', title: '凭证管理' },
    header: { title: '凭证管理', description: '查看、编辑和管理会计凭证' },
    title: '凭证列表',
    menu: '凭证管理',
    search: {
      id: 'journal-entries',
      title: '凭证管理',
      subtitle: '查看和管理记账凭证',
      keywords: ['凭证', 'voucher', 'journal'],
    },
  },
  '/journal-entries/detail': {},
  '/accounts': {
    readers: ['accounts:view', 'entries:view'],
    tab: { type: 'vouchers', title: '科目管理' },
    header: { title: '科目管理', description: '管理企业的会计科目表' },
    title: '科目管理',
    search: { id: 'accounts', title: '会计科目', subtitle: '管理科目表', keywords: ['科目', 'account'] },
  },
  '/invoices': {
    readers: ['invoices:view', 'entries:view'],
    tab: { type: 'vouchers', title: '发票台账' },
    header: { title: '发票台账', description: '增值税发票管理、查询与批量导入' },
    title: '发票台账',
    menu: '发票台账',
    search: { id: 'invoices', title: '发票台账', subtitle: '发票开具与管理', keywords: ['发票', 'invoice'] },
  },
  '/invoices/detail': { title: '发票详情' },
  '/invoices/new': { header: { title: '录入发票', description: '新增增值税发票记录' }, title: '新建发票' },
  '/invoices/:id': { header: { title: '发票详情', description: '查看增值税发票详细信息' } },
  '/reconciliation': {
    readers: ['entries:view'],
    tab: { type: 'reports', title: '银行对账' },
    header: { title: '银行对账', description: '管理银行账户，生成银行余额调节表' },
    title: '银行对账',
    menu: '银行对账',
    search: {
      id: 'reconciliation',
      title: '银行对账',
      subtitle: '银行流水匹配',
      keywords: ['对账', '流水', 'reconcile'],
    },
  },
  '/finance-checks': {
    readers: books,
    tab: { type: 'reports', title: '账务核对' },
    header: { title: '账务核对', description: '核对余额方向、待处理凭证与重复流水' },
    title: '账务核对',
    menu: '账务核对',
  },
  '/ledger': {
    readers: books,
    tab: { type: 'ledger', title: '总账' },
    header: { title: '账簿查询', description: '查询总账、明细账等账簿' },
    title: '总账',
    menu: '账簿查询',
    search: { id: 'ledger', title: '账簿查询', subtitle: '总账和明细账', keywords: ['总账', '明细账', 'ledger'] },
  },
  '/custom-ledgers': {
    readers: ['ledger_views:view'],
    tab: { type: 'ledger', title: '个性账本' },
    header: { title: '个性账本', description: '按分类查看已保存的经营账本视图' },
    title: '个性账本',
    menu: '个性账本',
  },
  '/custom-ledgers/new': {},
  '/custom-ledgers/:id/edit': {},
  '/custom-ledgers/:id': {},
  '/trial-balance': {
    readers: books,
    tab: { type: 'trial-balance', title: '试算平衡表' },
    header: { title: '试算平衡表', description: '验证借贷平衡，检查会计记录准确性' },
    title: '试算平衡表',
    search: {
      id: 'trial-balance',
      title: '科目余额表',
      subtitle: '查询科目余额',
      keywords: ['余额', 'trial balance'],
    },
  },
  '/cash-journal': {
    readers: books,
    tab: { type: 'vouchers', title: '现金日记账' },
    header: { title: '现金日记账', description: '记录和查询现金收支流水' },
    title: '现金日记账',
    search: {
      id: 'cash-journal',
      title: '现金日记账',
      subtitle: '查询现金收支明细',
      keywords: ['现金日记账', '现金', 'cash journal'],
    },
  },
  '/bank-journal': {
    readers: books,
    tab: { type: 'vouchers', title: '银行日记账' },
    header: { title: '银行存款日记账', description: '记录和查询银行账户资金流水' },
    title: '银行日记账',
    search: {
      id: 'bank-journal',
      title: '银行存款日记账',
      subtitle: '查询银行收支明细',
      keywords: ['银行日记账', '银行存款', 'bank journal'],
    },
  },
  '/multi-column-ledger': {
    readers: books,
    tab: { type: 'ledger', title: '多栏明细账' },
    header: { title: '多栏式明细账', description: '按多维度查询科目明细发生额' },
    title: '多栏明细账',
    search: {
      id: 'multi-column-ledger',
      title: '多栏式账簿',
      subtitle: '多栏账簿查询',
      keywords: ['多栏账', '多栏式', 'multi column'],
    },
  },
  '/auxiliary-ledger': {
    readers: books,
    tab: { type: 'ledger', title: '辅助核算账' },
    header: { title: '辅助核算账簿', description: '按辅助核算维度查询科目余额与发生额' },
    title: '辅助核算明细账',
    search: {
      id: 'auxiliary-ledger',
      title: '辅助账簿',
      subtitle: '辅助核算明细查询',
      keywords: ['辅助账', '辅助核算', 'auxiliary ledger'],
    },
  },
  '/reports': {
    readers: books,
    tab: { type: 'reports', title: '报表' },
    header: { title: '报表中心', description: '资产负债表、利润表、现金流量表' },
    title: '财务报表',
    menu: '报表中心',
    search: { id: 'reports', title: '报表中心', subtitle: '财务报表', keywords: ['报表', 'report'] },
  },
  '/tax-hub': { readers: ['tax:view'], tab: { type: 'reports', title: '财税中心' }, title: '财税中心' },
  '/tax': {
    readers: ['tax:view'],
    tab: { type: 'reports', title: '税务中心' },
    header: { title: '税务中心', description: '税务计算、申报与优化一站式管理' },
    title: '税务中心',
    menu: '税务中心',
    search: { id: 'tax', title: '税务中心', subtitle: '税金计算与申报', keywords: ['税务', '申报', 'tax'] },
  },
  '/legal': {
    readers: ['contracts:view', 'labor_contract:view', 'litigation:view'],
    tab: { type: 'contract-review', title: '合同审查' },
    header: { title: '法律事务', description: '合同台账、AI 合同审查与法务知识库' },
    title: '法律事务',
    menu: '法律事务',
    search: { id: 'legal', title: '法务中心', subtitle: '合同与法律事务', keywords: ['合同', '法务', 'legal'] },
  },
  '/payroll': {
    readers: ['payroll:view'],
    tab: { type: 'reports', title: '薪酬管理' },
    header: { title: '薪酬与个税', description: '管理员工、工资单、个税申报与缴款' },
    title: '薪酬管理',
    menu: '薪酬个税',
    search: { id: 'payroll', title: '薪酬个税', subtitle: '工资与个人所得税', keywords: ['工资', '个税', 'payroll'] },
  },
  '/expense-claims': {
    readers: ['expense:view'],
    tab: { type: 'reports', title: '费控报销' },
    header: { title: '费控报销', description: '员工费用报销申请、审批与管理' },
    title: '费控报销',
    menu: '费控报销',
    search: {
      id: 'expense-claims',
      title: '费控报销',
      subtitle: '费用申请与审批',
      keywords: ['报销', '费用', 'expense'],
    },
  },
  '/expense-claims/create': { title: '新建报销' },
  '/expense-claims/detail': { title: '报销详情' },
  '/agent': {
    readers: ['ai:view'],
    tab: { type: 'agent', title: 'AI 助手' },
    header: { title: 'AI 助手', description: '智能记账、法律咨询、合同审查等 AI 服务' },
    title: 'AI 助手',
    menu: 'AI 助手',
    search: {
      id: 'agent',
      title: 'AI 助手',
      subtitle: '智能问答与记账协作',
      keywords: ['ai', '助手', 'agent', '智能记账'],
    },
  },
  '/chatbot': { header: { title: 'AI 助手', description: '智能问答与任务执行' }, title: 'AI助手' },
  '/skills': {
    readers: ['ai:view'],
    tab: { type: 'skill-market', title: 'Skill 市场' },
    header: { title: 'Skill 市场', description: '浏览、启用与管理当前工作区可用的 Skill' },
    title: 'Skill 市场',
    menu: 'Skill 市场',
    search: {
      id: 'skills',
      title: 'Skill 市场',
      subtitle: '浏览、启用与管理工作区 Skill',
      keywords: ['skill', '技能', 'skill 市场', '专业能力', '能力中心', 'skill hub', '插件市场'],
    },
  },
  '/period-end': {
    readers: ['period:view'],
    tab: { type: 'reports', title: '期末处理' },
    header: { title: '期末处理', description: '月末结转、年度结账' },
    title: '期末处理',
    menu: '期末处理',
    search: {
      id: 'period-end',
      title: '期末处理',
      subtitle: '结账与期末检查',
      keywords: ['期末', '结账', 'period end'],
    },
  },
  '/calendar-todos': {
    readers: ['task:view', 'tax:view', 'legal_reminder:view'],
    tab: { type: 'tax-calendar', title: '日历待办' },
    header: { title: '日历待办', description: '税务申报、工商年报与合同到期提醒' },
    title: '日历待办',
    menu: '日历待办',
  },
  '/tax-calendar': {
    readers: ['task:view', 'tax:view', 'legal_reminder:view'],
    tab: { type: 'tax-calendar', title: '日历待办' },
    header: { title: '合规日历', description: '税务申报、工商年报与合同到期提醒' },
    title: '日历待办',
    search: {
      id: 'tax-calendar',
      title: '税务日历',
      subtitle: '申报期限和合规任务',
      keywords: ['日历', '期限', 'calendar', '合规'],
    },
  },
  '/related-party-compliance': {
    readers: ['related_party:view', 'related_party:transactions_view', 'crossborder:view'],
    tab: { type: 'compliance', title: '业务资料与往来' },
    header: {
      title: '业务资料与往来',
      description: '以当前法定主体为边界管理关联往来、证据留存和跨境数据传输复核。',
    },
    title: '业务资料与往来',
    search: {
      id: 'related-party-compliance',
      title: '业务资料与往来',
      subtitle: '业务伙伴、交易往来和证据留存',
      keywords: ['业务资料', '业务伙伴', '交易往来', '关联方', '跨境', '证据', '转让定价', '相关方'],
      integratedBusiness: true,
    },
  },
  '/hk-profits-tax-workpapers': {
    readers: ['tax:view'],
    tab: { type: 'compliance', title: '香港利得税工作底稿' },
    title: '香港利得税工作底稿',
    search: {
      id: 'hk-profits-tax-workpapers',
      title: '香港利得税工作底稿',
      subtitle: 'HKD 年度审阅、证据索引与签署准备',
      keywords: ['香港', '利得税', 'workpaper', 'profits tax'],
      jurisdictions: ['HK'],
    },
  },
  '/mo-complementary-tax-workpapers': {
    readers: ['tax:view'],
    tab: { type: 'compliance', title: '澳门所得补充税工作底稿' },
    title: '澳门所得补充税工作底稿',
    search: {
      id: 'mo-complementary-tax-workpapers',
      title: '澳门所得补充税工作底稿',
      subtitle: 'MOP A组 M/1 附件审阅与哈希索引',
      keywords: ['澳门', '所得补充税', 'M/1', 'workpaper'],
      jurisdictions: ['MO'],
    },
  },
  '/tax-filing-forms': {
    readers: ['tax:view'],
    tab: { type: 'reports', title: '纳税申报表' },
    header: { title: '税务申报表', description: '生成和提交各类税务申报表格' },
    title: '纳税申报表',
    menu: '申报表',
    search: {
      id: 'tax-filing-forms',
      title: '申报表',
      subtitle: '税务申报表管理',
      keywords: ['申报表', '申报', 'filing'],
    },
  },
  '/tax-calculator': {
    readers: ['tax:view'],
    tab: { type: 'reports', title: '税务计算' },
    header: { title: '税务计算', description: '增值税、企业所得税计算' },
    title: '税务计算',
    search: {
      id: 'tax-calculator',
      title: '税务计算器',
      subtitle: '税费计算工具',
      keywords: ['税务计算', '计算器', 'tax calculator'],
    },
  },
  '/tax-advanced': {
    readers: ['tax:view'],
    tab: { type: 'reports', title: '所得税优化' },
    header: { title: '所得税优化', description: '亏损弥补结转与研发费用加计扣除' },
    title: '高级税务',
    search: {
      id: 'tax-advanced',
      title: '高级税务',
      subtitle: '高级税务计算与规划',
      keywords: ['高级税务', '税务规划', 'tax advanced'],
    },
  },
  '/inventory': {
    readers: ['inventory:view'],
    tab: { type: 'inventory', title: '进销存工作台' },
    title: '进销存工作台',
    menu: '进销存工作台',
  },
  '/audit-logs': {
    tab: { type: 'reports', title: '审计日志' },
    header: { title: '操作日志', description: '查看系统操作记录，满足审计合规要求' },
    title: '审计日志',
    menu: '操作日志',
    search: {
      id: 'audit-logs',
      title: '操作日志',
      subtitle: '查看系统操作记录',
      keywords: ['审计', '日志', 'audit', 'log'],
    },
    permission: 'audit:view',
  },
  '/audit-snapshots': {
    tab: { type: 'reports', title: '审计快照' },
    header: { title: '审计快照', description: '查看审计证据清单、清单哈希与文件摘要' },
    title: '审计快照',
    menu: '审计快照',
    permission: 'audit:view',
  },
  '/opening-balances': {
    readers: ['entries:view'],
    tab: { type: 'reports', title: '期初余额' },
    header: { title: '期初余额', description: '录入和维护各会计科目的期初余额' },
    title: '期初余额',
    search: {
      id: 'opening-balances',
      title: '期初余额',
      subtitle: '期初余额录入与导入',
      keywords: ['期初余额', '期初', 'opening balance'],
    },
  },
  '/invoices/statistics': {
    header: { title: '发票统计分析', description: '增值税发票数据统计与趋势分析' },
    title: '发票统计',
    search: {
      id: 'invoice-statistics',
      title: '发票统计',
      subtitle: '发票数据统计分析',
      keywords: ['发票统计', '统计', 'invoice statistics'],
    },
  },
  '/invoices/reconciliation': {
    tab: { type: 'vouchers', title: '发票对账' },
    header: { title: '智能发票对账', description: 'AI 驱动的发票与账务自动匹配' },
    title: '发票对账',
    search: {
      id: 'invoice-reconciliation',
      title: '发票勾选确认',
      subtitle: '发票认证与对账',
      keywords: ['发票认证', '发票勾选', 'invoice reconciliation'],
    },
  },
  '/reconciliation-reports': {
    readers: ['entries:view'],
    tab: { type: 'reports', title: '对账报告' },
    header: { title: '对账报告', description: '银行余额调节表与对账结果分析' },
    title: '对账报告',
    search: {
      id: 'reconciliation-reports',
      title: '对账报告',
      subtitle: '银行对账报告',
      keywords: ['对账报告', 'reconciliation report'],
    },
  },
  '/tech-achievements': {
    readers: ['deduction:view'],
    tab: { type: 'reports', title: '技术成果' },
    header: { title: '技术成果', description: '技术成果转化与知识产权管理' },
    title: '技术成果',
  },
  '/appeals': {
    tab: { type: 'reports', title: '申诉中心' },
    header: { title: '算法申诉', description: '提交和管理算法结果申诉' },
    title: '申诉中心',
  },
  '/search': {
    tab: { type: 'reports', title: '搜索结果' },
    header: { title: '搜索结果', description: '跨功能、科目和凭证查找工作区内容' },
    title: '搜索结果',
  },
  '/notifications': { tab: { type: 'reports', title: '通知中心' }, title: '消息通知' },
  '/employee': { tab: { type: 'reports', title: '员工中心' }, title: '员工中心' },
  '/qr-scan': { tab: { type: 'settings', title: '扫码登录' }, title: '扫码登录' },
  '/more': { tab: { type: 'settings', title: '更多' }, title: '更多' },
  '/finance': { title: '财务中心' },
  '/tab-test': { tab: { type: 'dashboard', title: '经营概览' }, title: 'Tab测试' },
  '/help': {
    search: {
      id: 'help',
      title: '帮助中心',
      subtitle: '常见问题与使用指南',
      keywords: ['帮助', 'faq', '指南', 'help', '文档'],
    },
  },
  '/docs': { header: { title: '文档中心', description: '产品文档与使用帮助' }, title: '文档中心' },
  '/settings': {
    tab: { type: 'settings', title: '设置' },
    header: { title: '设置', description: '系统偏好设置和配置' },
    title: '设置',
    menu: '设置',
    search: { id: 'settings', title: '设置', subtitle: '系统和工作区设置', keywords: ['配置', 'setting'] },
  },
  '/settings/account': { tab: { type: 'settings', title: '账户设置' }, title: '账户设置' },
  '/settings/account/:tab': {},
  '/settings/account/security': { title: '安全设置' },
  '/settings/workspace': {
    readers: ['workspace:viewsettings'],
    tab: { type: 'settings', title: '工作区设置' },
    title: '工作区设置',
  },
  '/settings/workspace/:tab': {},
  '/settings/workspace/general': { title: '基本信息' },
  '/settings/workspace/accounting': { title: '会计设置' },
  '/settings/workspace/members': { readers: ['members:view'], title: '团队成员' },
  '/settings/workspace/ai': { readers: ['ai:view'], title: 'AI 配置' },
  '/settings/workspace/tax-calendar': { readers: ['tax:view'] },
  '/settings/workspace/audit-logs': { readers: ['audit:view'] },
  '/settings/workspace/language': { title: '语言设置' },
  '/settings/tax-calendar': { readers: ['tax:view'], title: '税务日历设置' },
  '/settings/tax-deductions': {
    readers: ['deduction:view'],
    title: '税务扣除设置',
    search: {
      id: 'tax-deductions',
      title: '专项附加扣除',
      subtitle: '员工的子女教育、住房等扣除',
      keywords: ['专项扣除', '个税', '子女教育', '赡养老人', '住房租金'],
    },
  },
  '/me': { title: '我的' },
  '/workspace/select': { header: { title: '选择工作空间', description: '切换或创建工作空间' }, title: '切换工作区' },
} as const satisfies Record<`/${string}`, PageRow>

export type PagePath = keyof typeof table

const pages: ReadonlyMap<string, PageRow> = new Map(Object.entries(table))

/** The value of a column for the page itself or for the nearest page above it. */
function nearest<T>(path: string, column: (row: PageRow) => T | undefined): T | undefined {
  for (let at = path; at; at = at.slice(0, at.lastIndexOf('/'))) {
    const row = pages.get(at)
    const value = row && column(row)
    if (value !== undefined) return value
  }
  return undefined
}

export const routeTabInfoFor = (path: string) => nearest(pathnameOf(path), (row) => row.tab)
export const pageTitleFor = (path: string) => nearest(pathnameOf(path), (row) => row.title) ?? ''

export interface Visitor {
  role?: string | null
  /** Until they are known, every page is open. */
  permissions?: readonly string[] | null
}

/** Whether the page at an address has anything to show to this member. */
export function mayReadPage(path: string, { role, permissions }: Visitor): boolean {
  const readers = nearest(pathnameOf(path), (row) => row.readers)
  if (!readers || !permissions) return true
  return readers.some((code) => hasPermission(permissions, code) && !isForOwnPayslips(role, code))
}

export function pageMetaFor(path: string): { title: string; description: string } | undefined {
  const exact = pages.get(path)?.header
  if (exact) return exact
  for (const [pattern, row] of pages)
    if (row.header && pattern.includes(':') && fitsPattern(pattern, path)) return row.header
  return undefined
}

export const menuLabelOf = (path: PagePath): string => pages.get(path)?.menu ?? pageTitleFor(path)
export const permissionOf = (path: string): PermissionCode | undefined => pages.get(pathnameOf(path))?.permission

export const PageShortcutCatalogue: readonly (PageShortcut & { path: string })[] = [...pages].flatMap(([path, row]) =>
  row.search ? [{ path, ...row.search }] : [],
)
