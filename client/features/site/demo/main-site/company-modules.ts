/*
 * Builds the records for the tax, legal, payroll, expense, settings and account modules of the
 * demo. They have the same shape as the bookkeeping records and draw their counts and amounts from
 * the same shared figures, with fixed text for the rest. All values are worked out once at load,
 * and the records hold no behaviour of their own. Their ids are what shortcuts elsewhere refer to,
 * as the dashboard does with 'tax' and 'legal'.
 */
import { CalendarCheckIcon } from '@phosphor-icons/react/CalendarCheck'
import { ClockCounterClockwiseIcon } from '@phosphor-icons/react/ClockCounterClockwise'
import { FileTextIcon } from '@phosphor-icons/react/FileText'
import { GearIcon } from '@phosphor-icons/react/Gear'
import { HandCoinsIcon } from '@phosphor-icons/react/HandCoins'
import { ListChecksIcon } from '@phosphor-icons/react/ListChecks'
import { LockKeyIcon } from '@phosphor-icons/react/LockKey'
import { NotePencilIcon } from '@phosphor-icons/react/NotePencil'
import { PaperclipIcon } from '@phosphor-icons/react/Paperclip'
import { PercentIcon } from '@phosphor-icons/react/Percent'
import { ReceiptIcon } from '@phosphor-icons/react/Receipt'
import { ScalesIcon } from '@phosphor-icons/react/Scales'
import { SparkleIcon } from '@phosphor-icons/react/Sparkle'
import { UploadSimpleIcon } from '@phosphor-icons/react/UploadSimple'
import { UserIcon } from '@phosphor-icons/react/User'
import { UsersThreeIcon } from '@phosphor-icons/react/UsersThree'
import { WalletIcon } from '@phosphor-icons/react/Wallet'
import { WarningIcon } from '@phosphor-icons/react/Warning'
import { action, capability, metric } from '../entries.ts'
import type { DemoModule } from '../records.ts'
import { mainFigures, yuan } from './figures.ts'

/**
 * The member count serves both the settings and the account record, so the two cannot drift apart.
 */
const { tax, contracts, claims, members } = mainFigures

export const taxCentre: DemoModule = {
  id: 'tax',
  label: '税务中心',
  sidebarLabel: '税务中心',
  url: '/tax',
  subtitle: '税额计算、申报和筹划',
  icon: PercentIcon,
  layout: 'tax-calendar',
  todos: ['增值税申报临近', '企业所得税预缴额待确认'],
  workspaceTitle: '税务工作区',
  workspaceMeta: '申报日历、税额和风险提示',
  actions: [
    action(PercentIcon, '税务计算'),
    action(CalendarCheckIcon, '申报日历'),
    action(SparkleIcon, '所得税优化'),
    action(FileTextIcon, '申报表'),
  ],
  metrics: [
    metric(CalendarCheckIcon, '申报事项', tax.filings, `本周 ${tax.dueThisWeek} 项`),
    metric(PercentIcon, '预计税额', yuan(tax.estimate), '增值税'),
    metric(WarningIcon, '风险提示', tax.risks, '待查看'),
    metric(FileTextIcon, '待备资料', tax.documents, '份'),
  ],
  capabilities: [
    capability('税额计算', '自动', '从账簿取数', '计算过程可查'),
    capability('申报日历', '提醒', '按纳税人类型', '到期前通知'),
    capability('申报表', '草稿', '自动填列', '由您核对后申报'),
    capability('风险提示', 'AI', '说明依据', '附法规出处'),
  ],
}

export const legal: DemoModule = {
  id: 'legal',
  label: '合同审查',
  sidebarLabel: '法务中心',
  url: '/legal',
  subtitle: '合同台账、AI 合同审查和法律知识',
  icon: ScalesIcon,
  layout: 'legal-workbench',
  showInTopNav: true,
  todos: ['付款条款缺少违约责任', '逾期客户的催款函已生成'],
  workspaceTitle: '法务工作区',
  workspaceMeta: '合同、风险条款和催款节点',
  actions: [
    action(UploadSimpleIcon, '上传合同'),
    action(ScalesIcon, '风险审查'),
    action(FileTextIcon, '生成函件'),
    action(CalendarCheckIcon, '同步节点'),
  ],
  metrics: [
    metric(FileTextIcon, '在管合同', contracts.managed, '份'),
    metric(WarningIcon, '高风险条款', contracts.highRisk, '条'),
    metric(CalendarCheckIcon, '催款节点', contracts.collectionDates, '个'),
    metric(NotePencilIcon, '函件草稿', contracts.letters, '份，待审核'),
  ],
  capabilities: [
    capability('合同台账', '集中', '到期提醒', '履约和收付款'),
    capability('合同审查', 'AI', '逐条标注', '说明风险和依据'),
    capability('催款函', '草稿', '自动生成', '人工审核后发送'),
    capability('法律知识', '检索', '附出处', '不代替律师意见'),
  ],
}

/**
 * The headcount is the length of the staff list, so adding a person there raises it without an
 * edit here. Gross pay and tax are read as ready totals from the payroll figures; this record does
 * not add them up from the list, so they have to be kept in step with it.
 */
export const payroll: DemoModule = {
  id: 'payroll',
  label: '薪酬个税',
  sidebarLabel: '薪酬个税',
  url: '/payroll',
  subtitle: '员工、工资条、个税申报和缴款',
  icon: UsersThreeIcon,
  layout: 'payroll',
  todos: ['7 月工资条待确认', '个税申报数据待复核'],
  workspaceTitle: '薪酬工作区',
  workspaceMeta: '工资、个税和申报数据',
  actions: [
    action(UsersThreeIcon, '员工档案'),
    action(ReceiptIcon, '生成工资单'),
    action(PercentIcon, '个税计算'),
    action(CalendarCheckIcon, '申报缴款'),
  ],
  metrics: [
    metric(UsersThreeIcon, '员工', mainFigures.staff.length, '人'),
    metric(WalletIcon, '应发合计', yuan(mainFigures.payroll.gross), '2026 年 7 月'),
    metric(PercentIcon, '个税合计', yuan(mainFigures.payroll.tax), '累计预扣'),
    metric(ReceiptIcon, '工资条', '待确认', '确认后发放'),
  ],
  capabilities: [
    capability('员工档案', '权限', '敏感信息隐藏', '按角色查看'),
    capability('工资核算', '自动', '一次算完', '含社保公积金'),
    capability('个税', '累计预扣', '自动计算', '可导出申报数据'),
    capability('工资条', 'PDF', '逐人生成', '确认后发送'),
  ],
}

export const expenseClaims: DemoModule = {
  id: 'expenses',
  label: '费控报销',
  sidebarLabel: '费控报销',
  url: '/expense-claims',
  subtitle: '员工报销和审批',
  icon: WalletIcon,
  layout: 'expense-approval',
  todos: [`${claims.awaiting} 笔报销待审批`, '1 笔差旅报销缺发票'],
  workspaceTitle: '报销工作区',
  workspaceMeta: '申请、审批、付款和入账',
  actions: [
    action(NotePencilIcon, '新建报销'),
    action(ListChecksIcon, '审批'),
    action(HandCoinsIcon, '付款'),
    action(ReceiptIcon, '生成凭证', 'journal'),
  ],
  metrics: [
    metric(ListChecksIcon, '待审批', claims.awaiting, '笔'),
    metric(WalletIcon, '本月报销', claims.total, '笔'),
    metric(PaperclipIcon, '缺附件', claims.withoutAttachment, '笔'),
    metric(ReceiptIcon, '入账状态', '待入账', '付款后生成凭证'),
  ],
  capabilities: [
    capability('报销申请', '手机', '拍照上传', '自动识别发票'),
    capability('审批', '流程', '按金额和部门', '逐级通知'),
    capability('付款', '人工', '登记付款', '与流水核对'),
    capability('入账', '自动', '生成凭证', '附件随凭证走'),
  ],
}

/**
 * The number of tax rules is written twice, as the metric 4 and inside the capability text, and
 * both must be changed together. The member count needs no such care: the metric passes the number
 * itself and the capability puts the same value into a sentence.
 */
export const settings: DemoModule = {
  id: 'settings',
  label: '设置',
  sidebarLabel: '设置',
  url: '/settings',
  subtitle: '企业、权限、税率和自动化规则',
  icon: GearIcon,
  layout: 'settings-admin',
  showInTopNav: true,
  todos: ['税率设置待确认', '自动化规则待启用'],
  workspaceTitle: '系统设置',
  workspaceMeta: '企业资料、成员、税率和通知',
  actions: [
    action(FileTextIcon, '企业资料'),
    action(UsersThreeIcon, '成员权限'),
    action(PercentIcon, '税率规则'),
    action(GearIcon, '通知配置'),
  ],
  metrics: [
    metric(UsersThreeIcon, '成员', members, '人'),
    metric(PercentIcon, '税率规则', 4, '条'),
    metric(SparkleIcon, '自动化', 3, '条规则'),
    metric(LockKeyIcon, '安全状态', '正常', '登录和权限'),
  ],
  capabilities: [
    capability('企业资料', '已填写', '一般纳税人', '小企业会计准则'),
    capability('成员权限', '按角色', `${members} 位成员`, '制单、审核和查看分开'),
    capability('税率规则', '待确认', '4 条规则', '按业务类型取税率'),
    capability('通知配置', '自动', '站内和邮件', '申报、审批和到期提醒'),
  ],
}

/**
 * Three entries stand in each of actions, metrics and capabilities, where the other records here
 * have four, so code that lays these lists out cannot count on a fixed length. The first metric
 * carries a name as its value, which shows that a metric may hold text as well as a number.
 */
export const account: DemoModule = {
  id: 'account',
  label: '账户设置',
  sidebarLabel: '账户设置',
  url: '/me',
  subtitle: '个人账户、团队成员和安全',
  icon: UserIcon,
  layout: 'account-settings',
  showInTopNav: true,
  todos: ['邀请团队成员'],
  workspaceTitle: '账户工作区',
  workspaceMeta: '个人资料、团队和操作日志',
  actions: [
    action(UsersThreeIcon, '成员邀请'),
    action(LockKeyIcon, '安全设置'),
    action(ClockCounterClockwiseIcon, '操作日志'),
  ],
  metrics: [
    metric(FileTextIcon, '当前工作区', '演示公司', '财务负责人'),
    metric(UsersThreeIcon, '成员', members, '人'),
    metric(LockKeyIcon, '登录安全', '正常', '最近 30 天'),
  ],
  capabilities: [
    capability('个人资料', '本人', '姓名和联系方式', '随时可改'),
    capability('安全设置', '建议', '密码和设备', '可退出其他设备'),
    capability('操作日志', '留痕', '只增不改', '谁在何时做了什么'),
  ],
}
