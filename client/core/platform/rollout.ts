import { localExecutorSettings } from '../settings.ts'

export interface RolloutSettings {
  enabled: boolean
  workspaceAllowlist: string[]
  /** Of the companies that the list doesn't name, in whole numbers from 0 to 100. */
  percentage: number
}

const isOn = (value: unknown): boolean => value === true || value === 'true' || value === '1'

export function readRolloutSettings(build: Partial<Record<keyof typeof localExecutorSettings, unknown>>) {
  const { flag, isDevelopment, workspaces, percentage = 0 } = build
  const ids = typeof workspaces === 'string' ? workspaces.split(',').map((id) => id.trim()) : []
  const share = Math.floor(Number(percentage))
  return {
    enabled: isOn(flag) || isOn(isDevelopment),
    workspaceAllowlist: [...new Set(ids.filter(Boolean))],
    percentage: Number.isFinite(share) ? Math.min(100, Math.max(0, share)) : 0,
  } satisfies RolloutSettings
}

/** The same for a company each time: the FNV-1a hash of its id, from 0 to 99. */
export function rolloutBucket(workspaceId: string): number {
  let hash = 0x811c9dc5
  for (const character of workspaceId) hash = Math.imul(hash ^ character.charCodeAt(0), 0x01000193)
  return (hash >>> 0) % 100
}

export function isLocalExecutorRolloutEnabled(
  workspaceId: string | null | undefined,
  { enabled, workspaceAllowlist, percentage }: RolloutSettings = readRolloutSettings(localExecutorSettings),
): boolean {
  if (!enabled || !workspaceId) return false
  return workspaceAllowlist.includes(workspaceId) || rolloutBucket(workspaceId) < percentage
}
