import type { ReactNode } from 'react'
import { cityMaintenanceTaxLocationLabel } from '#domain/blockers.ts'
import type { LocationPreview } from '#domain/workspaces/api.ts'
import type { PreviewStatus } from './use-previews.ts'

interface LocationPreviewPanelProps {
  preview: LocationPreview | null
  status: PreviewStatus
  /** Follows the type for the city maintenance tax. */
  typeNote: string
  /** Stands below what was read from a valid code. */
  children?: ReactNode
}

/** What the service reads from a credit code; screen readers hear it when it changes. */
export const LocationPreviewPanel = ({ preview, status, typeNote, children }: LocationPreviewPanelProps) => (
  <div aria-live="polite" className="grid gap-1 text-muted-foreground text-xs empty:hidden">
    {status === 'loading' && <p>正在解析统一社会信用代码…</p>}
    {status === 'error' && <p className="text-destructive">位置解析失败，请稍后重试。</p>}
    {status === 'idle' && preview && !preview.valid && <p>尚未识别到有效登记机关行政区划，请核对统一社会信用代码。</p>}
    {status === 'idle' && preview?.valid && (
      <>
        <p>登记机关行政区划：{preview.uscc_formatted_address}</p>
        <p>
          政策所在地：{preview.policy_jurisdiction_label}
          {preview.policy_source === 'uscc' && '（根据统一社会信用代码推导）'}
        </p>
        {preview.city_maintenance_tax_location_type && (
          <p>
            城建税所在地类型：{cityMaintenanceTaxLocationLabel(preview.city_maintenance_tax_location_type)}
            {typeNote}
          </p>
        )}
        {children}
      </>
    )}
  </div>
)
