import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { ToneBadge } from '#client/ui/badge.tsx'
import { useIsMobile } from '#client/ui/use-is-mobile.ts'
import { isAwaitingSync } from '../local/run-registry.ts'
import { useLocalRuns } from '../local/runs.ts'
import { AgentJurisdictionLabels } from './sidebar/session-groups.ts'

/** Whose law counts, where it isn't that of the mainland, and how many answers of this machine the service still lacks. */
export function CompanyMarks() {
  const isMobile = useIsMobile()
  const code = useWorkspace().currentWorkspace?.jurisdiction_profile.jurisdiction ?? 'CN'
  const waiting = useLocalRuns((runs) => runs.filter(isAwaitingSync).length)
  return (
    <>
      {code !== 'CN' && <ToneBadge>{AgentJurisdictionLabels[code]}</ToneBadge>}
      {waiting > 0 && (
        <span title="本机 OpenCode 结果将在网络恢复后自动同步到云端">
          <ToneBadge tone="warning">{isMobile ? `仅本机 · 待同步 ${waiting}` : `终态待确认 ${waiting}`}</ToneBadge>
        </span>
      )}
    </>
  )
}
