/*
 * Assembles the configuration of the main demo: its texts, modules, navigation and the components
 * for desktop and mobile pages. Sidebar and tab entries take their icons from MainDemoModules by
 * id, at import, so a module has to be in that list before navigation can name it. Ids are plain
 * strings that the compiler does not check.
 */
import { SiteHosts } from '#client/core/sites.ts'
import { type DemoMobileNavItem, type DemoShellConfig, type DemoSidebarGroup, findDemoModule } from '../records.ts'
import { AgentPage } from './agent-page.tsx'
import { BankPage, InvoicePage, LedgerPage, PeriodPage, ReportsPage, VoucherPage } from './books-pages.tsx'
import { AccountPage, ExpensePage, LegalPage, PayrollPage, SettingsPage, TaxPage } from './company-pages.tsx'
import {
  MobileAgentPage,
  MobileBankPage,
  MobileLegalPage,
  MobileReportsPage,
  MobileTaxPage,
  MobileVoucherPage,
} from './mobile-pages.tsx'
import { MainDemoModules } from './modules.ts'

const entry = (moduleId: string, badge?: string) => {
  const { sidebarLabel: label, icon } = findDemoModule(moduleId, MainDemoModules)
  // Without a badge the key is left out altogether, since spreading undefined adds nothing;
  // entry('ai', 'NEW') is the one call that sets it.
  return { label, icon, moduleId, ...(badge && { badge }) }
}

/**
 * Twelve entries stand against fourteen modules, so two modules are not reached from these groups.
 */
export const MainDemoSidebarGroups: readonly DemoSidebarGroup[] = [
  { title: '仪表盘', items: [entry('dashboard'), entry('ai', 'NEW')] },
  { title: '记账中心', items: [entry('journal'), entry('invoices'), entry('bank')] },
  { title: '账簿报表', items: [entry('ledger'), entry('reports'), entry('period')] },
  { title: '税法合规', items: [entry('tax'), entry('legal'), entry('payroll'), entry('expenses')] },
]

/**
 * Takes its own label instead of the sidebar's, so the reports module can appear here as 更多.
 */
const tab = (moduleId: string, label: string): DemoMobileNavItem => ({
  moduleId,
  label,
  icon: findDemoModule(moduleId, MainDemoModules).icon,
})

/**
 * The host name falls back to the address of the current page, port included, and is settled once
 * at import. Keys under pages name page kinds, not module ids: the tax module is 'tax' in the
 * sidebar, its page 'tax-calendar'. Six of the thirteen page keys also have a mobile component.
 */
export const MainDemoConfig: DemoShellConfig = {
  language: 'zh-CN',
  hostname: SiteHosts.app.hostname || location.host,
  productName: 'Zelmora',
  workspaceLabel: '财法务工作台',
  demoUser: '演示用户',
  demoRole: '财务负责人',
  taskTitle: '今天要做什么',
  taskCount: (count) => `${count} 项待处理`,
  // An empty text yields the bare 去处理, without a dangling colon.
  taskAction: (text) => (text ? `去处理：${text}` : '去处理'),
  recommendationTitle: '智能推荐',
  recommendationDescription: '按演示工作区的使用习惯排列',
  healthLabel: '财务健康',
  trendTitle: '收入与现金趋势',
  searchLabel: (label) => `搜索${label}、科目和功能`,
  modules: MainDemoModules,
  switcherModuleIds: ['dashboard', 'ai', 'journal', 'bank', 'reports', 'tax', 'legal'],
  sidebarGroups: MainDemoSidebarGroups,
  mobileNavItems: [
    tab('dashboard', '工作台'),
    tab('ai', 'AI 助手'),
    tab('journal', '账务'),
    tab('tax', '财税'),
    tab('reports', '更多'),
  ],
  pages: {
    agent: AgentPage,
    'voucher-table': VoucherPage,
    'invoice-ledger': InvoicePage,
    'bank-reconciliation': BankPage,
    'ledger-query': LedgerPage,
    'financial-reports': ReportsPage,
    'period-close': PeriodPage,
    'tax-calendar': TaxPage,
    'legal-workbench': LegalPage,
    payroll: PayrollPage,
    'expense-approval': ExpensePage,
    'settings-admin': SettingsPage,
    'account-settings': AccountPage,
  },
  mobilePages: {
    agent: MobileAgentPage,
    'voucher-table': MobileVoucherPage,
    'bank-reconciliation': MobileBankPage,
    'financial-reports': MobileReportsPage,
    'tax-calendar': MobileTaxPage,
    'legal-workbench': MobileLegalPage,
  },
}
