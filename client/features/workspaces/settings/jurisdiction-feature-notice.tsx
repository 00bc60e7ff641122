import { Link } from 'react-router'
import { hasPage } from '#client/shell/pages.ts'
import { Badge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card, CardContent, CardDescription, CardHeader, CardTitle } from '#client/ui/card.tsx'
import { type JurisdictionCode, JurisdictionConfig } from '#domain/jurisdictions/index.ts'

const workpapers: Partial<Record<JurisdictionCode, { label: string; path: string }>> = {
  HK: { label: '香港利得税工作底稿', path: '/hk-profits-tax-workpapers' },
  MO: { label: '澳门所得补充税工作底稿', path: '/mo-complementary-tax-workpapers' },
}

interface JurisdictionFeatureNoticeProps {
  jurisdiction: JurisdictionCode
  title?: string
  description?: string
}

/** Stands where a mainland company would find settings that don't apply here. */
export function JurisdictionFeatureNotice({ jurisdiction, title, description }: JurisdictionFeatureNoticeProps) {
  const { label, functionalCurrency } = JurisdictionConfig[jurisdiction]
  const workpaper = workpapers[jurisdiction]
  return (
    <Card>
      <CardHeader>
        <CardTitle>{title ?? `${label}工作区`}</CardTitle>
        <div className="flex gap-1.5">
          <Badge variant="outline">{label}</Badge>
          <Badge variant="outline">{functionalCurrency}</Badge>
        </div>
        <CardDescription>{description ?? '当前工作区按司法辖区展示可用功能。'}</CardDescription>
      </CardHeader>
      <CardContent className="grid justify-items-start gap-3">
        <p className="text-muted-foreground text-sm">
          当前入口会跟随工作区司法辖区自动切换，不会创建或修改中国内地专属税务配置。
        </p>
        {workpaper && hasPage(workpaper.path) && (
          <Button asChild variant="outline">
            <Link to={workpaper.path}>{workpaper.label}</Link>
          </Button>
        )}
      </CardContent>
    </Card>
  )
}
