import { WarningIcon } from '@phosphor-icons/react/Warning'
import { useNavigate } from 'react-router'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { WarningBar } from '#client/ui/alert.tsx'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { missingWorkspaceProfileFields } from '#domain/jurisdictions/index.ts'

/** Names the facts that a company's profile still lacks; `blocking` stands in for a feature that can't work without them. */
export function WorkspaceSetupBanner({ blocking = false }: { blocking?: boolean }) {
  const { currentWorkspace } = useWorkspace()
  const navigate = useNavigate()
  const missing = currentWorkspace ? missingWorkspaceProfileFields(currentWorkspace) : []
  if (currentWorkspace && missing.length === 0) return null
  const complete = () => void navigate('/settings/workspace/general')

  if (blocking) {
    return (
      <div className="mx-auto grid max-w-lg justify-items-center gap-4 px-4 py-16 text-center">
        <WarningIcon aria-hidden weight="duotone" className="size-10 text-warning" />
        <h2 className="font-semibold text-xl">请先完善工作区信息</h2>
        <p className="text-muted-foreground">
          使用 AI 智能记账功能需要先填写企业的基本税务信息，以便 AI 准确生成符合您企业情况的凭证。
        </p>
        <div className="flex flex-wrap justify-center gap-2">
          {missing.map((fact) => (
            <ToneBadge key={fact}>缺少：{fact}</ToneBadge>
          ))}
        </div>
        <Button type="button" onClick={complete}>
          前往完善信息
        </Button>
      </div>
    )
  }
  return (
    <WarningBar title="工作区信息未完善" text={`缺少：${missing.join('、')}。部分功能可能无法正常使用。`}>
      <Button type="button" variant="outline" size="sm" onClick={complete}>
        去完善
      </Button>
    </WarningBar>
  )
}
