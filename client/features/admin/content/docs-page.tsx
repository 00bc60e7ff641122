/*
 * Supplies ContentEditor with what is particular to doc articles: the columns, the form dialog,
 * and the calls that publish and delete. The form holds text throughout, and a schema turns it
 * into the body that is sent, while writtenList does the reverse for tags when an article is
 * opened. Publishing from the table and saving from the dialog use the same update call, but each
 * through its own hook, so one does not show as pending in the other.
 */
import { ArrowSquareOutIcon } from '@phosphor-icons/react/ArrowSquareOut'
import { z } from 'zod'
import { useRead } from '#client/core/query/use-read.ts'
import { useWrite } from '#client/core/query/use-write.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { FormDialog } from '#client/shell/form-dialog.tsx'
import { ToneBadge } from '#client/ui/badge.tsx'
import { type Column, figureColumn } from '#client/ui/data-table.tsx'
import { ChoiceField, LongTextField, SwitchField, TextField } from '#client/ui/form-fields.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
import { type DocArticle, DocArticleBody, DocArticleCategories, docArticlesApi } from '#domain/admin/content/docs.ts'
import { isWebAddress, TypedList, TypedWhole, writtenList } from '#domain/admin/content/typed.ts'
import { ContentEditor, publishedColumn } from './content-editor.tsx'
import { doneWith } from './done-with.ts'

const family = 'admin-doc-articles'
const refreshes = [family]

const nameOf = ({ title }: DocArticle) => title
/**
 * Limits only the badges that are drawn; the column's plain value still lists all tags.
 */
const shownTags = 3

const columns: Column<DocArticle>[] = [
  { title: '标题', value: nameOf },
  { title: '分类', value: ({ category }) => category, width: 'w-40' },
  {
    title: '链接',
    value: ({ url }) => url || '—',
    // Only what isWebAddress accepts becomes a link. Other text is drawn as a dash, though the
    // plain value above still returns it.
    show: ({ url }) =>
      isWebAddress(url) ? (
        <a
          href={url}
          target="_blank"
          rel="noopener noreferrer"
          className="focus-ring inline-flex items-center gap-1 text-primary hover:underline"
        >
          链接
          <ArrowSquareOutIcon aria-hidden />
        </a>
      ) : (
        '—'
      ),
    width: 'w-18',
  },
  {
    title: '标签',
    value: ({ tags }) => writtenList(tags),
    show: ({ tags }) => (
      <span className="flex gap-1 overflow-hidden">
        {tags.slice(0, shownTags).map((tag) => (
          <ToneBadge key={tag}>{tag}</ToneBadge>
        ))}
      </span>
    ),
    width: 'w-52',
    isWideOnly: true,
  },
  figureColumn({ title: '排序', value: ({ sort_order: place }) => place, width: 'w-16', isWideOnly: true }),
]

/**
 * Describes what the boxes hold, not what the service takes. Each changed field accepts text first
 * and pipes or converts it: tags typed as "税务, 发票" become a list of two, and an order of "0"
 * becomes the number 0. Category takes any string at the start, so that a new form can open with
 * none chosen; the body's own rule then decides.
 */
const Typed = DocArticleBody.extend({
  category: z.string().pipe(DocArticleBody.shape.category),
  tags: TypedList.pipe(DocArticleBody.shape.tags),
  sort_order: TypedWhole,
})
const categories = DocArticleCategories.map((name) => ({ value: name, label: name }))

/**
 * Called once by the dialog and once by the page, which gives each its own pending state with the
 * same messages and refreshes.
 */
const useUpdate = () =>
  useWrite(docArticlesApi.update, {
    action: '更新文章',
    done: doneWith('文章已更新'),
    refreshes,
  })

/**
 * Without an article it creates, with one it updates. A new article begins as published and with
 * order 0. An update adds the article the form was given as seen, which tells the service on what
 * state the edit was based; creating has nothing to compare and sends the body alone.
 */
function DocArticleFormDialog({ article, onClose }: { article: DocArticle | undefined; onClose: () => void }) {
  const create = useWrite(docArticlesApi.create, { action: '新建文章', done: '文章已创建', refreshes })
  const update = useUpdate()
  return (
    <FormDialog
      title={article ? '编辑文章' : '新建文章'}
      schema={Typed}
      start={{
        category: article?.category ?? '',
        title: article?.title ?? '',
        summary: article?.summary ?? '',
        url: article?.url ?? '',
        tags: writtenList(article?.tags ?? []),
        sort_order: String(article?.sort_order ?? 0),
        is_published: article?.is_published ?? true,
      }}
      isShared
      save={(body) =>
        article
          ? update.mutateAsync({ params: { id: article.id }, body: { ...body, seen: article } })
          : create.mutateAsync({ body })
      }
      action="保存"
      busy="保存中…"
      onClose={onClose}
    >
      {({ control }) => (
        <>
          <ChoiceField
            control={control}
            name="category"
            label="分类"
            isRequired
            placeholder="选择分类"
            options={categories}
          />
          <TextField control={control} name="sort_order" label="排序" inputMode="numeric" />
          <TextField control={control} name="title" label="标题" isRequired className="col-span-full" />
          <LongTextField control={control} name="summary" label="简介" rows={2} className="col-span-full" />
          <TextField
            control={control}
            name="url"
            label="链接 URL"
            inputMode="url"
            placeholder="https://..."
            className="col-span-full [&_input]:font-mono"
          />
          <TextField
            control={control}
            name="tags"
            label="标签（逗号分隔）"
            placeholder="例如：税务, 申报, 发票"
            className="col-span-full"
          />
          <SwitchField control={control} name="is_published" label="已发布（用户可见）" className="col-span-full" />
        </>
      )}
    </FormDialog>
  )
}

export default function AdminDocsPage() {
  // The permission to update also governs creating and deleting here, since ContentEditor takes a
  // single mayWrite.
  const mayWrite = usePermissions().may(docArticlesApi.update)
  const list = useRead(family, docArticlesApi.list)
  const publishing = useUpdate()
  const removing = useWrite(docArticlesApi.remove, { action: '删除文章', done: '已删除', refreshes })
  // Sends the opposite of the row's flag and no other field, so unlike the dialog it passes no
  // seen.
  const publish = ({ id, is_published: isPublished }: DocArticle) =>
    publishing.mutate({ params: { id }, body: { is_published: !isPublished } })
  // Data stays undefined until there is an answer, which keeps waiting distinct from an empty
  // list; an answer without articles counts as empty. The status column is built at each render so
  // that its buttons follow isPending. The promise from remove is handed on as it is, because
  // ContentEditor catches its failure.
  return (
    <PageContainer>
      <ContentEditor
        what="文章"
        list={{ ...list, data: list.data && (list.data.articles ?? []) }}
        failure="加载失败，请刷新重试"
        columns={[...columns, publishedColumn(nameOf, mayWrite && { publish, isPending: publishing.isPending })]}
        nameOf={nameOf}
        mayWrite={mayWrite}
        create="新建"
        form={(article, onClose) => <DocArticleFormDialog article={article} onClose={onClose} />}
        remove={({ id }) => removing.mutateAsync({ params: { id } })}
      />
    </PageContainer>
  )
}
