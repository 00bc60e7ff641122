/*
 * Lays out the open panel beside a page: header, chat tabs, skills, messages and composer, which
 * share one description of the page. Width, mode and openness live in the dock store and outlast
 * the panel; the window's width and the expanded state last only while it is mounted. The composer
 * gets isReady from useCopilot, which turns true once the runtime is open and the stored mode has
 * reached the agent state. On a phone the panel fills the screen and has neither a handle nor a
 * collapse button.
 */
import { CaretRightIcon } from '@phosphor-icons/react/CaretRight'
import { type KeyboardEvent, type PointerEvent, useEffect, useLayoutEffect, useRef, useState } from 'react'
import { useAddress } from '#client/shell/address.tsx'
import { clampDockWidth, usePageAssistantDockStore } from '#client/shell/assistant/dock-store.ts'
import { Button } from '#client/ui/button.tsx'
import { cn } from '#client/ui/cn.ts'
import { isComposing } from '#client/ui/composing.ts'
import { useFileDrop } from '#client/ui/use-file-drop.ts'
import { useIsMobile } from '#client/ui/use-is-mobile.ts'
import type { PageDescriptor } from '#domain/agent/page/page-context.ts'
import { attachFiles } from '../conversations/attachments.ts'
import { setModeForSurface } from '../page/surroundings.ts'
import { usePageContext } from '../page/use-page-context.ts'
import { useOpenRuntime } from '../runtime.ts'
import { DockSkills } from '../skills/dock-skills.tsx'
import { useAgentState } from '../state/state.ts'
import { AgentChatTabs } from './chat-tabs.tsx'
import { Composer } from './composer.tsx'
import { DropNote } from './composer-attachments.tsx'
import { DockHeader } from './dock-header.tsx'
import { Messages } from './messages.tsx'

/** In the panel people ask in the way that they chose there; true once everything is theirs. */
function useCopilot(): boolean {
  const isOpen = useOpenRuntime()
  const mode = usePageAssistantDockStore((state) => state.mode)
  const present = useAgentState((state) => state.modes.copilot)
  // The mode is set after the render, and only once the runtime is open. So right after a change
  // of mode the hook returns false, until the agent state has the same mode as the dock.
  useEffect(() => {
    if (isOpen) setModeForSurface('copilot', mode)
  }, [isOpen, mode])
  return isOpen && present === mode
}

/** Closing the panel leads back to where somebody was, unless they have gone on elsewhere. */
function useFocusReturn() {
  const panel = useRef<HTMLElement>(null)
  // A layout effect's cleanup runs while the panel is still in the document, so the focus can
  // still be found inside it. In a passive effect's cleanup the panel would be gone and the focus
  // with it. What had the focus is noted on mounting, before passive effects can move it.
  useLayoutEffect(() => {
    const { activeElement: before } = document
    const { current: shown } = panel
    return () => {
      if (before instanceof HTMLElement && shown?.contains(document.activeElement)) before.focus()
    }
  }, [])
  return panel
}

/**
 * Pixels by which one press of an arrow key moves the panel's edge.
 */
const keyboardStep = 24

interface PageAssistantDockProps {
  /** Taken as it stands in place of the page in front. */
  pageDescriptor?: PageDescriptor | null
  pageTitle?: string
  onContinueInWorkspace?: () => void
}

/** The conversation beside the pages: it knows the one in front. */
export function PageAssistantDock({ pageDescriptor, pageTitle, onContinueInWorkspace }: PageAssistantDockProps) {
  const isReady = useCopilot()
  const panel = useFocusReturn()
  const page = usePageContext(pageDescriptor, pageTitle)
  const { width, setWidth, setOpen } = usePageAssistantDockStore()
  const isMobile = useIsMobile()
  // Kept as state so that a resized window renders the panel anew and its width is clamped to the
  // new size.
  const [viewport, setViewport] = useState(window.innerWidth)
  const [isExpanded, setExpanded] = useState(false)
  useEffect(() => {
    const measure = () => setViewport(window.innerWidth)
    window.addEventListener('resize', measure)
    return () => window.removeEventListener('resize', measure)
  }, [])
  const { pathname } = useAddress()
  // The path at which the panel was mounted, never updated. Without this comparison the effect's
  // first run would close the panel on a phone as soon as it opened.
  const opened = useRef(pathname)
  useEffect(() => {
    // On a phone the panel covers the page to which its link has led.
    if (isMobile && opened.current !== pathname) setOpen(false)
  }, [isMobile, pathname, setOpen])
  // Clamped at each render without being stored, so a window that is narrow for a while doesn't
  // overwrite the chosen width. Expanded in a window 1400 wide, the panel asks for 630 before
  // clamping; expanding by itself leaves the stored width alone.
  const shown = clampDockWidth(isExpanded ? viewport * 0.45 : width, viewport)
  const resize = (next: number) => setWidth(clampDockWidth(next, viewport))

  function drag(event: PointerEvent<HTMLElement>) {
    // The handle captures the pointer when it is pressed, so a mere hover changes nothing and a
    // fast drag isn't lost. The width is measured from the window's right edge: a pointer at 1000
    // in a window 1400 wide gives 400.
    if (event.currentTarget.hasPointerCapture(event.pointerId)) resize(window.innerWidth - event.clientX)
  }
  function step(event: KeyboardEvent) {
    // The panel lies on the right, so the left arrow widens it: from 400 to 424. Any other key
    // finds no entry and leaves the width as it is.
    const by = { ArrowLeft: keyboardStep, ArrowRight: -keyboardStep }[event.key]
    if (by) resize(shown + by)
  }
  function closeByKey(event: KeyboardEvent) {
    // A menu that closes by the same key has taken it; an input method drops its suggestions.
    if (event.key === 'Escape' && !event.defaultPrevented && !isComposing(event)) setOpen(false)
  }
  const { isOver, dropHandlers } = useFileDrop(attachFiles)
  return (
    <aside
      ref={panel}
      aria-label="页面助手"
      onKeyDown={closeByKey}
      {...dropHandlers}
      className={cn(
        'flex flex-col border-l bg-background',
        isMobile ? 'safe-edges fixed inset-0 z-50' : 'relative h-full shrink-0',
      )}
      style={isMobile ? undefined : { width: shown }}
    >
      {!isMobile && (
        // biome-ignore lint/a11y/useSemanticElements: a rule can't be moved
        <div
          role="separator"
          aria-orientation="vertical"
          aria-label="调整页面助手宽度"
          aria-valuenow={shown}
          tabIndex={0}
          className="focus-ring absolute inset-y-0 -left-1 z-10 w-2 cursor-col-resize touch-none"
          onPointerDown={(event) => event.currentTarget.setPointerCapture(event.pointerId)}
          onPointerMove={drag}
          onKeyDown={step}
        />
      )}
      {!isMobile && (
        <Button
          type="button"
          variant="outline"
          aria-label="收起页面助手"
          title="收起页面助手"
          className="absolute top-1/2 right-full z-10 h-12 w-4 -translate-y-1/2 rounded-r-none border-r-0 p-0 text-muted-foreground"
          onClick={() => setOpen(false)}
        >
          <CaretRightIcon aria-hidden />
        </Button>
      )}
      <DockHeader
        page={page}
        isExpanded={isExpanded}
        onExpand={isMobile ? undefined : () => setExpanded(!isExpanded)}
        onContinueInWorkspace={onContinueInWorkspace}
      />
      <AgentChatTabs />
      <DockSkills page={page} />
      <Messages />
      <Composer page={page} isReady={isReady} />
      {isOver && <DropNote />}
    </aside>
  )
}
