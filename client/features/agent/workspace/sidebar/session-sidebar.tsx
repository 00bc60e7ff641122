/*
 * Lays out the sidebar on wide screens in two forms: the full one with tools, search, list and
 * links, and a narrow strip of icons. Folding is left to the parent, which passes the callbacks.
 * Filters, permission and creation come from useSessions, so both forms act on the same state; the
 * full one itself remembers only whether the search field is open.
 */
import { PlusIcon } from '@phosphor-icons/react/Plus'
import { PuzzlePieceIcon } from '@phosphor-icons/react/PuzzlePiece'
import { SidebarSimpleIcon } from '@phosphor-icons/react/SidebarSimple'
import { useState } from 'react'
import { Link, useNavigate } from 'react-router'
import { hasPage } from '#client/shell/pages.ts'
import { SidebarIconButton } from './icon-button.tsx'
import { SessionList } from './session-list.tsx'
import { BatchActionBar, ListTools, NewConversation, SessionSearch, SessionViews } from './session-tools.tsx'
import { useSessions } from './session-view.ts'
import { useScrollbarVisibility } from './use-scrollbar-visibility.ts'

/**
 * Both forms draw from this list and drop entries for which hasPage is false, so a link appears
 * only where its page exists.
 */
const SkillNavItems = [{ title: 'Skill 市场', url: '/skills', icon: PuzzlePieceIcon }]

/** All conversations, and nothing else: the first stands as high as the first row of a list would. */
export function SessionSidebar({ onFold }: { onFold: () => void }) {
  const { mayChange, filters } = useSessions()
  // Starts open if a search is already in force when the sidebar mounts. Otherwise the list would
  // be narrowed with no field to show why. Later changes to the filter do not open or close it.
  const [isSearching, setSearching] = useState(filters.search !== '')
  // Spread onto the scrolling element itself, whose classes leave the scrollbar transparent until
  // data-bars-visible is true.
  const bars = useScrollbarVisibility()
  return (
    <aside aria-label="AI 助手" className="flex w-64 shrink-0 flex-col border-r bg-sidebar/60">
      <div className="flex justify-end gap-1 p-2">
        {mayChange && <NewConversation />}
        <SidebarIconButton label="折叠侧边栏" icon={SidebarSimpleIcon} onClick={onFold} />
      </div>
      {isSearching && <SessionSearch onClose={() => setSearching(false)} />}
      <SessionViews tools={<ListTools onSearch={() => setSearching(true)} />}>
        <BatchActionBar />
        <div
          {...bars}
          className="min-h-0 flex-1 overflow-y-auto overscroll-contain px-2 pb-2 [scrollbar-color:transparent_transparent] [scrollbar-width:thin] data-[bars-visible=true]:[scrollbar-color:var(--color-input)_transparent]"
        >
          <SessionList />
        </div>
      </SessionViews>
      <nav aria-label="面板">
        {SkillNavItems.filter(({ url }) => hasPage(url)).map(({ title, url, icon: ItemIcon }) => (
          <Link
            key={url}
            to={url}
            className="focus-ring -outline-offset-2 flex h-10 shrink-0 items-center gap-2 border-t px-4 text-muted-foreground text-sm hover:text-foreground"
          >
            <ItemIcon aria-hidden className="size-icon" />
            {title}
          </Link>
        ))}
      </nav>
    </aside>
  )
}

/**
 * Offers what works without the list: unfold, start a conversation and go to the linked pages.
 */
export function FoldedSidebar({ onUnfold }: { onUnfold: () => void }) {
  // createConversation takes an optional folder id, so the button calls it through an arrow
  // function; passed directly, it would receive the click event as its argument. The button is
  // disabled while a creation is running.
  const { mayChange, isCreating, createConversation } = useSessions()
  // The icons here are buttons and not links, so they navigate by hand.
  const navigate = useNavigate()
  return (
    <aside aria-label="AI 助手" className="flex w-11 shrink-0 flex-col items-center gap-1 border-r bg-sidebar/60 py-2">
      <SidebarIconButton label="展开侧边栏" icon={SidebarSimpleIcon} onClick={onUnfold} />
      {mayChange && (
        <SidebarIconButton label="新会话" icon={PlusIcon} disabled={isCreating} onClick={() => createConversation()} />
      )}
      {SkillNavItems.filter(({ url }) => hasPage(url)).map(({ title, url, icon }) => (
        <SidebarIconButton key={url} label={title} icon={icon} onClick={() => void navigate(url)} />
      ))}
    </aside>
  )
}
