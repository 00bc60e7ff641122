/*
 * Draws the strip of open tabs and turns clicks, keys, drags and context menus into calls on the
 * tab store and useTabActions. The store keeps one list in its own order, while the strip shows
 * pinned tabs first, so positions on the strip must be translated before they go back to the
 * store. Tabs, divider and close buttons are siblings on a one-row grid and meet by column number
 * alone. Closing a tab with unsaved changes goes through pendingTab, which opens the dialog at the
 * end of the strip.
 */
import { PushPinIcon } from '@phosphor-icons/react/PushPin'
import { PushPinSlashIcon } from '@phosphor-icons/react/PushPinSlash'
import { XIcon } from '@phosphor-icons/react/X'
import { type KeyboardEvent, type PointerEventHandler, type RefObject, useEffect, useRef } from 'react'
import { cn } from '#client/ui/cn.ts'
import { ContextMenu, ContextMenuContent, ContextMenuItem, ContextMenuTrigger } from '#client/ui/context-menu.tsx'
import { ControlButton } from '#client/ui/control.tsx'
import { iconOfAddress, pageIcons } from '../menus/page-icons.ts'
import { NewTabMenu } from './new-tab-menu.tsx'
import { useTabStore, type WorkspaceTab } from './tab-store.ts'
import { UnsavedTabCloseDialog } from './unsaved-tab-close-dialog.tsx'
import { useTabActions } from './use-tab-actions.ts'
import { useTabDrag } from './use-tab-drag.ts'

/** Pinned tabs are drawn first; the list itself keeps its order. */
const inStripOrder = (tabs: readonly WorkspaceTab[]) => [
  ...tabs.filter((tab) => tab.pinned),
  ...tabs.filter((tab) => !tab.pinned),
]

/**
 * Finds the tab by its ARIA attributes, so role and aria-selected on the tab button must stay.
 * Without a selected tab nothing happens.
 */
const focusActiveTab = (strip: RefObject<HTMLElement | null>) =>
  strip.current?.querySelector<HTMLElement>('[role=tab][aria-selected=true]')?.focus()

/** A closed tab takes the focus with it: whoever works by keyboard goes on from the tab that is then in front. */
function useFocusAfterClosing(strip: RefObject<HTMLElement | null>, count: number) {
  // Holds the count of the previous run. It starts at the present count, so the first run never
  // moves the focus.
  const before = useRef(count)
  useEffect(() => {
    // When a focused element is removed, the browser leaves the focus on the body. Any other
    // focused element means that the user is at work elsewhere, and it is not disturbed.
    if (count < before.current && document.activeElement === document.body) focusActiveTab(strip)
    before.current = count
  }, [strip, count])
}

export function TabBar() {
  const strip = useRef<HTMLDivElement>(null)
  const tabs = useTabStore((state) => state.tabs)
  const activeTabId = useTabStore((state) => state.activeTabId)
  const dirtyTabs = useTabStore((state) => state.dirtyTabs)
  const actions = useTabActions()
  useFocusAfterClosing(strip, tabs.length)

  const shown = inStripOrder(tabs)
  // Since pinned tabs come first in shown, this count is also the index of the first tab that is
  // not pinned.
  const pinned = shown.filter((tab) => tab.pinned).length
  const hasDivider = pinned > 0 && pinned < shown.length
  // Grid columns start at 1, and the divider takes one for itself. With 2 pinned tabs of 5,
  // indexes 0 and 1 get columns 1 and 2, the divider gets 3, and index 2 gets 4.
  const columnOf = (index: number) => index + 1 + (hasDivider && index >= pinned ? 1 : 0)

  const drag = useTabDrag((from, to) => {
    // The drag counts places on the strip, the store counts places in its list. With a list A, B,
    // C where B is pinned, the strip shows B, A, C; dragging A onto C is 1 to 2 on the strip and 0
    // to 2 in the list.
    const placeAmongAll = (index: number) => tabs.findIndex((tab) => tab.id === shown[index]?.id)
    useTabStore.getState().reorderTabs(placeAmongAll(from), placeAmongAll(to))
  })

  /** The arrow keys walk along the strip; Enter or Space then opens the tab, Delete closes it. */
  const walk = (event: KeyboardEvent<HTMLElement>) => {
    // Undefined for any key but the two arrows.
    const step = { ArrowLeft: -1, ArrowRight: 1 }[event.key]
    const items = [...event.currentTarget.querySelectorAll<HTMLElement>('[role=tab]')]
    const at = items.indexOf(event.target as HTMLElement)
    // React also bubbles key presses up from a tab's context menu, and their target is no tab.
    if (at < 0) return
    // Home and End give fixed places. For other keys than the arrows this is undefined, and the
    // handler returns before preventDefault, so Enter, Space and Tab keep their usual effect.
    const next = event.key === 'Home' ? 0 : event.key === 'End' ? items.length - 1 : step && at + step
    if (next === undefined) return
    event.preventDefault()
    // The walk wraps round. With 4 tabs, right from the last gives 4 % 4 = 0, the first; left from
    // the first gives -1, which at() counts from the end.
    items.at(next % items.length)?.focus()
  }

  // The dialog stands open as long as pendingTab is set. Dismissing it keeps that tab, confirming
  // discards it, and once it has closed the focus returns to the active tab.
  return (
    <div ref={strip} className="flex h-10 shrink-0 items-center gap-1 border-b bg-sidebar px-2">
      <div className="scrollbar-none grid min-w-0 auto-cols-auto grid-flow-col gap-x-1 overflow-x-auto py-1">
        {/* Only tabs may stand in the list: each close button shares its tab's column from outside. */}
        <div role="tablist" aria-label="已打开的标签页" className="contents" onKeyDown={walk}>
          {shown.map((tab, index) => (
            <TabItem
              key={tab.id}
              tab={tab}
              column={columnOf(index)}
              isActive={tab.id === activeTabId}
              isDirty={dirtyTabs.has(tab.id)}
              isDragged={index === drag.dragged}
              offset={drag.offsetOf(index)}
              onPointerDown={drag.start}
              onSwitch={() => actions.switchTo(tab)}
              onClose={() => actions.close(tab)}
              onPin={(value) => useTabStore.getState().pinTab(tab.id, value)}
              onCloseOthers={() => actions.closeOthers(tab)}
              onCloseRight={() => actions.closeToRight(tab)}
            />
          ))}
        </div>
        {hasDivider && (
          <div aria-hidden className="row-start-1 my-1.5 w-px bg-border" style={{ gridColumn: pinned + 1 }} />
        )}
        {shown.map(
          (tab, index) =>
            tab.closable && (
              <CloseButton
                key={tab.id}
                tab={tab}
                column={columnOf(index)}
                isHidden={drag.dragged !== undefined}
                onClose={() => actions.close(tab)}
              />
            ),
        )}
      </div>
      <NewTabMenu />
      <UnsavedTabCloseDialog
        open={actions.pendingTab !== undefined}
        title={actions.pendingTab?.title ?? ''}
        onOpenChange={(open) => !open && actions.pendingTab && actions.keep(actions.pendingTab.id)}
        onDiscard={() => actions.pendingTab && actions.discard(actions.pendingTab.id)}
        onClosed={() => focusActiveTab(strip)}
      />
    </div>
  )
}

/**
 * All state comes from the bar, which alone knows the order, the columns and the drag.
 */
interface TabItemProps {
  tab: WorkspaceTab
  column: number
  isActive: boolean
  isDirty: boolean
  isDragged: boolean
  /** In pixels, beside its own place, while tabs are sorted. */
  offset: number
  /**
   * Starts a possible drag; a plain click still arrives through onSwitch.
   */
  onPointerDown: PointerEventHandler<HTMLElement>
  onSwitch: () => void
  onClose: () => void
  onPin: (pinned: boolean) => void
  onCloseOthers: () => void
  onCloseRight: () => void
}

/**
 * The callbacks are gathered in "on". Delete and the closing entries of the context menu exist
 * only for closable tabs, whereas pinning is offered for all.
 */
export function TabItem({ tab, column, isActive, isDirty, isDragged, offset, ...on }: TabItemProps) {
  const element = useRef<HTMLButtonElement>(null)
  const Icon = pageIcons[iconOfAddress(tab.path)]

  // Runs on mount and whenever the tab becomes active. With "nearest", a tab that is already in
  // full view does not move.
  useEffect(() => {
    if (isActive) element.current?.scrollIntoView({ block: 'nearest', inline: 'nearest' })
  }, [isActive])

  // Only the active tab is in the Tab order; the others have tabIndex -1 and are reached by the
  // arrow keys. A closable tab has wider padding on the right, where its close button lies over
  // it.
  return (
    <ContextMenu>
      <ContextMenuTrigger asChild>
        <ControlButton
          ref={element}
          type="button"
          role="tab"
          aria-selected={isActive}
          tabIndex={isActive ? 0 : -1}
          className={cn(
            'row-start-1 flex h-8 min-w-30 max-w-52 items-center gap-1.5 rounded-control-web pl-2.5 text-sm',
            tab.closable ? 'pr-8' : 'pr-3',
            isActive
              ? 'bg-background text-foreground shadow-sm ring-1 ring-border'
              : 'text-muted-foreground hover:bg-sidebar-accent hover:text-foreground',
            isDragged ? 'z-10 opacity-70 shadow-md' : offset !== 0 && 'transition-[translate]',
          )}
          style={{ gridColumn: column, translate: offset ? `${offset}px` : undefined }}
          onPointerDown={on.onPointerDown}
          onClick={on.onSwitch}
          onKeyDown={(event: KeyboardEvent) => event.key === 'Delete' && tab.closable && on.onClose()}
        >
          <Icon aria-hidden className="size-4 shrink-0" />
          {isDirty && (
            <span className="text-[0.5em] text-warning" title="未保存的更改">
              ●{' '}
            </span>
          )}
          <span className="truncate">{tab.title}</span>
          {tab.pinned && <PushPinIcon aria-label="已固定" className="size-3 shrink-0" />}
        </ControlButton>
      </ContextMenuTrigger>
      <ContextMenuContent>
        <ContextMenuItem onSelect={() => on.onPin(!tab.pinned)}>
          {tab.pinned ? <PushPinSlashIcon aria-hidden /> : <PushPinIcon aria-hidden />}
          {tab.pinned ? '取消固定' : '固定标签'}
        </ContextMenuItem>
        {tab.closable && (
          <>
            <ContextMenuItem onSelect={on.onClose}>
              <XIcon aria-hidden />
              关闭标签
            </ContextMenuItem>
            <ContextMenuItem inset onSelect={on.onCloseOthers}>
              关闭其他标签
            </ContextMenuItem>
            <ContextMenuItem inset onSelect={on.onCloseRight}>
              关闭右侧标签
            </ContextMenuItem>
          </>
        )}
      </ContextMenuContent>
    </ContextMenu>
  )
}

/**
 * Lies over the right end of its tab by sharing row and column. It is hidden during a drag because
 * tabs are then shifted by translate, while this button stays in its column and would seem to
 * belong to a neighbour.
 */
function CloseButton(props: { tab: WorkspaceTab; column: number; isHidden: boolean; onClose: () => void }) {
  return (
    <ControlButton
      type="button"
      aria-label={`关闭标签 ${props.tab.title}`}
      className={cn(
        'row-start-1 mr-1 flex size-6 items-center justify-center self-center justify-self-end rounded-sm',
        // On the chosen tab, forced colours would leave the sign as dark as what is behind it.
        'text-muted-foreground hover:bg-accent hover:text-foreground forced-colors:bg-background',
        props.isHidden && 'invisible',
      )}
      style={{ gridColumn: props.column }}
      onClick={props.onClose}
    >
      <XIcon aria-hidden className="size-3" />
    </ControlButton>
  )
}
