import type { Icon } from '@phosphor-icons/react'
import { ListMagnifyingGlassIcon } from '@phosphor-icons/react/ListMagnifyingGlass'
import { MagnifyingGlassIcon } from '@phosphor-icons/react/MagnifyingGlass'
import { XIcon } from '@phosphor-icons/react/X'
import { Dialog as DialogPrimitive } from 'radix-ui'
import { useState } from 'react'
import { Link } from 'react-router'
import { Button } from '#client/ui/button.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { useModalPanel } from '#client/ui/modal-panel.ts'
import { pageIcons } from '../menus/page-icons.ts'
import { type SearchKind, searchKinds } from './kinds.ts'
import type { SearchResult } from './page-shortcuts.ts'
import { useGlobalSearch } from './use-global-search.ts'

/** Records before pages: a phone's user looks for those. */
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
const groups = searchKinds.toSorted((one, other) => order.indexOf(one.type) - order.indexOf(other.type))

const mostPages = 8

interface SearchOverlayProps {
  open: boolean
  onOpenChange: (open: boolean) => void
}

/** The search on the whole of a phone: its field stands where the header was, and the keyboard covers no hit for long. */
export default function MobileSearchOverlay({ open, onOpenChange }: SearchOverlayProps) {
  const [query, setQuery] = useState('')
  const { results, isSearching, hasFailed } = useGlobalSearch(query, { isOpen: open })
  const behaviour = useModalPanel({})
  const close = () => onOpenChange(false)
  const words = query.trim()
  return (
    <DialogPrimitive.Root open={open} onOpenChange={onOpenChange}>
      <DialogPrimitive.Portal>
        <DialogPrimitive.Content
          aria-describedby={undefined}
          className="fixed inset-0 z-50 flex flex-col bg-background pt-(--safe-area-inset-top) outline-none"
          {...behaviour}
        >
          <DialogPrimitive.Title className="sr-only">搜索</DialogPrimitive.Title>
          <div className="flex h-14 shrink-0 items-center border-b pr-1 pl-4">
            <MagnifyingGlassIcon aria-hidden className="size-5 shrink-0 text-muted-foreground" />
            <input
              aria-label="搜索"
              placeholder="搜索功能、凭证、科目..."
              autoComplete="off"
              autoCorrect="off"
              autoCapitalize="off"
              spellCheck={false}
              value={query}
              onChange={({ target }) => setQuery(target.value)}
              className="h-full min-w-0 flex-1 bg-transparent px-3 text-control outline-none placeholder:text-muted-foreground"
            />
            {isSearching && words && <LoadingIndicator tone="muted" />}
            <Button type="button" variant="ghost" size="icon" aria-label="关闭搜索" onClick={close}>
              <XIcon aria-hidden className="size-5" />
            </Button>
          </div>
          <div className="min-h-0 flex-1 overflow-y-auto overscroll-contain pb-safe-action">
            {results.length === 0 && !isSearching && (
              <div className="grid justify-items-center gap-3 pt-20 text-muted-foreground text-sm">
                <MagnifyingGlassIcon aria-hidden className="size-10 opacity-40" />
                {hasFailed ? '搜索暂时不可用' : '未找到相关结果'}
              </div>
            )}
            {groups.map(({ type, label, icon }) => {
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
                        <SearchHitItem result={hit} icon={hit.icon ? pageIcons[hit.icon] : icon} onOpen={close} />
                      </li>
                    ))}
                  </ul>
                </section>
              )
            })}
            {words && results.length > 0 && (
              <Link
                to={`/search?q=${encodeURIComponent(words)}`}
                onClick={close}
                className="focus-ring flex h-13 items-center gap-3 px-4 text-base text-primary -outline-offset-2"
              >
                <ListMagnifyingGlassIcon aria-hidden className="size-5" />
                查看“{words}”的全部结果
              </Link>
            )}
          </div>
        </DialogPrimitive.Content>
      </DialogPrimitive.Portal>
    </DialogPrimitive.Root>
  )
}

function SearchHitItem({ result, icon: HitIcon, onOpen }: { result: SearchResult; icon: Icon; onOpen: () => void }) {
  return (
    <Link
      to={result.path}
      onClick={onOpen}
      className="focus-ring flex min-h-13 items-center gap-3 px-4 py-1.5 -outline-offset-2 active:bg-accent"
    >
      <HitIcon aria-hidden className="size-5 shrink-0 text-muted-foreground" />
      <span className="min-w-0 flex-1">
        <span className="block truncate text-base leading-6">{result.title}</span>
        {result.subtitle && <span className="block truncate text-muted-foreground text-xs">{result.subtitle}</span>}
      </span>
      {result.metadata && (
        <span className="max-w-28 shrink-0 truncate text-muted-foreground text-sm tabular-nums">{result.metadata}</span>
      )}
    </Link>
  )
}
