/**
 * Turns the reason code of a refusal into a sentence for the person. The table is also the source
 * of the `AccessDenialReason` type, so a new entry extends both at once. The lookup itself accepts
 * any string, and words a code it doesn't know as a general refusal.
 */
const messages = {
  MEMBERSHIP_NOT_FOUND: '你还不是该工作区的成员。',
  MEMBERSHIP_INACTIVE: '你在该工作区的成员身份已停用，请联系管理员。',
  MEMBERSHIP_NOT_YET_VALID: '你的成员身份尚未生效。',
  MEMBERSHIP_EXPIRED: '你的成员身份已过期，请联系管理员。',
  MEMBERSHIP_ROLE_MISSING: '你的成员还没有分配角色，请联系管理员。',
  WORKSPACE_SUSPENDED: '该工作区已被平台停用，请联系客服',
  ROLE_SCOPE_MISMATCH: '你的角色不属于该工作区。',
  ROLE_INACTIVE: '你的角色已停用，请联系管理员。',
  PERMISSION_NOT_GRANTED: '当前角色没有该操作的权限，请联系管理员在角色中授予。',
  AUTHORIZATION_UNAVAILABLE: '暂时无法确认你的访问权限，请稍后重试。',
  SITE_JURISDICTION_MISMATCH: '该功能不属于当前工作区所属站点。',
  OBLIGATION_UNSATISFIED: '该操作需要二次确认或重新验证身份。',
  DEVICE_SCOPE_MISSING: '当前设备未被授权执行该操作。',
  TOOL_SCOPE_DENIED: '当前授权未包含使用该工具的权限。',
  TOKEN_SCOPE_MISSING: '当前登录凭据缺少所需的权限范围，请重新登录。',
  UNKNOWN_PERMISSION: '系统未配置该操作的权限规则，请联系管理员。',
  PRINCIPAL_INVALID: '无法确认你的身份，请重新登录后再试。',
  PRINCIPAL_TYPE_UNSUPPORTED: '当前身份类型不能执行该操作。',
  WORKSPACE_CONTEXT_MISSING: '请先选择工作区，再进行该操作。',
  CHANNEL_MISMATCH: '当前登录方式不能执行该操作，请从对应入口进入。',
  EXPLICIT_DENY: '该操作已被管理员禁止。',
  RESOURCE_OWNER_MISMATCH: '这条记录不属于你的账号，只能处理本人名下的数据。',
  RESOURCE_SCOPE_MISMATCH: '这条记录不属于当前工作区。',
  RESOURCE_SCOPE_MISSING: '没有可操作的数据范围，请刷新后重试。',
} as const

/** The service is closed to all but operators, for a while. */
export const MAINTENANCE = 'MAINTENANCE'

/** Why the service refused an act with 403, as it says in `reason_code`. */
export type AccessDenialReason = keyof typeof messages

/**
 * A map finds only its own entries, whereas indexing the object with `constructor` would give an
 * inherited member.
 */
const known: ReadonlyMap<string, string> = new Map(Object.entries(messages))

/**
 * Null and undefined end in the same general sentence as an unknown code.
 */
export const accessDenialMessage = (reason: string | null | undefined): string =>
  known.get(reason ?? '') ?? '你没有执行该操作的权限。'
