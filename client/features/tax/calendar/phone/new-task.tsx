/*
 * Keeps the draft of a to-do and draws the form for it. The state sits in the hook, and the caller
 * hands what the hook returns to the form, so the fields outlive the form being closed. Creating
 * sends the trimmed draft; only success empties the title and tells the caller, so after a failure
 * the text is still there to send again.
 */
import { XIcon } from '@phosphor-icons/react/X'
import { useState } from 'react'
import { useToday } from '#client/core/today.ts'
import { useUnsavedChanges } from '#client/shell/tabs/unsaved-changes.ts'
import { Button } from '#client/ui/button.tsx'
import { Card } from '#client/ui/card.tsx'
import { ChoiceTiles } from '#client/ui/choice-tiles.tsx'
import { DayInput } from '#client/ui/day-input.tsx'
import { Input } from '#client/ui/input.tsx'
import type { Day } from '#domain/dates.ts'
import type { UserCustomTask } from '#domain/tax/calendar/api.ts'
import { useCreateUserCustomTask } from '../use-user-custom-tasks.ts'

/**
 * The const assertion keeps the values as literals, so a chosen tile fits the category type that
 * the draft accepts.
 */
const categories = [
  { value: 'general', label: '通用' },
  { value: 'tax', label: '税务' },
  { value: 'legal', label: '法务' },
  { value: 'compliance', label: '合规' },
] as const

/** Day and category stay for the next task; a form that is only hidden keeps all. */
export function useNewTask(onCreated: () => void) {
  const today = useToday()
  const [title, setTitle] = useState('')
  // Undefined means that no day was picked: the form then shows today and sends today, even if the
  // date changes while the draft waits.
  const [day, setDay] = useState<Day>()
  const [category, setCategory] = useState<UserCustomTask['category']>('general')
  const creation = useCreateUserCustomTask()
  // Spaces alone do not count as unsaved work, by the same test that keeps the form from being
  // ready.
  useUnsavedChanges(title.trim() !== '')
  const create = () =>
    creation.mutate(
      { body: { title: title.trim(), due_date: day ?? today, category, priority: 'medium' } },
      {
        onSuccess() {
          setTitle('')
          onCreated()
        },
      },
    )
  // An empty day is not replaced by today, because ?? fills in only for null and undefined, so it
  // has to block creation here. The pending check stops a second tap from creating the task twice.
  const isReady = title.trim() !== '' && day !== '' && !creation.isPending
  return {
    ...{ title, setTitle, setDay, category, setCategory, create, isReady },
    day: day ?? today,
    isCreating: creation.isPending,
  }
}

export const NewTask = ({ draft, onClose }: { draft: ReturnType<typeof useNewTask>; onClose: () => void }) => (
  <Card className="grid grid-cols-1 gap-2.5 p-3 pt-1">
    <h2 className="-mr-2 flex items-center justify-between font-semibold text-base">
      新建任务
      <Button type="button" variant="ghost" size="icon" aria-label="关闭" onClick={onClose}>
        <XIcon aria-hidden />
      </Button>
    </h2>
    <Input
      aria-label="任务标题"
      placeholder="任务标题"
      autoComplete="off"
      maxLength={200}
      value={draft.title}
      onChange={({ target }) => draft.setTitle(target.value)}
    />
    <DayInput label="截止日期" caption="截止日期" value={draft.day} onChange={draft.setDay} />
    <ChoiceTiles
      label="类别"
      value={draft.category}
      options={categories}
      onChange={draft.setCategory}
      className="grid-cols-4"
    />
    <Button type="button" disabled={!draft.isReady} onClick={draft.create}>
      {draft.isCreating ? '创建中...' : '创建任务'}
    </Button>
  </Card>
)
