/*
 * Loads the front page's content and lets its sections be edited, one card for each. The page
 * holds the single read and the single write; the editors get their section, the shared saving
 * state and a save function that wraps what was written under the section's name.
 */
import { queryClient } from '#client/core/cache/client.ts'
import { useRead } from '#client/core/query/use-read.ts'
import { useWrite } from '#client/core/query/use-write.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { ListState } from '#client/ui/list-state.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
import { landingPageApi } from '#domain/admin/content/landing.ts'
import { HeroEditor, StatsEditor, TestimonialsEditor, TrustBarEditor } from './landing-editors.tsx'

const family = 'admin-landing-page'

export default function LandingPageAdminPage() {
  const mayWrite = usePermissions().may(landingPageApi.save)
  const page = useRead(family, landingPageApi.read)
  const saving = useWrite(landingPageApi.save, {
    action: '保存前台内容',
    done: '已保存',
    more: '前台内容已更新',
    // The answer to a save replaces the content in every cached query whose key starts with this
    // family, so the cards need not wait for a new read to show it.
    onDone: (content) => void queryClient.setQueriesData({ queryKey: [family] }, content),
    refreshes: [family, 'public'],
  })
  // One write serves all four cards, so saving any of them turns off the button in each.
  const isSaving = saving.isPending
  // A save sends its own section alone, with the loaded one as `seen`, or {} when none was stored.
  // The disabled fieldset switches off the fields and buttons within it for those who may not
  // save.
  return (
    <PageContainer variant="narrow">
      <ListState list={page} what="前台内容" failure="加载失败，请刷新页面重试">
        {({ hero, trustBar, stats, testimonials }) => (
          <fieldset disabled={!mayWrite} className="grid grid-cols-1 gap-3">
            <HeroEditor
              section={hero}
              isSaving={isSaving}
              save={(written) => saving.mutateAsync({ body: { hero: written, seen: hero ?? {} } })}
            />
            <TrustBarEditor
              section={trustBar}
              isSaving={isSaving}
              save={(written) => saving.mutateAsync({ body: { trustBar: written, seen: trustBar ?? {} } })}
            />
            <StatsEditor
              section={stats}
              isSaving={isSaving}
              save={(written) => saving.mutateAsync({ body: { stats: written, seen: stats ?? {} } })}
            />
            <TestimonialsEditor
              section={testimonials}
              isSaving={isSaving}
              save={(written) => saving.mutateAsync({ body: { testimonials: written, seen: testimonials ?? {} } })}
            />
          </fieldset>
        )}
      </ListState>
    </PageContainer>
  )
}
