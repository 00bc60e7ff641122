/*
 * Lists the help guides and wires up creating, editing, publishing and deleting them. GuidesTab
 * reads the guides and passes them to ContentEditor along with columns, form and removal. The form
 * dialog gets either a stored guide or undefined, and from that picks its title, its starting
 * values and the write to call. Publishing goes past the dialog and sends one flag.
 */
import { useRead } from '#client/core/query/use-read.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { FormDialog } from '#client/shell/form-dialog.tsx'
import { type Column, figureColumn } from '#client/ui/data-table.tsx'
import { ChoiceField, LongTextField, SwitchField, TextField } from '#client/ui/form-fields.tsx'
import {
  GuideBody,
  GuideIconNames,
  type HelpGuide,
  HelpSiteLabels,
  helpContentApi,
} from '#domain/admin/content/help.ts'
import { TypedWhole } from '#domain/admin/content/typed.ts'
import { labelOf, optionsOf } from '#domain/options.ts'
import { ContentEditor, publishedColumn } from './content-editor.tsx'
import { guidesFamily, useCreateGuide, useDeleteGuide, useUpdateGuide } from './use-help-content.ts'

/**
 * The title column, the published column and ContentEditor share this function, so a guide goes by
 * the same name in all three.
 */
const nameOf = ({ title }: HelpGuide) => title

const columns: Column<HelpGuide>[] = [
  { title: '标题', value: nameOf },
  { title: '地区', value: ({ site_key: site }) => labelOf(HelpSiteLabels, site), width: 'w-20' },
  { title: '分类', value: ({ category }) => category, width: 'w-28' },
  { title: '时长', value: ({ duration }) => duration, isQuiet: true, width: 'w-24' },
  { title: '图标', value: ({ icon }) => icon, isQuiet: true, width: 'w-28', isWideOnly: true },
  figureColumn({ title: '排序', value: ({ sort_order: place }) => place, width: 'w-16', isWideOnly: true }),
]

/**
 * Typing happens in text, so sort_order takes TypedWhole in place of the rule in GuideBody; a
 * stored 3 has to enter the form as '3'.
 */
const Typed = GuideBody.extend({ sort_order: TypedWhole })
/**
 * Each icon name is both the stored value and the text offered, so a name added to GuideIconNames
 * turns up in the choice without further work.
 */
const icons = GuideIconNames.map((name) => ({ value: name, label: name }))

function GuideFormDialog({ guide, onClose }: { guide: HelpGuide | undefined; onClose: () => void }) {
  // Called side by side and not under a condition on guide, as React's rules for hooks demand;
  // save then picks one of them.
  const [create, update] = [useCreateGuide(), useUpdateGuide()]
  // The ?? fallbacks fill in for null or undefined only: a guide stored with an empty duration
  // opens empty, and '5分钟' appears just for a new guide or one that has no duration. Duration is
  // free text, not a number of minutes. An edit passes the guide it started from as `seen`.
  return (
    <FormDialog
      title={guide ? '编辑指南' : '新建指南'}
      schema={Typed}
      start={{
        title: guide?.title ?? '',
        description: guide?.description ?? '',
        category: guide?.category ?? '',
        site_key: guide?.site_key ?? 'main',
        duration: guide?.duration ?? '5分钟',
        icon: guide?.icon ?? 'Book',
        url: guide?.url ?? '',
        sort_order: String(guide?.sort_order ?? 0),
        is_published: guide?.is_published ?? true,
      }}
      isShared
      save={(body) =>
        guide
          ? update.mutateAsync({ params: { id: guide.id }, body: { ...body, seen: guide } })
          : create.mutateAsync({ body })
      }
      action="保存"
      busy="保存中…"
      onClose={onClose}
    >
      {({ control }) => (
        <>
          <ChoiceField control={control} name="site_key" label="地区站点" options={optionsOf(HelpSiteLabels)} />
          <TextField control={control} name="category" label="分类" isRequired />
          <TextField control={control} name="title" label="标题" isRequired className="col-span-full" />
          <LongTextField
            control={control}
            name="description"
            label="描述"
            isRequired
            rows={2}
            className="col-span-full"
          />
          <TextField control={control} name="duration" label="时长" placeholder="5分钟" />
          <ChoiceField control={control} name="icon" label="图标" options={icons} />
          <TextField
            control={control}
            name="url"
            label="链接 URL（可选）"
            inputMode="url"
            placeholder="请输入完整网址"
            className="col-span-full [&_input]:font-mono"
          />
          <TextField control={control} name="sort_order" label="排序" inputMode="numeric" />
          <SwitchField control={control} name="is_published" label="已发布" className="content-center" />
        </>
      )}
    </FormDialog>
  )
}

export function GuidesTab() {
  const mayWrite = usePermissions().may(helpContentApi.updateGuide)
  const list = useRead(guidesFamily, helpContentApi.guides)
  // This useUpdateGuide call is apart from the one in the dialog: it serves the publish switch,
  // and its isPending goes to the published column.
  const [publishing, removing] = [useUpdateGuide(), useDeleteGuide()]
  // Flips the flag the row had when it was drawn, and leaves the guide's other fields out of the
  // body, so the switch cannot overwrite a text.
  const publish = ({ id, is_published: isPublished }: HelpGuide) =>
    publishing.mutate({ params: { id }, body: { is_published: !isPublished } })
  // The list stays undefined before the first answer and turns into [] when the answer has no
  // guides. The form callback gets the guide to edit, or undefined for a new one, and must pass
  // onClose on so that the dialog can be closed.
  return (
    <ContentEditor
      what="指南"
      list={{ ...list, data: list.data && (list.data.guides ?? []) }}
      columns={[...columns, publishedColumn(nameOf, mayWrite && { publish, isPending: publishing.isPending })]}
      nameOf={nameOf}
      mayWrite={mayWrite}
      intro="管理用户端「帮助中心 → 使用指南」中显示的教程"
      create="新建指南"
      form={(guide, onClose) => <GuideFormDialog guide={guide} onClose={onClose} />}
      remove={({ id }) => removing.mutateAsync({ params: { id } })}
      removal={{ action: '确认删除', busy: '删除中...' }}
    />
  )
}
