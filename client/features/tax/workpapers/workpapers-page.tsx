/*
 * Shows the workpapers of one place to a company that belongs there, and a notice to others. The
 * outer component compares jurisdiction and currency and mounts the inner one only when both fit,
 * so no list is requested otherwise. The inner one reads the list, draws a card per workpaper and
 * keeps track of which dialog is open and for which workpaper. Texts, calls and the review
 * component all come in through place, so the same code serves each kind.
 */
import { FileTextIcon } from '@phosphor-icons/react/FileText'
import { PlusIcon } from '@phosphor-icons/react/Plus'
import { useState } from 'react'
import { useRead } from '#client/core/query/use-read.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card } from '#client/ui/card.tsx'
import { EmptyState } from '#client/ui/empty-state.tsx'
import { ListState } from '#client/ui/list-state.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { PageAction } from '#client/ui/page-action.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
import { JurisdictionConfig } from '#domain/jurisdictions/index.ts'
import { WorkpaperKinds } from '#domain/tax/workpapers/kinds.ts'
import { EvidenceDialog } from './evidence-dialog.tsx'
import { NewWorkpaperDialog } from './new-workpaper-dialog.tsx'
import { family, type PlaceNote, type WorkpaperPlace } from './place.ts'
import { type Workpaper, WorkpaperCard, yearOfWorkpaper } from './workpaper-card.tsx'

/** The yearly workpapers of a place, for companies that pay their taxes there. */
export function WorkpapersPage({ place }: { place: WorkpaperPlace }) {
  const company = useWorkspace().currentWorkspace
  const { jurisdiction } = WorkpaperKinds[place.kind]
  const profile = company?.jurisdiction_profile
  // Both halves must hold. A Hong Kong company that keeps its books in CNY gets the notice, and so
  // does a company without a profile, since undefined equals no jurisdiction.
  const isAtHome =
    profile?.jurisdiction === jurisdiction &&
    profile.functional_currency === JurisdictionConfig[jurisdiction].functionalCurrency
  // Without a company isAtHome is already false. Testing company as well tells the compiler that
  // it exists further down.
  if (!company || !isAtHome) {
    return (
      <PageContainer>
        <Card>
          <EmptyState variant="bare" icon={FileTextIcon} title={place.notApplicable} />
        </Card>
      </PageContainer>
    )
  }
  // The key mounts everything anew when the company changes, so an open dialog, a chosen workpaper
  // or a remembered role can't carry over to another company.
  return <Workpapers key={company.id} place={place} />
}

function Workpapers({ place }: { place: WorkpaperPlace }) {
  const { api, title, line, notes, evidence } = place
  const { may } = usePermissions()
  const list = useRead(family, api.list)
  const [isCreating, setCreating] = useState(false)
  // Keeps the whole workpaper because the evidence dialog is given it, whereas a review needs only
  // the id and reads the rest itself.
  const [proving, setProving] = useState<Workpaper | null>(null)
  const [reviewing, setReviewing] = useState<string | null>(null)
  // Lives here because the evidence dialog is unmounted when it closes. It changes only where the
  // place sets keepsRole; elsewhere each opening begins with firstRole again.
  const [role, setRole] = useState(evidence.firstRole)
  // Creating and registering evidence are offered only to those who may make these calls, and
  // evidence only on drafts. A twin is another entry of the same year: the years 2025, 2025 and
  // 2026 give true, true and false. The comparison by identity keeps a workpaper from being its
  // own twin, so it relies on both loops running over the same array.
  return (
    <PageContainer className="@container grid grid-cols-1 gap-3">
      <header className="flex items-center justify-between gap-3">
        <h2 className="sr-only">{title}</h2>
        <p className="text-muted-foreground text-sm">{line}</p>
        {may(api.create) && <PageAction icon={PlusIcon} label="新建工作底稿" onClick={() => setCreating(true)} />}
      </header>
      <ListState
        list={list}
        what="工作底稿"
        failure="操作未完成"
        loading={<LoadingIndicator size="large" tone="primary" className="py-16" />}
      >
        {({ workpapers }) => (
          <div className="grid @min-2xl:grid-cols-2 grid-cols-1 gap-3">
            {workpapers.length === 0 && (
              <Card className="col-span-full">
                <EmptyState variant="bare" icon={FileTextIcon} title="尚未建立年度工作底稿。" />
              </Card>
            )}
            {workpapers.map((workpaper) => (
              <WorkpaperCard
                key={workpaper.id}
                kind={place.kind}
                workpaper={workpaper}
                hasTwin={workpapers.some(
                  (one) => one !== workpaper && yearOfWorkpaper(one) === yearOfWorkpaper(workpaper),
                )}
              >
                <Button type="button" variant="outline" size="sm" onClick={() => setReviewing(workpaper.id)}>
                  查看审阅详情
                </Button>
                {may(api.registerEvidence) && (
                  <Button
                    type="button"
                    variant="outline"
                    size="sm"
                    disabled={workpaper.status !== 'draft'}
                    onClick={() => setProving(workpaper)}
                  >
                    登记证据索引
                  </Button>
                )}
                {place.ExportButton && <place.ExportButton id={workpaper.id} />}
              </WorkpaperCard>
            ))}
          </div>
        )}
      </ListState>
      <Notes notes={notes} />
      {isCreating && <NewWorkpaperDialog place={place} onClose={() => setCreating(false)} />}
      {proving && (
        <EvidenceDialog
          place={place}
          workpaper={proving}
          role={role}
          onRole={(chosen) => evidence.keepsRole && setRole(chosen)}
          onClose={() => setProving(null)}
        />
      )}
      {reviewing && <place.Review id={reviewing} onClose={() => setReviewing(null)} />}
    </PageContainer>
  )
}

/**
 * Titles serve as keys, so they must differ within a place, as must the addresses within one note.
 * A note without links gets an empty list and no paragraph for them.
 */
const Notes = ({ notes }: { notes: readonly PlaceNote[] }) => (
  <div className="grid @min-2xl:auto-cols-fr @min-2xl:grid-flow-col grid-cols-1 gap-3">
    {notes.map(({ title, text, links = [] }) => (
      <section key={title} className="grid content-start gap-1 border-border border-l-2 pl-3 text-sm">
        <h2 className="font-medium text-sm!">{title}</h2>
        <p className="text-muted-foreground text-xs leading-relaxed">{text}</p>
        {links.length > 0 && (
          <p className="flex flex-wrap gap-x-4">
            {links.map(({ label, href }) => (
              <a
                key={href}
                href={href}
                target="_blank"
                rel="noopener noreferrer"
                className="focus-ring rounded-skeleton text-primary text-xs underline-offset-4 hover:underline"
              >
                {label}
              </a>
            ))}
          </p>
        )}
      </section>
    ))}
  </div>
)
