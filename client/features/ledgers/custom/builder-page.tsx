import { useState } from 'react'
import { useLocation, useParams } from 'react-router'
import { useToday } from '#client/core/today.ts'
import { Alert, AlertDescription, AlertTitle } from '#client/ui/alert.tsx'
import { ListState } from '#client/ui/list-state.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
import { type EditorMode, formFor } from '#domain/ledgers/custom/editing.ts'
import { useCustomLedgerCatalog, useCustomLedgerDashboardViews } from './custom-ledgers.ts'
import { LedgerEditor } from './ledger-editor.tsx'

/**
 * A tab's address forgets that an existing ledger is being copied. So once the editor shows, it stays a copy, or saving
 * would write over the original.
 */
function useEditorMode(id: string | undefined): EditorMode {
  const asked = new URLSearchParams(useLocation().search).get('mode')
  const mode = modeOf(id, asked)
  const [settled, settle] = useState({ id, mode })
  const isForgotten = id !== undefined && settled.id === id && asked === null
  if (isForgotten || (settled.id === id && settled.mode === mode)) return settled.mode
  settle({ id, mode })
  return mode
}

function modeOf(id: string | undefined, asked: string | null): EditorMode {
  if (id !== undefined) return asked === 'duplicate' ? 'duplicate' : 'edit'
  return asked === 'blank' ? 'blank' : 'template'
}

const Loading = () => (
  <p role="status" className="py-16 text-center text-muted-foreground text-sm">
    正在加载账本定义
  </p>
)

/** The editor of a custom ledger: a new one, a copy, or the next version of one. */
export default function CustomLedgerBuilderPage() {
  const { id } = useParams()
  const mode = useEditorMode(id)
  const today = useToday()
  const views = useCustomLedgerDashboardViews()
  const catalog = useCustomLedgerCatalog(mode === 'template')
  const view = views.data?.find((one) => one.id === id)
  const templates = catalog.data?.templates ?? []
  const isWaiting = mode === 'template' && catalog.isLoading
  return (
    <PageContainer>
      <ListState
        list={id === undefined ? { ...views, data: views.data ?? [] } : views}
        what="个性账本"
        failure="无法加载个性账本"
        loading={<Loading />}
      >
        {() => {
          if (isWaiting || (id && !view && views.isFetching)) return <Loading />
          if (!id || view)
            return (
              <LedgerEditor
                key={`${id} ${mode}`}
                mode={mode}
                view={mode === 'edit' ? view : undefined}
                start={formFor(mode, { view, templates, today })}
              />
            )
          return (
            <Alert variant="destructive">
              <AlertTitle>无法找到账本</AlertTitle>
              <AlertDescription>请返回个性账本列表后重试。</AlertDescription>
            </Alert>
          )
        }}
      </ListState>
    </PageContainer>
  )
}
