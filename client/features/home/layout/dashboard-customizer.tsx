import { SlidersHorizontalIcon } from '@phosphor-icons/react/SlidersHorizontal'
import { useLayoutToChange } from '#client/core/dashboard-layout.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { Button } from '#client/ui/button.tsx'
import { dashboardLayoutApi } from '#domain/dashboard/api.ts'

interface DashboardCustomizerProps {
  onOpen: () => void
  /** After the editor was closed the focus is back where it was. */
  autoFocus: boolean
}

/** Opens the editor once the layout is known: saving over one that couldn't be read would lose it. */
export function DashboardCustomizer({ onOpen, autoFocus }: DashboardCustomizerProps) {
  const { may } = usePermissions()
  const layout = useLayoutToChange()
  if (!may(dashboardLayoutApi.save)) return null
  const open = async () => {
    if (await layout.read()) onOpen()
  }
  return (
    <Button
      type="button"
      variant="outline"
      size="sm"
      autoFocus={autoFocus}
      disabled={layout.isReading}
      onClick={() => void open()}
    >
      <SlidersHorizontalIcon aria-hidden />
      自定义
    </Button>
  )
}
