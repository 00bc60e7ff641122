/*
 * Renders a card that names the workspace's jurisdiction, with its label and currency as badges
 * and a link to its workpapers where settings exist. Wording is taken from the caller first, then
 * from the settings, then from a general fallback. The explanation is built once and placed either
 * under the bar or, in the brief form, inside a help tip.
 */
import { ArrowRightIcon } from '@phosphor-icons/react/ArrowRight'
import { GlobeHemisphereEastIcon } from '@phosphor-icons/react/GlobeHemisphereEast'
import { Link } from 'react-router'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card, CardBar } from '#client/ui/card.tsx'
import { HelpTip } from '#client/ui/help-tip.tsx'
import { getJurisdictionSettings, type JurisdictionCode, JurisdictionConfig } from '#domain/jurisdictions/index.ts'

interface JurisdictionFeatureNoticeProps {
  jurisdiction: JurisdictionCode
  title?: string
  description?: string
  /** One line above the work of a page, whose explanation waits until somebody asks. */
  isBrief?: boolean
}

/** Stands where a mainland company would find what doesn't apply here. */
export function JurisdictionFeatureNotice({
  jurisdiction,
  title,
  description,
  isBrief = false,
}: JurisdictionFeatureNoticeProps) {
  const { label, functionalCurrency } = JurisdictionConfig[jurisdiction]
  // May be missing, as for 'US'; the card then has no link.
  const settings = getJurisdictionSettings(jurisdiction)
  // Without a title or settings, the label 'United States' gives 'United States工作区'. Since ??
  // passes over only null and undefined, an empty title from the caller would stand.
  const heading = title ?? settings?.workspaceTitle ?? `${label}工作区`
  const explanation = (
    <>
      <p>{description ?? settings?.description ?? '当前工作区按司法辖区展示可用功能。'}</p>
      <p>当前入口会跟随工作区司法辖区自动切换，不会创建或修改中国内地专属税务配置。</p>
    </>
  )
  return (
    <Card>
      <CardBar
        className="border-b-0"
        title={
          <span className="flex items-center gap-2">
            <GlobeHemisphereEastIcon aria-hidden weight="duotone" className="size-icon shrink-0 text-primary" />
            {heading}
          </span>
        }
        note={
          <span className="flex items-center gap-1.5">
            <ToneBadge>{label}</ToneBadge>
            <ToneBadge>{functionalCurrency}</ToneBadge>
            {isBrief && <HelpTip label={heading}>{explanation}</HelpTip>}
          </span>
        }
      >
        {settings && (
          <Button asChild variant="outline">
            <Link to={settings.workpaperHref}>
              {settings.workpaperLabel}
              <ArrowRightIcon aria-hidden />
            </Link>
          </Button>
        )}
      </CardBar>
      {!isBrief && <div className="grid gap-1 px-table-cell-x pb-3 text-muted-foreground text-sm">{explanation}</div>}
    </Card>
  )
}
