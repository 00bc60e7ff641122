import type { Icon } from '@phosphor-icons/react'
import { StarIcon } from '@phosphor-icons/react/Star'
import { useId } from 'react'
import { Badge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { cn } from '#client/ui/cn.ts'
import { StateBadge } from '#client/ui/state-badge.tsx'
import { Switch } from '#client/ui/switch.tsx'
import type { LiveSkill } from './live-skills.ts'

export const SkillStatus = ({ status, isRun }: Pick<LiveSkill, 'status' | 'isRun'>) =>
  isRun ? <StateBadge>{status}</StateBadge> : <span className="text-muted-foreground text-xs">{status}</span>

export const SkillSwitch = ({ skill, isOn, canChange, onSwitch }: LiveSkill) => (
  <Switch aria-label={`启用 ${skill.nameZh}`} checked={isOn} disabled={!canChange} onCheckedChange={onSwitch} />
)

interface SkillCardProps {
  live: LiveSkill
  icon: Icon
  onOpen: () => void
}

/** Opens its details wherever it is pressed. What runs here stands out from what is only listed. */
export function SkillCard({ live, icon: GroupIcon, onOpen }: SkillCardProps) {
  const { skill, isRun } = live
  const title = useId()
  return (
    <article
      aria-labelledby={title}
      className={cn(
        'relative grid grid-cols-1 content-start gap-1 rounded-card border p-3 transition-colors duration-micro hover:border-input',
        isRun ? 'bg-card shadow-sm' : 'bg-sidebar/60',
      )}
    >
      <header className="flex min-h-6 items-center gap-2">
        <GroupIcon aria-hidden className="size-icon shrink-0 text-muted-foreground" />
        <h5 id={title} title={skill.nameZh} className="mr-auto min-w-0 truncate font-medium text-sm">
          {skill.nameZh}
        </h5>
        <span className="relative z-1 flex shrink-0 items-center gap-1.5">
          <PinButton {...live} />
          <SkillSwitch {...live} />
        </span>
      </header>
      <p className={cn('line-clamp-3 text-sm', !isRun && 'text-muted-foreground')}>{skill.taglineZh}</p>
      <div className="flex items-center gap-1">
        {skill.tags.slice(0, 3).map((tag) => (
          <Badge key={tag} variant="outline" className="font-normal text-muted-foreground">
            {tag}
          </Badge>
        ))}
        <span className="ml-auto shrink-0">
          <SkillStatus {...live} />
        </span>
      </div>
      <footer className="flex items-center justify-between gap-3 text-muted-foreground text-xs">
        <span className="truncate">{skill.id}</span>
        <button
          type="button"
          aria-describedby={title}
          className="focus-ring shrink-0 rounded-button after:absolute after:inset-0 hover:text-foreground"
          onClick={onOpen}
        >
          查看详情
        </button>
      </footer>
    </article>
  )
}

function PinButton({ isPinned, canChange, onPin }: LiveSkill) {
  if (isPinned === undefined) return null
  const label = isPinned ? '取消常用' : '设为常用'
  return (
    <Button
      type="button"
      variant="ghost"
      size="icon-sm"
      aria-label={label}
      title={label}
      disabled={!canChange}
      className={cn('-my-1', isPinned ? 'text-primary' : 'text-muted-foreground')}
      onClick={() => onPin(!isPinned)}
    >
      <StarIcon aria-hidden weight={isPinned ? 'fill' : 'regular'} />
    </Button>
  )
}
