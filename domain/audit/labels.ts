const actionLabels: ReadonlyMap<string, string> = new Map([
  ['create', '创建'],
  ['update', '更新'],
  ['delete', '删除'],
  ['approve', '审核'],
  ['reject', '拒绝'],
  ['post', '过账'],
  ['unpost', '反过账'],
  ['close', '结账'],
  ['reopen', '重新开启'],
  ['lock', '锁定'],
  ['unlock', '解锁'],
  ['import', '导入'],
  ['export', '导出'],
  ['login', '登录'],
  ['logout', '登出'],
  ['end_session', '退出设备'],
  ['submit_review', '提交审核'],
  ['change_password', '修改密码'],
  ['reset_password', '重置密码'],
  ['bind_email', '绑定邮箱'],
  ['enable_mfa', '启用两步验证'],
  ['disable_mfa', '关闭两步验证'],
  ['confirm_qr_login', '确认扫码登录'],
  ['authorize_tool', '授权本地工具'],
  ['accept_invitation', '接受邀请'],
  ['credential_decrypt', '凭据解密'],
  ['audit_view', '查阅审计记录'],
  ['audit_export', '导出审计记录'],
  ['audit_chain_verify', '校验审计留痕链'],
  ['agent_audit_view', '查阅 AI 操作审计'],
  ['agent_audit_export', '导出 AI 操作审计'],
  ['audit_snapshot_view', '查阅审计快照'],
  ['audit_adjustment_view', '查阅审计调整建议'],
  ['payroll_record_view', '查阅薪酬记录'],
  ['labor_contract_view', '查阅劳动合同'],
  ['dividend_payment_view', '查阅股息红利记录'],
  ['employee_view', '查阅员工档案'],
  ['tax_correction_task_view', '查阅税务更正任务'],
  ['tax_filing_form_view', '查阅纳税申报表'],
  ['tax_calendar_view', '查阅税务日历'],
  ['tax_calculation_view', '查阅税款测算'],
  ['tax_compliance_view', '查阅税务合规看板'],
  ['tax_loss_carryforward_view', '查阅亏损结转'],
  ['document_view', '查阅业务单据'],
  ['bank_account_view', '查阅银行账户'],
  ['contract_view', '查阅合同'],
])

const entityTypeLabels: ReadonlyMap<string, string> = new Map([
  ['journal_entry', '记账凭证'],
  ['account', '会计科目'],
  ['period', '会计期间'],
  ['report', '财务报表'],
  ['workspace', '工作空间'],
  ['user', '用户'],
  ['setting', '设置'],
  ['bank_account', '银行账户'],
  ['reconciliation', '银行对账'],
  ['workspace_member', '工作区成员'],
  ['invitation', '成员邀请'],
  ['workspace_role', '权限角色'],
  ['exchange_rate', '汇率'],
  ['workspace_verification', '企业认证'],
  ['tax_location', '税务所在地'],
  ['tax_zone', '特殊功能区'],
  ['ai_configuration', 'AI 配置'],
  ['opening_balance', '期初余额'],
  ['inventory_receipt', '采购入库'],
  ['inventory_shipment', '销售出库'],
])

export const AuditStatusOptions = [
  { value: 'success', label: '成功' },
  { value: 'failed', label: '失败' },
  { value: 'partial', label: '部分成功' },
] as const

const codesNamed =
  (labels: ReadonlyMap<string, string>) =>
  (text: string): string[] =>
    [...labels].filter(([, label]) => label.includes(text)).map(([code]) => code)

export const auditActionsNamed = codesNamed(actionLabels)
export const auditEntityTypesNamed = codesNamed(entityTypeLabels)

/** Who acted where nobody did. */
export const AuditSystemName = '系统'

export const auditStatusLabel = (code: string): string =>
  AuditStatusOptions.find(({ value }) => value === code)?.label ?? code
export const auditActionLabel = (code: string): string => actionLabels.get(code) ?? code
export const auditEntityTypeLabel = (code: string): string => entityTypeLabels.get(code) ?? code
