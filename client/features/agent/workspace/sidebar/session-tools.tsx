/*
 * Provides the controls around the conversation list: starting conversations and folders, filters,
 * view tabs, search and the bar for batch actions. None of them holds the list or the filters;
 * they read and change the shared state from useSessions, and the list reacts to that. Creating a
 * folder or adding a directory only sets the dialog to show. The sidebar and the phone sheet put
 * these parts together in different ways.
 */
import { CaretDownIcon } from '@phosphor-icons/react/CaretDown'
import { ListChecksIcon } from '@phosphor-icons/react/ListChecks'
import { MagnifyingGlassIcon } from '@phosphor-icons/react/MagnifyingGlass'
import { PlusIcon } from '@phosphor-icons/react/Plus'
import { SlidersHorizontalIcon } from '@phosphor-icons/react/SlidersHorizontal'
import { XIcon } from '@phosphor-icons/react/X'
import type { ReactNode } from 'react'
import { isLocalHarnessAvailable } from '#client/core/native/local-executor.ts'
import { Button } from '#client/ui/button.tsx'
import { cn } from '#client/ui/cn.ts'
import {
  DropdownMenu,
  DropdownMenuCheckboxItem,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuLabel,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '#client/ui/dropdown-menu.tsx'
import { SearchInput } from '#client/ui/search-input.tsx'
import { Tabs, TabsContent, TabsList, TabsTrigger } from '#client/ui/tabs.tsx'
import { useAgentSessionFolders } from '../../conversations/list.ts'
import { SidebarIconButton } from './icon-button.tsx'
import { SessionSourceLabels } from './session-groups.ts'
import { useSessions } from './session-view.ts'

/** The usual act, and in its menu what else can be added. */
export function NewConversation() {
  // Only the main button waits for a running creation; the menu beside it stays usable. The click
  // goes through an arrow function so that the event is not taken for a folder id.
  const { createConversation, isCreating, setDialog } = useSessions()
  // Adding a working directory is offered only where the local harness is available.
  return (
    <div className="flex min-w-0 flex-1">
      <Button
        type="button"
        variant="outline"
        className="min-w-0 flex-1 justify-start rounded-r-none px-2.5"
        disabled={isCreating}
        onClick={() => createConversation()}
      >
        <PlusIcon aria-hidden />
        新会话
      </Button>
      <DropdownMenu>
        <DropdownMenuTrigger asChild>
          <Button
            type="button"
            variant="outline"
            size="icon"
            aria-label="添加"
            title="添加"
            className="-ml-px w-7 rounded-l-none"
          >
            <CaretDownIcon aria-hidden className="size-3.5" />
          </Button>
        </DropdownMenuTrigger>
        <DropdownMenuContent align="end">
          <DropdownMenuItem onSelect={() => setDialog({ kind: 'new-folder' })}>新建文件夹</DropdownMenuItem>
          {isLocalHarnessAvailable() && (
            <DropdownMenuItem onSelect={() => setDialog({ kind: 'directory' })}>添加工作目录</DropdownMenuItem>
          )}
        </DropdownMenuContent>
      </DropdownMenu>
    </div>
  )
}

/** On phones everything that can be begun stands in one menu. */
export function NewConversationMenu() {
  const { createConversation, setDialog, setSheetOpen } = useSessions()
  // Empty until loaded, and the menu then simply has no folder entries and no divider before them.
  const { data: folders = [] } = useAgentSessionFolders()
  return (
    <DropdownMenu>
      <DropdownMenuTrigger asChild>
        <Button type="button" variant="outline" className="flex-1 justify-start">
          <PlusIcon aria-hidden />
          新建
        </Button>
      </DropdownMenuTrigger>
      <DropdownMenuContent align="start">
        <DropdownMenuItem onSelect={() => createConversation()}>新建对话</DropdownMenuItem>
        <DropdownMenuSeparator />
        <DropdownMenuItem
          onSelect={() => {
            // The sheet is closed as the dialog is asked for, so the dialog does not have to share
            // the screen with it.
            setSheetOpen(false)
            setDialog({ kind: 'new-folder' })
          }}
        >
          新建文件夹
        </DropdownMenuItem>
        {folders.length > 0 && <DropdownMenuSeparator />}
        {folders.map(({ id, name }) => (
          <DropdownMenuItem key={id} onSelect={() => createConversation(id)}>
            在“{name}”中新建对话
          </DropdownMenuItem>
        ))}
      </DropdownMenuContent>
    </DropdownMenu>
  )
}

/**
 * String keys keep their order of insertion, so "all" comes first. Spreading the labels in means a
 * new source appears in both filters without a change here.
 */
export const sourceOptions = Object.entries({ all: '全部', ...SessionSourceLabels })
/**
 * These keys are the values handed to filterBy as runState, so they must stay in step with the
 * type of that filter.
 */
export const runStateOptions = Object.entries({ all: '全部状态', active: '运行中', completed: '已完成' })

function ViewOptions() {
  const { filters, filterBy } = useSessions()
  // Search is left out, as it has its own field. The tint tells the user that the list is narrowed
  // even when the menu is closed.
  const isSet = filters.source !== 'all' || filters.runState !== 'all'
  // The checkbox items work as a single choice: each is checked by comparing with the one current
  // value, so picking another moves the tick, and picking the ticked one sets the same value
  // again.
  return (
    <DropdownMenu>
      <DropdownMenuTrigger asChild>
        <SidebarIconButton
          label="视图选项"
          icon={SlidersHorizontalIcon}
          className={cn(isSet && 'bg-primary/8 text-primary')}
        />
      </DropdownMenuTrigger>
      <DropdownMenuContent align="end">
        <DropdownMenuLabel>会话来源</DropdownMenuLabel>
        {sourceOptions.map(([value, label]) => (
          <DropdownMenuCheckboxItem
            key={value}
            checked={filters.source === value}
            onSelect={() => filterBy({ source: value as typeof filters.source })}
          >
            {label}
          </DropdownMenuCheckboxItem>
        ))}
        <DropdownMenuSeparator />
        <DropdownMenuLabel>运行状态</DropdownMenuLabel>
        {runStateOptions.map(([value, label]) => (
          <DropdownMenuCheckboxItem
            key={value}
            checked={filters.runState === value}
            onSelect={() => filterBy({ runState: value as typeof filters.runState })}
          >
            {label}
          </DropdownMenuCheckboxItem>
        ))}
      </DropdownMenuContent>
    </DropdownMenu>
  )
}

/** Which conversations are listed, with the list that follows. */
export function SessionViews({ tools, children }: { tools?: ReactNode; children: ReactNode }) {
  // The single panel takes the current view as its value, so it matches whichever tab is chosen
  // and the children are written once. They must read the view themselves, as SessionList does.
  // The panel itself is kept out of the tab order, so the Tab key goes on to the controls inside.
  const { view, showView } = useSessions()
  return (
    <Tabs value={view} className="flex min-h-0 flex-1 flex-col" onValueChange={(next) => showView(next as typeof view)}>
      <div className="flex shrink-0 items-center justify-between gap-1 px-2">
        <TabsList aria-label="会话范围">
          <TabsTrigger value="active">历史</TabsTrigger>
          <TabsTrigger value="archived">归档</TabsTrigger>
        </TabsList>
        {tools}
      </div>
      <TabsContent value={view} tabIndex={-1} className="mt-0 flex min-h-0 flex-1 flex-col">
        {children}
      </TabsContent>
    </Tabs>
  )
}

interface ListToolsProps {
  onSearch: () => void
}

export function ListTools({ onSearch }: ListToolsProps) {
  // The managing button needs permission to change conversations; search and filters do not.
  const { mayChange, selected, toggleManaging } = useSessions()
  return (
    <div className="flex">
      <SidebarIconButton label="搜索会话" icon={MagnifyingGlassIcon} onClick={onSearch} />
      <ViewOptions />
      {mayChange && (
        <SidebarIconButton
          label="管理会话"
          icon={ListChecksIcon}
          aria-pressed={selected !== null}
          onClick={toggleManaging}
        />
      )}
    </div>
  )
}

/** Closes when it is left empty. */
export function SessionSearch({ onClose }: { onClose: () => void }) {
  // The text lives in the shared filters and not here, so the list follows each change the input
  // reports, and closing the field without clearing would leave the list narrowed.
  const { filters, filterBy } = useSessions()
  // Used by blur, Escape and the button. It resets the filter before closing, so a hidden field
  // leaves no search behind.
  function clear() {
    filterBy({ search: '' })
    onClose()
  }
  // Leaving the field closes it only if nothing but blanks was typed: "  " is cleared, while "税"
  // stays in force with the field open.
  return (
    <div className="relative px-2 pb-1">
      <SearchInput
        autoFocus
        aria-label="搜索会话"
        placeholder="搜索会话"
        className="pr-8 [&::-webkit-search-cancel-button]:hidden"
        value={filters.search}
        onChange={(search) => filterBy({ search })}
        onBlur={() => filters.search.trim() === '' && clear()}
        onKeyDown={(event) => event.key === 'Escape' && clear()}
      />
      <SidebarIconButton label="清除搜索" icon={XIcon} className="absolute top-0 right-2" onClick={clear} />
    </div>
  )
}

/** What can be done with the ticked conversations. */
export function BatchActionBar() {
  const { view, selected, setSelected, visible, runBatchSessionAction, isBatchRunning } = useSessions()
  // Null means managing is off. An empty set is truthy, so the bar stays when nothing is ticked
  // yet.
  if (!selected) return null
  // The length check matters because every() is true for an empty list, which would offer to
  // untick all where there is nothing. With three visible and two ticked this is false, and the
  // button then ticks all three.
  const hasAll = visible.length > 0 && visible.every((id) => selected.has(id))
  // Blocks the batch buttons with nothing ticked, and while a batch runs, so that a second one
  // cannot be started from here.
  const isIdle = selected.size === 0 || isBatchRunning
  // Select all replaces the set with the visible ids, or with none, so ticks on rows no longer
  // visible are dropped. Cancel sets null, which ends managing and removes this bar. The first
  // action follows the view: archive among active conversations, restore among archived ones.
  return (
    <div className="mx-2 mt-2 grid gap-1.5 rounded-card border bg-card p-2 text-sm">
      <div className="flex items-center gap-2">
        <Button
          type="button"
          variant="link"
          className="h-auto px-0"
          onClick={() => setSelected(new Set(hasAll ? [] : visible))}
        >
          {hasAll ? '取消全选' : '全选'}
        </Button>
        <span className="flex-1 text-muted-foreground text-xs">已选 {selected.size} 项</span>
        <Button type="button" variant="link" className="h-auto px-0" onClick={() => setSelected(null)}>
          取消
        </Button>
      </div>
      <div className="grid grid-cols-2 gap-2">
        <Button
          type="button"
          size="sm"
          variant="outline"
          disabled={isIdle}
          onClick={() => runBatchSessionAction(view === 'active' ? 'archive' : 'restore')}
        >
          {view === 'active' ? '归档' : '恢复'}
        </Button>
        <Button
          type="button"
          size="sm"
          variant="destructive"
          disabled={isIdle}
          onClick={() => runBatchSessionAction('delete')}
        >
          删除
        </Button>
      </div>
    </div>
  )
}
