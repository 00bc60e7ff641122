import { TrashIcon } from '@phosphor-icons/react/Trash'
import { useId } from 'react'
import { Choice } from '#client/ui/choice.tsx'
import { addMetric, aggregateMetric, removeMetric, renameMetric } from '#domain/ledgers/custom/editing.ts'
import { type Aggregation, Aggregations, CustomLedgerMetrics, metricLabel } from '#domain/ledgers/custom/metrics.ts'
import { IdInput } from './id-input.tsx'
import { type EditingProps, PartAction, PartList } from './part-list.tsx'

export function MetricList({ definition, onChange }: EditingProps) {
  const known = useId()
  return (
    <>
      <datalist id={known}>
        {[...CustomLedgerMetrics].map(([id, { label }]) => (
          <option key={id} value={id}>
            {label}
          </option>
        ))}
      </datalist>
      <PartList
        title="指标"
        note="至少保留一个指标"
        parts={definition.metrics}
        onAdd={() => onChange(addMetric(definition))}
      >
        {({ id, aggregation }, place) => (
          <>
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
              <PartAction icon={TrashIcon} label="删除指标" onClick={() => onChange(removeMetric(definition, place))} />
            </div>
            <p className="text-muted-foreground text-xs">
              {CustomLedgerMetrics.has(id)
                ? `${metricLabel(id, aggregation)}：${CustomLedgerMetrics.get(id)?.meaning}`
                : '没有这个指标，请从列表中选择'}
            </p>
          </>
        )}
      </PartList>
    </>
  )
}

/** What the metric can be told as, and what is chosen, even where it no longer fits. */
const aggregationsOf = (id: string, chosen: Aggregation) =>
  Aggregations.filter(
    (aggregation) =>
      aggregation === chosen || (CustomLedgerMetrics.get(id)?.aggregations.includes(aggregation) ?? true),
  ).map((value) => ({ value, label: value }))
