/*
 * Draws a side sheet with the texts, requirements and evidence of one skill, a switch for it and a
 * button to use it. The sheet holds no state: it is open for as long as it is mounted, and both
 * closing and using are only reported to the parent. Status and switch come from the skill card
 * and receive the same live object, so card and sheet agree.
 */
import { ArrowRightIcon } from '@phosphor-icons/react/ArrowRight'
import { InfoIcon } from '@phosphor-icons/react/Info'
import { Badge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { Fact } from '#client/ui/fact.tsx'
import { Sheet, SheetContent, SheetDescription, SheetFooter, SheetHeader, SheetTitle } from '#client/ui/sheet.tsx'
import type { SkillCatalogEntry } from './entry.ts'
import type { LiveSkill } from './live-skills.ts'
import { SkillStatus, SkillSwitch } from './skill-card.tsx'

/**
 * Only 'reviewed' counts as connected; any other status gets the second sentence. A version of
 * 1.0.0 with the policy 'suggest' ends in "v1.0.0 · suggest", and a missing value becomes a dash.
 */
const runtimeText = ({ runtimeStatus, runtimeVersion, runtimeActivationPolicy }: SkillCatalogEntry): string =>
  runtimeStatus === 'reviewed'
    ? `已接入服务端运行时 · v${runtimeVersion ?? '—'} · ${runtimeActivationPolicy ?? '—'}`
    : '未接入服务端运行时；不会注入 Agent Run。桌面版本地通道仍会加载工作区 Skill 目录。'

interface SkillDetailsProps {
  live: LiveSkill
  /**
   * Handed in because the entry itself carries just the id of its group.
   */
  groupName: string
  /**
   * The sheet does not close itself after this; the parent decides what happens to it.
   */
  onUse: () => void
  /**
   * Has to unmount the sheet. Since `open` is fixed, it would otherwise stay on the screen.
   */
  onClose: () => void
}

/** All that is known of a skill. */
export function SkillDetails({ live, groupName, onUse, onClose }: SkillDetailsProps) {
  // Here `isRun` decides only about the note above the footer. The switch is drawn in either case
  // and gets the flag with the rest of `live`.
  const { skill, isRun } = live
  return (
    <Sheet open onOpenChange={onClose}>
      <SheetContent className="gap-4 max-sm:w-full sm:max-w-lg">
        <SheetHeader>
          <SheetTitle>{skill.nameZh}</SheetTitle>
          <SheetDescription>{skill.taglineZh}</SheetDescription>
        </SheetHeader>
        <div className="flex flex-wrap items-center gap-2 text-muted-foreground text-xs">
          <SkillStatus {...live} />
          <Badge variant="outline" className="font-normal">
            {groupName}
          </Badge>
          <span className="break-all">{skill.id}</span>
        </div>
        <p lang="en" className="text-sm">
          {skill.description}
        </p>
        <dl className="grid gap-3">
          <Fact name="目标产出">{skill.outcomeZh}</Fact>
          <Fact name="使用边界">{skill.boundaryZh}</Fact>
          <Words name="运行环境" words={skill.hostRequirements} />
          <Words name="权限" words={skill.permissions} />
          <Words name="标签" words={skill.tags} />
          <Fact name="运行时">{runtimeText(skill)}</Fact>
          <Fact name="证据状态">
            {`${skill.verificationStatus} · 最近核验 ${skill.lastVerifiedAt} · ${skill.verificationScope}`}
          </Fact>
          <Fact name="源码" isCode>
            {skill.sourcePath}
          </Fact>
          <Words name="相关 Skill" words={skill.relatedSkillIds} />
        </dl>
        {!isRun && (
          <p className="flex gap-2 rounded-card border bg-muted/40 p-3 text-muted-foreground text-sm">
            <InfoIcon aria-hidden className="mt-0.5 size-icon shrink-0" />
            这个 Skill 还没有服务端运行时清单，因此启用开关暂不可用；启用与否都不会改变 Agent 可加载的指令。
          </p>
        )}
        <SheetFooter className="sticky -bottom-sheet -mx-sheet -mb-sheet flex-row items-center justify-between border-t bg-popover px-sheet py-3 sm:justify-between">
          <span className="flex items-center gap-2 text-sm">
            启用
            <SkillSwitch {...live} />
          </span>
          <Button type="button" onClick={onUse}>
            在 AI 助手中使用
            <ArrowRightIcon aria-hidden />
          </Button>
        </SheetFooter>
      </SheetContent>
    </Sheet>
  )
}

/**
 * Each word is its own React key, so a list must not hold the same word twice. An empty list
 * leaves the name standing without badges.
 */
const Words = ({ name, words }: { name: string; words: readonly string[] }) => (
  <Fact name={name}>
    <span className="flex flex-wrap gap-1">
      {words.map((word) => (
        <Badge key={word} variant="outline" className="whitespace-normal break-all font-normal">
          {word}
        </Badge>
      ))}
    </span>
  </Fact>
)
