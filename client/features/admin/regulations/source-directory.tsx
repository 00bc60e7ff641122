/*
 * Lists the registered regulation sources as cards, a page at a time, and lets a permitted
 * operator have one checked at once. SourceDirectory holds the page number and reads that page;
 * each source becomes a card, and the card holds a check button if the operator may use it. A
 * check isn't written into the card directly: its hook refreshes the source list, and the card
 * shows the new counts and times from there.
 */
import { DownloadSimpleIcon } from '@phosphor-icons/react/DownloadSimple'
import { useState } from 'react'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { ExternalLink } from '#client/shell/external-link.tsx'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card } from '#client/ui/card.tsx'
import { ListState } from '#client/ui/list-state.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { complianceCategoryLabel } from '#domain/legal/questions/catalogues.ts'
import {
  discoveryModeLabel,
  type RegulationSource,
  regulationSourcesApi,
  sourceFailureText,
} from '#domain/legal/regulations/sources.ts'
import { regionLabel } from '#domain/regions/index.ts'
import { AdminListPagination } from '../admin-list-pagination.tsx'
import { formatRegulationTime } from './regulation-time.ts'
import { useCheckRegulationSource, useRegulationSources } from './use-regulation-sources.ts'

/**
 * Each button calls the hook for itself, so a running check disables only its own card's button
 * and other sources can be checked meanwhile.
 */
function CheckButton({ source }: { source: RegulationSource }) {
  const checking = useCheckRegulationSource()
  // A manual source can't be fetched from here, whether or not it is enabled.
  const isManual = source.discovery_mode === 'manual'
  const isBusy = checking.isPending
  // This label counts only for sources that aren't manual; a manual one reads 等待入口校准 instead. A
  // source that is switched off keeps the usual label and is merely disabled.
  const label = isBusy ? '检查中…' : '立即抓取政策原文'
  // Three things disable the button: the source is off, it is manual, or a check is under way. The
  // last keeps a second click from starting the same check again.
  return (
    <Button
      type="button"
      variant="outline"
      className="mt-auto w-full"
      disabled={!source.is_enabled || isManual || isBusy}
      onClick={() => checking.mutate(source.id)}
    >
      {isBusy ? <LoadingIndicator label="正在抓取" /> : <DownloadSimpleIcon aria-hidden />}
      {isManual ? '等待入口校准' : label}
    </Button>
  )
}

function RegulationSourceCard({ source }: { source: RegulationSource }) {
  // The right is asked for the very API the button calls. Without it the button is left out, not
  // shown disabled.
  const { may } = usePermissions()
  // Success and attempt are separate moments: this one belongs to the last article that passed,
  // while last_checked_at is shown as the last try. After failures the two may differ.
  const { last_article_success_at: success, consecutive_failures: failures } = source
  // With 0 failures both red lines are left out. With 3, the first reads 连续 3 次 and the second
  // gives the reason from sourceFailureText.
  return (
    <li className="flex min-w-0 flex-col gap-2 bg-card p-card text-sm">
      <div className="flex items-start gap-3">
        <div className="min-w-0 flex-1">
          <h3 className="font-semibold">{source.name}</h3>
          <p className="text-muted-foreground text-xs">
            {source.source_owner} · {regionLabel(source.jurisdiction)}
          </p>
        </div>
        <ToneBadge tone={source.is_enabled ? 'primary' : 'neutral'}>
          {source.is_enabled ? '已启用' : '已停用'}
        </ToneBadge>
      </div>
      <div className="flex flex-wrap gap-1">
        {source.coverage_categories.map((code) => (
          <ToneBadge key={code} title={code}>
            {complianceCategoryLabel(code)}
          </ToneBadge>
        ))}
      </div>
      <ExternalLink href={source.source_url} className="break-all text-primary hover:underline">
        {source.source_url}
      </ExternalLink>
      <ul className="grid gap-1 text-muted-foreground text-xs">
        <li>
          检查频率：{source.update_cadence} · 抓取模式：{discoveryModeLabel(source.discovery_mode)}
        </li>
        <li>最近通过原文：{formatRegulationTime(success)} · 仅允许已登记域名</li>
        <li>
          最近发现 {source.last_articles_discovered_count} 篇，正文校验通过 {source.last_articles_accepted_count} 篇
        </li>
        <li>上次尝试：{formatRegulationTime(source.last_checked_at)}</li>
        {source.discovery_mode === 'manual' && (
          <li className="text-warning">该门户尚未验证可抓取的公开文章接口，已停用自动抓取以避免门户页误报成功。</li>
        )}
        {failures > 0 && (
          <>
            <li className="text-destructive">连续 {failures} 次检查未成功，上一次成功证据仍然保留。</li>
            <li className="text-destructive">{sourceFailureText(source)}</li>
          </>
        )}
      </ul>
      {may(regulationSourcesApi.check) && <CheckButton source={source} />}
    </li>
  )
}

export function SourceDirectory() {
  // The page lives only in this component, so it starts at 1 again whenever the directory is
  // mounted anew. Setting it makes useRegulationSources read the other page.
  const [page, setPage] = useState(1)
  return (
    <Card>
      <p className="border-b px-table-cell-x py-2.5 text-muted-foreground text-xs">
        仅可检查目录中的官方 HTTPS 来源。重定向、内网地址和非文本响应都会被拦截；相同内容不会重复创建审核项。
      </p>
      <ListState list={useRegulationSources(page)} what="法规来源">
        {({ sources, pagination }) => (
          <>
            <ul className="grid grid-cols-1 gap-px bg-border lg:grid-cols-2">
              {sources.map((source) => (
                <RegulationSourceCard key={source.id} source={source} />
              ))}
            </ul>
            <AdminListPagination pagination={pagination} unit="个来源" onPageChange={setPage} />
          </>
        )}
      </ListState>
    </Card>
  )
}
