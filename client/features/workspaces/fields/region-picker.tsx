/*
 * Lets the user pick a region by walking down level by level or by searching for its name.
 * RegionPicker holds the trail of regions passed through, the search text and the highlighted
 * entry; RegionList loads the entries for them and reports a pick back. A pick either lengthens
 * the trail, which loads the next level, or ends the choice and goes to onChange with its full
 * path. Clearing the search returns to the level where the trail stands.
 */
import { ArrowLeftIcon } from '@phosphor-icons/react/ArrowLeft'
import { CaretUpDownIcon } from '@phosphor-icons/react/CaretUpDown'
import { CheckIcon } from '@phosphor-icons/react/Check'
import { keepPreviousData, useQuery } from '@tanstack/react-query'
import { useEffect, useState } from 'react'
import { CachePolicies } from '#client/core/cache/client.ts'
import { call } from '#client/core/request/call.ts'
import { Button } from '#client/ui/button.tsx'
import { cn } from '#client/ui/cn.ts'
import { Command, CommandEmpty, CommandGroup, CommandInput, CommandItem, CommandList } from '#client/ui/command.tsx'
import { ErrorState } from '#client/ui/error-state.tsx'
import { Popover, PopoverContent, PopoverTrigger } from '#client/ui/popover.tsx'
import { LoadingSkeleton } from '#client/ui/skeleton.tsx'
import { useDebouncedValue } from '#client/ui/use-debounced-value.ts'
import { type RegionLevel, RegionLevels, type RegionNode, regionsApi } from '#domain/regions/api.ts'

const levelLabels: Readonly<Record<RegionLevel, string>> = {
  province: '省',
  prefecture: '市',
  county: '区县',
  sub_district: '街道',
}

/**
 * A region's own path is preferred. Otherwise the names along the trail are joined without a
 * separator: a trail of 甲省 and 乙市 with 丙区 picked gives 甲省乙市丙区.
 */
const pathOf = (trail: readonly RegionNode[], { name, path }: RegionNode): string =>
  path ?? [...trail, { name }].map((region) => region.name).join('')

interface RegionPickerProps {
  /** The code of the present region. */
  value?: string
  /** The region always comes with its full path. */
  onChange: (region: RegionNode) => void
  /**
   * Just the last entry counts: it is the level at which walking down ends. The list itself is not
   * filtered by it.
   */
  levels?: readonly RegionLevel[]
  disabled?: boolean
  placeholder?: string
  id?: string
  /**
   * The text for a region already chosen, as value holds no more than its code.
   */
  displayValue?: string
}

/** Walks down from the province, or finds a place by its name. */
export function RegionPicker({
  value,
  onChange,
  levels = RegionLevels,
  disabled = false,
  placeholder = '选择省 / 市 / 区 / 街道',
  id,
  displayValue = '',
}: RegionPickerProps) {
  const [isOpen, setOpen] = useState(false)
  // The regions passed through so far, outermost first; empty means the list of provinces.
  const [trail, setTrail] = useState<RegionNode[]>([])
  const [search, setSearch] = useState('')
  // Takes displayValue as its starting text; after that it changes when a region is chosen.
  const [shown, setShown] = useState(displayValue)
  // The code of the active entry, kept here so that RegionList can move it when a new list
  // arrives.
  const [highlighted, setHighlighted] = useState('')

  // Keeps the trail, so a picker closed halfway reopens at the same level.
  const close = () => {
    setOpen(false)
    setSearch('')
  }
  const choose = (region: RegionNode) => {
    const node = { ...region, path: pathOf(trail, region) }
    setSearch('')
    // A region with a path of its own, such as a search result carrying one, ends the choice at
    // any level. Without one, the walk goes on until the last level: with the default levels,
    // picking a province opens its cities and calls no onChange yet.
    if (!region.path && region.level !== levels.at(-1)) return setTrail([...trail, node])
    setShown(node.path || node.name)
    // The next opening starts from the provinces again.
    setTrail([])
    close()
    onChange(node)
  }
  return (
    <Popover open={isOpen} onOpenChange={(open) => (open && !disabled ? setOpen(true) : close())}>
      <PopoverTrigger asChild>
        <Button
          id={id}
          type="button"
          variant="outline"
          role="combobox"
          aria-expanded={isOpen}
          aria-label={placeholder}
          disabled={disabled}
          className={cn('w-full justify-between font-normal', !shown && 'text-muted-foreground')}
        >
          <span className="truncate">{shown || placeholder}</span>
          <CaretUpDownIcon aria-hidden className="opacity-50" />
        </Button>
      </PopoverTrigger>
      <PopoverContent aria-label="选择地区" align="start" className="w-(--radix-popover-trigger-width) min-w-64 p-0">
        <Command shouldFilter={false} label="地区选择" value={highlighted} onValueChange={setHighlighted}>
          <CommandInput placeholder="搜索省 / 市 / 区 / 街道" value={search} onValueChange={setSearch} />
          {trail.length > 0 && (
            <div className="flex items-center gap-1.5 border-b px-2 py-1 text-sm">
              <Button
                type="button"
                variant="ghost"
                size="sm"
                onClick={() => {
                  // Goes up one level; clearing the search as well makes that level visible
                  // instead of the results.
                  setTrail(trail.slice(0, -1))
                  setSearch('')
                }}
              >
                <ArrowLeftIcon aria-hidden />
                返回
              </Button>
              <span aria-hidden>·</span>
              <span className="truncate text-muted-foreground">{trail.map(({ name }) => name).join('')}</span>
            </div>
          )}
          <RegionList parent={trail.at(-1)} search={search} value={value} onChoose={choose} onList={setHighlighted} />
        </Command>
      </PopoverContent>
    </Popover>
  )
}

interface RegionListProps {
  parent: RegionNode | undefined
  search: string
  value: string | undefined
  onChoose: (region: RegionNode) => void
  /** Names the first region of every new list, so that Enter goes on from there. */
  onList: (first: string) => void
}

function RegionList({ parent, search, value, onChoose, onList }: RegionListProps) {
  // Waits for a pause of 250 ms, so that not every keystroke sends a request.
  const wanted = useDebouncedValue(search.trim(), 250)
  // Both texts must be filled. After the first keystroke the level stays visible until the pause
  // is over, while clearing the input returns to it at once, without waiting.
  const isSearching = search.trim() !== '' && wanted !== ''
  // Stays active during a search too, so the level is at hand when the search is cleared. Without
  // a parent the key ends in an empty string and the request asks for the top level.
  const children = useQuery({
    ...CachePolicies.LONG,
    queryKey: ['regions', 'children', parent?.code ?? ''],
    queryFn: ({ signal }) => call(regionsApi.children, { query: { parent_code: parent?.code }, signal }),
  })
  // Results of the previous text stay in place while the next ones load, so the list does not
  // empty between words.
  const found = useQuery({
    ...CachePolicies.LONG,
    queryKey: ['regions', 'search', wanted],
    queryFn: ({ signal }) => call(regionsApi.search, { query: { q: wanted }, signal }),
    enabled: isSearching,
    placeholderData: keepPreviousData,
  })
  const items = (isSearching ? found.data : children.data)?.items ?? []
  const first = items[0]?.code ?? ''
  // Runs when the first code changes. The callback has to be stable, as a state setter is; a new
  // function on each render would keep moving the highlight back to the top.
  useEffect(() => onList(first), [first, onList])

  // Loading and failure of the level matter only while it is on show; a search goes past both
  // checks.
  if (!isSearching && children.isPending) {
    return <LoadingSkeleton variant="list" count={4} label="正在加载地区数据" className="p-3" />
  }
  if (!isSearching && children.isError) {
    const { message } = children.error
    return (
      <ErrorState variant="inline" title="地区数据加载失败" message={message} onRetry={() => void children.refetch()} />
    )
  }
  // True for the first search until it answers, and holds back the line saying that nothing
  // matched.
  const isAsking = isSearching && found.isPending
  return (
    <CommandList label="地区选择">
      {!isAsking && <CommandEmpty>没有匹配的地区</CommandEmpty>}
      {items[0] && (
        <CommandGroup heading={isSearching ? '搜索结果' : levelLabels[items[0].level]}>
          {items.map((region) => (
            <CommandItem key={region.code} value={region.code} onSelect={() => onChoose(region)}>
              <CheckIcon aria-hidden className={cn(region.code !== value && 'invisible')} />
              <span className="shrink-0">{region.name}</span>
              {region.path && region.path !== region.name && (
                <span className="truncate text-muted-foreground text-xs">{region.path}</span>
              )}
            </CommandItem>
          ))}
        </CommandGroup>
      )}
    </CommandList>
  )
}
