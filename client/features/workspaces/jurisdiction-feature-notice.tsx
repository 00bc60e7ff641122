import { ArrowRightIcon } from '@phosphor-icons/react/ArrowRight'
import { GlobeHemisphereEastIcon } from '@phosphor-icons/react/GlobeHemisphereEast'
import { Link } from 'react-router'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card, CardContent, CardDescription, CardHeader, CardTitle } from '#client/ui/card.tsx'
import { getJurisdictionSettings, type JurisdictionCode, JurisdictionConfig } from '#domain/jurisdictions/index.ts'

interface JurisdictionFeatureNoticeProps {
  jurisdiction: JurisdictionCode
  title?: string
  description?: string
}

/** Stands where a mainland company would find what doesn't apply here. */
export function JurisdictionFeatureNotice({ jurisdiction, title, description }: JurisdictionFeatureNoticeProps) {
  const { label, functionalCurrency } = JurisdictionConfig[jurisdiction]
  const settings = getJurisdictionSettings(jurisdiction)
  return (
    <Card>
      <CardHeader>
        <div className="flex flex-wrap items-center gap-x-3 gap-y-1.5">
          <CardTitle className="flex items-center gap-2">
            <GlobeHemisphereEastIcon aria-hidden weight="duotone" className="size-icon shrink-0 text-primary" />
            {title ?? settings?.workspaceTitle ?? `${label}工作区`}
          </CardTitle>
          <div className="flex gap-1.5">
            <ToneBadge>{label}</ToneBadge>
            <ToneBadge>{functionalCurrency}</ToneBadge>
          </div>
        </div>
        <CardDescription>
          {description ?? settings?.description ?? '当前工作区按司法辖区展示可用功能。'}
        </CardDescription>
      </CardHeader>
      <CardContent className="flex flex-wrap items-center justify-between gap-3">
        <p className="text-muted-foreground text-sm">
          当前入口会跟随工作区司法辖区自动切换，不会创建或修改中国内地专属税务配置。
        </p>
        {settings && (
          <Button asChild variant="outline">
            <Link to={settings.workpaperHref}>
              {settings.workpaperLabel}
              <ArrowRightIcon aria-hidden />
            </Link>
          </Button>
        )}
      </CardContent>
    </Card>
  )
}
