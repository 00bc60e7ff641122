/*
 * Lets an administrator choose a task and edit its main AI configuration. TaskConfiguration owns
 * the task and the typed edits and bundles them with the stored configuration into one Editing,
 * which the cards below receive and report back to through change. Typed values lie over the
 * stored ones until they are saved, or until another task is chosen, which empties them. Beside
 * them it remembers the configuration on which the typing began, to tell what others have saved
 * since.
 */
import { useState } from 'react'
import { showWarning } from '#client/core/errors/report.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { savedByOthers } from '#client/shell/saved-by-others.ts'
import { useLeaveQuestion } from '#client/shell/tabs/leave-question.tsx'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { ListState } from '#client/ui/list-state.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { sectionLook, sectionsRow } from '#client/ui/tabs.tsx'
import { type AIConfiguration, aiConfigurationsAdminApi } from '#domain/admin/ai/configurations.ts'
import type { AITaskType } from '#domain/ai/api.ts'
import { AITaskTypeOptions } from '#domain/ai/tasks.ts'
import { useAdminGlobalAIConfigs, useSaveGlobalAIConfig } from '../use-ai-config.ts'
import { ConnectionSettingsCard } from './connection-settings-card.tsx'
import { connectionOf, type Editing, type Edits, sentOf, withProvider } from './editing.ts'
import { FailoverChainPanel } from './failover-chain-panel.tsx'
import { ProviderPicker } from './provider-picker.tsx'
import { TaskHelpPanel } from './task-help-panel.tsx'

/** No form before the stored configuration is known: saved over it, the usual values would take its place. */
export function GlobalConfigTab() {
  // TaskConfiguration is mounted only once the list is there, so its first state already starts
  // from stored values.
  const list = useAdminGlobalAIConfigs()
  return (
    <ListState list={list} what="AI 配置" loading={<LoadingIndicator size="large" tone="muted" className="py-16" />}>
      {(configurations) => <TaskConfiguration configurations={configurations} />}
    </ListState>
  )
}

function TaskConfiguration({ configurations }: { configurations: readonly AIConfiguration[] }) {
  const [task, setTask] = useState<AITaskType>('bookkeeping')
  const [edits, setEdits] = useState<Edits>({})
  // Undefined for a task that has no configuration yet; the form then shows the usual values.
  const stored = configurations.find(({ task_type }) => task_type === task)
  const [begunWith, setBegunWith] = useState(stored)
  // One edited field is enough to be asked, even if its value equals the stored one.
  const { leave, question } = useLeaveQuestion(Object.keys(edits).length > 0)
  const saving = useSaveGlobalAIConfig()
  const mayEdit = usePermissions().may(aiConfigurationsAdminApi.save)
  const editing: Editing = {
    task,
    stored,
    edits,
    theirs: savedByOthers(begunWith, edits, stored),
    change: (more) => {
      // The first edit of a round fixes what it is compared with. Whatever was reloaded before it
      // had been seen on the screen and is no surprise to the typist.
      if (Object.keys(edits).length === 0) setBegunWith(stored)
      // Later values win field by field, and the updater form builds on the newest edits even if
      // two changes come before the next render.
      setEdits((typed) => withoutMissing({ ...typed, ...more }))
    },
  }
  // Pressing the current task does nothing; otherwise the edits would be thrown away for no
  // change.
  const choose = (next: AITaskType) =>
    next !== task &&
    leave(() => {
      setTask(next)
      // begunWith can stay as it is: with the edits empty, the next change sets it anew.
      setEdits({})
    })
  const save = () => {
    const body = sentOf(editing)
    // sentOf gives an empty text where no model is typed or stored, so this catches both.
    if (!body.model) return showWarning('请先填写或选择模型')
    // What was typed while it was saved stays to be saved.
    const goOnFrom = (saved: AIConfiguration) => {
      // The ids differ if another task was chosen and edited during the save; its own starting
      // point must then stay.
      setBegunWith((before) => (before?.id === saved.id ? saved : before))
      // Compared by identity: each change makes a new object, so the same one means that nothing
      // was typed since the press. If the model was altered meanwhile, all edits stay and lie over
      // the saved values. After a failed save this doesn't run, and nothing typed is lost.
      setEdits((typed) => (typed === edits ? {} : typed))
    }
    saving.mutate({ body }, { onSuccess: goOnFrom })
  }
  // A disabled fieldset switches off the form controls inside it for those who may not save. The
  // failover panel stands outside, since it asks for rights of its own.
  return (
    <div className="grid grid-cols-1 gap-3">
      <div className="flex items-start gap-2 max-md:flex-col">
        <TaskBar task={task} configurations={configurations} onChoose={choose} />
        {mayEdit && (
          <Button type="button" disabled={saving.isPending} onClick={save} className="max-md:w-full">
            {saving.isPending && <LoadingIndicator label="正在保存" />}
            保存主配置
          </Button>
        )}
      </div>
      <fieldset disabled={!mayEdit} className="contents">
        <ProviderPicker
          provider={connectionOf(editing).provider}
          saved={edits.provider === undefined ? editing.stored?.provider : undefined}
          onChoose={(provider) => editing.change(withProvider(editing, provider))}
        />
      </fieldset>
      <TaskHelpPanel key={task} task={task} />
      <fieldset disabled={!mayEdit} className="contents">
        <ConnectionSettingsCard {...editing} />
      </fieldset>
      <FailoverChainPanel {...editing} />
      {question}
    </div>
  )
}

/** An emptied number is no edit any more: what was stored counts again. */
const withoutMissing = (edits: Edits): Edits =>
  Object.fromEntries(Object.entries(edits).filter(([, value]) => value !== undefined))

interface TaskBarProps {
  task: AITaskType
  configurations: readonly AIConfiguration[]
  onChoose: (task: AITaskType) => void
}

/**
 * The badge follows the configurations as loaded, not the edits: a task gets it once a
 * configuration that is active is stored for it.
 */
const TaskBar = ({ task, configurations, onChoose }: TaskBarProps) => (
  // biome-ignore lint/a11y/useSemanticElements: these buttons are no fields
  <div role="group" aria-label="任务类型" className={`${sectionsRow} min-w-0 max-w-full flex-1`}>
    {AITaskTypeOptions.map(({ value, label }) => (
      <button
        key={value}
        type="button"
        aria-pressed={value === task}
        data-state={value === task ? 'active' : 'inactive'}
        className={sectionLook}
        onClick={() => onChoose(value)}
      >
        {label}
        {configurations.some(({ task_type, is_active }) => task_type === value && is_active) && (
          <ToneBadge tone="success">已启用</ToneBadge>
        )}
      </button>
    ))}
  </div>
)
