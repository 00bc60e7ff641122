import { useRef, useState } from 'react'
import { ToneBadge } from '#client/ui/badge.tsx'
import { cn } from '#client/ui/cn.ts'
import { RowAction } from '#client/ui/row-action.tsx'
import { useScrollHint } from '#client/ui/use-scroll-hint.ts'
import type { PlanCard, PlanEntry, PlanField, PlanValue } from '#domain/agent/plans/plans.ts'
import { beginningOf } from '#domain/text.ts'

/** About four lines of the narrow panel. */
const longest = 100

interface TextProps {
  text: string
  beginsOpen?: boolean
}

/** A long text mustn't push the other fields out of sight. */
function Text({ text, beginsOpen = false }: TextProps) {
  const [isOpen, setOpen] = useState(beginsOpen)
  if (text.length <= longest) return text
  return (
    <>
      {isOpen ? text : `${beginningOf(text, longest)}…`}{' '}
      <RowAction className="-my-3 mouse:my-0" onClick={() => setOpen(!isOpen)}>
        {isOpen ? '收起' : `显示全部 ${text.length} 字`}
      </RowAction>
    </>
  )
}

function Value({ before, value }: PlanValue) {
  if (before === undefined) return <Text text={value} />
  // Cut off, both would look the same, and the change would stay out of sight.
  const beginsOpen = beginningOf(before, longest) === beginningOf(value, longest)
  return (
    <>
      <del className="text-muted-foreground no-underline">
        <Text text={before} beginsOpen={beginsOpen} />
      </del>
      {' → '}
      <ins className="font-medium no-underline">
        <Text text={value} beginsOpen={beginsOpen} />
      </ins>
    </>
  )
}

/** As much of a plan as has room beside its buttons; where there is more, it says so. */
export function PlanContent({ title, fields }: PlanCard) {
  const box = useRef<HTMLDivElement>(null)
  const { canScrollDown } = useScrollHint(box, title)
  return (
    <div className="grid gap-1">
      <div ref={box} className="grid max-h-[45dvh] gap-2 overflow-y-auto">
        <p className="wrap-anywhere font-medium tabular-nums">
          <Text text={title} />
        </p>
        {fields.length > 0 && <PlanFields fields={fields} />}
      </div>
      {canScrollDown && <p className="text-center text-muted-foreground text-xs">向下滚动，查看其余内容</p>}
    </div>
  )
}

/** Everything that a plan writes: names of fields at the left, which no text of a field can pass for. */
const PlanFields = ({ fields }: { fields: readonly PlanField[] }) => (
  <dl className="grid grid-cols-[fit-content(40%)_minmax(0,1fr)] gap-x-3 gap-y-1 tabular-nums">
    {fields.map((field, place) =>
      'entries' in field ? (
        // biome-ignore lint/suspicious/noArrayIndexKey: fields have nothing but their place
        <div key={place} className="col-span-full grid gap-1">
          <dt className="text-muted-foreground">
            {field.label} · {field.entries.length}
          </dt>
          <dd>
            <ol className="divide-y rounded-card border bg-background">
              {field.entries.map((entry, number) => (
                // biome-ignore lint/suspicious/noArrayIndexKey: the same
                <Entry key={number} entry={entry} number={number + 1} />
              ))}
            </ol>
          </dd>
        </div>
      ) : (
        // biome-ignore lint/suspicious/noArrayIndexKey: the same
        <div key={place} className="col-span-full grid grid-cols-subgrid">
          <dt className="text-muted-foreground">{field.label}</dt>
          <dd className="wrap-anywhere">
            <Value {...field} />
          </dd>
        </div>
      ),
    )}
  </dl>
)

function Entry({ entry: { title, change, fields }, number }: { entry: PlanEntry; number: number }) {
  const values = fields.filter((field) => 'value' in field)
  const lists = fields.filter((field) => 'entries' in field)
  return (
    <li className="flex gap-2 px-2.5 py-1.5">
      <span className="shrink-0 text-muted-foreground text-xs leading-5">{number}</span>
      <div className="flex min-w-0 flex-wrap items-baseline gap-x-3">
        {change === 'added' && <ToneBadge tone="success">新增</ToneBadge>}
        {change === 'removed' && <ToneBadge tone="destructive">删除</ToneBadge>}
        {title && (
          <p className="wrap-anywhere">
            <Text text={title} />
          </p>
        )}
        <dl className={cn('contents', change === 'removed' && 'text-muted-foreground line-through')}>
          {values.map((field, place) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: the same
            <div key={place} className="wrap-anywhere min-w-0">
              <dt className="mr-1.5 inline text-muted-foreground text-xs">{field.label}</dt>
              <dd className="inline">
                <Value {...field} />
              </dd>
            </div>
          ))}
        </dl>
        {lists.length > 0 && <PlanFields fields={lists} />}
      </div>
    </li>
  )
}
