/*
 * Renders a controlled select for the agent's way of working. The value goes through agentModeFor,
 * whose entry supplies the label, the icon and the selected option, while the list comes from
 * AgentModeCatalogue. It keeps no state, so a choice shows only once the parent passes the new
 * value back.
 */
import { ChatCircleIcon } from '@phosphor-icons/react/ChatCircle'
import { ListChecksIcon } from '@phosphor-icons/react/ListChecks'
import { SparkleIcon } from '@phosphor-icons/react/Sparkle'
import { Select, SelectContent, SelectItem, SelectTrigger } from '#client/ui/select.tsx'
import { AgentModeCatalogue, agentModeFor } from '#domain/agent/conversations/modes.ts'
import type { AgentMode } from '#domain/agent/conversations/records.ts'

/**
 * Looked up by the mode that agentModeFor returns. A mode without an entry here would leave Icon
 * undefined, and React throws when it renders that.
 */
const icons = { ask: ChatCircleIcon, plan: ListChecksIcon, agent: SparkleIcon }

interface AgentModeSelectProps {
  value: AgentMode
  onValueChange: (mode: AgentMode) => void
  disabled?: boolean
  /**
   * Replaces the fixed width and visible border with a low trigger as wide as its content.
   */
  compact?: boolean
}

export function AgentModeSelect({ value, onValueChange, disabled = false, compact = false }: AgentModeSelectProps) {
  const { label, value: mode } = agentModeFor(value)
  const Icon = icons[mode]
  return (
    <Select value={mode} disabled={disabled} onValueChange={(next) => onValueChange(next as AgentMode)}>
      <SelectTrigger
        aria-label="选择 AI 工作方式"
        className={compact ? 'selection-hit-area h-7 w-auto gap-1 whitespace-nowrap border-transparent px-2' : 'w-44'}
      >
        <div className="flex items-center gap-1.5">
          <Icon aria-hidden className="size-icon" />
          {label}
        </div>
      </SelectTrigger>
      <SelectContent>
        {AgentModeCatalogue.map(({ value: option, label: name, description }) => (
          <SelectItem key={option} value={option} textValue={name}>
            {name}
            <span className="block text-muted-foreground text-xs">{description}</span>
          </SelectItem>
        ))}
      </SelectContent>
    </Select>
  )
}
