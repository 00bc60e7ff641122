import type { PermissionCode } from '../permissions.ts'

/**
 * What a role in the platform's console may allow, with the permitted act. No code of a company may stand here: its
 * owner would hold it.
 */
const descriptions = {
  'users:read': '查看平台用户',
  'users:manage': '封禁、解封与注销用户，重置密码',
  'tenants:read': '查看租户与工作区',
  'tenants:manage': '停用、启用与删除租户',
  'ai:read': '查看 AI 配置与用量',
  'ai:manage': '修改 AI 配置与模型',
  'content:read': '查看公告、帮助与前台内容',
  'content:manage': '编辑与发布公告、帮助与前台内容',
  'settings:manage': '修改系统设置',
  'rules:read': '查看税务规则与税务日历',
  'rules:manage': '编辑、审核、发布与停用税务规则，维护税务日历',
  'knowledge:read': '查看合规知识与法规来源',
  'knowledge:manage': '编辑与审核合规知识、法规变更和政策线索',
  'appeals:manage': '处理算法申诉',
  'inquiries:manage': '跟进合作需求',
  'roles:manage': '管理后台角色及其分配',
} as const satisfies Record<`${string}:${string}`, string> & { [Code in PermissionCode]?: never }

export type ConsoleCode = keyof typeof descriptions

export const ConsoleCodes = Object.keys(descriptions) as ConsoleCode[]
export const describeConsoleCode = (code: ConsoleCode): string => descriptions[code]
export const isConsoleCode = (code: string): code is ConsoleCode => Object.hasOwn(descriptions, code)

/** Any role in the console, super-administrators only, or one of these codes. */
export type ConsoleAccess = 'operator' | 'super' | ConsoleCode | readonly ConsoleCode[]

/** Somebody who works in the console. Super-administrators hold every code. */
export interface Operator {
  isSuper: boolean
  codes: readonly ConsoleCode[]
}

export const holdsCode = ({ isSuper, codes }: Operator, code: ConsoleCode): boolean => isSuper || codes.includes(code)

export function mayOperate(access: ConsoleAccess, operator: Operator): boolean {
  if (access === 'operator' || operator.isSuper) return true
  return access !== 'super' && [access].flat().some((code) => holdsCode(operator, code))
}
