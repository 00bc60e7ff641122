import type { Icon } from '@phosphor-icons/react'
import { CaretDownIcon } from '@phosphor-icons/react/CaretDown'
import { CaretUpIcon } from '@phosphor-icons/react/CaretUp'
import { CheckIcon } from '@phosphor-icons/react/Check'
import { PauseIcon } from '@phosphor-icons/react/Pause'
import { PencilSimpleIcon } from '@phosphor-icons/react/PencilSimple'
import { PlayIcon } from '@phosphor-icons/react/Play'
import { TargetIcon } from '@phosphor-icons/react/Target'
import { XIcon } from '@phosphor-icons/react/X'
import { type KeyboardEvent, useState } from 'react'
import { Button } from '#client/ui/button.tsx'
import { Input } from '#client/ui/input.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { type ChatGoal, ChatGoalStatusLabels, formatGoalUsage } from '#domain/agent/conversations/goals.ts'
import { useAct } from '../state/use-act.ts'

interface ChatGoalBarProps {
  goal: ChatGoal
  onPause: () => Promise<unknown>
  onResume: () => Promise<unknown>
  onClear: () => Promise<unknown>
  /** Absent where the chat can only be read. */
  onEdit?: ((objective: string) => Promise<unknown>) | undefined
  pending?: boolean
}

const row = 'flex min-h-9 items-center gap-1 py-0.5 pr-1 pl-3 text-sm'

/** The goal lies on the box in which people write, since each of its turns ends there. */
export function ChatGoalBar({ goal, pending = false, onEdit, ...on }: ChatGoalBarProps) {
  const { error, act, forget } = useAct()
  const [isOpen, setOpen] = useState(false)
  const [edited, setEdited] = useState<string | null>(null)
  const run = (name: string, work: () => Promise<unknown>) => void act(name, '操作失败', work)
  const save = (objective: string) =>
    run('edit', async () => {
      if (objective !== goal.objective) await onEdit?.(objective)
      setEdited(null)
    })
  return (
    <section aria-label="目标" className="border-b bg-sidebar">
      {edited !== null && onEdit ? (
        <ObjectiveEditor
          text={edited}
          before={goal.objective}
          pending={pending}
          onChange={setEdited}
          onSave={save}
          onCancel={() => setEdited(null)}
        />
      ) : (
        <div className={row}>
          <Mark pending={pending} />
          <span className="ml-1 shrink-0 text-muted-foreground text-xs max-md:sr-only">
            {ChatGoalStatusLabels[goal.status]}
          </span>
          <button
            type="button"
            title={goal.objective}
            aria-expanded={isOpen}
            className="focus-ring mx-1 min-w-0 flex-1 truncate rounded-button text-left"
            onClick={() => setOpen(!isOpen)}
          >
            {goal.objective}
          </button>
          <span className="mr-1 shrink-0 text-muted-foreground text-xs tabular-nums max-md:hidden">
            {formatGoalUsage(goal)}
          </span>
          {goal.status === 'active' ? (
            <Act label="暂停目标" icon={PauseIcon} disabled={pending} onClick={() => run('pause', on.onPause)} />
          ) : (
            <Act label="恢复目标" icon={PlayIcon} disabled={pending} onClick={() => run('resume', on.onResume)} />
          )}
          {onEdit && (
            <Act
              label="编辑目标"
              icon={PencilSimpleIcon}
              disabled={pending}
              onClick={() => {
                forget()
                setEdited(goal.objective)
              }}
            />
          )}
          <Act
            label="展开目标详情"
            title={isOpen ? '收起目标详情' : '展开目标详情'}
            icon={isOpen ? CaretUpIcon : CaretDownIcon}
            aria-expanded={isOpen}
            onClick={() => setOpen(!isOpen)}
          />
          <Act label="清除目标" icon={XIcon} disabled={pending} onClick={() => run('clear', on.onClear)} />
        </div>
      )}
      {isOpen && edited === null && (
        <p className="max-h-40 overflow-y-auto wrap-anywhere whitespace-pre-wrap px-3 pb-2 text-sm">{goal.objective}</p>
      )}
      {error && (
        <p role="alert" className="px-3 pb-2 text-destructive text-xs">
          {error}
        </p>
      )}
    </section>
  )
}

const Mark = ({ pending }: { pending: boolean }) =>
  pending ? (
    <LoadingIndicator label="正在更新目标" />
  ) : (
    <TargetIcon aria-hidden className="size-icon shrink-0 text-primary" />
  )

interface ObjectiveEditorProps {
  text: string
  before: string
  pending: boolean
  onChange: (text: string) => void
  onSave: (objective: string) => void
  onCancel: () => void
}

function ObjectiveEditor({ text, before, pending, ...on }: ObjectiveEditorProps) {
  const objective = text.trim()
  const save = () => objective && !pending && on.onSave(objective)
  return (
    <div className={row}>
      <Mark pending={pending} />
      <Input
        autoFocus
        aria-label="目标内容"
        maxLength={4000}
        className="ml-1"
        value={text}
        onChange={({ target }) => on.onChange(target.value)}
        onKeyDown={byKeys({ Enter: save, Escape: on.onCancel })}
      />
      <Act label="保存目标" icon={CheckIcon} disabled={pending || !objective || objective === before} onClick={save} />
      <Act label="取消编辑目标" title="取消编辑" icon={XIcon} onClick={on.onCancel} />
    </div>
  )
}

/** These fields stand in the form of the composer, which would take Enter for itself. */
export const byKeys = (acts: Record<'Enter' | 'Escape', () => void>) => (event: KeyboardEvent) => {
  if (event.key !== 'Enter' && event.key !== 'Escape') return
  event.preventDefault()
  event.stopPropagation()
  acts[event.key]()
}

interface ActProps {
  label: string
  title?: string
  icon: Icon
  disabled?: boolean
  'aria-expanded'?: boolean
  onClick: () => void
}

export const Act = ({ label, title = label, icon: Drawing, ...button }: ActProps) => (
  <Button
    type="button"
    variant="ghost"
    size="icon-sm"
    aria-label={label}
    title={title}
    className="text-muted-foreground"
    {...button}
  >
    <Drawing aria-hidden />
  </Button>
)
