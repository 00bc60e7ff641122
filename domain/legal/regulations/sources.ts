import { z } from 'zod'
import { endpoint, reply } from '../../endpoint.ts'
import { type Pagination, paged } from '../../pagination.ts'

/** The page lists articles, is one itself, or is known to hold none that can be read by machine. */
export type DiscoveryMode = 'html_index' | 'direct_article' | 'manual'

export interface RegulationSource {
  id: string
  name: string
  source_owner: string
  jurisdiction: string
  is_enabled: boolean
  coverage_categories: string[]
  source_url: string
  update_cadence: string
  discovery_mode: DiscoveryMode
  last_checked_at: string | null
  last_article_success_at: string | null
  last_articles_discovered_count: number
  last_articles_accepted_count: number
  consecutive_failures: number
  /** What went wrong last: nothing came, or nothing in it was a text. */
  last_failure: 'fetching' | 'parsing' | null
}

export interface RegulationSourceHealth {
  summary: {
    enabled_sources: number
    due_sources: number
    running_sources: number
    expired_leases: number
    stale_sources: number
    fetch_failures: number
    parsing_failures: number
    pending_candidates: number
  }
}

export const discoveryModeLabel = (mode: string): string =>
  mode === 'html_index' ? '文章列表' : mode === 'direct_article' ? '单篇原文' : '待校准'

export const sourceFailureText = ({ discovery_mode: mode, last_failure: failure }: RegulationSource): string => {
  if (failure === 'fetching') return '官方网站没有返回可读取的网页，请核对来源地址或稍后重试。'
  return mode === 'html_index'
    ? '该列表页没有可识别的文章或正文，请核对来源地址。'
    : '该网页没有可识别的政策正文，请核对来源地址。'
}

export const regulationSourcesApi = {
  list: endpoint('GET /api/admin/regulation-sources', 'knowledge:read', {
    query: z.object(paged()),
    reply: reply<{ sources: RegulationSource[]; total: number; pagination: Pagination }>(),
  }),
  health: endpoint('GET /api/admin/regulation-sources/health', 'knowledge:read', {
    reply: reply<RegulationSourceHealth>(),
  }),
  /** Reads the source's pages now; a failure is refused with its reason, never told as "nothing new". */
  check: endpoint('POST /api/admin/regulation-sources/:id/check', 'knowledge:manage', {
    act: ['execute', 'regulation_source'],
    reply: reply<{ intake: { changed: boolean } }>(),
  }),
}
