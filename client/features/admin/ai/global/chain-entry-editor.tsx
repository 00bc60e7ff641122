/*
 * Edits one entry of the failover chain and can test its connection before anything is saved. What
 * was typed isn't held here: `edits` comes from the parent, is laid over `entry`, and goes back
 * through `onChange` at each change. Saving and testing both work from these merged values. The
 * test result does live here, and a change of any field drops it.
 */
import { useState } from 'react'
import { theirHint } from '#client/shell/saved-by-others.ts'
import { Button } from '#client/ui/button.tsx'
import { Field } from '#client/ui/field.tsx'
import { Input } from '#client/ui/input.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { type ConnectionTestResult, type FailoverChainEntry, isWithoutKey } from '#domain/admin/ai/configurations.ts'
import { describeFailure } from '#domain/failures.ts'
import type { Theirs } from '#domain/seen.ts'
import { PasswordInput } from '../../../account/index.ts'
import { useTestAIConnection, useUpdateAIConfig } from '../use-ai-config.ts'
import { TestResult } from './test-result.tsx'

/** What was typed since the editor was opened. */
export type EntryEdits = Partial<Pick<FailoverChainEntry, 'model' | 'base_url' | 'api_key_encrypted'>>

interface ChainEntryEditorProps {
  entry: FailoverChainEntry
  edits: EntryEdits
  theirs: Theirs
  onChange: (edits: EntryEdits) => void
  onSaved: () => void
}

export function ChainEntryEditor({ entry, edits, theirs, onChange, onSaved }: ChainEntryEditorProps) {
  // An emptied field is still present in `edits`, so it shows as empty instead of falling back to
  // the entry.
  const { provider, model, base_url, api_key_encrypted: key, config_options } = { ...entry, ...edits }
  const auth_mode = config_options?.auth_mode
  const needsNoKey = isWithoutKey(provider, auth_mode)
  const [result, setResult] = useState<ConnectionTestResult | null>(null)
  const saving = useUpdateAIConfig(onSaved)
  const testing = useTestAIConnection()
  // A result speaks for the values that were tested, so it goes first. The earlier edits are
  // spread before the new one, or typing an address would lose a typed model.
  const change = (typed: EntryEdits) => {
    setResult(null)
    onChange({ ...edits, ...typed })
  }
  // A blank key is left out of the body, as the placeholder tells that the old one stays. `seen`
  // is the entry without the edits.
  const save = () =>
    saving.mutate({
      params: { id: entry.id },
      body: { model, base_url, ...(key && { api_key_encrypted: key }), seen: entry },
    })
  const test = () => {
    // With 'key:1' stored and the field emptied, the test runs with 'key:1', just as saving would
    // keep it. A blank address or model falls back in the same way.
    const known = key || entry.api_key_encrypted
    if (!known && !needsNoKey) return setResult({ success: false, error: '此条目未配置 API Key' })
    setResult(null)
    const body = {
      base_url: base_url || entry.base_url,
      api_key: known,
      model: model || entry.model,
      task_type: entry.task_type,
      ...(needsNoKey && { provider, auth_mode }),
    }
    // A failed request becomes a result too, so it is told beside the button like a refused
    // connection.
    testing.mutateAsync({ body }).then(setResult, (error: unknown) => {
      setResult({ success: false, error: describeFailure(error).text })
    })
  }
  return (
    <form
      className="grid gap-3 bg-muted/30 px-table-cell-x py-3 md:grid-cols-2"
      onSubmit={(event) => {
        // Without this the browser would submit the form itself and load the page anew.
        event.preventDefault()
        save()
      }}
    >
      <Field label="模型" hint={theirHint(theirs, 'model')}>
        <Input className="font-mono" value={model} onChange={({ target }) => change({ model: target.value })} />
      </Field>
      <Field label="接口地址" hint={theirHint(theirs, 'base_url')}>
        <Input className="font-mono" value={base_url} onChange={({ target }) => change({ base_url: target.value })} />
      </Field>
      {!needsNoKey && (
        <Field label="API Key" className="md:col-span-full">
          <PasswordInput
            what=" API Key"
            className="font-mono"
            autoComplete="new-password"
            placeholder="留空保留原值"
            value={key}
            onFocus={({ target }) => key === entry.api_key_encrypted && target.select()}
            onChange={({ target }) => change({ api_key_encrypted: target.value.trim() })}
          />
        </Field>
      )}
      <div className="flex flex-wrap items-center gap-2 md:col-span-full">
        <Button type="submit" variant="secondary" disabled={saving.isPending}>
          {saving.isPending && <LoadingIndicator label="正在保存" />}
          保存
        </Button>
        <Button type="button" variant="outline" disabled={testing.isPending} onClick={test}>
          {testing.isPending && <LoadingIndicator label="正在测试" />}
          测试连通
        </Button>
        {result && <TestResult result={result} success="正常" longest={50} />}
      </div>
    </form>
  )
}
