export type RiskLevel = 'read' | 'write' | 'delete' | 'critical'

/** Every code by category: its risk, the system roles that hold it (by letter), what it permits. */
const catalogue = {
  报表: [
    ['ledger_views:manage', 'write', '', '维护自定义账簿视图'],
    ['ledger_views:share', 'write', '', '共享自定义账簿视图'],
    ['ledger_views:view', 'read', 'MFTV', '查看自定义账簿视图'],
    ['reports:export', 'write', 'MFT', '导出财务报表'],
    ['reports:view', 'read', 'MFTV', '查看财务报表'],
    ['dashboard:manage', 'write', 'MFTLV', '保存与重置自己的工作台布局'],
  ],
  报销: [
    ['expense:approve', 'write', 'L', '审批报销单'],
    ['expense:configure', 'write', 'M', '配置报销规则'],
    ['expense:create', 'write', 'MFTLE', '创建与维护本人报销单（编辑、提交、删除草稿）'],
    ['expense:view', 'read', 'MFTLVE', '查看报销单'],
  ],
  财务: [
    ['accounts:create', 'write', 'F', '新建会计科目'],
    ['accounts:delete', 'delete', 'F', '删除会计科目'],
    ['accounts:edit', 'write', 'F', '编辑会计科目'],
    ['accounts:view', 'read', 'MFTV', '查看会计科目'],
    ['entries:approve', 'write', 'F', '审核或拒绝记账凭证'],
    ['entries:create', 'write', 'MF', '新建记账凭证'],
    ['entries:delete', 'delete', 'F', '删除记账凭证'],
    ['entries:edit', 'write', 'MF', '编辑记账凭证'],
    ['entries:post', 'write', 'F', '过账记账凭证'],
    ['entries:view', 'read', 'MFTV', '查看记账凭证'],
    ['fx:manage', 'write', 'MF', '维护汇率'],
    ['period:manage', 'write', 'MFT', '维护会计期间'],
    ['period:view', 'read', 'MFTV', '查看会计期间'],
    ['period:close', 'write', '', '结转损益、执行期末关账与重开'],
    ['fx:view', 'read', 'MFTV', '查看汇率'],
    ['fx:configure', 'write', '', '配置期末重估参数与科目映射'],
  ],
  发票: [
    ['invoices:analyze', 'read', 'MFT', '分析增值税发票'],
    ['invoices:configure', 'write', 'F', '更正发票台账内容与红字冲销'],
    ['invoices:create', 'write', 'MF', '新建增值税发票'],
    ['invoices:delete', 'delete', 'F', '删除增值税发票'],
    ['invoices:edit', 'write', 'MF', '编辑增值税发票'],
    ['invoices:export', 'write', 'F', '导出增值税发票'],
    ['invoices:verify', 'write', 'FT', '查验增值税发票'],
    ['invoices:view', 'read', 'MFTV', '查看增值税发票'],
  ],
  法务: [
    ['compliance:feedback', 'write', 'MLV', '提交合规问答反馈（仅本人会话）'],
    ['contracts:configure', 'write', 'L', '配置合同台账'],
    ['contracts:create', 'write', 'L', '新建合同'],
    ['contracts:delete', 'delete', 'L', '删除合同'],
    ['contracts:edit', 'write', 'ML', '编辑合同'],
    ['contracts:import', 'write', 'ML', '导入合同'],
    ['contracts:playbook', 'write', 'ML', '维护合同审查规则'],
    ['contracts:remind', 'write', 'ML', '设置合同到期提醒'],
    ['contracts:review', 'write', 'FL', '审查合同'],
    ['contracts:view', 'read', 'MLV', '查看合同'],
    ['demand_letter:manage', 'write', 'ML', '维护律师函与催告函'],
    ['demand_letter:view', 'read', 'MLV', '查看律师函与催告函'],
    ['labor_contract:manage', 'write', 'ML', '维护劳动合同'],
    ['labor_contract:view', 'read', 'MLV', '查看劳动合同'],
    ['legal_reminder:manage', 'write', 'ML', '维护法务提醒'],
    ['legal_reminder:view', 'read', 'MLV', '查看法务提醒'],
    ['litigation:manage', 'write', 'L', '维护诉讼案件'],
    ['litigation:view', 'read', 'L', '查看诉讼案件'],
  ],
  集成: [
    ['integrations:manage', 'write', '', '维护第三方集成'],
    ['integrations:sync', 'write', '', '同步第三方集成的数据'],
    ['integrations:view', 'read', '', '查看第三方集成'],
  ],
  进销存: [
    ['inventory:manage', 'write', 'MF', '维护进销存'],
    ['inventory:configure', 'write', '', '撤回他人提交的进销存开通申请'],
    ['inventory:view', 'read', 'MFTLV', '查看进销存'],
  ],
  跨境: [
    ['crossborder:view', 'read', 'MFTLV', '查看跨境数据传输申请'],
    ['crossborder:create', 'write', 'MFT', '新建跨境数据传输申请'],
    ['crossborder:review', 'critical', '', '复核跨境数据传输申请'],
    ['related_party:manage', 'write', 'MFT', '维护关联方'],
    ['related_party:view', 'read', 'MFTLV', '查看关联方'],
    ['related_party:configure', 'write', '', '配置关联方合规规则'],
    ['related_party:create', 'write', '', '新建关联方'],
    ['related_party:edit', 'write', '', '编辑关联方'],
    ['related_party:retire', 'write', '', '停用关联方'],
    ['related_party:transactions_view', 'read', 'MFTLV', '查看关联交易'],
    ['related_party:evidence_attach', 'write', 'MFT', '为关联交易附加证据'],
    ['related_party:balance_submit', 'write', 'MFT', '提交关联往来余额'],
    ['related_party:review', 'write', '', '独立复核关联交易'],
    ['crossborder:approve', 'critical', '', '独立批准跨境数据传输'],
    ['crossborder:export', 'critical', '', '导出已批准的跨境证据索引'],
  ],
  人事: [
    ['employees:create', 'write', 'MF', '新建员工档案'],
    ['employees:edit', 'write', 'MF', '编辑员工档案'],
    ['employees:export', 'write', 'MFT', '导出员工档案'],
    ['employees:terminate', 'write', 'MF', '办理员工离职'],
    ['employees:view', 'read', 'MFTV', '查看员工档案'],
  ],
  设置: [
    ['members:invite', 'write', '', '邀请工作空间成员'],
    ['members:remove', 'delete', '', '移除工作空间成员'],
    ['members:roles_assign', 'write', '', '为工作空间成员分配非 Owner 角色'],
    ['members:update', 'write', '', '更新工作空间成员信息'],
    ['members:view', 'read', 'MFTLV', '查看工作空间成员'],
    ['roles:create', 'write', '', '新建工作空间角色'],
    ['roles:delete', 'delete', '', '删除工作空间角色'],
    ['roles:edit', 'write', '', '编辑工作空间角色'],
    ['roles:permissions_assign', 'write', '', '为工作空间角色分配可委派权限点'],
    ['roles:view', 'read', '', '查看工作空间角色'],
    ['workspace:claim', 'write', '', '认领或解绑统一社会信用代码'],
    ['workspace:delete', 'critical', '', '删除工作区'],
    ['workspace:editsettings', 'write', '', '修改工作空间设置'],
    ['workspace:owner_transfer', 'critical', '', '转移工作空间所有权'],
    ['workspace:viewsettings', 'read', 'MFTLV', '查看工作空间设置'],
    ['search:query', 'read', 'MFTLV', '检索工作空间数据'],
    ['analytics:track', 'write', 'MFTLV', '上报产品使用埋点'],
  ],
  审计: [
    ['audit:adjust', 'write', 'MFT', '处置外部审计调整建议（驳回）'],
    ['audit:grant', 'delete', '', '发放与吊销外部审计授权'],
    ['audit:snapshot', 'delete', 'MFT', '封存审计快照'],
    ['audit:view', 'read', 'MFTLV', '查看审计记录'],
    ['search:analytics', 'read', '', '查看全局检索使用统计'],
  ],
  税务: [
    ['tax:view', 'read', 'MFTV', '查看税务资料'],
    ['tax:manage', 'write', 'MFT', '维护税务资料'],
    ['tax:calculate', 'write', 'MT', '计算应纳税额'],
    ['tax:configure', 'write', 'T', '配置税务规则与申报口径'],
    ['tax:file', 'write', 'T', '编制与提交纳税申报'],
    ['tax:workpapers', 'write', 'T', '编制与复核三地税务工作底稿'],
    ['task:view', 'read', 'MFTV', '查看合规待办'],
    ['task:manage', 'write', 'MFT', '维护合规待办'],
  ],
  文档: [
    ['documents:manage', 'write', 'M', '维护文档'],
    ['documents:view', 'read', 'MV', '查看文档'],
  ],
  薪酬: [
    ['classified_income:view', 'read', 'MFTV', '查看分类所得台账'],
    ['classified_income:manage', 'write', 'MF', '维护分类所得台账'],
    ['classified_income:configure', 'delete', 'F', '删除与批量导入分类所得台账'],
    ['deduction:view', 'read', 'MFTV', '查看专项扣除资料'],
    ['deduction:manage', 'write', 'MF', '维护专项扣除资料'],
    ['deduction:configure', 'delete', 'F', '确认研发费用加计扣除等扣除管理动作'],
    ['payroll:export', 'write', 'F', '导出工资表'],
    ['payroll:manage', 'write', 'F', '维护工资表'],
    ['payroll:post', 'critical', 'F', '工资过账与发放确认'],
    ['payroll:payslip_view', 'read', 'MFTLVE', '查看本人工资条'],
    ['payroll:view', 'read', 'FE', '查看工资表'],
  ],
  组织: [
    ['org:configure', 'write', '', '配置组织架构规则'],
    ['org:manage', 'write', 'M', '维护组织架构'],
    ['org:view', 'read', 'MFTLV', '查看组织架构'],
  ],
  AI: [
    ['ai:configure', 'write', '', '配置 AI 模型与选项'],
    ['ai:publish', 'write', '', '发布技能市场内容'],
    ['ai:use', 'write', 'MFTL', '使用 AI 记账'],
    ['ai:view', 'read', 'MFTLV', '查看AI 功能'],
    ['appeal:view', 'read', 'MFTLV', '查看AI 结果申诉'],
    ['appeal:manage', 'write', 'MFTL', '提交与撤回 AI 结果申诉'],
    ['appeal:resolve', 'write', '', '裁定申诉并查看全工作区申诉台账'],
  ],
  存储: [
    ['storage:access', 'read', 'M', '为工作区已上传的文件签发限时访问链接'],
    ['storage:delete', 'delete', 'M', '删除工作区未被引用的已上传文件'],
    ['storage:purge', 'delete', '', '强制删除仍被业务记录引用的文件'],
  ],
} as const satisfies Record<
  string,
  readonly (readonly [code: string, risk: RiskLevel, roles: string, description: string])[]
>

export type PermissionCode = (typeof catalogue)[keyof typeof catalogue][number][0]

const roleLetters = {
  member: 'M',
  finance_specialist: 'F',
  tax_specialist: 'T',
  legal_specialist: 'L',
  viewer: 'V',
  employee: 'E',
} as const

/** The roles that every workspace has besides its owner. */
export const SystemRoles = [
  'admin',
  'member',
  'finance_specialist',
  'tax_specialist',
  'legal_specialist',
  'viewer',
  'employee',
] as const
export type SystemRole = (typeof SystemRoles)[number]
type SpecialistRole = keyof typeof roleLetters

export interface PermissionEntry {
  code: PermissionCode
  category: string
  description: string
  riskLevel: RiskLevel
  isDelegable: boolean
  ownerOnly: boolean
  systemRoles: readonly SpecialistRole[]
}

const ownersAlone: readonly string[] = ['workspace:delete', 'workspace:owner_transfer']
const specialists = Object.keys(roleLetters) as SpecialistRole[]

export const PermissionCatalogue: ReadonlyMap<string, PermissionEntry> = new Map(
  Object.entries(catalogue).flatMap(([category, rows]) =>
    rows.map(([code, riskLevel, letters, description]): [string, PermissionEntry] => {
      const ownerOnly = ownersAlone.includes(code)
      const systemRoles = specialists.filter((role) => letters.includes(roleLetters[role]))
      return [code, { code, category, description, riskLevel, isDelegable: !ownerOnly, ownerOnly, systemRoles }]
    }),
  ),
)

const entries = [...PermissionCatalogue.values()]
const codesWhere = (holds: (entry: PermissionEntry) => boolean): readonly PermissionCode[] =>
  entries.filter(holds).map(({ code }) => code)

const codesByRole = new Map<string, readonly PermissionCode[]>([
  ['owner', codesWhere(() => true)],
  ['admin', codesWhere(({ ownerOnly }) => !ownerOnly)],
  ...specialists.map((role): [string, readonly PermissionCode[]] => [
    role,
    codesWhere(({ systemRoles }) => systemRoles.includes(role)),
  ]),
])

/** What a role of the system may do; a role of a workspace's own brings its own list. */
export const permissionsOfRole = (role: string): readonly PermissionCode[] => codesByRole.get(role) ?? []

export const isKnownPermission = (code: string): code is PermissionCode => PermissionCatalogue.has(code)

/** The codes alone decide: no role grants anything by itself, and an unknown code is never held. */
export const hasPermission = (held: readonly string[], code: string): boolean =>
  isKnownPermission(code) && held.includes(code)

export const delegablePermissions = (held: Iterable<PermissionCode>): PermissionCode[] =>
  [...held].filter((code) => PermissionCatalogue.get(code)?.isDelegable)

export const MemberManagementPermissions = [
  'members:invite',
  'members:update',
  'members:remove',
  'members:roles_assign',
] as const satisfies readonly PermissionCode[]
