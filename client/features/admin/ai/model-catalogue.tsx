/*
 * Lists the models of the platform's account as cards that can be searched, narrowed by category
 * and ticked. The fetched entries are first cut down to the enabled ones, then by category, then
 * by the search text. Search and category are state of this component, but the ticks are not: each
 * card asks `isChosen` and reports through `onToggle`, so the caller decides what a tick means.
 */
import { TrayIcon } from '@phosphor-icons/react/Tray'
import { useId, useState } from 'react'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Checkbox } from '#client/ui/checkbox.tsx'
import { ChoiceButtons } from '#client/ui/choice-buttons.tsx'
import { cn } from '#client/ui/cn.ts'
import { EmptyState } from '#client/ui/empty-state.tsx'
import { FilterBar, FilterSearch } from '#client/ui/filter-bar.tsx'
import { ListState } from '#client/ui/list-state.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import {
  classifyModelCategory,
  detectModelVendor,
  formatModelPrice,
  isFreeModel,
  type ModelCatalogEntry,
  type ModelCategory,
  modelCategoryLabel,
} from '#domain/ai/models.ts'
import { RefreshButton } from './refresh-button.tsx'
import { useProviderModels } from './use-ai-config.ts'

/**
 * `as const` keeps the literal values, from which the type of the filter state is taken, while
 * `satisfies` checks them against `ModelCategory`. It does not demand that each category is
 * listed.
 */
const ModelCategoryFilters = [
  { value: 'all', label: '全部' },
  { value: 'text', label: '文本' },
  { value: 'multimodal', label: '多模态' },
  { value: 'embedding', label: '嵌入' },
  { value: 'image', label: '图像生成' },
  { value: 'reranker', label: '重排序' },
] as const satisfies readonly { value: 'all' | ModelCategory; label: string }[]

interface ModelCatalogueProps {
  /**
   * Asked again for each shown card on every render, so it should answer from the caller's current
   * state.
   */
  isChosen: (model: ModelCatalogEntry) => boolean
  /**
   * Undefined for whoever may only look: the cards stay, with their checkboxes disabled.
   */
  onToggle: ((model: ModelCatalogEntry) => void) | undefined
}

/** What the platform's own account can use, to be ticked by whoever may. */
export function ModelCatalogue({ isChosen, onToggle }: ModelCatalogueProps) {
  const [search, setSearch] = useState('')
  const [filter, setFilter] = useState<(typeof ModelCategoryFilters)[number]['value']>('all')
  const list = useProviderModels('')
  // Empty until the list has arrived. Entries without a truthy `status` go before anything is
  // counted, so they appear neither among the cards nor in the numbers on the category buttons.
  const models = (list.data?.data ?? []).filter(({ status }) => status)
  // Takes the value first, so that the same test serves the chosen filter and the count of each
  // button. Those counts leave the search text out of account.
  const isIn = (value: typeof filter) => (model: ModelCatalogEntry) =>
    value === 'all' || classifyModelCategory(model) === value
  const wanted = search.trim().toLowerCase()
  // The line break keeps id and vendor apart: an id ending in "x" before a vendor starting with
  // "AI" is not found by "xai". An empty search is contained in any text and so lets every model
  // through.
  const shown = models
    .filter(isIn(filter))
    .filter(({ id }) => `${id}\n${detectModelVendor(id)}`.toLowerCase().includes(wanted))
  return (
    <>
      <FilterBar
        search={<FilterSearch placeholder="搜索模型或厂商..." value={search} onChange={setSearch} />}
        actions={<RefreshButton label="刷新" isBusy={list.isFetching} onPress={() => void list.refetch()} />}
      />
      <ChoiceButtons
        label="模型类别"
        value={filter}
        options={ModelCategoryFilters.map((one) => ({ ...one, count: models.filter(isIn(one.value)).length }))}
        onChange={setFilter}
      />
      <ListState
        list={list}
        failure="无法读取模型列表"
        loading={<LoadingIndicator size="large" tone="muted" className="py-16" />}
      >
        {() =>
          shown.length > 0 ? (
            <ul className="grid grid-cols-[repeat(auto-fill,minmax(17rem,1fr))] gap-2">
              {shown.map((model) => (
                <ModelCard
                  key={model.id}
                  model={model}
                  isChosen={isChosen(model)}
                  onToggle={onToggle && (() => onToggle(model))}
                />
              ))}
            </ul>
          ) : (
            <EmptyState
              variant="bare"
              icon={TrayIcon}
              title={models.length > 0 ? '没有符合条件的模型' : '该账户没有可用的模型'}
            />
          )
        }
      </ListState>
    </>
  )
}

interface ModelCardProps {
  model: ModelCatalogEntry
  isChosen: boolean
  /**
   * Already bound to its model. The new checked state that the checkbox passes along is not used,
   * as the caller flips its own list.
   */
  onToggle: (() => void) | undefined
}

function ModelCard({ model, isChosen, onToggle }: ModelCardProps) {
  // Ties the label to the checkbox, so that a press anywhere on the card ticks it. `useId` keeps
  // it unique among the cards.
  const box = useId()
  const { id, price } = model
  return (
    <li>
      <label
        htmlFor={box}
        className={cn(
          'flex h-full cursor-pointer gap-2.5 rounded-card border bg-card px-3 py-2 transition-colors duration-micro',
          'hover:bg-accent/50 has-disabled:cursor-default',
          isChosen && 'border-info/50 bg-info/5',
        )}
      >
        <Checkbox
          id={box}
          className="mt-0.5"
          aria-label={id}
          checked={isChosen}
          disabled={!onToggle}
          onCheckedChange={onToggle}
        />
        <span className="grid min-w-0 gap-1">
          <span title={id} className="truncate font-medium text-sm">
            {id}
          </span>
          <span className="flex flex-wrap items-center gap-x-2 gap-y-1 text-muted-foreground text-xs">
            {detectModelVendor(id)}
            <ToneBadge>{modelCategoryLabel(classifyModelCategory(model))}</ToneBadge>
            {isFreeModel(model) && <ToneBadge tone="success">免费</ToneBadge>}
          </span>
          <span className="text-muted-foreground text-xs tabular-nums">
            输入: {formatModelPrice(price?.input_price_range)} | 输出: {formatModelPrice(price?.output_price_range)}
          </span>
        </span>
      </label>
    </li>
  )
}
