// temporary, replaced in a moment
export type AccessDenialReason = string
export const accessDenialMessage = (_reason: string): string => '你没有执行该操作的权限。'
