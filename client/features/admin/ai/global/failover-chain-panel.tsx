/*
 * Shows the failover chain of the chosen task and lets entries be added, moved and edited. Adding
 * takes the connection from the form above, typed values included, so it needn't be saved first;
 * entryOf checks it against the loaded chain. The panel holds which entry is open and what was
 * typed in it, while Entries draws the rows and sends a new order. Leaving an entry with unsaved
 * changes goes through the question that the editor hook supplies.
 */
import { useState } from 'react'
import { showWarning } from '#client/core/errors/report.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { savedByOthers } from '#client/shell/saved-by-others.ts'
import { useLeaveQuestion } from '#client/shell/tabs/leave-question.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card, CardBar } from '#client/ui/card.tsx'
import { cn } from '#client/ui/cn.ts'
import { ListState } from '#client/ui/list-state.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { type FailoverChainEntry, failoverChainApi } from '#domain/admin/ai/configurations.ts'
import type { AITaskType } from '#domain/ai/api.ts'
import { AITaskTypeOptions } from '#domain/ai/tasks.ts'
import { labelIn } from '#domain/options.ts'
import { isSame } from '#domain/seen.ts'
import { useAddFailoverEntry, useFailoverChain, useReorderFailoverChain } from '../use-ai-config.ts'
import { ChainEntryEditor, type EntryEdits } from './chain-entry-editor.tsx'
import { EntryActs, EntryText } from './chain-entry-row.tsx'
import { connectionOf, type Editing } from './editing.ts'

const taskLabel = labelIn(AITaskTypeOptions, '')
/**
 * Stands on the button and is quoted in the text for an empty chain, so both have to read the
 * same.
 */
const add = '将当前配置添加到链'

/** Whose turn it is when somebody fails, in their order. */
export function FailoverChainPanel(editing: Editing) {
  const { task } = editing
  const chain = useFailoverChain(task)
  const adding = useAddFailoverEntry()
  const { may } = usePermissions()
  // Held by the panel and not by Entries, which is unmounted while a chain loads or is empty; the
  // typed values would go with it.
  const editor = useEntryEditor(task, chain.data)
  const addCurrent = () => {
    // The button stays disabled until the chain is loaded, since against an empty list no
    // duplicate could be found.
    const entry = entryOf(editing, chain.data ?? [])
    // Without an entry there is nothing left to say: entryOf has already shown its warning.
    if (entry) adding.mutate({ body: entry })
  }
  return (
    <Card>
      <CardBar
        title={`故障转移链 — ${taskLabel(task)}`}
        note="系统按顺序尝试每个供应商，失败时自动切换到下一个。#1 为主供应商。"
      >
        {may(failoverChainApi.add) && (
          <Button
            type="button"
            variant="outline"
            size="sm"
            className="ml-auto"
            disabled={adding.isPending || !chain.data}
            onClick={addCurrent}
          >
            {adding.isPending && <LoadingIndicator label="正在添加" />}
            {add}
          </Button>
        )}
      </CardBar>
      <ListState list={chain} what="故障转移链" loading={<LoadingIndicator className="py-8" tone="muted" />}>
        {(entries) =>
          entries.length > 0 ? (
            <Entries entries={entries} editor={editor} />
          ) : (
            <p className="px-table-cell-x py-6 text-center text-muted-foreground text-sm">
              故障转移链为空。使用上方表单配置供应商后，点击"{add}"。
            </p>
          )
        }
      </ListState>
      {editor.question}
    </Card>
  )
}

/** The connection above as an entry, unless something is missing or it is there already. */
function entryOf(editing: Editing, chain: readonly FailoverChainEntry[]) {
  const { task, edits } = editing
  const { provider, model, address, key: known, authMode, needsNoKey } = connectionOf(editing)
  // A key left over from another connection is dropped where none is needed, so it is neither
  // compared nor sent.
  const key = needsNoKey ? '' : known
  if (!model) return void showWarning('请先选择模型')
  if (!key && !needsNoKey) return void showWarning('请先配置 API Key')
  // Address, model and key must all agree. The same model at the same address with a second key is
  // therefore let in, as a backup for when the first key fails.
  const same = chain.findIndex(
    (one) => one.base_url === address && one.model === model && one.api_key_encrypted === key,
  )
  if (same >= 0) {
    // The index counts from zero and the rows from one: a match at index 1 is named #2.
    const advice = '如需添加不同 API Key 的备份，请先在 API Key 字段填写新 key。'
    return void showWarning(`链中已有相同的 ${model}（#${same + 1}）。${advice}`, { duration: 5000 })
  }
  // Read from the edits alone: a temperature goes along only if it was typed since the last save
  // or choice of task. Undefined is left out, whereas a typed 0 is sent.
  const { temperature, max_tokens } = edits
  return {
    task_type: task,
    provider,
    model,
    base_url: address,
    ...(needsNoKey ? { config_options: { auth_mode: authMode } } : { api_key_encrypted: key }),
    ...(temperature !== undefined && { temperature }),
    ...(max_tokens !== undefined && { max_tokens }),
    is_active: true,
  }
}

interface OpenEntry {
  /**
   * The entry as it was when it was opened. It stays fixed while edits change, so that
   * savedByOthers can compare it with the entry as it is now.
   */
  begunWith: FailoverChainEntry
  edits: EntryEdits
}

/** Which entry is open. What was typed in it waits while somebody looks at the chain of another task. */
function useEntryEditor(task: AITaskType, chain: readonly FailoverChainEntry[] | undefined) {
  const [open, setOpen] = useState<OpenEntry | null>(null)
  // Also true when no entry is open, and while the chain is still loading; in both cases there is
  // no current list to look into.
  const isElsewhere = open?.begunWith.task_type !== task || !chain
  // Elsewhere the entry as it was opened must do for the comparison. In its own chain the current
  // one is looked up by id; if it has been removed, stored is undefined and no question is asked
  // about it.
  const stored = isElsewhere ? open?.begunWith : chain.find(({ id }) => id === open.begunWith.id)
  // Compares values, not the mere presence of edits: whoever types a model name and then restores
  // it can leave without being asked.
  const { leave, question } = useLeaveQuestion(!!open && !!stored && !isSame({ ...stored, ...open.edits }, stored))
  // The same press opens and closes: on the open entry it sets null, on another it starts there
  // with no edits. Both replace what was typed, so both go through leave.
  const toggle = (entry: FailoverChainEntry) =>
    leave(() => setOpen(open?.begunWith.id === entry.id ? null : { begunWith: entry, edits: {} }))
  return { open, setOpen, toggle, question }
}

interface EntriesProps {
  entries: readonly FailoverChainEntry[]
  editor: ReturnType<typeof useEntryEditor>
}

function Entries({ entries, editor: { open, setOpen, toggle } }: EntriesProps) {
  const moving = useReorderFailoverChain()
  const { may } = usePermissions()
  const move = (from: number, to: number) => {
    const ids = entries.map(({ id }) => id)
    // The inner splice runs first, as an argument, so the place is counted in the list without the
    // moved id. With a, b, c, moving 0 to 1 leaves b, c and then gives b, a, c.
    ids.splice(to, 0, ...ids.splice(from, 1))
    // The cast holds because the panel renders this list only when it has at least one entry.
    const [{ task_type }] = entries as [FailoverChainEntry]
    // The order before the move, sent along as what this user was looking at.
    const seen = { ordered_ids: entries.map(({ id }) => id) }
    moving.mutate({ body: { task_type, ordered_ids: ids, seen } })
  }
  // The right to reorder decides about the whole group of buttons, not just the arrows. An edit
  // replaces the edits but keeps begunWith; a save closes the entry directly, without the leave
  // question.
  return (
    <ol>
      {entries.map((entry, place) => (
        <li
          key={entry.id}
          className={cn('border-b border-l-2 border-l-transparent last:border-b-0', place === 0 && 'border-l-primary')}
        >
          <div className="flex min-h-12 items-center gap-3 py-1.5 pr-2 pl-table-cell-x max-md:flex-wrap">
            <EntryText entry={entry} place={place} />
            {may(failoverChainApi.reorder) && (
              <EntryActs
                entry={entry}
                place={place}
                isLast={place === entries.length - 1}
                isOpen={open?.begunWith.id === entry.id}
                isMoving={moving.isPending}
                onEdit={() => toggle(entry)}
                onMove={(to) => move(place, to)}
              />
            )}
          </div>
          {open?.begunWith.id === entry.id && (
            <ChainEntryEditor
              entry={entry}
              edits={open.edits}
              theirs={savedByOthers(open.begunWith, open.edits, entry)}
              onChange={(edits) => setOpen({ ...open, edits })}
              onSaved={() => setOpen(null)}
            />
          )}
        </li>
      ))}
    </ol>
  )
}
