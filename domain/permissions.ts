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

export type RiskLevel = 'read' | 'write' | 'delete' | 'critical'

/** The letters of the table's last column. Owner and administrator need none. */
const holders = {
  M: 'member',
  F: 'finance_specialist',
  T: 'tax_specialist',
  L: 'legal_specialist',
  V: 'viewer',
  E: 'employee',
} as const satisfies Record<string, SystemRole>

type DefaultHolder = (typeof holders)[keyof typeof holders]

/** By category: risk, the permitted act, and the system roles that hold the code by default. */
const table = {
  报表: {
    'ledger_views:manage': ['write', '创建、编辑与删除自定义账簿', ''],
    'ledger_views:share': ['write', '向成员共享自定义账簿', ''],
    'ledger_views:view': ['read', '查看自定义账簿', 'MFTV'],
    'reports:export': ['write', '导出财务报表', 'MFT'],
    'reports:view': ['read', '查看财务报表', 'MFTV'],
    'dashboard:manage': ['write', '保存与重置自己的工作台布局', 'MFTLV'],
  },
  报销: {
    'expense:approve': ['write', '审批报销单', 'L'],
    'expense:configure': ['write', '配置费用类别与报销限额', 'M'],
    'expense:create': ['write', '创建与维护本人报销单（编辑、提交、删除草稿）', 'MFTLE'],
    'expense:view': ['read', '查看报销单', 'MFTLVE'],
  },
  财务: {
    'accounts:create': ['write', '新增会计科目', 'F'],
    'accounts:delete': ['delete', '删除会计科目', 'F'],
    'accounts:edit': ['write', '编辑会计科目', 'F'],
    'accounts:view': ['read', '查看会计科目', 'MFTV'],
    'entries:approve': ['write', '审核记账凭证', 'F'],
    'entries:create': ['write', '创建记账凭证', 'MF'],
    'entries:delete': ['delete', '删除记账凭证', 'F'],
    'entries:edit': ['write', '编辑记账凭证', 'MF'],
    'entries:post': ['write', '过账与反过账记账凭证', 'F'],
    'entries:view': ['read', '查看记账凭证与账簿', 'MFTV'],
    'fx:manage': ['write', '维护汇率与外币业务', 'MF'],
    'period:manage': ['write', '管理会计期间', 'MFT'],
    'period:view': ['read', '查看会计期间与期末检查', 'MFTV'],
    'period:close': ['write', '结转损益、执行期末关账与重开', ''],
    'fx:view': ['read', '查看汇率与外币余额', 'MFTV'],
    'fx:configure': ['write', '配置期末重估参数与科目映射', ''],
  },
  发票: {
    'invoices:analyze': ['read', '分析发票数据', 'MFT'],
    'invoices:configure': ['write', '更正发票台账内容与红字冲销', 'F'],
    'invoices:create': ['write', '录入与导入发票', 'MF'],
    'invoices:delete': ['delete', '删除发票', 'F'],
    'invoices:edit': ['write', '编辑发票', 'MF'],
    'invoices:export': ['write', '导出发票台账', 'F'],
    'invoices:verify': ['write', '查验发票真伪', 'FT'],
    'invoices:view': ['read', '查看发票台账', 'MFTV'],
  },
  法务: {
    'compliance:feedback': ['write', '提交合规问答反馈（仅本人会话）', 'MLV'],
    'contracts:configure': ['write', '配置合同模板与审查规则', 'L'],
    'contracts:create': ['write', '创建合同', 'L'],
    'contracts:delete': ['delete', '删除合同', 'L'],
    'contracts:edit': ['write', '编辑合同', 'ML'],
    'contracts:import': ['write', '导入合同文件', 'ML'],
    'contracts:playbook': ['write', '维护合同审查要点', 'ML'],
    'contracts:remind': ['write', '设置合同到期提醒', 'ML'],
    'contracts:review': ['write', '审查合同并处理审查结果', 'FL'],
    'contracts:view': ['read', '查看合同', 'MLV'],
    'demand_letter:manage': ['write', '起草与管理催款函', 'ML'],
    'demand_letter:view': ['read', '查看催款函', 'MLV'],
    'labor_contract:manage': ['write', '管理劳动合同', 'ML'],
    'labor_contract:view': ['read', '查看劳动合同', 'MLV'],
    'legal_reminder:manage': ['write', '管理法务提醒', 'ML'],
    'legal_reminder:view': ['read', '查看法务提醒', 'MLV'],
    'litigation:manage': ['write', '管理诉讼案件', 'L'],
    'litigation:view': ['read', '查看诉讼案件', 'L'],
  },
  集成: {
    'integrations:manage': ['write', '管理第三方集成配置', ''],
    'integrations:sync': ['write', '触发第三方集成的数据同步', ''],
    'integrations:view': ['read', '查看第三方集成状态', ''],
  },
  进销存: {
    'inventory:manage': ['write', '登记存货与办理出入库', 'MF'],
    'inventory:configure': ['write', '撤回他人提交的进销存开通申请', ''],
    'inventory:view': ['read', '查看存货与出入库记录', 'MFTLV'],
  },
  跨境: {
    'crossborder:view': ['read', '查看跨境数据传输台账', 'MFTLV'],
    'crossborder:create': ['write', '登记跨境数据传输申请', 'MFT'],
    'crossborder:review': ['critical', '复核跨境数据传输申请', ''],
    'related_party:manage': ['write', '登记与维护关联交易', 'MFT'],
    'related_party:view': ['read', '查看关联方档案', 'MFTLV'],
    'related_party:configure': ['write', '生成与接受关联方互认邀请', ''],
    'related_party:create': ['write', '新增关联方档案', ''],
    'related_party:edit': ['write', '编辑关联方档案', ''],
    'related_party:retire': ['write', '停用关联方档案', ''],
    'related_party:transactions_view': ['read', '查看关联交易', 'MFTLV'],
    'related_party:evidence_attach': ['write', '为关联交易关联证据', 'MFT'],
    'related_party:balance_submit': ['write', '提交关联往来余额', 'MFT'],
    'related_party:review': ['write', '独立复核关联交易', ''],
    'crossborder:approve': ['critical', '独立批准跨境数据传输', ''],
    'crossborder:export': ['critical', '导出已批准的跨境证据索引', ''],
  },
  人事: {
    'employees:create': ['write', '新增员工档案', 'MF'],
    'employees:edit': ['write', '编辑员工档案', 'MF'],
    'employees:export': ['write', '导出员工档案', 'MFT'],
    'employees:terminate': ['write', '办理员工离职', 'MF'],
    'employees:view': ['read', '查看员工档案', 'MFTV'],
  },
  设置: {
    'members:invite': ['write', '邀请成员加入工作区', ''],
    'members:remove': ['delete', '将成员移出工作区', ''],
    'members:roles_assign': ['write', '为工作区成员分配拥有者以外的角色', ''],
    'members:update': ['write', '更新成员信息与状态', ''],
    'members:view': ['read', '查看工作区成员', 'MFTLV'],
    'roles:create': ['write', '创建自定义角色', ''],
    'roles:delete': ['delete', '删除自定义角色', ''],
    'roles:edit': ['write', '编辑自定义角色', ''],
    'roles:permissions_assign': ['write', '为工作区角色分配可委派权限点', ''],
    'roles:view': ['read', '查看角色与权限点', ''],
    'workspace:claim': ['write', '认领或解绑统一社会信用代码', ''],
    'workspace:delete': ['critical', '删除工作区', ''],
    'workspace:editsettings': ['write', '修改工作区设置', ''],
    'workspace:owner_transfer': ['critical', '转移工作区所有权', ''],
    'workspace:viewsettings': ['read', '查看工作区设置', 'MFTLV'],
    'search:query': ['read', '使用全局检索', 'MFTLV'],
    'analytics:track': ['write', '上报产品使用埋点', 'MFTLV'],
  },
  审计: {
    'audit:adjust': ['write', '处置外部审计调整建议（驳回）', 'MFT'],
    'audit:grant': ['delete', '发放与吊销外部审计授权', ''],
    'audit:snapshot': ['delete', '封存审计快照', 'MFT'],
    'audit:view': ['read', '查看操作日志与审计快照', 'MFTLV'],
    'search:analytics': ['read', '查看全局检索使用统计', ''],
  },
  税务: {
    'tax:view': ['read', '查看税务数据与申报记录', 'MFTV'],
    'tax:manage': ['write', '维护税务资料与申报记录', 'MFT'],
    'tax:calculate': ['write', '计算应纳税额', 'MT'],
    'tax:configure': ['write', '配置税种与税率参数', 'T'],
    'tax:file': ['write', '提交税务申报', 'T'],
    'tax:workpapers': ['write', '编制与复核三地税务工作底稿', 'T'],
    'task:view': ['read', '查看税务日历与待办', 'MFTV'],
    'task:manage': ['write', '创建与处理税务待办', 'MFT'],
  },
  文档: {
    'documents:manage': ['write', '上传与整理文档', 'M'],
    'documents:view': ['read', '查看文档', 'MV'],
  },
  薪酬: {
    'classified_income:view': ['read', '查看分类所得台账', 'MFTV'],
    'classified_income:manage': ['write', '登记与编辑分类所得', 'MF'],
    'classified_income:configure': ['delete', '删除与批量导入分类所得台账', 'F'],
    'deduction:view': ['read', '查看扣除项目', 'MFTV'],
    'deduction:manage': ['write', '登记与编辑扣除项目', 'MF'],
    'deduction:configure': ['delete', '确认研发费用加计扣除等扣除管理动作', 'F'],
    'payroll:export': ['write', '导出薪酬数据', 'F'],
    'payroll:manage': ['write', '管理薪酬发放', 'F'],
    'payroll:post': ['critical', '工资过账与发放确认', 'F'],
    'payroll:payslip_view': ['read', '查看本人工资条', 'MFTLVE'],
    'payroll:view': ['read', '查看薪酬数据', 'FE'],
  },
  组织: {
    'org:configure': ['write', '配置组织架构规则', ''],
    'org:manage': ['write', '维护部门与岗位', 'M'],
    'org:view': ['read', '查看组织架构', 'MFTLV'],
  },
  AI: {
    'ai:configure': ['write', '配置 AI 工具', ''],
    'ai:publish': ['write', '发布技能市场内容', ''],
    'ai:use': ['write', '使用 AI 记账', 'MFTL'],
    'ai:view': ['read', '查看 AI 会话与结果', 'MFTLV'],
    'appeal:view': ['read', '查看 AI 结果申诉', 'MFTLV'],
    'appeal:manage': ['write', '提交、补充与撤回 AI 结果申诉', 'MFTL'],
    'appeal:resolve': ['write', '裁定申诉并查看全工作区申诉台账', ''],
  },
  存储: {
    'storage:access': ['read', '为工作区已上传的文件签发限时访问链接', 'M'],
    'storage:delete': ['delete', '删除工作区未被引用的已上传文件', 'M'],
    'storage:purge': ['delete', '强制删除仍被业务记录引用的文件', ''],
  },
} as const satisfies Record<string, Record<string, readonly [RiskLevel, string, string]>>

type Table = typeof table
export type PermissionCategory = keyof Table
export type PermissionCode = { [Category in PermissionCategory]: keyof Table[Category] }[PermissionCategory]

export interface PermissionEntry {
  code: PermissionCode
  category: PermissionCategory
  description: string
  riskLevel: RiskLevel
  /** May be granted through a custom role. */
  isDelegable: boolean
  ownerOnly: boolean
  systemRoles: readonly DefaultHolder[]
}

const ownerOnlyCodes: readonly string[] = ['workspace:delete', 'workspace:owner_transfer'] satisfies PermissionCode[]

const entries = Object.entries(table).flatMap(([category, rows]) =>
  Object.entries(rows).map(([code, [riskLevel, description, letters]]): PermissionEntry => {
    const ownerOnly = ownerOnlyCodes.includes(code)
    return {
      code: code as PermissionCode,
      category: category as PermissionCategory,
      description,
      riskLevel,
      isDelegable: !ownerOnly,
      ownerOnly,
      systemRoles: Object.entries(holders).flatMap(([letter, role]) => (letters.includes(letter) ? role : [])),
    }
  }),
)

export const PermissionCatalogue: ReadonlyMap<string, PermissionEntry> = new Map(
  entries.map((entry) => [entry.code, entry]),
)

/** Each of these opens the figures of the books. */
export const mayReadBooks = ['reports:view', 'entries:view'] as const satisfies readonly PermissionCode[]

export const MemberManagementPermissions = [
  'members:invite',
  'members:update',
  'members:remove',
  'members:roles_assign',
] as const satisfies PermissionCode[]

export const isKnownPermission = (code: string): code is PermissionCode => PermissionCatalogue.has(code)

/** A code that this release doesn't know is never held, whatever the list says. */
export const hasPermission = (codes: readonly string[], code: string): boolean =>
  isKnownPermission(code) && codes.includes(code)

/** The role `employee` holds `payroll:view` for its own payslips alone: it opens nothing that tells of others. */
export const isForOwnPayslips = (role: string | null | undefined, code: string): boolean =>
  role === 'employee' && code === 'payroll:view'

const codesWhere = (holds: (entry: PermissionEntry) => boolean): readonly PermissionCode[] =>
  entries.filter(holds).map(({ code }) => code)

/** Worked out once, since every request asks. */
const codesOfRole: ReadonlyMap<string, readonly PermissionCode[]> = new Map([
  ['owner', codesWhere(() => true)],
  ['admin', codesWhere(({ ownerOnly }) => !ownerOnly)],
  ...Object.values(holders).map((role) => [role, codesWhere((entry) => entry.systemRoles.includes(role))] as const),
])

/** What a role holds by default; a custom role's codes are stored with it. */
export const permissionsOfRole = (role: string): readonly PermissionCode[] => codesOfRole.get(role) ?? []

/** What somebody who holds these codes may pass on through a custom role. */
export const delegablePermissions = (held: Iterable<PermissionCode>): PermissionCode[] =>
  [...held].filter((code) => PermissionCatalogue.get(code)?.isDelegable)
