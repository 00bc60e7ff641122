/*
 * Lets people search and filter the built-in skills, open the details of one and go to the page
 * where it is used. The groups come from the catalogue in the program, and useLiveSkills adds the
 * state that the service reports, so browsing still works when the service can't be read. The
 * search text, the chosen category and the opened skill are kept here. Cards and details get their
 * state from the same liveSkill function, which keeps the two in step.
 */
import { useState } from 'react'
import { Button } from '#client/ui/button.tsx'
import { ChoiceButtons } from '#client/ui/choice-buttons.tsx'
import { FilterSearch } from '#client/ui/filter-bar.tsx'
import type { Option } from '#domain/options.ts'
import type { PagePath } from '#domain/pages.ts'
import type { SkillCatalogEntry } from './entry.ts'
import { useLiveSkills } from './live-skills.ts'
import { SkillCard } from './skill-card.tsx'
import { BuiltInSkillCatalogue, findSkills, SkillCatalogueGroups, type SkillGroupId } from './skill-catalogue.ts'
import { SkillDetails } from './skill-details.tsx'

/** Where the work is done for which a skill is meant. */
const SkillOpenRoutes: Readonly<Record<string, PagePath>> = {
  'accounting-invoice-bank-reconciliation': '/reconciliation',
  'tax-filing-generic': '/tax-filing-forms',
  'litigation-case-intake': '/legal',
}

/**
 * Counted once when the module loads and over the whole catalogue, so neither a search nor the
 * answer of the service changes it.
 */
const runningCount = BuiltInSkillCatalogue.filter(({ runtimeStatus }) => runtimeStatus === 'reviewed').length
/**
 * The value "all" stands beside the group ids and is passed to findSkills like one of them, so no
 * group may use it as its id.
 */
const filters: readonly Option<SkillGroupId | 'all'>[] = [
  { value: 'all', label: '全部' },
  ...SkillCatalogueGroups.map(({ id, nameZh }) => ({ value: id, label: nameZh })),
]

/** All skills to look through; those that the service runs can be switched and pinned. */
export function AgentSkillCatalog({ onOpen }: { onOpen: (path: string) => void }) {
  // Called once for the whole catalogue: the line that tells of a saved or failed change is shared
  // by all the cards and the details.
  const { liveSkill, isLoading, isError, refresh, saved, hasFailed } = useLiveSkills()
  const [query, setQuery] = useState('')
  const [chosen, setChosen] = useState<SkillGroupId | 'all'>('all')
  // Holds the catalogue entry and not its live state. The state is worked out again on each
  // render, so open details follow a change made in them or a refresh.
  const [opened, setOpened] = useState<SkillCatalogEntry | null>(null)
  // The search text and the category apply together, and the groups are found anew on each render.
  const groups = findSkills(query, chosen)
  // Adds up the skills of the groups found: groups with 3, 0 and 1 skills give 4. Zero brings up
  // the hint to try another search, but only once loading is over.
  const count = groups.reduce((sum, { skills }) => sum + skills.length, 0)
  return (
    <section aria-label="Skill 市场" className="@container grid grid-cols-1 gap-3">
      {/* The rows say it to whoever sees them. */}
      <header className="sr-only">
        <h3>全部 Skill</h3>
        <p>
          {`${SkillCatalogueGroups.length} 个分类 · ${BuiltInSkillCatalogue.length} 个 Skill · 其中 ${runningCount} 个已接入服务端运行时，可以在这里直接启用或停用。`}
        </p>
        {!isLoading && !isError && <p role="status">{`${count} 个匹配`}</p>}
      </header>
      <div className="flex @4xl:flex-row flex-col gap-2">
        <FilterSearch
          aria-label="搜索 Skill"
          placeholder="按名称、编号或标签搜索"
          className="@4xl:order-last @4xl:max-w-72"
          value={query}
          onChange={setQuery}
        />
        <ChoiceButtons
          label="按分类筛选"
          value={chosen}
          options={filters}
          onChange={setChosen}
          className="mr-auto max-w-full flex-nowrap overflow-x-auto [scrollbar-width:none]"
        />
      </div>
      {/* Keeps its room, so that no switch moves away from under the pointer. */}
      <div className="-my-2 flex min-h-5 flex-wrap gap-x-4 text-sm">
        {saved && (
          <p role="status" className="text-success">
            {saved}
          </p>
        )}
        {hasFailed && (
          <p role="alert" className="text-destructive">
            设置没有保存，请稍后重试。
          </p>
        )}
        {isLoading && <p className="text-muted-foreground">正在读取 Skill 市场…</p>}
      </div>
      {isError && (
        <div className="flex flex-wrap items-center gap-3 text-sm">
          <p>暂时无法读取工作区启用状态，目录仍可浏览。</p>
          <Button type="button" variant="outline" size="sm" onClick={refresh}>
            重试
          </Button>
        </div>
      )}
      {!isLoading && count === 0 && (
        <p className="py-6 text-center text-muted-foreground text-sm">没有匹配的 Skill，换个关键词或分类试试。</p>
      )}
      {groups.map(({ id, nameZh, skills }) => {
        return (
          <section key={id} aria-label={nameZh} className="grid grid-cols-1 gap-2">
            <h4 className="flex items-center gap-1.5 pt-1 font-medium text-muted-foreground text-xs">
              {nameZh}
              <span className="font-normal tabular-nums">{skills.length}</span>
            </h4>
            <div className="grid @5xl:grid-cols-3 @xl:grid-cols-2 grid-cols-1 gap-3">
              {skills.map((skill) => (
                <SkillCard key={skill.id} live={liveSkill(skill)} onOpen={() => setOpened(skill)} />
              ))}
            </div>
          </section>
        )
      })}
      {opened && (
        <SkillDetails
          live={liveSkill(opened)}
          groupName={SkillCatalogueGroups.find(({ id }) => id === opened.groupId)?.nameZh ?? opened.category}
          onUse={() => {
            // The details are closed before the page changes, so that they don't stay open over a
            // screen that remains mounted. For "tax-filing-generic" the path is
            // "/tax-filing-forms"; an id without a route leads to "/agent".
            setOpened(null)
            onOpen(SkillOpenRoutes[opened.id] ?? '/agent')
          }}
          onClose={() => setOpened(null)}
        />
      )}
    </section>
  )
}
