/*
 * Shows the form for one task's connection and for the way its model answers. It keeps no typed
 * values itself: each field shows what connectionOf or its own fallback yields and hands every
 * change to the parent's change as a partial edit, which then comes back through the props. The
 * same connection feeds the model list and the connection checks, so both work with what is on the
 * screen, saved or not. The one state held here is whether the model list is open.
 */
import { useState } from 'react'
import { theirHint } from '#client/shell/saved-by-others.ts'
import { Card, CardBar } from '#client/ui/card.tsx'
import { Choice } from '#client/ui/choice.tsx'
import { Field } from '#client/ui/field.tsx'
import { Input } from '#client/ui/input.tsx'
import { Textarea } from '#client/ui/textarea.tsx'
import type { AuthMode } from '#domain/admin/ai/configurations.ts'
import { AITaskDefaults } from '#domain/ai/tasks.ts'
import type { Option } from '#domain/options.ts'
import { PasswordInput } from '../../../account/index.ts'
import { RefreshButton } from '../refresh-button.tsx'
import { type TypedAccount, useProviderModels } from '../use-ai-config.ts'
import { ConnectionChecks } from './connection-checks.tsx'
import { type Connection, connectionOf, type Editing } from './editing.ts'
import { ModelBrowser } from './model-browser.tsx'
import { NumberField } from './number-field.tsx'

/**
 * The choice between them is open for the provider 'custom' alone; for others the field is
 * disabled and a hint tells why.
 */
const modes: readonly Option<AuthMode>[] = [
  { value: 'bearer', label: 'Bearer API Key（默认）' },
  { value: 'none', label: '无认证（仅自托管自定义服务商）' },
]

/** Only what was typed a moment ago; the service itself knows the stored key of an address. */
const typedAccountOf = ({ edits }: Editing, { address, key, authMode, needsNoKey }: Connection) => {
  // The mode goes along only where no key is needed, so that an empty or left-over key isn't all
  // there is to go by.
  const account: TypedAccount = { base_url: address, api_key: key, ...(needsNoKey && { auth_mode: authMode }) }
  // Asks the edits, not the resolved key: connectionOf falls back to the stored key, so key may be
  // filled though nobody typed it. With just the address changed the result is undefined; with a
  // new key typed it is the whole account.
  return edits.api_key_encrypted || needsNoKey ? account : undefined
}

export function ConnectionSettingsCard(editing: Editing) {
  const { task, stored, edits, theirs, change } = editing
  // Worked out once and passed on, so that fields, model list and checks can't differ in what they
  // take for the current connection.
  const connection = connectionOf(editing)
  const { provider, address, key, model, authMode } = connection
  // Kept here and not in ModelBrowser, because the model query below takes it too.
  const [isBrowsing, setBrowsing] = useState(false)
  // One query serves both neighbours of the model field: ModelBrowser lists its data, and the
  // refresh button fetches it again, also while the list is closed.
  const models = useProviderModels(address, typedAccountOf(editing, connection), isBrowsing)
  // Choosing a mode spreads the stored options, then the typed ones, and puts auth_mode last:
  // change replaces config_options as a whole, so other options would be lost without the spread.
  // ConnectionChecks is keyed by the six values that its requests are made of. One more letter in
  // the address gives another key, and React mounts it afresh without the old answers; a new
  // temperature leaves the key and the answers as they are.
  return (
    <Card>
      <CardBar title="连接配置" note="填写接口地址和 API Key 即可；其余参数已按最佳实践预设。" />
      <div className="grid gap-x-4 gap-y-3 p-table-cell-x md:grid-cols-2">
        <Field label="接口地址" hint={theirHint(theirs, 'base_url')}>
          <Input
            className="font-mono"
            autoComplete="off"
            spellCheck={false}
            placeholder="https://api.example.com/v1"
            value={address}
            onChange={({ target }) => change({ base_url: target.value })}
          />
        </Field>
        <Field label="认证方式" hint={provider !== 'custom' && '切换服务商为自定义后可使用自托管无认证端点。'}>
          <Choice
            value={authMode}
            options={modes}
            disabled={provider !== 'custom'}
            onChange={(auth_mode) =>
              change({ config_options: { ...stored?.config_options, ...edits.config_options, auth_mode } })
            }
          />
        </Field>
        <Field label="API Key">
          <PasswordInput
            what=" API Key"
            className="font-mono"
            autoComplete="new-password"
            spellCheck={false}
            placeholder="输入 API Key"
            value={edits.api_key_encrypted ?? stored?.api_key_encrypted ?? ''}
            // A stored key stands there as a sign of itself, to which nothing can be added.
            onFocus={({ target }) => edits.api_key_encrypted === undefined && target.select()}
            onChange={({ target }) => change({ api_key_encrypted: target.value.trim() })}
          />
        </Field>
        <div className="flex items-end gap-1.5">
          <Field label="模型" hint={theirHint(theirs, 'model')} className="flex-1">
            <Input
              className="font-mono"
              autoComplete="off"
              spellCheck={false}
              placeholder="输入模型名称，或点击右侧浏览..."
              value={model}
              onChange={({ target }) => change({ model: target.value })}
            />
          </Field>
          <ModelBrowser
            task={task}
            value={model}
            list={models}
            isOpen={isBrowsing}
            onOpenChange={setBrowsing}
            onChoose={(chosen) => change({ model: chosen })}
          />
          <RefreshButton
            label="刷新模型列表"
            variant="outline"
            isBusy={models.isFetching}
            onPress={() => void models.refetch()}
          />
        </div>
        <AnswerFields {...editing} />
      </div>
      <ConnectionChecks key={JSON.stringify([task, provider, address, key, model, authMode])} {...editing} />
    </Card>
  )
}

/** How the model is to answer; the usual values stand there. */
function AnswerFields({ task, stored, edits, theirs, change }: Editing) {
  // Serves twice: as the value where nothing is typed or stored, and as the placeholder of a
  // number field.
  const usual = AITaskDefaults[task]
  // The fallbacks use ?? so that zero and empty text count as typed: a temperature of 0 stays 0,
  // and an emptied prompt stays empty on the screen instead of springing back to the stored one.
  // The vector dimensions have no usual value to fall back on; the field stays blank until a
  // number is typed or stored. They are asked for in the embedding task alone.
  return (
    <>
      <p className="border-t pt-3 text-muted-foreground text-xs md:col-span-full">
        以下参数已按最佳实践预设，通常无需修改
      </p>
      <Field label="温度" hint={theirHint(theirs, 'temperature')}>
        <NumberField
          step={0.1}
          min={0}
          max={2}
          placeholder={String(usual.temperature)}
          value={edits.temperature ?? stored?.temperature ?? usual.temperature}
          onChange={(temperature) => change({ temperature })}
        />
      </Field>
      <Field label="最大 Token 数" hint={theirHint(theirs, 'max_tokens')}>
        <NumberField
          isWhole
          min={1}
          placeholder={String(usual.max_tokens)}
          value={edits.max_tokens ?? stored?.max_tokens ?? usual.max_tokens}
          onChange={(max_tokens) => change({ max_tokens })}
        />
      </Field>
      <Field
        label="系统提示词（可选）"
        hint={theirHint(theirs, 'system_prompt') ?? '附加在系统内置提示词之后，不会取代它。'}
        className="md:col-span-full"
      >
        <Textarea
          rows={3}
          placeholder="留空使用系统内置提示词..."
          value={edits.system_prompt ?? stored?.system_prompt ?? ''}
          onChange={({ target }) => change({ system_prompt: target.value })}
        />
      </Field>
      {task === 'embedding' && (
        <>
          <Field label="向量维度" hint="必须与数据库 pgvector 列维度一致，切换后需重新向量化历史数据">
            <NumberField
              isWhole
              min={1}
              placeholder="留空使用模型默认值（Qwen3-Embedding=1024，text-embedding-v1=1536）"
              value={edits.embedding_dimensions ?? stored?.embedding_dimensions}
              onChange={(embedding_dimensions) => change({ embedding_dimensions })}
            />
          </Field>
          <p className="self-center text-muted-foreground text-xs">
            向量嵌入任务中，上方「模型」字段即为嵌入模型，无需单独设置。
          </p>
        </>
      )}
    </>
  )
}
