/*
 * Lists the help FAQs and wires up creating, editing, publishing and deleting them. FaqsTab reads
 * the list and gives ContentEditor the columns, the form and the delete call. A single dialog
 * serves new and stored entries, told apart by whether a faq is passed in. Stored entries are
 * updated along two paths: the dialog sends a whole body, the publish switch a single flag.
 */
import { useRead } from '#client/core/query/use-read.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { FormDialog } from '#client/shell/form-dialog.tsx'
import { ToneBadge } from '#client/ui/badge.tsx'
import type { Column } from '#client/ui/data-table.tsx'
import { figureColumn } from '#client/ui/data-table.tsx'
import { ChoiceField, LongTextField, SwitchField, TextField } from '#client/ui/form-fields.tsx'
import { FaqBody, type HelpFaq, HelpSiteLabels, helpContentApi } from '#domain/admin/content/help.ts'
import { TypedWhole } from '#domain/admin/content/typed.ts'
import { labelOf, optionsOf } from '#domain/options.ts'
import { ContentEditor, publishedColumn } from './content-editor.tsx'
import { faqsFamily, useCreateFaq, useDeleteFaq, useUpdateFaq } from './use-help-content.ts'

const nameOf = ({ question }: HelpFaq) => question

const columns: Column<HelpFaq>[] = [
  { title: '问题', value: nameOf },
  { title: '地区', value: ({ site_key: site }) => labelOf(HelpSiteLabels, site), width: 'w-20' },
  { title: '分类', value: ({ category }) => category, width: 'w-28' },
  {
    title: '热门',
    value: ({ is_popular: isPopular }) => (isPopular ? '热门' : '—'),
    show: ({ is_popular: isPopular }) => (isPopular ? <ToneBadge tone="primary">热门</ToneBadge> : '—'),
    width: 'w-18',
    isWideOnly: true,
  },
  {
    title: '阅读 / 有用 / 无用',
    // The same three figures as plain text: 120 views, 8 helpful and 2 not helpful give '120 / 8 /
    // 2'.
    value: (faq) => [faq.view_count ?? 0, faq.helpful_count, faq.not_helpful_count].join(' / '),
    show: ({ view_count: views = 0, helpful_count: helpful, not_helpful_count: notHelpful }) => (
      <span className="tabular-nums">
        {views} / <span className="text-success">{helpful}</span> /{' '}
        <span className="text-destructive">{notHelpful}</span>
      </span>
    ),
    width: 'w-36',
  },
  figureColumn({ title: '排序', value: ({ sort_order: place }) => place, width: 'w-16', isWideOnly: true }),
]

/**
 * A text field yields a string, so sort_order gets a schema for typed input while the other rules
 * of FaqBody stand. That is also why the form starts it with String(...).
 */
const Typed = FaqBody.extend({ sort_order: TypedWhole })

function FaqFormDialog({ faq, onClose }: { faq: HelpFaq | undefined; onClose: () => void }) {
  // Both hooks run on every render, whichever one save will use, because React needs its hooks
  // called in the same order each time.
  const [create, update] = [useCreateFaq(), useUpdateFaq()]
  // A new FAQ starts on site 'main', published, not popular and with sort order '0'. An edit also
  // sends the faq the dialog was given as `seen`, beside the typed values; a new one has nothing
  // to send there.
  return (
    <FormDialog
      title={faq ? '编辑 FAQ' : '新建 FAQ'}
      schema={Typed}
      start={{
        question: faq?.question ?? '',
        answer: faq?.answer ?? '',
        category: faq?.category ?? '',
        site_key: faq?.site_key ?? 'main',
        is_popular: faq?.is_popular ?? false,
        is_published: faq?.is_published ?? true,
        sort_order: String(faq?.sort_order ?? 0),
      }}
      isShared
      save={(body) =>
        faq
          ? update.mutateAsync({ params: { id: faq.id }, body: { ...body, seen: faq } })
          : create.mutateAsync({ body })
      }
      action="保存"
      busy="保存中…"
      onClose={onClose}
    >
      {({ control }) => (
        <>
          <ChoiceField control={control} name="site_key" label="地区站点" options={optionsOf(HelpSiteLabels)} />
          <TextField control={control} name="category" label="分类" isRequired placeholder="科目管理 / 银行对账..." />
          <TextField control={control} name="question" label="问题" isRequired className="col-span-full" />
          <LongTextField control={control} name="answer" label="回答" isRequired rows={4} className="col-span-full" />
          <TextField control={control} name="sort_order" label="排序" inputMode="numeric" />
          <div className="grid content-center gap-3">
            <SwitchField control={control} name="is_popular" label="设为热门" />
            <SwitchField control={control} name="is_published" label="已发布" />
          </div>
        </>
      )}
    </FormDialog>
  )
}

export function FaqsTab() {
  // The right to update is the only one asked for, and it stands for writing in this tab as a
  // whole.
  const mayWrite = usePermissions().may(helpContentApi.updateFaq)
  const list = useRead(faqsFamily, helpContentApi.faqs)
  const [publishing, removing] = [useUpdateFaq(), useDeleteFaq()]
  // The body holds the flipped flag and nothing else, so an entry with is_published true sends
  // false. A body of this shape is what doneWith words as shown or hidden; a second key would turn
  // it into the general message. Nothing waits for the result here, hence mutate, while the form
  // and the removal hand on the promise of mutateAsync.
  const publish = ({ id, is_published: isPublished }: HelpFaq) =>
    publishing.mutate({ params: { id }, body: { is_published: !isPublished } })
  // Without the right to write, publishedColumn receives false instead of a handler. The column is
  // added on each render because isPending changes, whereas the columns above it stay fixed.
  return (
    <ContentEditor
      what="FAQ"
      list={{ ...list, data: list.data && (list.data.faqs ?? []) }}
      columns={[...columns, publishedColumn(nameOf, mayWrite && { publish, isPending: publishing.isPending })]}
      nameOf={nameOf}
      mayWrite={mayWrite}
      intro="管理用户端「帮助中心 → 常见问题」中显示的 FAQ"
      create="新建 FAQ"
      form={(faq, onClose) => <FaqFormDialog faq={faq} onClose={onClose} />}
      remove={({ id }) => removing.mutateAsync({ params: { id } })}
      removal={{ action: '确认删除', busy: '删除中...' }}
    />
  )
}
