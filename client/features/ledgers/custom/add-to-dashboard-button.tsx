import { useNavigate } from 'react-router'
import { useLayoutToChange, useSaveDashboardLayout } from '#client/core/dashboard-layout.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { Button, type ButtonProps } from '#client/ui/button.tsx'
import { dashboardLayoutApi } from '#domain/dashboard/api.ts'
import { appendToDashboard } from '#domain/dashboard/layout.ts'

interface AddToDashboardButtonProps extends Pick<ButtonProps, 'size'> {
  viewId: string
}

/** Puts a ledger on the user's home page, behind what stands there. */
export function AddToDashboardButton({ viewId, size }: AddToDashboardButtonProps) {
  const navigate = useNavigate()
  const { may } = usePermissions()
  const present = useLayoutToChange()
  const saving = useSaveDashboardLayout()
  if (!may(dashboardLayoutApi.save)) return null
  const add = async () => {
    const layout = await present.read()
    if (!layout) return
    saving.mutate(
      { body: { layout: appendToDashboard(layout, viewId) } },
      { onSuccess: () => void navigate('/dashboard') },
    )
  }
  return (
    <Button
      type="button"
      variant="outline"
      size={size}
      disabled={saving.isPending || present.isReading}
      onClick={() => void add()}
    >
      {saving.isPending ? '正在加入…' : '加入首页仪表盘'}
    </Button>
  )
}
