/*
 * Builds the records that describe the bookkeeping modules of the demo: texts, addresses,
 * shortcuts, headline figures and feature notes. Amounts and counts that must agree across modules
 * come from the shared figures, while the rest is fixed text written in place. The action, metric
 * and capability helpers turn short argument lists into entries. Every record is a constant whose
 * template strings are filled in once, when the module loads, so nothing here reacts to later
 * changes. Shortcuts refer to other modules by id, including ones declared outside these records,
 * such as 'tax' and 'legal'.
 */
import { BankIcon } from '@phosphor-icons/react/Bank'
import { BookOpenIcon } from '@phosphor-icons/react/BookOpen'
import { CalendarCheckIcon } from '@phosphor-icons/react/CalendarCheck'
import { CalendarDotsIcon } from '@phosphor-icons/react/CalendarDots'
import { ChartBarIcon } from '@phosphor-icons/react/ChartBar'
import { ChartLineUpIcon } from '@phosphor-icons/react/ChartLineUp'
import { CheckCircleIcon } from '@phosphor-icons/react/CheckCircle'
import { ClockCounterClockwiseIcon } from '@phosphor-icons/react/ClockCounterClockwise'
import { FileTextIcon } from '@phosphor-icons/react/FileText'
import { HandCoinsIcon } from '@phosphor-icons/react/HandCoins'
import { InvoiceIcon } from '@phosphor-icons/react/Invoice'
import { ListChecksIcon } from '@phosphor-icons/react/ListChecks'
import { LockKeyIcon } from '@phosphor-icons/react/LockKey'
import { NotePencilIcon } from '@phosphor-icons/react/NotePencil'
import { PaperclipIcon } from '@phosphor-icons/react/Paperclip'
import { ReceiptIcon } from '@phosphor-icons/react/Receipt'
import { ScalesIcon } from '@phosphor-icons/react/Scales'
import { SparkleIcon } from '@phosphor-icons/react/Sparkle'
import { TreeViewIcon } from '@phosphor-icons/react/TreeView'
import { UploadSimpleIcon } from '@phosphor-icons/react/UploadSimple'
import { WalletIcon } from '@phosphor-icons/react/Wallet'
import { WarningIcon } from '@phosphor-icons/react/Warning'
import { wholePercent } from '#domain/money.ts'
import { action, capability, metric } from '../entries.ts'
import type { DemoModule } from '../records.ts'
import { mainFigures, margin, sinceLastMonth, yuan } from './figures.ts'

const { vouchers, invoices, unmatched, unmatchedLines, balanceSheet, bank } = mainFigures

/**
 * The third argument of action is the id of another module, not its url: 'bank' matches the record
 * whose address is /reconciliation. Renaming an id therefore means changing the shortcuts that
 * name it. Three metrics carry the change since last month, but the profit metric carries the
 * margin in that place. The keys given to sinceLastMonth have to name the same figure as the
 * amount beside them, or a card would pair one figure with another's trend.
 */
export const dashboard: DemoModule = {
  id: 'dashboard',
  label: '仪表盘',
  sidebarLabel: '首页看板',
  url: '/dashboard',
  subtitle: '财务概览与关键指标',
  icon: ChartLineUpIcon,
  layout: 'dashboard',
  showInTopNav: true,
  todos: [`${vouchers.awaitingReview} 张凭证待审核`, `${unmatchedLines} 条银行流水未匹配`],
  workspaceTitle: '经营概览',
  workspaceMeta: '资金、收入、支出和待办汇总在首页',
  actions: [
    action(SparkleIcon, 'AI 记账', 'ai'),
    action(NotePencilIcon, '手动记账', 'journal'),
    action(UploadSimpleIcon, '导入流水', 'bank'),
    action(ChartBarIcon, '报表', 'reports'),
    action(CalendarDotsIcon, '月末结转', 'period'),
    action(CalendarCheckIcon, '税务日历', 'tax'),
    action(TreeViewIcon, '科目', 'ledger'),
    action(ScalesIcon, '法务中心', 'legal'),
  ],
  metrics: [
    metric(WalletIcon, '现金及等价物', yuan(mainFigures.cash), sinceLastMonth('cash')),
    metric(ChartLineUpIcon, '本月收入', yuan(mainFigures.revenue), sinceLastMonth('revenue')),
    metric(HandCoinsIcon, '本月支出', yuan(mainFigures.expenses), sinceLastMonth('expenses')),
    metric(ChartBarIcon, '毛利润', yuan(mainFigures.profit), `毛利率 ${margin}`),
  ],
  capabilities: [
    capability('资金', '实时', '账户汇总', '银行和支付平台一起看'),
    capability('收支', '自动', '按月汇总', '从已过账凭证取数'),
    capability('待办', '提醒', '集中处理', '凭证、流水和申报'),
    capability('快捷入口', '推荐', '常用功能', '按使用习惯排列'),
  ],
}

export const ai: DemoModule = {
  id: 'ai',
  label: 'AI 助手',
  sidebarLabel: 'AI 助手',
  url: '/agent',
  subtitle: '识别票据、拟凭证、提醒申报',
  icon: SparkleIcon,
  layout: 'agent',
  showInTopNav: true,
  todos: [`已识别 ${vouchers.drafts} 张销项发票`, `AI 已拟好 ${vouchers.drafts} 张凭证草稿`],
  workspaceTitle: 'AI 工作区',
  workspaceMeta: '票据、凭证草稿和税务提醒',
  actions: [
    action(UploadSimpleIcon, '上传票据'),
    action(NotePencilIcon, '生成凭证', 'journal'),
    action(ReceiptIcon, '查看草稿', 'journal'),
    action(BookOpenIcon, '同步账簿', 'ledger'),
  ],
  metrics: [
    metric(ReceiptIcon, '识别票据', vouchers.drafts, '本月'),
    metric(NotePencilIcon, '生成凭证', vouchers.drafts, '草稿，待您确认'),
    metric(ClockCounterClockwiseIcon, '节省时间', '80%', '与手工录入相比'),
    metric(ListChecksIcon, '任务步骤', 4, '识别、拟稿、核对、入账'),
  ],
  capabilities: [
    capability('票据识别', 'OCR', '自动提取', '金额、税额和购销方'),
    capability('凭证草稿', 'AI', '借贷齐全', '人工确认后入账'),
    capability('税务提醒', '自动', '按日历', '申报前提醒'),
    capability('操作确认', '人工', '先问后写', '不会自行入账'),
  ],
}

/**
 * The draft count is the same vouchers.drafts that the assistant's record uses, so the two modules
 * tell one story. Posted, awaiting review and draft are separate counts; the metrics show them
 * side by side and never add them up. The attachment rate is plain text and does not follow the
 * voucher figures.
 */
export const journal: DemoModule = {
  id: 'journal',
  label: '凭证管理',
  sidebarLabel: '凭证管理',
  url: '/journal-entries',
  subtitle: '新增、审核、编辑和管理凭证',
  icon: ReceiptIcon,
  layout: 'voucher-table',
  showInTopNav: true,
  todos: [`${vouchers.awaitingReview} 张凭证待审核`, `${vouchers.drafts} 张 AI 草稿待确认`],
  workspaceTitle: '凭证工作区',
  workspaceMeta: '凭证列表、分录和附件',
  actions: [
    action(NotePencilIcon, '新增凭证'),
    action(SparkleIcon, 'AI 生成', 'ai'),
    action(ListChecksIcon, '批量审核'),
    action(BookOpenIcon, '查看账簿', 'ledger'),
  ],
  metrics: [
    metric(CheckCircleIcon, '本月已过账', vouchers.posted, '张凭证'),
    metric(ListChecksIcon, '待审核', vouchers.awaitingReview, '张凭证'),
    metric(SparkleIcon, 'AI 草稿', vouchers.drafts, '张，待确认'),
    metric(PaperclipIcon, '附件完整率', '98%', '本月凭证'),
  ],
  capabilities: [
    capability('凭证录入', '人工', '借贷校验', '不平衡不能提交'),
    capability('AI 草稿', 'AI', '自动拟稿', '确认后才入账'),
    capability('审核', '权限', '制单审核分离', '按角色授权'),
    capability('附件', 'PDF', '随凭证保存', '发票和银行回单'),
  ],
}

export const invoiceLedger: DemoModule = {
  id: 'invoices',
  label: '发票台账',
  sidebarLabel: '发票台账',
  url: '/invoices',
  subtitle: '增值税发票的录入、查询和批量导入',
  icon: InvoiceIcon,
  layout: 'invoice-ledger',
  todos: [`${invoices.toDeduct} 张进项发票待勾选`, `${invoices.incomplete} 张发票缺客户信息`],
  workspaceTitle: '发票工作区',
  workspaceMeta: '销项、进项和抵扣状态',
  actions: [
    action(NotePencilIcon, '录入发票'),
    action(SparkleIcon, 'OCR 识别', 'ai'),
    action(ChartBarIcon, '发票统计'),
    action(BankIcon, '发票对账', 'bank'),
  ],
  metrics: [
    metric(InvoiceIcon, '销项发票', invoices.output, '本月'),
    metric(ReceiptIcon, '进项发票', invoices.input, '本月'),
    metric(ListChecksIcon, '待勾选', invoices.toDeduct, '进项抵扣'),
    metric(WarningIcon, '待补全', invoices.incomplete, '缺客户信息'),
  ],
  capabilities: [
    capability('发票录入', '人工', '逐张或批量', '校验号码和税额'),
    capability('票据识别', 'OCR', '自动提取', '识别后人工核对'),
    capability('批量导入', 'Excel', '按模板', '重复发票会标出'),
    capability('抵扣', '提醒', '勾选状态', '申报前检查'),
  ],
}

/**
 * The pending metric shows unmatchedLines and splits it into receipts and payments in its note, so
 * the two parts must add up to the total: 2 receipts and 1 payment need 3 unmatched lines. Nothing
 * here checks that sum. The match rate is stored as a share and becomes text through wholePercent,
 * the same call the bank page uses, so both places round alike.
 */
export const reconciliation: DemoModule = {
  id: 'bank',
  label: '银行对账',
  sidebarLabel: '银行对账',
  url: '/reconciliation',
  subtitle: '流水与发票、凭证逐笔匹配',
  icon: BankIcon,
  layout: 'bank-reconciliation',
  showInTopNav: true,
  todos: [`${unmatchedLines} 条银行流水未匹配`, `${unmatched.receipts} 笔收款待确认`],
  workspaceTitle: '对账工作区',
  workspaceMeta: '账户、流水和对账记录',
  actions: [
    action(UploadSimpleIcon, '导入流水'),
    action(SparkleIcon, '自动匹配'),
    action(CheckCircleIcon, '收款确认'),
    action(NotePencilIcon, '生成凭证', 'journal'),
  ],
  metrics: [
    metric(CheckCircleIcon, '匹配率', wholePercent(mainFigures.matchRate), `共 ${mainFigures.bankLines} 条流水`),
    metric(WarningIcon, '未匹配', unmatchedLines, '条银行流水'),
    metric(
      HandCoinsIcon,
      '收付款待确认',
      unmatchedLines,
      `收款 ${unmatched.receipts} 笔、付款 ${unmatched.payments} 笔`,
    ),
    metric(FileTextIcon, '对账报告', 1, '2026 年 7 月'),
  ],
  capabilities: [
    capability('流水导入', 'Excel', '多家银行', '重复流水不会再导入'),
    capability('自动匹配', 'AI', '给出候选', '由您确认'),
    capability('余额调节', '自动', '逐户生成', '差额有明细'),
    capability('对账记录', '留痕', '可回看', '谁在何时确认'),
  ],
}

/**
 * Balance and turnover both describe the bank deposit account, as their notes say, and the
 * turnover is the debit side only, taken from bank.received. The number 4 counts the dimensions
 * named beside it: customers, suppliers, departments and projects. Adding a dimension means
 * changing both the number and the text.
 */
export const ledger: DemoModule = {
  id: 'ledger',
  label: '账簿查询',
  sidebarLabel: '账簿查询',
  url: '/ledger',
  subtitle: '总账和明细账查询',
  icon: BookOpenIcon,
  layout: 'ledger-query',
  todos: ['银行存款明细账待复核', '现金日记账待更新'],
  workspaceTitle: '账簿工作区',
  workspaceMeta: '总账、明细账和日记账',
  actions: [
    action(BookOpenIcon, '总账'),
    action(ListChecksIcon, '明细账'),
    action(WalletIcon, '现金日记账'),
    action(ScalesIcon, '试算平衡'),
  ],
  metrics: [
    metric(BankIcon, '科目余额', yuan(bank.balance), '银行存款'),
    metric(ChartLineUpIcon, '本期发生额', yuan(bank.received), '银行存款借方'),
    metric(TreeViewIcon, '辅助核算', 4, '客户、供应商、部门、项目'),
    metric(ScalesIcon, '试算平衡', '平衡', '2026 年 7 月'),
  ],
  capabilities: [
    capability('总账', '实时', '按科目', '可查到凭证'),
    capability('明细账', '实时', '逐笔', '含对方科目'),
    capability('多栏账', '可选', '按辅助核算', '客户和部门'),
    capability('导出', 'Excel', '所见即所得', '保留筛选条件'),
  ],
}

/**
 * Total assets come from balanceSheet.assets, the value that also ends the asset column of the
 * balance sheet page. Revenue and expenses are the dashboard's figures, formatted by the same yuan
 * call, so the two modules show equal amounts. The month in the notes is literal text and does not
 * move when the figures change.
 */
export const reports: DemoModule = {
  id: 'reports',
  label: '报表中心',
  sidebarLabel: '报表中心',
  url: '/reports',
  subtitle: '资产负债表、利润表和现金流量表',
  icon: ChartBarIcon,
  layout: 'financial-reports',
  showInTopNav: true,
  todos: ['上半年利润表待生成', '7 月现金流量表待复核'],
  workspaceTitle: '报表工作区',
  workspaceMeta: '三张主表和期间对比',
  actions: [
    action(ScalesIcon, '资产负债表'),
    action(ChartLineUpIcon, '利润表'),
    action(WalletIcon, '现金流量表'),
    action(FileTextIcon, '导出报表'),
  ],
  metrics: [
    metric(WalletIcon, '资产总计', yuan(balanceSheet.assets), '期末数'),
    metric(ChartLineUpIcon, '总收入', yuan(mainFigures.revenue), '2026 年 7 月'),
    metric(HandCoinsIcon, '总支出', yuan(mainFigures.expenses), '2026 年 7 月'),
    metric(FileTextIcon, '报表状态', '草稿', '结账后定稿'),
  ],
  capabilities: [
    capability('资产负债表', '自动', '两边相等', '逐项可查明细'),
    capability('利润表', '自动', '本月和累计', '可与上期对比'),
    capability('现金流量表', '自动', '按现金流项目', '复核后定稿'),
    capability('导出', 'PDF', '报送和存档', '也可导出 Excel'),
  ],
}

/**
 * All numbers here are literals. Two of them count what their notes name: 2 for revenue and
 * expenses, and 3 for the three main statements offered by the reports module. The 8 checks belong
 * to the closing checklist and are not the length of the four-step list on the period page.
 */
export const period: DemoModule = {
  id: 'period',
  label: '期末处理',
  sidebarLabel: '期末处理',
  url: '/period-end',
  subtitle: '月末结转和年度结账',
  icon: CalendarDotsIcon,
  layout: 'period-close',
  todos: ['本月损益待结转', '结账清单待确认'],
  workspaceTitle: '结账工作区',
  workspaceMeta: '检查、结转、报表和锁定',
  actions: [
    action(ListChecksIcon, '期末检查'),
    action(CalendarDotsIcon, '结转损益'),
    action(ChartBarIcon, '生成报表', 'reports'),
    action(LockKeyIcon, '锁定期间'),
  ],
  metrics: [
    metric(ListChecksIcon, '检查项', 8, '结账清单'),
    metric(CalendarDotsIcon, '待结转', 2, '收入和费用'),
    metric(FileTextIcon, '报表草稿', 3, '三张主表'),
    metric(LockKeyIcon, '期间状态', '未锁定', '2026 年 7 月'),
  ],
  capabilities: [
    capability('期末检查', '自动', '逐项核对', '问题直达凭证'),
    capability('损益结转', '自动', '生成凭证', '确认后过账'),
    capability('锁定期间', '权限', '防止改动', '授权后可反结账'),
    capability('年度结账', '向导', '按步骤', '结转未分配利润'),
  ],
}
