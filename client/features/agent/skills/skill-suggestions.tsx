/*
 * Draws the skills suggested for a typed goal, each with a button to pin it and, if it is
 * available, one to select it. Without a goal the panel names the selected skill instead, provided
 * it can be cleared, and otherwise nothing is drawn. Request and selection belong to the parent
 * and come in as props; suggestions and pinning go through the hooks in skills.ts.
 */
import type { ReactNode } from 'react'
import { Button } from '#client/ui/button.tsx'
import { StateBadge } from '#client/ui/state-badge.tsx'
import { SkillAvailabilityLabels, SkillContextLabels, WorkspaceSkillTitles } from '#domain/agent/skills/skill-labels.ts'
import type { SkillManifest } from '#domain/agent/skills/skill-manifest.ts'
import type { SkillRecommendation, SkillRecommendationRequest } from '#domain/agent/skills/skills.ts'
import { useSkillPreference, useSkillRecommendations } from './skills.ts'

interface SkillSuggestionsProps {
  /**
   * Null and a goal of nothing but spaces mean the same: no suggestions are asked for.
   */
  request: SkillRecommendationRequest | null
  selectedSkillId?: string | undefined
  /** The selected skill is that of an answer under way. */
  isRunActive?: boolean
  /**
   * Gets the whole manifest, of which the dock keeps the id and the version.
   */
  onSelect: (skill: SkillManifest) => void
  /**
   * Without it there is no clear button, and so no panel for a selected skill while the goal is
   * blank.
   */
  onClear?: () => void
}

/** Which professional instructions would help with what is being typed, or which are in use. */
export function SkillSuggestions({
  request,
  selectedSkillId,
  isRunActive = false,
  onSelect,
  onClear,
}: SkillSuggestionsProps) {
  // Stands before every early return because React needs the same hooks in each render. For a
  // blank goal it sends nothing.
  const { data, isError } = useSkillRecommendations(request)
  // Is an element only if a skill is selected and can be cleared, so the blank-goal branch below
  // can test it alone and still rely on the id.
  const clear = selectedSkillId && onClear && (
    <Button type="button" variant="outline" size="sm" onClick={onClear}>
      {isRunActive ? '停止当前运行' : '取消选择'}
    </Button>
  )
  if (!request?.goal.trim()) {
    return clear ? (
      <Panel title="当前专业能力" note="仅作用于当前任务；可随时停止" action={clear}>
        <p>正在使用：{WorkspaceSkillTitles[selectedSkillId] ?? '已选择的专业能力'}</p>
      </Panel>
    ) : null
  }
  if (isError) {
    return (
      <p className="border-b px-3 py-2 text-muted-foreground text-xs">
        专业能力建议暂不可用；不会自动加载任何专业指令。
      </p>
    )
  }
  // While it looks for others, those found before stay: a panel that comes and goes with every word would disturb.
  if (!data?.recommendations.length) return null
  return (
    <Panel title="专业能力建议" note="只为下次任务读取所选指令；工具权限不变" action={clear}>
      <ul className="grid gap-2">
        {data.recommendations.map((entry) => (
          <Suggestion
            key={entry.skill.id}
            entry={entry}
            isSelected={entry.skill.id === selectedSkillId}
            onSelect={onSelect}
          />
        ))}
      </ul>
    </Panel>
  )
}

/**
 * Takes at most two fifths of the height and scrolls beyond that, so a long list does not push out
 * what stands beside it.
 */
const Panel = ({
  title,
  note,
  action,
  children,
}: Record<'title' | 'note', string> & Record<'action' | 'children', ReactNode>) => (
  <section aria-label={title} className="grid max-h-2/5 shrink-0 gap-2 overflow-y-auto border-b px-3 py-2 text-sm">
    <header className="flex items-center justify-between gap-2">
      <div>
        <h3 className="font-medium">{title}</h3>
        <p className="text-muted-foreground text-xs">{note}</p>
      </div>
      {action}
    </header>
    {children}
  </section>
)

interface SuggestionProps extends Pick<SkillSuggestionsProps, 'onSelect'> {
  entry: SkillRecommendation
  isSelected: boolean
}

/**
 * A need without a label appears under its raw key: 'x' stays "x", while known ones are translated
 * and joined by "、".
 */
const named = (needs: readonly string[]): string => needs.map((need) => SkillContextLabels[need] ?? need).join('、')

/**
 * Selecting is offered only in the state 'available'. In other states the row tells what is
 * missing, and the skill can still be pinned.
 */
function Suggestion({ entry, isSelected, onSelect }: SuggestionProps) {
  const { skill, availability, reasons, preference } = entry
  const { state, missingContext, missingCapabilities } = availability
  const liking = useSkillPreference()
  // Without a stored preference both are false. `disabled` is read just to be sent back as it was,
  // since saving takes the pair: { pinned: false, disabled: true } becomes { pinned: true,
  // disabled: true }.
  const { pinned = false, disabled = false } = preference ?? {}
  return (
    <li className="grid gap-1 rounded-card border p-2.5 text-xs">
      <div className="flex items-center justify-between gap-2">
        <span className="font-medium text-sm">{skill.title}</span>
        <StateBadge>{isSelected ? '已选择' : SkillAvailabilityLabels[state]}</StateBadge>
      </div>
      <p>{reasons.join('；')}</p>
      <p className="text-muted-foreground">
        读取：当前工作区已授权资料 · 写入：{skill.readOnly ? '不写入' : '先由您确认'}
      </p>
      {missingContext.length > 0 && <p>打开相关业务后可用：{named(missingContext)}</p>}
      {missingCapabilities.length > 0 && <p>需要管理员开放：{named(missingCapabilities)}</p>}
      <div className="flex gap-2">
        {state === 'available' && (
          <Button type="button" size="sm" variant="outline" disabled={isSelected} onClick={() => onSelect(skill)}>
            {isSelected ? '已选择' : '下次使用'}
          </Button>
        )}
        <Button
          type="button"
          size="sm"
          variant="ghost"
          className="first:-ml-2.5"
          disabled={liking.isPending}
          onClick={() => liking.mutate({ skill: skill.id, preference: { pinned: !pinned, disabled } })}
        >
          {pinned ? '取消常用' : '设为常用'}
        </Button>
      </div>
    </li>
  )
}
