import { ArrowDownIcon } from '@phosphor-icons/react/ArrowDown'
import { ArrowUpIcon } from '@phosphor-icons/react/ArrowUp'
import { PlusIcon } from '@phosphor-icons/react/Plus'
import { TrashIcon } from '@phosphor-icons/react/Trash'
import { useId } from 'react'
import { Button } from '#client/ui/button.tsx'
import { Card, CardBar } from '#client/ui/card.tsx'
import { Checkbox } from '#client/ui/checkbox.tsx'
import { Choice } from '#client/ui/choice.tsx'
import { type ComponentType, CustomLedgerComponentTypes, mostParts } from '#domain/ledgers/custom/definition.ts'
import {
  addComponent,
  moveComponent,
  removeComponent,
  renameComponent,
  retypeComponent,
  toggleMetric,
} from '#domain/ledgers/custom/editing.ts'
import { CustomLedgerMetrics } from '#domain/ledgers/custom/metrics.ts'
import { IdInput } from './id-input.tsx'
import type { PartListProps } from './metric-list.tsx'

const showsMetrics: readonly ComponentType[] = ['metric', 'status', 'table']

export function ComponentList({ definition, onChange }: PartListProps) {
  const { components } = definition
  return (
    <Card>
      <CardBar title="组件" note="拖拽排序的最小替代：使用上下移动按钮">
        <Button
          type="button"
          size="sm"
          variant="outline"
          disabled={components.length >= mostParts}
          onClick={() => onChange(addComponent(definition))}
        >
          <PlusIcon aria-hidden />
          添加组件
        </Button>
      </CardBar>
      <ul className="divide-y">
        {components.map(({ id, type }, place) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: ids can repeat, and change while they are typed
          <li key={place} className="grid gap-2 px-card py-2.5">
            <div className="flex flex-wrap items-center gap-2">
              <IdInput
                aria-label={`组件${place + 1} ID`}
                className="min-w-32 flex-1"
                value={id}
                onRename={(text) => onChange(renameComponent(definition, place, text))}
              />
              <Choice
                label={`组件${place + 1}类型`}
                className="w-30"
                value={type}
                options={CustomLedgerComponentTypes}
                onChange={(next) => onChange(retypeComponent(definition, place, next))}
              />
              <span className="ml-auto flex">
                <Button
                  type="button"
                  size="icon"
                  variant="ghost"
                  aria-label="上移组件"
                  disabled={place === 0}
                  onClick={() => onChange(moveComponent(definition, place, -1))}
                >
                  <ArrowUpIcon aria-hidden />
                </Button>
                <Button
                  type="button"
                  size="icon"
                  variant="ghost"
                  aria-label="下移组件"
                  disabled={place === components.length - 1}
                  onClick={() => onChange(moveComponent(definition, place, 1))}
                >
                  <ArrowDownIcon aria-hidden />
                </Button>
                <Button
                  type="button"
                  size="icon"
                  variant="ghost"
                  aria-label="删除组件"
                  onClick={() => onChange(removeComponent(definition, place))}
                >
                  <TrashIcon aria-hidden />
                </Button>
              </span>
            </div>
            {showsMetrics.includes(type) && <ShownMetrics definition={definition} onChange={onChange} place={place} />}
          </li>
        ))}
      </ul>
    </Card>
  )
}

/** Which of the ledger's metrics stand in this component. */
function ShownMetrics({ definition, onChange, place }: PartListProps & { place: number }) {
  const field = useId()
  const shown = definition.components[place]?.metricIds ?? []
  const ids = new Set([...definition.metrics.map(({ id }) => id), ...shown])
  return (
    <fieldset className="flex flex-wrap gap-x-4 gap-y-1.5 text-sm">
      <legend className="sr-only">组件{place + 1}显示的指标</legend>
      {[...ids].map((id) => (
        <label key={id} htmlFor={`${field}${id}`} className="flex items-center gap-1.5">
          <Checkbox
            id={`${field}${id}`}
            checked={shown.includes(id)}
            onCheckedChange={() => onChange(toggleMetric(definition, place, id))}
          />
          {CustomLedgerMetrics.get(id)?.label ?? id}
        </label>
      ))}
    </fieldset>
  )
}
