import { CaretRightIcon } from '@phosphor-icons/react/CaretRight'
import { MagnifyingGlassIcon } from '@phosphor-icons/react/MagnifyingGlass'
import { useNavigate } from 'react-router'
import { HeardCount } from '#client/shell/search/heard-count.tsx'
import { searchKinds } from '#client/shell/search/kinds.ts'
import type { SearchResult } from '#client/shell/search/page-shortcuts.ts'
import { trackSearchClick } from '#client/shell/search/search-workspace.ts'
import { useGlobalSearch } from '#client/shell/search/use-global-search.ts'
import { isExternalHref, openExternalUrl } from '#client/shell/site-links.ts'
import { Button } from '#client/ui/button.tsx'
import { Card } from '#client/ui/card.tsx'
import { EmptyState } from '#client/ui/empty-state.tsx'
import { FilterSearch } from '#client/ui/filter-bar.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
import { SearchTypes } from '#domain/search/api.ts'
import { KindFilter } from './kind-filter.tsx'
import { useSearchAddress } from './search-address.ts'

const all = 'all'
const SearchTypeFilters = [
  { value: all, label: '全部' },
  ...searchKinds.map(({ type, label }) => ({ value: type, label })),
]

/** As many of each kind as fit beside the others, and as many of a single one as the service gives at once. */
const mostOfEach = 10
const mostOfOne = 50

/** Everything that a search finds, by kind. The shell's header has named the page already. */
export default function SearchResultsPage() {
  const { text, setText, kind, chooseKind } = useSearchAddress()
  const most = kind ? mostOfOne : mostOfEach
  const search = useGlobalSearch(text, { kind, limit: most })
  const words = text.trim()
  const isSearching = words !== '' && search.isSearching
  const groups = searchKinds
    // The help centre is looked through with every kind of record.
    .filter(({ type }) => words && (!kind || type === kind || (type === 'help' && kind !== 'page')))
    .map((group) => ({ ...group, hits: search.results.filter(({ type }) => type === group.type) }))
    .filter(({ hits }) => hits.length > 0)

  return (
    <PageContainer className="@container grid grid-cols-1 gap-3">
      <h2 className="sr-only">搜索结果</h2>
      <HeardCount
        count={groups.reduce((sum, { hits }) => sum + hits.length, 0)}
        isKnown={words !== '' && !isSearching && !search.hasFailed}
      />
      <div className="flex flex-wrap gap-2">
        <span className="relative flex min-w-0 flex-1 basis-full @min-5xl:basis-80">
          <FilterSearch
            autoFocus
            aria-label="搜索凭证、科目和功能"
            placeholder="搜索凭证、科目和功能"
            value={text}
            onChange={setText}
          />
          {isSearching && (
            <span className="pointer-events-none absolute inset-y-0 right-9 flex items-center gap-1.5 bg-background pl-2 text-muted-foreground text-xs">
              <LoadingIndicator label="搜索中..." />
              <span aria-hidden>搜索中...</span>
            </span>
          )}
        </span>
        <KindFilter
          label="搜索类型"
          value={kind ?? all}
          options={SearchTypeFilters}
          onChange={(value) => chooseKind(searchKinds.find(({ type }) => type === value)?.type)}
        />
      </div>
      {search.hasFailed && !isSearching && (
        <div role="alert" className="flex items-center gap-3 text-destructive text-sm">
          搜索暂时不可用
          <Button type="button" variant="outline" size="sm" onClick={search.retry}>
            重试
          </Button>
        </div>
      )}
      {groups.length > 0 ? (
        <Card>
          {groups.map((group) => (
            <HitGroup
              key={group.type}
              group={group}
              words={words}
              most={most}
              onMore={kind ? undefined : () => chooseKind(group.type)}
            />
          ))}
        </Card>
      ) : (
        !isSearching &&
        !search.hasFailed && (
          <Card>
            <EmptyState
              variant="bare"
              icon={MagnifyingGlassIcon}
              title={words ? '未找到相关结果' : '输入关键词，搜索凭证、科目与功能'}
            />
          </Card>
        )
      )}
    </PageContainer>
  )
}

interface HitGroupProps {
  group: (typeof searchKinds)[number] & { hits: readonly SearchResult[] }
  words: string
  /** How many were asked for. */
  most: number
  onMore: (() => void) | undefined
}

const HitGroup = ({ group: { type, label, icon, hits }, words, most, onMore }: HitGroupProps) => (
  <section aria-label={label} className="border-b last:border-b-0">
    <h2 className="flex h-table-head items-center border-b bg-sidebar px-table-cell-x text-sm">
      <span className="font-semibold">{label}</span>
      <span className="whitespace-pre text-muted-foreground text-xs"> · </span>
      <HitCount
        count={hits.length}
        isCut={hits.length >= most && SearchTypes.some((record) => record === type)}
        onMore={onMore}
      />
    </h2>
    <ul className="divide-y">
      {hits.map((hit) => (
        <li key={hit.id}>
          <Hit hit={hit} icon={icon} words={words} />
        </li>
      ))}
    </ul>
  </section>
)

interface HitCountProps {
  count: number
  /** There may be more than were asked for. */
  isCut: boolean
  onMore: (() => void) | undefined
}

const HitCount = ({ count, isCut, onMore }: HitCountProps) =>
  isCut && onMore ? (
    <button
      type="button"
      className="focus-ring text-primary text-xs underline-offset-4 hover:underline"
      onClick={onMore}
    >
      {count}+
    </button>
  ) : (
    <span className="text-muted-foreground text-xs">
      {count}
      {isCut && '+'}
    </span>
  )

interface HitProps {
  hit: SearchResult
  icon: (typeof searchKinds)[number]['icon']
  words: string
}

function Hit({ hit, icon: HitIcon, words }: HitProps) {
  const navigate = useNavigate()
  const open = () => {
    trackSearchClick(hit)
    if (isExternalHref(hit.path)) openExternalUrl(hit.path)
    else void navigate(hit.path)
  }
  return (
    <button
      type="button"
      className="focus-ring -outline-offset-2 flex min-h-table-row w-full items-center gap-2.5 px-table-cell-x text-left text-sm hover:bg-accent/60 max-md:py-2"
      onClick={open}
    >
      <HitIcon aria-hidden className="size-icon shrink-0 text-muted-foreground" />
      <span className="grid min-w-0 flex-1 md:grid-cols-[minmax(0,1fr)_minmax(0,2fr)] md:gap-x-4">
        <span className="truncate">
          <Marked text={hit.title} words={words} />
        </span>
        {hit.subtitle && (
          <span className="truncate text-muted-foreground max-md:text-xs">
            <Marked text={hit.subtitle} words={words} />
          </span>
        )}
      </span>
      <span className="w-44 shrink-0 truncate text-right text-muted-foreground text-xs tabular-nums max-md:w-auto max-md:max-w-2/5">
        {hit.metadata}
      </span>
      <CaretRightIcon aria-hidden className="size-3.5 shrink-0 text-input" />
    </button>
  )
}

/** Shows where the words stand, so that the eye finds them in a long list. */
function Marked({ text, words }: { text: string; words: string }) {
  const all = words.toLocaleLowerCase().split(/\s+/).filter(Boolean)
  const plain = text.toLocaleLowerCase()
  const [first] = all
    .map((word) => ({ start: plain.indexOf(word), end: plain.indexOf(word) + word.length }))
    .filter(({ start }) => start >= 0)
    .sort((one, other) => one.start - other.start)
  if (!first) return text
  return (
    <>
      {text.slice(0, first.start)}
      <mark className="rounded-[2px] bg-warning/15 text-foreground">{text.slice(first.start, first.end)}</mark>
      <Marked text={text.slice(first.end)} words={words} />
    </>
  )
}
