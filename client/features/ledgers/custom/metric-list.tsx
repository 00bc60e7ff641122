import { TrashIcon } from '@phosphor-icons/react/Trash'
import { Select, SelectContent, SelectItem, SelectTrigger, SelectValue } from '#client/ui/select.tsx'
import { addMetric, aggregateMetric, removeMetric, renameMetric } from '#domain/ledgers/custom/editing.ts'
import {
  type Aggregation,
  AggregationLabels,
  Aggregations,
  CustomLedgerMetrics,
} from '#domain/ledgers/custom/metrics.ts'
import { FigureField } from './figure-field.tsx'
import { type EditingProps, PartAction, PartList } from './part-list.tsx'

export const MetricList = ({ definition, onChange }: EditingProps) => (
  <PartList
    title="指标"
    note="至少保留一个指标"
    parts={definition.metrics}
    onAdd={() => onChange(addMetric(definition))}
  >
    {({ id, aggregation }, place) => (
      <div className="grid grid-cols-[minmax(0,1fr)_7rem_auto] items-center gap-x-2 gap-y-1 @md:grid-cols-[8rem_7rem_minmax(0,1fr)_auto]">
        <FigureField
          aria-label={`指标${place + 1}名称`}
          placeholder={CustomLedgerMetrics.get(id)?.label ?? '指标 ID'}
          value={id}
          onRename={(text) => onChange(renameMetric(definition, place, text))}
        />
        <AggregationChoice
          label={`指标${place + 1}聚合方式`}
          value={aggregation}
          offered={aggregationsOf(id, aggregation)}
          onChange={(next) => onChange(aggregateMetric(definition, place, next))}
        />
        <Meaning id={id} />
        <PartAction
          icon={TrashIcon}
          label={`删除指标${place + 1}`}
          onClick={() => onChange(removeMetric(definition, place))}
        />
      </div>
    )}
  </PartList>
)

function Meaning({ id }: { id: string }) {
  const meaning = CustomLedgerMetrics.get(id)?.meaning ?? '没有这个指标，请从列表中选择'
  return (
    <p
      title={meaning}
      className="truncate text-muted-foreground text-xs @max-md:order-last @max-md:col-span-full @max-md:whitespace-normal"
    >
      {meaning}
    </p>
  )
}

interface AggregationChoiceProps {
  label: string
  value: Aggregation
  offered: readonly Aggregation[]
  onChange: (value: Aggregation) => void
}

/** The list has the word of the definition beside ours, for whoever has read it there. */
const AggregationChoice = ({ label, value, offered, onChange }: AggregationChoiceProps) => (
  <Select value={value} onValueChange={(next) => onChange(next as Aggregation)}>
    <SelectTrigger aria-label={label} className="[&_small]:hidden">
      <SelectValue />
    </SelectTrigger>
    <SelectContent>
      {offered.map((one) => (
        <SelectItem key={one} value={one}>
          {AggregationLabels[one]} <small className="ml-1 text-muted-foreground text-xs">{one}</small>
        </SelectItem>
      ))}
    </SelectContent>
  </Select>
)

/** What the metric can be told as, and what is chosen, even where it no longer fits. */
const aggregationsOf = (id: string, chosen: Aggregation) =>
  Aggregations.filter(
    (aggregation) =>
      aggregation === chosen || (CustomLedgerMetrics.get(id)?.aggregations.includes(aggregation) ?? true),
  )
