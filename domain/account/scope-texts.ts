/*
 * Words permission codes for the person who grants them to a tool, and arranges them for display.
 * describeScope looks up one code; paginateScopeGroups takes a whole list, has
 * groupScopesByCategory gather and sort it, and then fills pages group by group. Wording,
 * categories and order lean on PermissionCatalogue, and a code missing from it still gets a title
 * and a group.
 */
import { PermissionCatalogue } from '../permissions.ts'

/** How the person who lets a local tool in reads what it may do. */
const OAuthScopeTexts: Readonly<Record<string, readonly [title: string, description: string]>> = {
  'reports:export': ['导出财务报表', '导出工作区内已授权的财务报表'],
  'reports:view': ['查看财务报表', '读取工作区内财务报表'],
  'expense:approve': ['审批费用申请', '审批工作区内费用申请'],
  'expense:create': ['创建费用申请', '在工作区内新建费用记录'],
  'expense:view': ['查看费用申请', '读取工作区内费用与报销信息'],
  'accounts:view': ['查看账户信息', '读取工作区与账户基础信息'],
  'accounts:create': ['创建账户信息', '在已授权工作区中新建账户记录'],
  'accounts:edit': ['编辑账户信息', '修改工作区内已有账户记录'],
  'accounts:delete': ['删除账户信息', '删除工作区内已有账户记录'],
  'entries:approve': ['审批会计记录', '审批工作区内待确认的会计记录'],
  'entries:view': ['查看会计记录', '读取账簿、流水和会计记录'],
  'entries:create': ['创建会计记录', '通过受控工具创建或整理会计记录'],
  'entries:edit': ['编辑会计记录', '修改工作区内未锁定的会计记录'],
  'entries:delete': ['删除会计记录', '删除工作区内可删除的会计记录'],
  'entries:post': ['过账会计记录', '将已确认记录过账到工作区账簿'],
  'invoices:create': ['创建发票资料', '在工作区内录入发票信息'],
  'invoices:delete': ['删除发票资料', '删除工作区内可删除的发票记录'],
  'invoices:edit': ['编辑发票资料', '修改工作区内发票信息'],
  'invoices:view': ['查看发票资料', '读取工作区内发票信息'],
  'contracts:create': ['创建合同资料', '在工作区内创建合同记录或草稿'],
  'contracts:review': ['审阅合同资料', '读取并审阅工作区内已授权合同内容'],
  'contracts:view': ['查看合同资料', '读取工作区内已授权的合同信息'],
  'integrations:manage': ['管理系统集成', '管理工作区内第三方集成配置'],
  'integrations:sync': ['同步系统集成', '触发已授权第三方集成的数据同步'],
  'integrations:view': ['查看系统集成', '读取工作区内第三方集成状态'],
  'employees:create': ['创建员工记录', '在工作区内新增员工资料'],
  'employees:edit': ['编辑员工记录', '修改工作区内员工资料'],
  'employees:export': ['导出员工资料', '导出工作区内已授权员工信息'],
  'employees:terminate': ['办理员工离职', '更新工作区内员工离职状态'],
  'employees:view': ['查看员工资料', '读取工作区内员工基础信息'],
  'members:invite': ['邀请成员', '邀请成员加入当前工作区'],
  'members:remove': ['移除成员', '从当前工作区移除成员'],
  'members:roles_assign': ['分配成员角色', '调整当前工作区成员的角色'],
  'members:update': ['更新成员信息', '修改当前工作区成员信息'],
  'members:view': ['查看成员信息', '读取当前工作区成员与角色信息'],
  'roles:create': ['创建工作区角色', '在工作区内新建角色'],
  'roles:delete': ['删除工作区角色', '删除工作区内可删除的角色'],
  'roles:edit': ['编辑工作区角色', '修改工作区内角色设置'],
  'roles:permissions_assign': ['分配角色权限', '调整工作区角色可拥有的权限'],
  'roles:view': ['查看工作区角色', '读取工作区内角色与权限信息'],
  'workspace:delete': ['删除工作区', '删除当前工作区及其可删除数据'],
  'workspace:editsettings': ['编辑工作区设置', '修改当前工作区设置'],
  'workspace:owner_transfer': ['转移工作区所有权', '将当前工作区所有权转移给其他成员'],
  'workspace:viewsettings': ['查看工作区设置', '读取当前工作区设置'],
  'tax:calculate': ['计算税务金额', '计算工作区内已授权税务数据'],
  'tax:file': ['提交税务申报', '提交工作区内已确认的税务申报操作'],
  'payroll:manage': ['管理员工薪酬', '管理工作区内薪酬相关信息'],
  'payroll:view': ['查看员工薪酬', '读取工作区内薪酬相关信息'],
  'ai:configure': ['配置 AI 工具', '调整工作区内已授权 AI 能力的配置'],
  'ai:use': ['使用 AI 工具', '调用已授权的财务与业务 AI 工具'],
}

/**
 * Stands in for the category of codes outside the catalogue; people see the label below instead.
 */
const other = 'other'
const otherLabel = '其他权限'

export interface ScopeGroup {
  category: string
  label: string
  scopes: string[]
}

const usualDescription = '按工作区权限使用对应能力'

export function describeScope(code: string): { title: string; description: string } {
  // An unlisted code leaves both undefined, and each falls back by itself: the title to the
  // catalogue's description and then to the bare code, the description to the general sentence.
  const [title, description] = OAuthScopeTexts[code] ?? []
  return {
    title: title ?? PermissionCatalogue.get(code)?.description ?? code,
    description: description ?? usualDescription,
  }
}

/**
 * A Set keeps the order of insertion, so a category ranks by where its first permission stands in
 * the catalogue.
 */
const categories: string[] = [...new Set([...PermissionCatalogue.values()].map(({ category }) => category))]
const rankOf = (category: string): number => {
  const index = categories.indexOf(category)
  // Without this, the -1 of an unknown category would sort it to the front.
  return index === -1 ? categories.length : index
}

/** In the order of the permission catalogue; what it doesn't know comes last. */
export function groupScopesByCategory(codes: readonly string[]): ScopeGroup[] {
  const groups = new Map<string, string[]>()
  // The Set drops repeated codes and keeps the first of each, so counts per group and page aren't
  // inflated.
  for (const code of new Set(codes)) {
    const category = PermissionCatalogue.get(code)?.category ?? other
    groups.set(category, [...(groups.get(category) ?? []), code])
  }
  // Sorting moves whole groups only; within a group, codes stay in the order they were passed in.
  return [...groups]
    .map(([category, scopes]) => ({ category, label: category === other ? otherLabel : category, scopes }))
    .sort((one, next) => rankOf(one.category) - rankOf(next.category))
}

/** Groups stay whole, so a page may hold more than its size when one group alone does. */
export function paginateScopeGroups(codes: readonly string[], pageSize: number): ScopeGroup[][] {
  // With a size of zero or NaN the comparison further down would still run and give odd pages, so
  // such sizes are refused first.
  if (!Number.isInteger(pageSize) || pageSize < 1) throw new Error('OAuth scope page size must be a positive integer')
  // Starting with one empty page means that no codes give [[]], and that there is a last page to
  // add to.
  const pages: ScopeGroup[][] = [[]]
  for (const group of groupScopesByCategory(codes)) {
    const page = pages.at(-1) ?? []
    // The sum starts from the new group's own size. With a page size of 8, groups of 3 and 4 share
    // a page at 7; a following 2 makes 9 and opens the next page.
    const count = page.reduce((sum, { scopes }) => sum + scopes.length, group.scopes.length)
    // An empty page takes any group, however large; otherwise an oversized first group would leave
    // a blank page before it. Earlier pages are never filled up later, which keeps the groups in
    // order.
    if (page.length > 0 && count > pageSize) pages.push([group])
    else page.push(group)
  }
  return pages
}
