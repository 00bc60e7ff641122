/*
 * Shows the search as a full-screen panel for phones. The overlay handles opening, closing and
 * focus, while the inner Search holds the typed text and draws the hits. Text becomes query at
 * once and words when no composition is under way; useGlobalSearch answers to words, and its
 * results are split by kind in the order fixed here. A tap on a hit or on the button for all
 * results closes the panel first and then opens the address, in the app or outside it.
 */
import type { Icon } from '@phosphor-icons/react'
import { ListMagnifyingGlassIcon } from '@phosphor-icons/react/ListMagnifyingGlass'
import { MagnifyingGlassIcon } from '@phosphor-icons/react/MagnifyingGlass'
import { XIcon } from '@phosphor-icons/react/X'
import { Dialog as DialogPrimitive } from 'radix-ui'
import { useState } from 'react'
import { useNavigate } from 'react-router'
import { Button } from '#client/ui/button.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { useModalPanel } from '#client/ui/modal-panel.ts'
import { foldKeyboardOnEnter } from '#client/ui/search-input.tsx'
import { pageIcons } from '../menus/page-icons.ts'
import { isExternalHref, openExternalUrl } from '../site-links.ts'
import { useFocusAfterLeaving } from '../use-focus-after-leaving.ts'
import { type SearchKind, searchKinds } from './kinds.ts'
import type { SearchResult } from './page-shortcuts.ts'
import { trackSearchClick } from './search-workspace.ts'
import { useGlobalSearch } from './use-global-search.ts'

/** Records before pages: those are what people look for on the road. */
const order: readonly SearchKind[] = [
  ...([
    'journal_entry',
    'account',
    'invoice',
    'expense_claim',
    'contract',
    'bank_transaction',
    'help',
    'page',
  ] as const),
]
/**
 * Sorted into a copy, because the dialog reads the same searchKinds. Vouchers get position 0 and
 * pages 7, so pages come last. A kind that order lacks would get −1 and stand before all others,
 * so a new kind has to be entered there too.
 */
const groups = searchKinds.toSorted((one, other) => order.indexOf(one.type) - order.indexOf(other.type))

/**
 * Caps the pages alone, so that they don't push the button for all results far down.
 */
const mostPages = 8

interface MobileSearchOverlayProps {
  open: boolean
  onOpenChange: (open: boolean) => void
}

/** The search on the whole of a phone: its field stands where the header was, and the keyboard covers no hit for long. */
export default function MobileSearchOverlay({ open, onOpenChange }: MobileSearchOverlayProps) {
  const { leave, onCloseAutoFocus } = useFocusAfterLeaving()
  const behaviour = useModalPanel({ onCloseAutoFocus })
  // Radix removes the content once the panel has closed, and Search goes with it. That is why its
  // state needs no clearing, unlike the query in the dialog.
  return (
    <DialogPrimitive.Root open={open} onOpenChange={onOpenChange}>
      <DialogPrimitive.Portal>
        <DialogPrimitive.Content
          aria-describedby={undefined}
          className="safe-edges fixed inset-0 z-50 flex flex-col bg-background outline-none"
          {...behaviour}
        >
          <DialogPrimitive.Title className="sr-only">搜索</DialogPrimitive.Title>
          <Search
            onClose={(isLeaving) => {
              // True comes only from opening an address inside the app. The close button and
              // external addresses pass false, as the page below stays the same then.
              if (isLeaving) leave()
              onOpenChange(false)
            }}
          />
        </DialogPrimitive.Content>
      </DialogPrimitive.Portal>
    </DialogPrimitive.Root>
  )
}

/** Begins anew with each opening. */
function Search({ onClose }: { onClose: (isLeaving: boolean) => void }) {
  const navigate = useNavigate()
  // The field has to follow each keystroke, or the input method would lose its text. For 凭 it may
  // run through p, pi, pin and ping, while words keeps its old value and no search starts for the
  // letters.
  const [query, setQuery] = useState('')
  const [isComposing, setComposing] = useState(false)
  // Brought up to date during render and not in an effect: React renders again at once, and since
  // words then equals query, it stops after one repeat.
  const [words, setWords] = useState('')
  // Half-typed pinyin is no word yet.
  if (!isComposing && words !== query) setWords(query)
  // No isOpen is passed, since this component exists only while the panel is shown.
  const { results, isSearching, hasFailed } = useGlobalSearch(words)
  // Empty for blanks alone, which hides the loading sign and the button for all results. The
  // untrimmed words still go to the search.
  const wanted = words.trim()

  const open = (path: string) => {
    // The panel is told first whether the app is about to change its page, so that leave has been
    // called before navigation begins.
    onClose(!isExternalHref(path))
    if (isExternalHref(path)) openExternalUrl(path)
    else void navigate(path)
  }
  // The list has three states besides plain hits. With no hits and no search running, a status
  // says that nothing was found or that the search failed. A failure that still left some hits,
  // for instance pages, is told by an alert above them. While a search runs neither appears, so
  // hits that are already there stay readable.
  return (
    <>
      <div className="flex h-14 shrink-0 items-center border-b pr-1 pl-4">
        <MagnifyingGlassIcon aria-hidden className="size-5 shrink-0 text-muted-foreground" />
        <input
          aria-label="搜索"
          placeholder="搜索功能、凭证、科目..."
          type="text"
          inputMode="search"
          enterKeyHint="search"
          onKeyDown={foldKeyboardOnEnter}
          autoComplete="off"
          autoCorrect="off"
          autoCapitalize="off"
          spellCheck={false}
          value={query}
          onChange={({ target }) => setQuery(target.value)}
          onCompositionStart={() => setComposing(true)}
          onCompositionEnd={() => setComposing(false)}
          className="h-full min-w-0 flex-1 bg-transparent px-3 text-control outline-none placeholder:text-muted-foreground"
        />
        {isSearching && wanted && <LoadingIndicator tone="muted" />}
        <Button type="button" variant="ghost" size="icon" aria-label="关闭搜索" onClick={() => onClose(false)}>
          <XIcon aria-hidden className="size-5" />
        </Button>
      </div>
      <div className="min-h-0 flex-1 overflow-y-auto overscroll-contain">
        {results.length === 0 && !isSearching && (
          <div role="status" className="grid justify-items-center gap-3 pt-20 text-muted-foreground text-sm">
            <MagnifyingGlassIcon aria-hidden className="size-10 opacity-40" />
            {hasFailed ? '搜索暂时不可用' : '未找到相关结果'}
          </div>
        )}
        {hasFailed && !isSearching && results.length > 0 && (
          <p role="alert" className="px-4 pt-3 text-destructive text-sm">
            搜索暂时不可用
          </p>
        )}
        {groups.map(({ type, label, icon }) => {
          // An undefined end makes slice keep everything, so the limit touches pages alone: of 11
          // fitting pages 8 are shown, of 11 vouchers all 11.
          const hits = results
            .filter((result) => result.type === type)
            .slice(0, type === 'page' ? mostPages : undefined)
          if (hits.length === 0) return null
          return (
            <section key={type} className="border-b py-1.5 last:border-b-0">
              <h2 className="px-4 py-1 text-muted-foreground text-xs">{type === 'page' ? '功能页面' : label}</h2>
              <ul>
                {hits.map((hit) => (
                  <li key={hit.id}>
                    <SearchHitItem
                      result={hit}
                      icon={hit.icon ? pageIcons[hit.icon] : icon}
                      onOpen={() => {
                        // Recorded before open, which closes the panel this button stands in.
                        trackSearchClick(hit)
                        open(hit.path)
                      }}
                    />
                  </li>
                ))}
              </ul>
            </section>
          )
        })}
        {wanted && results.length > 0 && (
          <button
            type="button"
            onClick={() => open(`/search?q=${encodeURIComponent(wanted)}`)}
            className="focus-ring flex min-h-13 w-full items-center gap-3 px-4 text-left text-base text-primary -outline-offset-2"
          >
            <ListMagnifyingGlassIcon aria-hidden className="size-5 shrink-0" />
            <span className="min-w-0 break-words">查看“{wanted}”的全部结果</span>
          </button>
        )}
      </div>
    </>
  )
}

interface SearchHitItemProps {
  result: SearchResult
  /**
   * The page's own icon where the hit names one, otherwise that of its kind.
   */
  icon: Icon
  onOpen: () => void
}

/**
 * Renamed to HitIcon because JSX takes a lower-case tag for an HTML element. Subtitle and metadata
 * are left out when empty, so a hit with a title alone has no blank second line.
 */
const SearchHitItem = ({ result, icon: HitIcon, onOpen }: SearchHitItemProps) => (
  <button
    type="button"
    onClick={onOpen}
    className="focus-ring flex min-h-13 w-full items-center gap-3 px-4 py-1.5 text-left -outline-offset-2 active:bg-accent"
  >
    <HitIcon aria-hidden className="size-5 shrink-0 text-muted-foreground" />
    <span className="min-w-0 flex-1">
      <span className="block truncate text-base leading-6">{result.title}</span>
      {result.subtitle && <span className="block truncate text-muted-foreground text-xs">{result.subtitle}</span>}
    </span>
    {result.metadata && (
      <span className="max-w-1/2 shrink-0 text-right text-muted-foreground text-xs tabular-nums">
        {result.metadata}
      </span>
    )}
  </button>
)
