/*
 * Lets an administrator list, filter, create, edit and remove prompt templates.
 * `PromptTemplatesTab` reads the list for the chosen category and leaves table and dialogs to
 * `ContentEditor`, which calls back for the form and for the removal. `ModuleDialog` serves both
 * creating and editing, depending on whether it is given a template. All three writes refresh the
 * family under which the list is read, so the table follows each change.
 */
import { useState } from 'react'
import { useRead } from '#client/core/query/use-read.ts'
import { useWrite } from '#client/core/query/use-write.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { FormDialog } from '#client/shell/form-dialog.tsx'
import { ToneBadge } from '#client/ui/badge.tsx'
import { type Column, figureColumn } from '#client/ui/data-table.tsx'
import { FilterChoice } from '#client/ui/filter-bar.tsx'
import { BoundField, ChoiceField, LongTextField, SwitchField, TextField } from '#client/ui/form-fields.tsx'
import {
  PromptCategories,
  type PromptCategory,
  type PromptModule,
  PromptModuleDetails,
  promptModulesApi,
} from '#domain/admin/ai/prompt-modules.ts'
import { TypedList, writtenList } from '#domain/admin/content/typed.ts'
import { labelIn } from '#domain/options.ts'
import { ContentEditor } from '../content/content-editor.tsx'
import { NumberField } from './global/number-field.tsx'

const family = 'prompt-modules'
const categoryLabel = labelIn(PromptCategories, '')
/**
 * 'all' is no `PromptCategory`; it exists only for the filter and must not reach the server.
 */
const allCategories = [{ value: 'all', label: '全部类别' }, ...PromptCategories] as const

const columns: Column<PromptModule>[] = [
  {
    title: '名称',
    value: ({ name }) => name,
    // Shows at most three keywords, so that the name keeps some room. The rest can be seen in the
    // form.
    show: ({ name, keywords }) => (
      <span className="flex min-w-0 items-center gap-1.5">
        <span className="truncate font-medium">{name}</span>
        {keywords.slice(0, 3).map((word) => (
          <ToneBadge key={word}>{word}</ToneBadge>
        ))}
      </span>
    ),
  },
  { title: '类别', value: ({ category }) => categoryLabel(category), width: 'w-28' },
  { title: '描述', value: ({ description }) => description ?? '—', isQuiet: true, isWideOnly: true, width: 'w-80' },
  figureColumn({ title: '优先级', value: ({ priority }) => priority, width: 'w-20' }),
  {
    title: '状态',
    value: ({ is_active: isActive }) => (isActive ? '启用' : '停用'),
    show: ({ is_active: isActive }) => (
      <ToneBadge tone={isActive ? 'success' : 'neutral'}>{isActive ? '启用' : '停用'}</ToneBadge>
    ),
    width: 'w-20',
  },
]

export function PromptTemplatesTab() {
  const [category, setCategory] = useState<PromptCategory | 'all'>('all')
  const mayWrite = usePermissions().may(promptModulesApi.update)
  // For 'all' the query stays empty, which asks for the list without a category. The filter is
  // applied by the server, so the count beside it is that of the chosen category and not of all
  // templates.
  const list = useRead(family, promptModulesApi.list, { query: category === 'all' ? {} : { category } })
  const removal = useWrite(promptModulesApi.remove, { action: '删除模板', done: '已删除', refreshes: [family] })
  return (
    <ContentEditor
      what="Prompt 模板"
      list={list}
      columns={columns}
      nameOf={({ name }) => name}
      mayWrite={mayWrite}
      filters={
        <>
          <FilterChoice label="类别" value={category} options={allCategories} onChange={setCategory} />
          {list.data && <span className="text-muted-foreground text-sm tabular-nums">{list.data.length} 个模板</span>}
        </>
      }
      create="新建模板"
      form={(module, onClose) => <ModuleDialog module={module} onClose={onClose} />}
      remove={({ id }) => removal.mutateAsync({ params: { id } })}
      removal={{ title: '确定删除此模板？' }}
      empty={mayWrite ? '暂无模板，点击"新建模板"开始' : '暂无模板'}
    />
  )
}

/**
 * The form holds the keywords as one line of text, while the API takes a list. `TypedList` turns
 * the text into a list and the pipe then applies the domain's own keyword rules, so these need not
 * be repeated here.
 */
const TypedModule = PromptModuleDetails.extend({ keywords: TypedList.pipe(PromptModuleDetails.shape.keywords) })

/**
 * Fills the form, with defaults for a new template: priority 50, active and not core. `??` matters
 * here, because a saved priority of 0 or an inactive template must stay as it is, where `||` would
 * turn them into 50 and active. The keywords are written out as text, the form in which
 * `TypedModule` expects them.
 */
const startOf = (module: PromptModule | undefined) => ({
  name: module?.name ?? '',
  category: module?.category ?? 'extraction',
  content: module?.content ?? '',
  description: module?.description ?? '',
  keywords: writtenList(module?.keywords ?? []),
  priority: module?.priority ?? 50,
  is_core: module?.is_core ?? false,
  is_active: module?.is_active ?? true,
})

/**
 * Without a `module` it creates, with one it updates. Both writes are set up on every render,
 * since hooks may not depend on a condition, and `save` picks one. Emptying the priority field
 * puts 0 into the form, so the schema gets a number there.
 */
function ModuleDialog({ module, onClose }: { module: PromptModule | undefined; onClose: () => void }) {
  const refreshes = [family]
  const creating = useWrite(promptModulesApi.create, { action: '新建模板', done: '模板已创建', refreshes })
  const updating = useWrite(promptModulesApi.update, { action: '更新模板', done: '模板已更新', refreshes })
  return (
    <FormDialog
      title={module ? '编辑模板' : '新建模板'}
      schema={TypedModule}
      start={startOf(module)}
      action="保存"
      isReady={({ name, content }) => name !== '' && content !== ''}
      isShared
      save={({ description, ...typed }) => {
        // Spreading an empty string adds no key, so `description` goes along only when it has
        // text.
        const body = { ...typed, ...(description && { description }) }
        // An update carries the template as the dialog got it in `seen`, which lets the server
        // tell whether it has changed since. A new template has nothing to compare with and goes
        // without.
        return module
          ? updating.mutateAsync({ params: { id: module.id }, body: { ...body, seen: module } })
          : creating.mutateAsync({ body })
      }}
      onClose={onClose}
    >
      {({ control }) => (
        <>
          <TextField control={control} name="name" label="名称" isRequired placeholder="例如：增值税提取模板" />
          <ChoiceField control={control} name="category" label="类别" isRequired options={PromptCategories} />
          <TextField
            control={control}
            name="description"
            label="描述"
            placeholder="简要描述模板用途"
            className="col-span-full"
          />
          <LongTextField
            control={control}
            name="content"
            label="内容"
            isRequired
            rows={8}
            placeholder="输入 prompt 模板内容..."
            className="col-span-full [&_textarea]:font-mono"
          />
          <TextField
            control={control}
            name="keywords"
            label="关键词（逗号分隔）"
            placeholder="增值税, 发票, 税务"
            hint="问题中含有任一关键词时使用"
          />
          <BoundField control={control} name="priority" label="优先级 (0-100)" hint="数值高的排在前面">
            {({ value, onChange, onBlur, ...field }) => (
              <NumberField
                {...field}
                isWhole
                min={0}
                max={100}
                value={value}
                onBlur={onBlur}
                onChange={(priority) => onChange(priority ?? 0)}
              />
            )}
          </BoundField>
          <SwitchField control={control} name="is_core" label="核心模板" hint="每次都使用，不看关键词" />
          <SwitchField control={control} name="is_active" label="启用" />
        </>
      )}
    </FormDialog>
  )
}
