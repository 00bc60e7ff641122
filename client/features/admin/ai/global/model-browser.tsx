/*
 * Opens a searchable list of models beside the model field. The parent owns the query and whether
 * the popover is open; this component keeps only the search text and whether the arrow keys were
 * used. A name gets out in two ways, by selecting a listed model or by pressing Enter on typed
 * text, and both end in choose, which closes the popover before it reports the name. Offered does
 * the grouping and filtering.
 */
import { ListMagnifyingGlassIcon } from '@phosphor-icons/react/ListMagnifyingGlass'
import { useRef, useState } from 'react'
import { Button } from '#client/ui/button.tsx'
import { Command, CommandGroup, CommandInput, CommandItem, CommandList } from '#client/ui/command.tsx'
import { type Asked, ListState } from '#client/ui/list-state.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { Popover, PopoverContent, PopoverTrigger } from '#client/ui/popover.tsx'
import type { AITaskType } from '#domain/ai/api.ts'
import { filterModelsForTask, groupModelsByCategory, type ModelCatalogEntry } from '#domain/ai/models.ts'

interface ModelBrowserProps {
  task: AITaskType
  value: string
  list: Asked<{ data: ModelCatalogEntry[] }>
  isOpen: boolean
  onOpenChange: (isOpen: boolean) => void
  onChoose: (model: string) => void
}

/** What a provider offers for a task; a name that it doesn't list can be taken all the same. */
export function ModelBrowser({ task, value, list, isOpen, onOpenChange, onChoose }: ModelBrowserProps) {
  const [search, setSearch] = useState('')
  // A ref and not state, since nothing on the screen depends on it; only the key handler reads it.
  const hasMoved = useRef(false)
  const toggle = (open: boolean) => {
    onOpenChange(open)
    // Runs on opening as well as on closing, so the list starts unfiltered each time.
    setSearch('')
  }
  const choose = (model: string) => {
    toggle(false)
    onChoose(model)
  }
  // The built-in filter of Command is switched off, because Offered filters by itself and two
  // filters could disagree.
  return (
    <Popover open={isOpen} onOpenChange={toggle}>
      <PopoverTrigger asChild>
        <Button type="button" size="icon" variant="outline" aria-label="浏览模型列表" title="浏览模型列表">
          <ListMagnifyingGlassIcon aria-hidden />
        </Button>
      </PopoverTrigger>
      <PopoverContent align="end" aria-label="浏览模型列表" className="w-96 p-0">
        <Command shouldFilter={false} label="模型">
          <CommandInput
            placeholder="搜索模型（如 deepseek、gpt-4、bge）..."
            value={search}
            onValueChange={(text) => {
              // New text makes a new list, so an earlier step with the arrows no longer says that
              // a model was picked.
              hasMoved.current = false
              setSearch(text)
            }}
            onKeyDown={(event) => {
              // Noted before the check below, which lets other keys go. After an arrow key, Enter
              // is left to Command and selects the highlighted model. An Enter that merely
              // confirms an input method's composition is let go too, or half-written text would
              // be chosen.
              if (event.key === 'ArrowDown' || event.key === 'ArrowUp') hasMoved.current = true
              if (event.key !== 'Enter' || event.nativeEvent.isComposing || !search.trim() || hasMoved.current) return
              // What was typed counts, not the first model below it, which nobody has gone to.
              event.preventDefault()
              // Command listens further up for the same key and would select its highlighted model
              // as well.
              event.stopPropagation()
              // Spaces around the name are cut off: " bge-m3 " is chosen as "bge-m3".
              choose(search.trim())
            }}
          />
          <ListState
            list={list}
            failure="无法读取模型列表"
            loading={<LoadingIndicator className="py-8" label="正在读取模型列表" />}
          >
            {({ data }) => (
              <Offered models={filterModelsForTask(data, task)} {...{ search, value }} onChoose={choose} />
            )}
          </ListState>
        </Command>
      </PopoverContent>
    </Popover>
  )
}

interface OfferedProps {
  models: ModelCatalogEntry[]
  search: string
  value: string
  onChoose: (model: string) => void
}

function Offered({ models, search, value, onChoose }: OfferedProps) {
  // Case doesn't matter, and an empty search matches every id.
  const matches = (id: string) => id.toLowerCase().includes(search.toLowerCase())
  const { embedding, multimodal, text } = groupModelsByCategory(models)
  // Embedding models are listed without a limit, the other two groups up to 50 and 100. A group
  // with no ids left is dropped, so that no heading stands alone.
  const groups = [
    { heading: '嵌入模型（API 获取）', ids: embedding },
    { heading: '多模态/视觉模型（API 获取）', ids: multimodal.slice(0, 50) },
    { heading: '文本对话模型（API 获取）', ids: text.slice(0, 100) },
  ]
    .map(({ heading, ids }) => ({ heading, ids: ids.map(({ id }) => id).filter(matches) }))
    .filter(({ ids }) => ids.length > 0)
  // Shown only when no group is left. With a search it offers Enter, unless the current model
  // itself contains the text: for "gpt-4" and the search "gpt" there is no hint. Without a search
  // it points to the refresh button, but only while no model is set.
  const hint = search
    ? !matches(value || '') && `未找到匹配，按 Enter 直接使用「${search}」`
    : !value && '暂无模型，点击刷新从 API 获取'
  return (
    <CommandList label="模型">
      {groups.length === 0 && hint && <p className="px-3 py-6 text-center text-muted-foreground text-sm">{hint}</p>}
      {groups.map(({ heading, ids }) => (
        <CommandGroup key={heading} heading={heading}>
          {ids.map((id) => (
            <CommandItem key={id} value={id} onSelect={() => onChoose(id)} className="break-all font-mono text-sm">
              {id}
            </CommandItem>
          ))}
        </CommandGroup>
      ))}
    </CommandList>
  )
}
