/*
 * Draws the card of one skill, with its name, tagline and, for skills that run, a status, a pin
 * and a switch. State and handlers arrive together as a LiveSkill, and the small parts pick what
 * they need from it. Nothing is stored here: a press calls a handler, and the card changes when
 * new state comes in.
 */
import { StarIcon } from '@phosphor-icons/react/Star'
import { useId } from 'react'
import { Button } from '#client/ui/button.tsx'
import { cn } from '#client/ui/cn.ts'
import { StateBadge } from '#client/ui/state-badge.tsx'
import { Switch } from '#client/ui/switch.tsx'
import type { LiveSkill } from './live-skills.ts'

/**
 * A skill that doesn't run gets plain text, so that badges mark only those that do.
 */
export const SkillStatus = ({ status, isRun }: Pick<LiveSkill, 'status' | 'isRun'>) =>
  isRun ? <StateBadge>{status}</StateBadge> : <span className="text-muted-foreground text-xs">{status}</span>

export const SkillSwitch = ({ skill, isOn, canChange, onSwitch }: LiveSkill) => (
  <Switch aria-label={`启用 ${skill.nameZh}`} checked={isOn} disabled={!canChange} onCheckedChange={onSwitch} />
)

/** Opens its details wherever it is pressed. Only what runs here stands out and can be switched. */
export function SkillCard({ live, onOpen }: { live: LiveSkill; onOpen: () => void }) {
  // The button in the heading is stretched over the whole card by its after element. The pin and
  // the switch sit one layer higher; without that a press on them would open the details. The
  // status badge is left out for "可用", compared as text, so that label must stay the same as in
  // live-skills.ts.
  const { skill, isRun, status } = live
  const title = useId()
  return (
    <article
      aria-labelledby={title}
      title={isRun ? undefined : status}
      className={cn(
        'relative grid grid-cols-1 content-start gap-1 rounded-card border p-3 transition-colors duration-micro hover:border-input',
        isRun ? 'bg-card shadow-sm' : 'bg-sidebar/60',
      )}
    >
      <header className="flex min-h-6 items-center gap-2">
        <h5
          id={title}
          title={skill.nameZh}
          className="min-w-0 truncate font-medium text-sm max-[22rem]:whitespace-normal"
        >
          <button
            type="button"
            className="focus-ring max-w-full truncate rounded-button text-left max-[22rem]:whitespace-normal after:absolute after:inset-0"
            onClick={onOpen}
          >
            {skill.nameZh}
          </button>
        </h5>
        {isRun && (
          <>
            {status !== '可用' && <SkillStatus {...live} />}
            <span className="relative z-1 ml-auto flex shrink-0 items-center gap-1.5">
              <PinButton {...live} />
              <SkillSwitch {...live} />
            </span>
          </>
        )}
      </header>
      <p className={cn('line-clamp-2 text-sm', !isRun && 'text-muted-foreground')}>{skill.taglineZh}</p>
      <p className="truncate text-muted-foreground text-xs">
        {skill.yoursZh ? `由您完成：${skill.yoursZh}` : skill.tags.slice(0, 3).join(' · ')}
      </p>
    </article>
  )
}

/**
 * Undefined and false differ: undefined shows no button, while false shows an empty star labelled
 * "设为常用" that calls onPin with true.
 */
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
