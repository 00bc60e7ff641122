import { ArrowDownIcon } from '@phosphor-icons/react/ArrowDown'
import { ArrowUpIcon } from '@phosphor-icons/react/ArrowUp'
import { TrashIcon } from '@phosphor-icons/react/Trash'
import { useId } from 'react'
import { Checkbox } from '#client/ui/checkbox.tsx'
import { Choice } from '#client/ui/choice.tsx'
import { type ComponentType, CustomLedgerComponentTypes, hasOwnName } from '#domain/ledgers/custom/definition.ts'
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
import { type EditingProps, PartAction, PartList } from './part-list.tsx'

const showsMetrics: readonly ComponentType[] = ['metric', 'status', 'table']

export function ComponentList({ definition, onChange }: EditingProps) {
  const { components } = definition
  return (
    <PartList
      title="组件"
      tip="拖拽排序的最小替代：使用上下移动按钮"
      parts={components}
      onAdd={() => onChange(addComponent(definition))}
    >
      {({ id, type }, place) => (
        <>
          <div className="flex flex-wrap items-center gap-2">
            <Choice
              label={`组件${place + 1}类型`}
              className="w-30"
              value={type}
              options={CustomLedgerComponentTypes}
              onChange={(next) => onChange(retypeComponent(definition, place, next))}
            />
            <IdInput
              aria-label={`组件${place + 1} ID`}
              title={`组件 ID：${id}`}
              placeholder="自定名称"
              className="min-w-24 max-w-48 flex-1 border-transparent bg-transparent text-muted-foreground text-xs!"
              value={hasOwnName(id) ? id : ''}
              onRename={(text) => onChange(renameComponent(definition, place, text))}
            />
            <span className="ml-auto flex">
              <PartAction
                icon={ArrowUpIcon}
                label={`上移组件${place + 1}`}
                disabled={place === 0}
                onClick={() => onChange(moveComponent(definition, place, -1))}
              />
              <PartAction
                icon={ArrowDownIcon}
                label={`下移组件${place + 1}`}
                disabled={place === components.length - 1}
                onClick={() => onChange(moveComponent(definition, place, 1))}
              />
              <PartAction
                icon={TrashIcon}
                label={`删除组件${place + 1}`}
                onClick={() => onChange(removeComponent(definition, place))}
              />
            </span>
          </div>
          {showsMetrics.includes(type) && <ShownMetrics definition={definition} onChange={onChange} place={place} />}
        </>
      )}
    </PartList>
  )
}

/** Which of the ledger's metrics stand in this component. */
function ShownMetrics({ definition, onChange, place }: EditingProps & { place: number }) {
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
