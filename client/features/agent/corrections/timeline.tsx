import { Moment } from '#client/ui/moment.tsx'
import { TaxCorrectionEventLabels } from '#domain/tax/corrections/statuses.ts'
import type { TaxCorrectionTask } from '#domain/tax/corrections/task.ts'
import { Folded, Note } from './parts.tsx'
import { useEvents } from './tasks.ts'

const labels: Readonly<Record<string, string>> = TaxCorrectionEventLabels

export function Timeline({ task }: { task: TaxCorrectionTask }) {
  const events = useEvents(task).data ?? []
  const last = events.at(-1)
  if (!last) return null
  return (
    <Folded
      name="任务审计时间线"
      summary={
        <span>
          {labels[last.event_type] ?? last.event_type} <Moment at={last.created_at} form="timeOfYear" />
        </span>
      }
    >
      <div className="grid gap-2 px-table-cell-x py-2">
        <Note>仅显示 Zelmora记录的阶段、版本和时间；证据与凭证继续受工作区权限保护。</Note>
        <ol className="grid gap-1 text-sm">
          {events.map(({ event_type: type, workflow_version: version, created_at: at }, place) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: events are only ever added at the end
            <li key={place} className="flex items-baseline justify-between gap-3">
              {labels[type] ?? type}
              <span className="text-muted-foreground text-xs tabular-nums">
                v{version} · <Moment at={at} form="time" />
              </span>
            </li>
          ))}
        </ol>
      </div>
    </Folded>
  )
}
