import { PlusIcon } from '@phosphor-icons/react/Plus'
import { TrashIcon } from '@phosphor-icons/react/Trash'
import { useId } from 'react'
import { Button } from '#client/ui/button.tsx'
import { Card, CardBar } from '#client/ui/card.tsx'
import { Choice } from '#client/ui/choice.tsx'
import { type CustomLedgerDefinition, mostParts } from '#domain/ledgers/custom/definition.ts'
import { addMetric, aggregateMetric, removeMetric, renameMetric } from '#domain/ledgers/custom/editing.ts'
import { Aggregations, CustomLedgerMetrics, metricLabel } from '#domain/ledgers/custom/metrics.ts'
import { IdInput } from './id-input.tsx'

export interface PartListProps {
  definition: CustomLedgerDefinition
  onChange: (definition: CustomLedgerDefinition) => void
}

export function MetricList({ definition, onChange }: PartListProps) {
  const known = useId()
  const { metrics } = definition
  return (
    <Card>
      <CardBar title="指标" note="至少保留一个指标">
        <Button
          type="button"
          size="sm"
          variant="outline"
          disabled={metrics.length >= mostParts}
          onClick={() => onChange(addMetric(definition))}
        >
          <PlusIcon aria-hidden />
          添加指标
        </Button>
      </CardBar>
      <datalist id={known}>
        {[...CustomLedgerMetrics].map(([id, { label }]) => (
          <option key={id} value={id}>
            {label}
          </option>
        ))}
      </datalist>
      <ul className="divide-y">
        {metrics.map(({ id, aggregation }, place) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: ids can repeat, and change while they are typed
          <li key={place} className="grid gap-1 px-card py-2.5">
            <div className="grid grid-cols-[minmax(0,1fr)_7.5rem_auto] items-center gap-2">
              <IdInput
                aria-label={`指标${place + 1}名称`}
                list={known}
                placeholder={CustomLedgerMetrics.get(id)?.label ?? '指标 ID'}
                value={id}
                onRename={(text) => onChange(renameMetric(definition, place, text))}
              />
              <Choice
                label={`指标${place + 1}聚合方式`}
                value={aggregation}
                options={aggregationsOf(id, aggregation)}
                onChange={(next) => onChange(aggregateMetric(definition, place, next))}
              />
              <Button
                type="button"
                size="icon"
                variant="ghost"
                aria-label="删除指标"
                onClick={() => onChange(removeMetric(definition, place))}
              >
                <TrashIcon aria-hidden />
              </Button>
            </div>
            <p className="text-muted-foreground text-xs">
              {CustomLedgerMetrics.has(id)
                ? `${metricLabel(id, aggregation)}：${CustomLedgerMetrics.get(id)?.meaning}`
                : '没有这个指标，请从列表中选择'}
            </p>
          </li>
        ))}
      </ul>
    </Card>
  )
}

type Aggregation = (typeof Aggregations)[number]

/** What the metric can be told as, and what is chosen, even where it no longer fits. */
const aggregationsOf = (id: string, chosen: Aggregation) =>
  Aggregations.filter(
    (aggregation) =>
      aggregation === chosen || (CustomLedgerMetrics.get(id)?.aggregations.includes(aggregation) ?? true),
  ).map((value) => ({ value, label: value }))
