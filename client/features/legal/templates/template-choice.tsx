/*
 * Lets a user pick one contract template from a list narrowed by name and category. The search
 * text and the category live in this component, while the chosen id belongs to the parent and
 * comes back in as a prop. Once the list has loaded, it is filtered anew on each render and drawn
 * as rows; a click on a row hands its template's id to the parent, which marks the row through the
 * next render.
 */
import { useState } from 'react'
import { ToneBadge } from '#client/ui/badge.tsx'
import { FilterChoice, FilterSearch } from '#client/ui/filter-bar.tsx'
import { type Asked, ListState } from '#client/ui/list-state.tsx'
import { LoadingLine } from '#client/ui/loading-indicator.tsx'
import { type ContractTemplate, ContractTemplateCategories } from '#domain/legal/templates/template.ts'
import { labelIn } from '#domain/options.ts'
import { templatesWith } from './contract-templates.ts'

/**
 * A template whose category is not among the known ones gets the label 其他.
 */
const categoryLabel = labelIn(ContractTemplateCategories, '其他')
/**
 * The extra entry comes first, and its value has to stay the same as the starting state of the
 * category below.
 */
const categories = [{ value: 'all', label: '全部分类' }, ...ContractTemplateCategories]

interface TemplateChoiceProps {
  list: Asked<ContractTemplate[]>
  /**
   * Undefined while nothing is chosen; then no row is marked as pressed.
   */
  chosen: string | undefined
  /** Undefined when another category takes the choice back. */
  onChoose: (id: string | undefined) => void
}

/** The paper beside it shows the chosen one at once. */
export function TemplateChoice({ list, chosen, onChoose }: TemplateChoiceProps) {
  // The text narrows the list but leaves the choice alone, so a chosen template can stay chosen
  // while its row is filtered out.
  const [search, setSearch] = useState('')
  const [category, setCategory] = useState('all')
  return (
    <section aria-label="选择合同模板" className="grid gap-2.5">
      <div className="flex gap-2">
        <FilterSearch placeholder="搜索模板名称..." value={search} onChange={setSearch} className="md:min-w-0" />
        <FilterChoice
          label="分类"
          className="@max-lg:w-auto"
          value={category}
          options={categories}
          onChange={(value) => {
            setCategory(value)
            // The chosen template may not belong to the new category, so the choice is dropped
            // along with the change.
            onChoose(undefined)
          }}
        />
      </div>
      <ListState list={list} what="合同模板" loading={<LoadingLine label="正在加载模板" />}>
        {(templates) => {
          // Search and category work together on the templates already loaded; typing asks the
          // service for nothing here.
          const shown = templatesWith({ search, category }, templates)
          // The message depends on the trimmed search text. A search for two spaces counts as no
          // search, so an empty category then says 暂无可用模板 and not 未找到匹配的模板.
          if (shown.length === 0)
            return (
              <p className="py-8 text-center text-muted-foreground text-sm">
                {search.trim() ? '未找到匹配的模板' : '暂无可用模板'}
              </p>
            )
          return (
            <ul className="divide-y overflow-clip rounded-control-web border text-sm">
              {shown.map((template) => (
                <li key={template.id}>
                  <TemplateRow
                    template={template}
                    isChosen={template.id === chosen}
                    onChoose={() => onChoose(template.id)}
                  />
                </li>
              ))}
            </ul>
          )
        }}
      </ListState>
    </section>
  )
}

interface TemplateRowProps {
  template: ContractTemplate
  isChosen: boolean
  onChoose: () => void
}

/**
 * The pressed state both tells assistive technology which row is chosen and switches on the tinted
 * background. A second click sends the same id again and does not take the choice back. The focus
 * outline is drawn inwards because the surrounding list clips what overflows it.
 */
const TemplateRow = ({ template, isChosen, onChoose }: TemplateRowProps) => (
  <button
    type="button"
    aria-pressed={isChosen}
    className="focus-ring -outline-offset-2 block w-full px-3 py-2 text-left hover:bg-muted/50 aria-pressed:bg-primary/6"
    onClick={onChoose}
  >
    <span className="flex items-center gap-2">
      <span className="min-w-0 flex-1 truncate font-medium">{template.name}</span>
      <ToneBadge>{categoryLabel(template.category)}</ToneBadge>
      <span className="text-muted-foreground text-xs">v{template.version}</span>
    </span>
    <span className="block text-muted-foreground text-xs">{template.description}</span>
  </button>
)
