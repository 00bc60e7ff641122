/*
 * Gathers the reads and writes of the regulation pages as hooks. Reads are filed under the names
 * in families, and each write refreshes all three of them, so lists and figures follow a decision
 * together.
 */
import { useRead } from '#client/core/query/use-read.ts'
import { useWork, useWrite } from '#client/core/query/use-write.ts'
import { call } from '#client/core/request/call.ts'
import { regulationChangesApi } from '#domain/legal/regulations/changes.ts'
import { regulationSourcesApi } from '#domain/legal/regulations/sources.ts'

const families = {
  sources: 'admin-regulation-sources',
  health: 'admin-regulation-health',
  changes: 'admin-regulation-candidates',
} as const
/** The figures above the lists count what waits for a decision. */
const refreshes = Object.values(families)

export const useRegulationSources = (page: number) =>
  useRead(families.sources, regulationSourcesApi.list, { query: { page, page_size: 20 } })
export const useRegulationSourceHealth = () => useRead(families.health, regulationSourcesApi.health)
/**
 * Status and page are both part of the query, so waiting and converted changes are read as
 * separate lists.
 */
export const useRegulationCandidates = (status: 'pending_review' | 'converted', page: number) =>
  useRead(families.changes, regulationChangesApi.list, { query: { status, page, page_size: 10 } })

/** A list's articles are all read before it answers. */
const timeoutMs = 180_000

/**
 * Waits up to three minutes (180,000 ms) for the answer.
 */
export const useCheckRegulationSource = () =>
  useWork((id: string) => call(regulationSourcesApi.check, { params: { id }, timeoutMs }), {
    action: '检查法规来源',
    // A check can succeed without finding anything, so the text depends on intake.changed.
    done: ({ intake }) => (intake.changed ? '已抓取并索引官方政策原文' : '检查完成，未发现可用政策原文'),
    recordOf: (id) => id,
    refreshes,
  })

/**
 * A conversion also adds a knowledge entry, hence the further family.
 */
export const useConvertRegulationCandidate = () =>
  useWrite(regulationChangesApi.convert, {
    action: '创建法规知识草稿',
    done: '已创建法规知识草稿，仍需独立审核和发布',
    refreshes: [...refreshes, 'admin-compliance-kb'],
  })
export const useDismissRegulationCandidate = () =>
  useWrite(regulationChangesApi.dismiss, {
    action: '忽略法规变更',
    done: '已忽略本次变更，原始证据仍会保留',
    refreshes,
  })
/**
 * The draft may be a new rule or a new version of one, so the rule list, the single rule and its
 * versions are refreshed too.
 */
export const useProposeRuleFromCandidate = () =>
  useWrite(regulationChangesApi.proposeRule, {
    action: '创建计算规则草稿',
    done: '已创建独立计算规则草稿，尚未影响任何计算',
    refreshes: [...refreshes, 'admin-tax-rules', 'admin-tax-rule', 'admin-tax-rule-versions'],
  })
