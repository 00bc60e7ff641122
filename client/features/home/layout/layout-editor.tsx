/*
 * Edits a working copy of the dashboard layout and saves it on request. Each toggle, move or
 * template goes through one function that replaces the copy, remembers which item to highlight and
 * marks the layout as changed. Both lists and the sketch are drawn from that same copy, so they
 * can't drift apart. Saving and resetting close the editor only once they succeed; cancelling
 * closes it and the copy is dropped.
 */
import { useEffect, useRef, useState } from 'react'
import {
  useDashboardTemplates,
  useResetDashboardLayout,
  useSaveDashboardLayout,
} from '#client/core/dashboard-layout.ts'
import { useUnsavedChanges } from '#client/shell/tabs/unsaved-changes.ts'
import { Button } from '#client/ui/button.tsx'
import { Card, CardBar } from '#client/ui/card.tsx'
import { entriesIn, type LayoutList, withMoved, withToggled } from '#domain/dashboard/arrangement.ts'
import { type DashboardLayoutEntry, withMissingSections } from '#domain/dashboard/layout.ts'
import { DashboardTemplateLabels } from '#domain/dashboard/templates.ts'
import { EntryList, listHead } from './entry-list.tsx'
import { useLayoutLabels } from './labels.ts'
import { LayoutSketch } from './layout-sketch.tsx'

interface LayoutEditorProps {
  saved: readonly DashboardLayoutEntry[]
  onClose: () => void
}

/** Arranges the home page. The sketch beside the lists shows at once what a press does to it. */
export function LayoutEditor({ saved, onClose }: LayoutEditorProps) {
  // Copied once, on mounting. A saved layout that is read again meanwhile does not overwrite what
  // has been arranged so far. Sections the saved layout lacks are filled in first, so they can be
  // listed too.
  const [layout, setLayout] = useState(() => withMissingSections(saved))
  // Set by the first change and not taken back: switching an item off and on again still counts as
  // changed. It enables the save button and is passed on to the guard for unsaved changes.
  const [isDirty, setDirty] = useState(false)
  useUnsavedChanges(isDirty)
  // An empty string matches no item, so nothing is highlighted at first.
  const [touched, setTouched] = useState('')
  const labelOf = useLayoutLabels()
  const saving = useSaveDashboardLayout()
  const resetting = useResetDashboardLayout()
  // Covers both requests, so neither a second one nor a cancel can be started from the buttons
  // while one is running.
  const isBusy = saving.isPending || resetting.isPending
  // The single way to alter the working copy. Without an id, as when a template is applied, the
  // highlight is cleared, because the whole layout changed and not one item.
  const change = (next: DashboardLayoutEntry[], id = '') => {
    setLayout(next)
    setTouched(id)
    setDirty(true)
  }
  // Draws one of the two lists out of the shared layout. The changes are applied to the full
  // layout and not to the filtered entries, so editing the cards keeps the sections as they are.
  const list = (kind: LayoutList) => (
    <EntryList
      title={kind === 'sections' ? '页面区块' : '指标卡片'}
      entries={entriesIn(layout, kind)}
      labelOf={labelOf}
      touched={touched}
      onToggle={(id) => change(withToggled(layout, id), id)}
      onMove={(id, by) => change(withMoved(layout, id, by), id)}
    />
  )
  // Whoever opens it by keyboard goes on from here.
  const panel = useRef<HTMLDivElement>(null)
  // Runs once after mounting. The card can take the focus from code because of its tabIndex of -1,
  // without becoming a stop for the Tab key; no ring is asked for, since the card is not a
  // control.
  useEffect(() => panel.current?.focus({ focusVisible: false } as FocusOptions), [])

  return (
    <Card ref={panel} role="region" aria-label="自定义仪表盘" tabIndex={-1} className="@container outline-none">
      <CardBar title="自定义仪表盘">
        <Button
          type="button"
          variant="ghost"
          disabled={isBusy}
          onClick={() => resetting.mutate({}, { onSuccess: onClose })}
        >
          恢复默认
        </Button>
        <Button type="button" variant="outline" disabled={isBusy} onClick={onClose}>
          取消
        </Button>
        <Button
          type="button"
          disabled={!isDirty || isBusy}
          onClick={() => saving.mutate({ body: { layout } }, { onSuccess: onClose })}
        >
          {saving.isPending ? '保存中…' : '保存布局'}
        </Button>
      </CardBar>
      <div className="grid grid-cols-1 @min-4xl:grid-cols-[27rem_minmax(0,1fr)_27rem] @min-4xl:divide-x">
        {list('sections')}
        {list('cards')}
        <section aria-label="布局预览" className="bg-sidebar">
          <Templates onApply={(offered) => change(withMissingSections(offered))} />
          <div className="p-table-cell-x">
            <LayoutSketch layout={layout} labelOf={labelOf} touched={touched} />
          </div>
        </section>
      </div>
    </Card>
  )
}

/**
 * Offers ready-made layouts. Applying one changes only the working copy, so it still has to be
 * saved and can be cancelled.
 */
function Templates({ onApply }: { onApply: (layout: readonly DashboardLayoutEntry[]) => void }) {
  const { data: templates = [] } = useDashboardTemplates()
  // Also the case while the templates are loading or if they can't be loaded: the heading is left
  // out along with the buttons.
  if (templates.length === 0) return null
  return (
    <>
      <h2 className={listHead}>快速应用模板</h2>
      <div className="grid grid-cols-2 gap-1.5 px-table-cell-x pt-table-cell-x @min-4xl:grid-cols-4">
        {templates.map(({ id, name, layout }) => (
          <Button key={id} type="button" variant="outline" size="sm" onClick={() => onApply(layout)}>
            {DashboardTemplateLabels[name] ?? name}
          </Button>
        ))}
      </div>
    </>
  )
}
