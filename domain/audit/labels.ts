/*
 * Holds the words of the audit log and tells which permissions open the values in it. Two tables,
 * of actions and of entity types, feed the rest: types and lists of codes come from their keys,
 * labels from their texts. Lookups run both ways, from a code to its label and from a piece of a
 * label back to the codes. The rows of entity types also carry permissions, by which the last two
 * functions pick types. A code that no table knows is shown as it is.
 */
import type { PermissionCode } from '../permissions.ts'

/** What can be done, as the log tells it. */
const actions = {
  create: '创建',
  update: '更新',
  delete: '删除',
  view: '查看',
  approve: '审核',
  reject: '拒绝',
  post: '过账',
  unpost: '反过账',
  reverse: '冲销',
  close: '结账',
  reopen: '重新开启',
  transfer: '结转',
  match: '匹配',
  unmatch: '取消匹配',
  lock: '锁定',
  unlock: '解锁',
  import: '导入',
  export: '导出',
  upload: '上传',
  confirm: '确认',
  cancel: '取消',
  withdraw: '撤回',
  execute: '执行',
  reimburse: '报销',
  seal: '封存',
  login: '登录',
  logout: '登出',
  end_session: '退出设备',
  submit_review: '提交审核',
  publish: '发布',
  retire: '停用',
  change_password: '修改密码',
  reset_password: '重置密码',
  set_password: '设置用户密码',
  password_set_by_support: '密码已由平台重置',
  ban: '封禁',
  unban: '解封',
  suspend: '停用',
  activate: '启用',
  assign_role: '分配角色',
  revoke_role: '撤销角色',
  bind_email: '绑定邮箱',
  enable_mfa: '启用两步验证',
  disable_mfa: '关闭两步验证',
  confirm_qr_login: '确认扫码登录',
  authorize_tool: '授权本地工具',
  accept_invitation: '接受邀请',
  erase_account: '注销账号',
  credential_decrypt: '凭据解密',
  audit_view: '查阅审计记录',
  audit_export: '导出审计记录',
  audit_chain_verify: '校验审计留痕链',
  agent_audit_view: '查阅 AI 操作审计',
  agent_audit_export: '导出 AI 操作审计',
  audit_snapshot_view: '查阅审计快照',
  audit_adjustment_view: '查阅审计调整建议',
  payroll_record_view: '查阅薪酬记录',
  labor_contract_view: '查阅劳动合同',
  dividend_payment_view: '查阅股息红利记录',
  employee_view: '查阅员工档案',
  tax_correction_task_view: '查阅税务更正任务',
  tax_filing_form_view: '查阅纳税申报表',
  tax_calendar_view: '查阅税务日历',
  tax_calculation_view: '查阅税款测算',
  tax_compliance_view: '查阅税务合规看板',
  tax_loss_carryforward_view: '查阅亏损结转',
  document_view: '查阅业务单据',
  bank_account_view: '查阅银行账户',
  contract_view: '查阅合同',
} as const
export type AuditAction = keyof typeof actions
/**
 * `Object.keys` gives plain strings, hence the cast. The endpoint for manual notes takes its
 * permitted actions from this list, so a key added above is accepted there at once.
 */
export const AuditActions = Object.keys(actions) as AuditAction[]

/**
 * What the log speaks of, each with the permissions that let somebody see such records: only with one of them they see
 * the values before and after a change, which `audit:view` alone doesn't open. Without any nobody sees them.
 */
const entityTypes = {
  journal_entry: ['记账凭证', 'entries:view'],
  account: ['会计科目', 'entries:view', 'accounts:view'],
  opening_balance: ['期初余额', 'entries:view'],
  period: ['会计期间', 'entries:view', 'period:view'],
  exchange_rate: ['汇率', 'entries:view', 'fx:view'],
  report: ['财务报表', 'entries:view', 'reports:view'],
  custom_ledger: ['自定义账簿', 'ledger_views:view'],
  bank_account: ['银行账户', 'entries:view'],
  bank_transaction: ['银行流水', 'entries:view'],
  invoice: ['增值税发票', 'invoices:view', 'entries:view'],
  reconciliation: ['银行对账', 'entries:view'],
  expense_claim: ['报销单', 'expense:approve', 'entries:view'],
  expense_category: ['费用类别', 'expense:view'],
  inventory_receipt: ['采购入库', 'inventory:view'],
  inventory_shipment: ['销售出库', 'inventory:view'],
  workspace: ['工作区', 'workspace:viewsettings'],
  setting: ['设置', 'workspace:viewsettings'],
  system_setting: ['系统设置'],
  workspace_verification: ['企业认证', 'workspace:editsettings'],
  tax_location: ['税务所在地', 'workspace:viewsettings'],
  tax_zone: ['特殊功能区', 'workspace:viewsettings'],
  tax_calculation: ['税款测算', 'tax:view'],
  tax_workpaper: ['税务工作底稿', 'tax:view'],
  tax_calendar: ['税务日历', 'tax:view'],
  tax_task: ['报税待办', 'tax:view', 'task:view'],
  us_tax_profile: ['美国税务档案', 'tax:view'],
  related_party: ['关联方', 'related_party:view'],
  party_link: ['关联方互认', 'related_party:view'],
  balance_statement: ['关联往来对账', 'related_party:view'],
  controlled_transaction: ['受控交易', 'related_party:transactions_view'],
  data_transfer: ['跨境数据传输', 'crossborder:view'],
  tax_loss: ['亏损结转', 'tax:view'],
  rd_expense: ['研发费用加计扣除', 'deduction:view'],
  tax_deduction: ['专项附加扣除', 'deduction:manage'],
  tech_achievement: ['技术成果备案', 'deduction:view'],
  tax_filing_form: ['纳税申报表', 'tax:view'],
  tax_correction_task: ['税务更正任务', 'tax:view'],
  employee: ['员工档案', 'payroll:view'],
  payroll_record: ['工资单', 'payroll:view'],
  staff_income: ['员工其他所得', 'payroll:view'],
  classified_income: ['分类所得', 'classified_income:view'],
  labor_person: ['劳务人员', 'classified_income:view'],
  pension_deduction: ['个人养老金扣除', 'deduction:view'],
  contract: ['合同', 'contracts:view'],
  contract_review: ['合同审查', 'contracts:view', 'contracts:review'],
  labor_contract: ['劳动合同', 'payroll:view', 'labor_contract:manage'],
  contract_obligation: ['合同付款节点', 'contracts:view'],
  contract_evidence: ['合同证据', 'contracts:view'],
  contract_reminder: ['合同提醒', 'contracts:view'],
  legal_reminder: ['法务提醒', 'legal_reminder:view'],
  iit_filing: ['个税申报', 'payroll:view'],
  workspace_member: ['工作区成员', 'members:view'],
  invitation: ['成员邀请', 'members:view'],
  workspace_role: ['权限角色', 'roles:view'],
  demand_letter: ['催款函', 'demand_letter:view'],
  algorithm_appeal: ['算法申诉', 'appeal:resolve'],
  ai_configuration: ['AI 配置', 'ai:view'],
  learning_case: ['学习案例', 'ai:configure'],
  prompt_module: ['Prompt 模板'],
  ai_figures: ['AI 统计'],
  ai_reply: ['AI 响应缓存'],
  file: ['附件'],
  user: ['用户'],
  tax_rule: ['税务规则'],
  knowledge_item: ['合规知识'],
  regulation_source: ['法规来源'],
  regulation_change: ['法规变更'],
  policy_submission: ['政策线索'],
  console_role: ['后台角色'],
  help_faq: ['帮助中心问题'],
  help_guide: ['帮助中心指南'],
  doc_article: ['文档中心文章'],
  help_ticket: ['用户反馈工单'],
  inquiry: ['合作需求'],
  announcement: ['系统公告'],
  landing_page: ['前台内容'],
  session: ['登录会话'],
  agent_session: ['助手对话'],
  agent_run: ['助手任务'],
  agent_preference: ['助手偏好'],
  agent_tool: ['助手工具'],
  action_plan: ['助手方案'],
  audit_log: ['操作日志', 'audit:view'],
  audit_snapshot: ['审计快照', 'audit:view'],
} as const satisfies Record<string, readonly [label: string, ...viewers: PermissionCode[]]>
export type AuditEntityType = keyof typeof entityTypes
/**
 * Stands in the order of the table, which both lists of types by permission keep, since they
 * filter this one. Manual notes accept these codes as well.
 */
export const AuditEntityTypes = Object.keys(entityTypes) as AuditEntityType[]

/**
 * The body of a manual note spells out the same three values by itself, so a new status that notes
 * may carry has to be added in both places.
 */
export const AuditStatusOptions = [
  { value: 'success', label: '成功' },
  { value: 'failed', label: '失败' },
  { value: 'partial', label: '部分成功' },
] as const

/** By which way an act came. */
const sources = { request: '用户操作', agent: 'AI 助手', client: '客户端上报', job: '后台任务' } as const
export type AuditSource = keyof typeof sources
/**
 * The same object under a wider type, so that any string can be looked up in it without a cast.
 */
const sourceLabels: Readonly<Record<string, string>> = sources
export const auditSourceLabel = (code: string): string => sourceLabels[code] ?? code

/** Who acted where nobody did. */
export const AuditSystemName = '系统'
/**
 * `||` rather than `??`, so an empty name also gives way to the email, and an empty email to the
 * system's name.
 */
export const auditUserName = ({ user_name, user_email }: { user_name: string | null; user_email: string | null }) =>
  user_name || user_email || AuditSystemName

export const AuditActionLabels: Readonly<Record<string, string>> = actions
/**
 * Keeps the first item of each row, the label, and leaves the permissions out.
 */
export const AuditEntityTypeLabels: Readonly<Record<string, string>> = Object.fromEntries(
  Object.entries(entityTypes).map(([code, [label]]) => [code, label]),
)

/**
 * Takes a table first and a text later. The text may stand anywhere in a label, and its case
 * counts; an empty one is found in every label and so gives all codes.
 */
const codesNamed =
  (labels: Readonly<Record<string, string>>) =>
  (text: string): string[] =>
    Object.entries(labels)
      .filter(([, label]) => label.includes(text))
      .map(([code]) => code)

/**
 * Several codes can come back: '停用' gives `retire` and `suspend`, which share that label, and '过账'
 * gives `post` and `unpost`.
 */
export const auditActionsNamed = codesNamed(AuditActionLabels)
/**
 * '发票' gives `invoice`, whose label is '增值税发票'; the permissions in the rows are not searched.
 */
export const auditEntityTypesNamed = codesNamed(AuditEntityTypeLabels)

/**
 * Searches the options one by one, as they are an array and not a table by code.
 */
export const auditStatusLabel = (code: string): string =>
  AuditStatusOptions.find(({ value }) => value === code)?.label ?? code
export const auditActionLabel = (code: string): string => AuditActionLabels[code] ?? code
export const auditEntityTypeLabel = (code: string): string => AuditEntityTypeLabels[code] ?? code

/**
 * Takes the label off the row and gives the rest. For `account` that is 'entries:view' and
 * 'accounts:view', for `system_setting` an empty list.
 */
const viewersOf = (type: AuditEntityType): readonly PermissionCode[] => {
  // The annotation brings rows of different lengths under one type, so the rest is a plain list of
  // permission codes.
  const [, ...viewers]: readonly [string, ...PermissionCode[]] = entityTypes[type]
  return viewers
}

/** The types of records that whoever holds these permissions may look into. */
export const auditEntityTypesOpenTo = (permissions: ReadonlySet<PermissionCode>): AuditEntityType[] =>
  AuditEntityTypes.filter((type) => viewersOf(type).some((viewer) => permissions.has(viewer)))

/** Those that only others may look into. */
export const auditEntityTypesClosedTo = (permissions: ReadonlySet<PermissionCode>): AuditEntityType[] =>
  AuditEntityTypes.filter((type) => {
    const viewers = viewersOf(type)
    // Types without viewers are dropped here, and `auditEntityTypesOpenTo` leaves them out too,
    // because `some` is false for an empty list. So the two lists together don't cover all types:
    // for somebody with only 'accounts:view', `account` is open, `journal_entry` is closed, and
    // `system_setting` is in neither.
    return viewers.length > 0 && !viewers.some((viewer) => permissions.has(viewer))
  })
