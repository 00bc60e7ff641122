/*
 * Shows the search as a command palette and decides which entry Enter opens. Typed text goes into
 * query, reaches useGlobalSearch as words once no input method is composing, and comes back as
 * results that are grouped by kind. The highlighted entry is worked out in each render from those
 * results, unless somebody has moved through the list by key or pointer. Each way out runs through
 * leaveFor, which closes the dialog before it goes to the new address.
 */
import { ListMagnifyingGlassIcon } from '@phosphor-icons/react/ListMagnifyingGlass'
import { Fragment, useRef, useState } from 'react'
import { useNavigate } from 'react-router'
import {
  CommandDialog,
  CommandEmpty,
  CommandGroup,
  CommandInput,
  CommandItem,
  CommandList,
  CommandSeparator,
} from '#client/ui/command.tsx'
import { pageIcons } from '../menus/page-icons.ts'
import { hasPage } from '../pages.ts'
import { isExternalHref, openExternalUrl } from '../site-links.ts'
import { useFocusAfterLeaving } from '../use-focus-after-leaving.ts'
import { HeardCount } from './heard-count.tsx'
import { searchKinds } from './kinds.ts'
import type { SearchResult } from './page-shortcuts.ts'
import { trackSearchClick } from './search-workspace.ts'
import { useGlobalSearch } from './use-global-search.ts'

/** What people look for most comes first; pages have a list of their own below. */
const groups = [
  ...searchKinds.filter(({ type }) => type === 'journal_entry'),
  ...searchKinds.filter(({ type }) => type !== 'journal_entry' && type !== 'page'),
]

/** What Enter opens unless somebody chooses: a help article, which leaves the app, only where there is nothing else. */
const likelyFirst: readonly string[] = [
  ...groups.map(({ type }) => type).filter((type) => type !== 'help'),
  ...['page', 'help'],
]

/**
 * The title never shrinks but is cut at three fifths of the line, so that a long subtitle gives
 * way first.
 */
const SearchResultLine = ({ result }: { result: SearchResult }) => (
  <>
    <span className="max-w-3/5 shrink-0 truncate">{result.title}</span>
    <span className="min-w-0 flex-1 truncate text-muted-foreground text-xs">{result.subtitle}</span>
    {result.metadata && <span className="shrink-0 text-muted-foreground text-xs">{result.metadata}</span>}
  </>
)

interface GlobalSearchDialogProps {
  open: boolean
  onOpenChange: (open: boolean) => void
}

export default function GlobalSearchDialog({ open, onOpenChange }: GlobalSearchDialogProps) {
  const navigate = useNavigate()
  // What the field shows. It runs ahead of words while pinyin is being composed, and the two meet
  // again in the render after the composition ends.
  const [query, setQuery] = useState('')
  const [isComposing, setComposing] = useState(false)
  const [words, setWords] = useState('')
  // Half-typed pinyin is no word yet.
  if (!isComposing && words !== query) setWords(query)
  const { results, isSearching, hasFailed } = useGlobalSearch(words, { isOpen: open })

  const { leave, onCloseAutoFocus } = useFocusAfterLeaving()

  // The query is emptied by hand because this component stays mounted when the dialog closes;
  // otherwise the next opening would show the old words. An external address returns before leave
  // and navigate, so the app stays on its page.
  const leaveFor = (path: string) => {
    onOpenChange(false)
    setQuery('')
    if (isExternalHref(path)) return openExternalUrl(path)
    leave()
    void navigate(path)
  }
  const choose = (result: SearchResult) => {
    trackSearchClick(result)
    leaveFor(result.path)
  }
  const ofType = (type: string) => results.filter((result) => result.type === type)
  // Enter opens what fits the words as they stand, never a hit of the last ones.
  const [chosen, setChosen] = useState('')
  // The list also chooses by itself whatever happens to stand at its top. It takes back our choice when that changes,
  // if only by a blank at its end.
  const isByHand = useRef(false)
  const [blank, setBlank] = useState('')
  // Flips between no blank and one, so a highlighted id such as "7" is handed over as "7 " and
  // next time as "7" again. An unchanged value wouldn't reach the list as a change, and its own
  // choice would stand.
  const insist = () => setBlank((last) => (last ? '' : ' '))
  // A ref and not state: onValueChange may follow within the same key press or pointer move and
  // has to see it without waiting for a render.
  const choosing = () => {
    isByHand.current = true
  }
  // While the search runs, only pages count, since other hits may still belong to the last words.
  // Afterwards the kinds line up as in likelyFirst, and the first hit of the first kind that has
  // one is taken.
  const ready = isSearching ? ofType('page') : likelyFirst.flatMap(ofType)
  // A page called just like the query beats even a voucher: for 凭证管理 the page wins over
  // 记-202612-0001. With no hit at all the id is empty.
  const first = (results.find(({ isNamed }) => isNamed) ?? ready[0])?.id ?? ''
  // A choice made by hand holds as long as its hit is still listed. The entry for all results is
  // no hit itself, so it is let through by name.
  const highlighted = chosen === 'all' || results.some(({ id }) => id === chosen) ? chosen : first
  const wanted = words.trim()

  return (
    <CommandDialog
      open={open}
      onOpenChange={onOpenChange}
      shouldFilter={false}
      label="全局搜索"
      value={(highlighted || 'nothing') + blank}
      onValueChange={(id) => (isByHand.current ? setChosen(id) : insist())}
      onCloseAutoFocus={onCloseAutoFocus}
    >
      <HeardCount count={results.length} isKnown={wanted !== '' && !isSearching && !hasFailed} />
      <CommandInput
        placeholder="搜索凭证、科目、报表..."
        value={query}
        onValueChange={(text) => {
          setQuery(text)
          // New text drops the choice made for the old one, and the list's own choices are refused
          // again until a key or the pointer moves through it.
          setChosen('')
          isByHand.current = false
        }}
        onKeyDown={({ key, ctrlKey }) => (ctrlKey || /^(Arrow|Home|End)/.test(key)) && choosing()}
        onCompositionStart={() => setComposing(true)}
        onCompositionEnd={() => setComposing(false)}
      />
      <CommandList onPointerMoveCapture={choosing}>
        <CommandEmpty>{isSearching ? '搜索中...' : hasFailed ? '搜索暂时不可用' : '未找到相关结果'}</CommandEmpty>
        {hasFailed && !isSearching && results.length > 0 && (
          <p role="alert" className="px-3 pt-2 text-destructive text-xs">
            搜索暂时不可用
          </p>
        )}
        {groups.map(({ type, label, icon: TypeIcon }) => {
          const hits = ofType(type)
          // Without this a kind that found nothing would still show its heading.
          if (hits.length === 0) return null
          return (
            <Fragment key={type}>
              {type === 'account' && <CommandSeparator />}
              <CommandGroup heading={label}>
                {hits.map((result) => (
                  <CommandItem key={result.id} value={result.id} onSelect={() => choose(result)}>
                    <TypeIcon aria-hidden />
                    <SearchResultLine result={result} />
                  </CommandItem>
                ))}
              </CommandGroup>
            </Fragment>
          )
        })}
        {ofType('page').length > 0 && (
          <>
            <CommandSeparator />
            <CommandGroup heading="页面">
              {ofType('page').map((result) => {
                const PageIcon = pageIcons[result.icon ?? 'file-text']
                return (
                  <CommandItem key={result.id} value={result.id} onSelect={() => choose(result)}>
                    <PageIcon aria-hidden />
                    {result.title}
                  </CommandItem>
                )
              })}
            </CommandGroup>
          </>
        )}
        {wanted && results.length > 0 && hasPage('/search') && (
          <>
            <CommandSeparator />
            <CommandGroup heading="更多结果">
              <CommandItem value="all" onSelect={() => leaveFor(`/search?q=${encodeURIComponent(wanted)}`)}>
                <ListMagnifyingGlassIcon aria-hidden />
                查看“{wanted}”的全部结果
              </CommandItem>
            </CommandGroup>
          </>
        )}
      </CommandList>
    </CommandDialog>
  )
}
