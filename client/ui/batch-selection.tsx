import { type ReactNode, useId, useMemo, useState } from 'react'
import { Button } from './button.tsx'
import { Checkbox } from './checkbox.tsx'
import { cn } from './cn.ts'
import { MobileActionBar } from './mobile-action-bar.tsx'
import { useIsMobile } from './use-is-mobile.ts'

const always = () => true

/** Which rows of a list are ticked. What leaves the list, or may no longer be ticked, drops out by itself. */
export function useBatchSelection<Item extends { id: string }>(
  items: readonly Item[],
  isSelectable: (item: Item) => boolean = always,
) {
  const [ticked, setTicked] = useState<ReadonlySet<string>>(new Set())
  const selectable = useMemo(() => items.filter(isSelectable), [items, isSelectable])
  const selectedItems = useMemo(() => selectable.filter(({ id }) => ticked.has(id)), [selectable, ticked])
  const selectedIds = useMemo(() => new Set(selectedItems.map(({ id }) => id)), [selectedItems])
  // Otherwise a row that comes back later would still be ticked.
  if (ticked.size > selectedIds.size) setTicked(selectedIds)

  const [selectedCount, selectableCount] = [selectedIds.size, selectable.length]
  const allSelected = selectableCount > 0 && selectedCount === selectableCount
  return {
    selectedIds,
    selectedItems,
    selectedCount,
    selectableCount,
    allSelected,
    someSelected: selectedCount > 0 && !allSelected,
    toggle: (id: string, tick = !selectedIds.has(id)) => {
      if (!selectable.some((item) => item.id === id)) return
      const next = new Set(selectedIds)
      if (tick) next.add(id)
      else next.delete(id)
      setTicked(next)
    },
    toggleAll: () => setTicked(allSelected ? new Set() : new Set(selectable.map(({ id }) => id))),
    clear: () => setTicked(new Set()),
  }
}

type Selection = ReturnType<typeof useBatchSelection>
type AllRows = Pick<Selection, 'selectableCount' | 'allSelected' | 'someSelected' | 'toggleAll'>

const stateOf = ({ allSelected, someSelected }: AllRows) => allSelected || (someSelected ? 'indeterminate' : false)

interface SelectAllCheckboxProps {
  selection: AllRows
  label?: string | undefined
}

export const SelectAllCheckbox = ({ selection, label = '全选当前页' }: SelectAllCheckboxProps) => (
  <Checkbox
    aria-label={label}
    disabled={selection.selectableCount === 0}
    checked={stateOf(selection)}
    onCheckedChange={selection.toggleAll}
  />
)

interface BatchSelectionBarProps {
  selection: AllRows & Pick<Selection, 'selectedCount' | 'clear'>
  /** Buttons for what can be done with the ticked rows. */
  children?: ReactNode
  className?: string
}

/** Belongs on a list's upper edge: its buttons come and go there, and nothing below them moves. */
export function BatchSelectionBar({ selection, children, className }: BatchSelectionBarProps) {
  const boxId = useId()
  const isMobile = useIsMobile()
  const { selectedCount, selectableCount, allSelected, toggleAll, clear } = selection
  if (selectableCount === 0) return null
  return (
    <section
      aria-label="批量操作"
      className={cn(
        'flex min-h-6 flex-auto flex-wrap items-center gap-x-3 gap-y-1 whitespace-nowrap text-xs',
        // The buttons' line is kept free where they need one of their own.
        'mouse:@max-2xl:min-h-13',
        className,
      )}
    >
      <span className="inline-flex items-center gap-1.5 max-md:gap-3">
        <Checkbox
          id={boxId}
          aria-label={allSelected ? '取消全选当前页' : '全选当前页'}
          checked={stateOf(selection)}
          onCheckedChange={toggleAll}
        />
        <label htmlFor={boxId} className="cursor-pointer select-none">
          {allSelected ? '取消全选' : '全选当前页'}
        </label>
      </span>
      <span aria-live="polite" className="text-muted-foreground tabular-nums">
        已选 {selectedCount} 项 / 可选 {selectableCount} 项
      </span>
      {selectedCount > 0 && (
        <>
          <Button type="button" variant="link" className="h-6 px-0 font-normal text-xs" onClick={clear}>
            清除选择
          </Button>
          {isMobile ? (
            <MobileActionBar>{children}</MobileActionBar>
          ) : (
            <div className="ml-auto flex flex-wrap gap-1.5 [&_button]:h-6 [&_button]:px-2 [&_button]:font-normal [&_button]:text-xs">
              {children}
            </div>
          )}
        </>
      )}
    </section>
  )
}
