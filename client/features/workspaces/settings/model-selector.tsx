import { CheckIcon } from '@phosphor-icons/react/Check'
import { useState } from 'react'
import { Button } from '#client/ui/button.tsx'
import { cn } from '#client/ui/cn.ts'
import { Command, CommandEmpty, CommandGroup, CommandInput, CommandItem, CommandList } from '#client/ui/command.tsx'
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogHeader,
  DialogTitle,
  DialogTrigger,
} from '#client/ui/dialog.tsx'
import { RefreshIcon } from '#client/ui/refresh-icon.tsx'
import type { AITaskType } from '#domain/ai/api.ts'
import {
  detectModelVendor,
  filterModelsForTask,
  formatContextLength,
  formatModelPrice,
  groupModelsByCategory,
  ModelCategoryOrder,
  mergeModelIds,
  modelCategoryLabel,
} from '#domain/ai/models.ts'

interface ModelSelectorProps {
  value: string | undefined
  models: readonly string[]
  taskType?: AITaskType
  onChange: (model: string) => void
  disabled?: boolean
  isLoading?: boolean
  onRefresh?: () => void
}

export function ModelSelector({
  value,
  models,
  taskType = 'all',
  onChange,
  disabled,
  isLoading = false,
  onRefresh,
}: ModelSelectorProps) {
  const [isOpen, setOpen] = useState(false)
  const [search, setSearch] = useState('')
  const wanted = search.trim() ? search.toLowerCase() : ''
  const offered = filterModelsForTask(mergeModelIds(models), taskType).filter(({ id }) =>
    `${id}\n${detectModelVendor(id)}`.toLowerCase().includes(wanted),
  )
  const groups = groupModelsByCategory(offered)
  const toggle = (open: boolean) => {
    setOpen(open)
    setSearch('')
  }
  const choose = (id: string) => {
    toggle(false)
    onChange(id)
  }
  return (
    <Dialog open={isOpen} onOpenChange={toggle}>
      <DialogTrigger asChild>
        <Button type="button" variant="outline" className="w-full" disabled={disabled}>
          {value || '选择模型'}
        </Button>
      </DialogTrigger>
      <DialogContent>
        <DialogHeader className="flex-row items-center justify-between">
          <div>
            <DialogTitle>选择 AI 模型</DialogTitle>
            <DialogDescription>
              {offered.length} 个可用模型{taskType !== 'all' && ` 适用于 ${taskType}`}
            </DialogDescription>
          </div>
          {onRefresh && (
            <Button type="button" variant="outline" size="sm" disabled={isLoading} onClick={onRefresh}>
              <RefreshIcon isBusy={isLoading} />
              刷新
            </Button>
          )}
        </DialogHeader>
        <Command shouldFilter={false} label="AI 模型" className="rounded-card border">
          <CommandInput placeholder="搜索模型" value={search} onValueChange={setSearch} />
          <CommandList label="AI 模型" className="max-h-96">
            <CommandEmpty>
              未找到模型
              {search && <p>请尝试其他搜索关键词</p>}
            </CommandEmpty>
            {ModelCategoryOrder.map((category) => {
              const group = groups[category]
              return (
                group.length > 0 && (
                  <CommandGroup key={category} heading={`${modelCategoryLabel(category)} (${group.length})`}>
                    {group.map(({ id, price, context_length_range: length }) => (
                      <CommandItem key={id} value={id} onSelect={() => choose(id)} className="py-2">
                        <CheckIcon aria-hidden className={cn(id !== value && 'invisible')} />
                        <span className="grid min-w-0">
                          <span className="break-all font-medium">{id}</span>
                          <span className="text-muted-foreground text-xs">
                            {detectModelVendor(id)} · {formatModelPrice(price?.input_price_range)} · 上下文
                            {formatContextLength(length)}
                          </span>
                        </span>
                      </CommandItem>
                    ))}
                  </CommandGroup>
                )
              )
            })}
          </CommandList>
        </Command>
      </DialogContent>
    </Dialog>
  )
}
