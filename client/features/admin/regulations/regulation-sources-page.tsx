/*
 * Puts the health figures above three tabs and lays the draft dialogs over both. The handed-off
 * list is loaded here and not in its tab, because it also supplies the tab's count and the entries
 * that a knowledge draft may replace. The pending and the handed-off tab both report a wish to
 * draft through begin, and the stored draft then picks the dialog by its kind until close clears
 * it.
 */
import { useState } from 'react'
import { Card } from '#client/ui/card.tsx'
import { ListState } from '#client/ui/list-state.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
import { SectionsList, SectionTrigger, Tabs, TabsContent } from '#client/ui/tabs.tsx'
import type { RegulationChangeCandidate } from '#domain/legal/regulations/changes.ts'
import type { RegulationSourceHealth } from '#domain/legal/regulations/sources.ts'
import { Figure, Figures } from '../figures.tsx'
import { HandedOffChanges } from './handed-off-changes.tsx'
import { KnowledgeDraftFromCandidateDialog } from './knowledge-draft-dialog.tsx'
import { PendingChanges } from './pending-changes.tsx'
import { RuleDraftFromCandidateDialog } from './rule-draft-dialog.tsx'
import { SourceDirectory } from './source-directory.tsx'
import { useRegulationCandidates, useRegulationSourceHealth } from './use-regulation-sources.ts'

/**
 * The titles are worded to follow their number, as in 12 个来源已启用. The failures of fetching and of
 * parsing are counts of their own in a note; they aren't added to the stale sources here.
 */
const Health = ({ summary }: RegulationSourceHealth) => (
  <Figures>
    <Figure isSentence title="个来源已启用">
      {summary.enabled_sources}
    </Figure>
    <Figure
      isSentence
      title="个来源待检查"
      note={`${summary.running_sources} 个来源正在抓取 · ${summary.expired_leases} 个租约待回收`}
    >
      {summary.due_sources}
    </Figure>
    <Figure
      isSentence
      title="个来源需关注"
      note={`抓取失败 ${summary.fetch_failures} · 解析失败 ${summary.parsing_failures}`}
    >
      {summary.stale_sources}
    </Figure>
    <Figure isSentence title="项变更待审核">
      {summary.pending_candidates}
    </Figure>
  </Figures>
)

/**
 * Kept as one value, so that the kind of dialog and the change it works on are set and cleared
 * together.
 */
interface Draft {
  kind: 'knowledge' | 'rule'
  change: RegulationChangeCandidate
}

export default function AdminRegulationSourcesPage() {
  const health = useRegulationSourceHealth()
  // Lives beside the query that needs it; the tab only reports a new page through onPageChange.
  const [handedOffPage, setHandedOffPage] = useState(1)
  const handedOff = useRegulationCandidates('converted', handedOffPage)
  // Holds the change itself, so the dialog keeps its text even when a refetch takes the change out
  // of the list it came from.
  const [draft, setDraft] = useState<Draft | null>(null)
  const begin = (kind: Draft['kind'], change: RegulationChangeCandidate) => setDraft({ kind, change })
  const close = () => setDraft(null)
  // A count is undefined until its query has data, and the tab then shows its label alone. A count
  // of 0 still appears as 0 项, since the test is against undefined and not for a truthy value. The
  // pending count comes from the health summary, because the pending list is loaded inside its own
  // tab.
  const sections = [
    { value: 'pending', label: '待审核变更', count: health.data?.summary.pending_candidates },
    { value: 'handed-off', label: '已转交知识审核', count: handedOff.data?.total },
    { value: 'sources', label: '已批准来源', count: undefined },
  ]
  // Until the handed-off list has arrived, the knowledge dialog receives an empty array, so it can
  // be opened at once and simply offers no entry to replace.
  return (
    <PageContainer className="grid grid-cols-1 gap-3">
      <section aria-label="来源治理概览">
        <Card>
          <ListState list={health} what="来源概览" loading={<LoadingIndicator className="h-19" />}>
            {({ summary }) => <Health summary={summary} />}
          </ListState>
        </Card>
      </section>
      <Tabs defaultValue="pending">
        <SectionsList aria-label="法规采集">
          {sections.map(({ value, label, count }) => (
            <SectionTrigger key={value} value={value}>
              {label}
              {count !== undefined && <span className="text-muted-foreground text-xs tabular-nums">{count} 项</span>}
            </SectionTrigger>
          ))}
        </SectionsList>
        <TabsContent value="pending">
          <PendingChanges onDraft={begin} />
        </TabsContent>
        <TabsContent value="handed-off">
          <HandedOffChanges list={handedOff} onPageChange={setHandedOffPage} onDraft={begin} />
        </TabsContent>
        <TabsContent value="sources">
          <SourceDirectory />
        </TabsContent>
      </Tabs>
      {draft?.kind === 'knowledge' && (
        <KnowledgeDraftFromCandidateDialog
          change={draft.change}
          handedOff={handedOff.data?.candidates ?? []}
          onClose={close}
        />
      )}
      {draft?.kind === 'rule' && <RuleDraftFromCandidateDialog change={draft.change} onClose={close} />}
    </PageContainer>
  )
}
