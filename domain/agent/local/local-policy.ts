/** What the local agent may do inside a directory that its user has granted. */
export const LocalCapabilities = ['read', 'write', 'execute', 'network'] as const
export type LocalCapability = (typeof LocalCapabilities)[number]

/** None of these is switched on without a confirmation of its own. */
export const HighRiskLocalCapabilities = ['write', 'execute', 'network'] as const satisfies readonly LocalCapability[]

export const LocalCapabilityLabels: Readonly<Record<LocalCapability, string>> = {
  read: '读取文件',
  write: '修改文件',
  execute: '执行命令',
  network: '访问网络',
}

export const LocalCapabilityShortLabels: Readonly<Record<LocalCapability, string>> = {
  read: '读取',
  write: '写入',
  execute: '执行命令',
  network: '网络访问',
}

interface PermissionLevel {
  value: string
  label: string
  description: string
  capabilities: readonly LocalCapability[]
}

export const LocalPermissionLevels = [
  { value: 'read-only', label: '仅可查看', description: '只读取已授权的本地目录', capabilities: ['read'] },
  {
    value: 'workspace-write',
    label: '工作区内修改',
    description: '可在已授权目录内创建和修改文件',
    capabilities: ['read', 'write'],
  },
  {
    value: 'full-access',
    label: '完全权限',
    description: '还可执行命令并访问网络',
    capabilities: ['read', 'write', 'execute', 'network'],
  },
] as const satisfies readonly PermissionLevel[]
export type LocalPermissionLevel = (typeof LocalPermissionLevels)[number]['value']

/** The level that covers everything granted: what reaches further counts. */
export function permissionLevelOfGrant({ capabilities }: { capabilities: readonly string[] }): LocalPermissionLevel {
  if (capabilities.includes('execute') || capabilities.includes('network')) return 'full-access'
  return capabilities.includes('write') ? 'workspace-write' : 'read-only'
}
